#pragma once

#include "engine/data/RawJson.h"
#include "tools/backend/Kinds.h"

// What the people who run the game send to its players: bans, updates, new terms, presents and letters.
namespace Backend {

// A line of post.jsonl. The file only grows, and is read anew for every request.
struct Posting {
    static constexpr const char* fileName = "post.jsonl";
    static constexpr const char* everybody = "all";

    std::int64_t time = 0;  // Unix ms; later than that of the line before
    std::string kind;
    std::string to;  // a player's id, or everybody
    RawJson body;

    FIELDS(Posting, time, kind, to, body)
};

// Checks and completes the JSON text, and appends it. It throws DataError for whatever the game could not use.
void Post(const Store& store, const std::string& kind, const std::string& to, std::string_view json);

// The summary's actions for this player.
std::vector<RawJson> ActionsFor(const Call& call);

// Rows of Kinds.cpp.
std::string TakePresent(const Call& call);
std::string AcceptTerms(const Call& call);
std::string Mail(const Call& call);

}  // namespace Backend
