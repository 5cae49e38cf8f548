#pragma once

#include <span>

#include "engine/data/Json.h"
#include "framework/server/BackendProtocol.h"
#include "tools/backend/Store.h"

namespace Backend {

// Of a request, and of each thing that is packed in it.
constexpr std::size_t mostBodyBytes = 16 << 20;

// A request whose signature was found right, and which has a token if its kind needs one.
struct Call {
    Orvalib::RequestKind kind;
    const std::string& body;
    const std::string& userId;
    const std::string& url;  // of this backend
    std::int64_t now;        // Unix ms
    Store& store;
};

// What the backend answers to one kind of request: a JSON text. A DataError is the client's fault, and becomes a 400.
// Calls come one at a time.
struct KindRow {
    Orvalib::RequestKind kind;
    bool needsToken;
    std::string (*answer)(const Call& call);
};

std::span<const KindRow> Kinds();

// A record from the JSON text of a request. Throws DataError.
template <class T>
T Read(std::string_view json) {
    T value;
    ReadJson(value, json, "body");
    return value;
}

}  // namespace Backend
