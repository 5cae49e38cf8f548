/*
 * Compares reading a saved world with a bare pass of simdjson over the same text, and writing it
 * with reading it. The bare pass is the floor: it decodes all values but builds nothing from them.
 */
#include <fmt/core.h>
#include <simdjson.h>

#include "bench/Bench.h"
#include "engine/data/Json.h"
#include "tests/fixtures/SampleWorld.h"

// Looks at every value and keeps none.
static std::size_t Walk(simdjson::ondemand::value& json) {
    using simdjson::ondemand::json_type;
    // The sum depends on keys and values, so that none of the decoding can be dropped. simdjson
    // decodes a value on demand, only when it is asked for.
    std::size_t sum = 0;
    switch (json.type()) {
    case json_type::object:
        for (auto member : json.get_object()) {
            sum += std::string_view(member.unescaped_key()).size();
            auto value = member.value();
            sum += Walk(value.value());
        }
        return sum;
    case json_type::array:
        for (auto item : json.get_array()) sum += Walk(item.value());
        return sum;
    case json_type::number: return json.get_double() > 0;
    case json_type::string: return std::string_view(json.get_string()).size();
    case json_type::boolean: return json.get_bool();
    default: return json.is_null();
    }
}

BENCHMARK(Json) {
    const Sample::WorldState world = Sample::MakeWorld(4300);
    const std::string text = WriteJson(world);

    std::optional<Sample::WorldState> state;
    // Must run before each reading, which dereferences the state and should always fill an empty
    // one.
    const auto forget = [&] { state.emplace(); };
    const auto read = [&] { ReadJson(*state, text, "world"); };
    const auto barePass = [&] {
        // simdjson needs padding behind the text, so the floor includes a copy of it.
        const simdjson::padded_string padded(text);
        simdjson::ondemand::parser parser;
        simdjson::ondemand::document document = parser.iterate(padded);
        simdjson::ondemand::value whole = document.get_value();
        Keep(Walk(whole));
    };
    Compare(fmt::format("reading a saved world of {:.1f} MB", text.size() / 1e6), read, barePass, 4.5, forget);
    Compare("writing it, against reading it", [&] { Keep(WriteJson(world)); }, read, 0.93, forget);
}
