#pragma once

#include <optional>
#include <string>

#include "engine/data/Types.h"

// The files through which a person or a test talks to the local backend.
namespace Backend {

inline constexpr const char* summaryFile = "summary.json";  // what the summary says besides

// How it misbehaves. It is read anew for every request.
struct Behaviour {
    static constexpr const char* fileName = "behaviour.json";

    std::string path;                 // only here; "/" is the page that the game checks its connection with
    double delay = 0;                 // seconds
    int status = 0;                   // answers with this status, and does nothing else
    std::optional<std::string> body;  // answers with this body, and does nothing else
    float sentAtOnce = 0;             // the share of the answer that comes before the delay
    bool cutOff = false;              // the request is carried out, but the rest of the answer never comes
    int megabytes = 0;                // answers with a small gzip stream that unpacks to this many
    std::int64_t time = 0;            // its clock stands at this, in Unix milliseconds
    std::int64_t clockShift = 0;      // its clock runs so many milliseconds ahead of the game's

    FIELDS(Behaviour, path, delay, status, body, sentAtOnce, cutOff, megabytes, time, clockShift)
};

// A line for each POST, also for those that were refused. One that is wrongly signed leaves only the start of its body.
struct Received {
    static constexpr const char* fileName = "requests.jsonl";

    std::string path;
    std::string userId;  // whose token it bore
    int status = 0;
    OrderedMap<std::string, std::string> headers;  // those of the protocol, without the token
    std::string body;

    FIELDS(Received, path, userId, status, headers, body)
};

}  // namespace Backend
