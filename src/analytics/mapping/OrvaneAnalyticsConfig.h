#pragma once

#include "analytics/mapping/ASTExpression.h"

// Which destination gets which event, under what name, and with which of its values.
namespace Orvalib {

struct OrvaneAnalyticsFieldMapEntry {
    ASTExpression::Path fieldPath;          // in the destination's parameters; several names make nested maps
    ASTExpression::Pointer valueExtractor;  // none: the same path in the event
};

struct OrvaneAnalyticsEventConfig {
    bool skip = false;
    std::string name;  // empty: the event's own
    std::string category;
    std::vector<OrvaneAnalyticsFieldMapEntry> fields;
};

struct OrvaneAnalyticsAdapterConfig {
    OrderedMap<std::string, OrvaneAnalyticsEventConfig> eventConfigs;  // by the name that senders use
};

struct OrvaneAnalyticsConfig {
    static constexpr std::string_view assetType = "AnalyticsCSV";

    // The stored form: MessagePack, each record an array of its members, each expression [kind, members]. None for
    // nil. Throws DataError.
    static std::optional<OrvaneAnalyticsConfig> Read(std::string_view bytes, std::string_view asset);

    OrderedMap<std::string, OrvaneAnalyticsAdapterConfig> map;  // by the adapter's id
};

namespace OrvaneAnalyticsCsvParser {

// Adds a table to a configuration. Its columns are eventType and eventName, and for each adapter ID_name, ID_fields and
// ID_values. A row that names an event declares it for the adapters with a name there (">" is the event's own); that
// row and those below it each add one field. Throws DataError for a mapping that cannot be read.
OrvaneAnalyticsConfig Parse(std::string_view csv, OrvaneAnalyticsConfig config = {}, bool append = false);

}  // namespace OrvaneAnalyticsCsvParser
}  // namespace Orvalib
