#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/AnalyticsValue.h"

namespace Orvalib {

// How a destination gets a value out of an event's parameters: a path, with any number of operators before it.
//
//     item.level                  a field of a field
//     @map(drop) type             the type of everything in drop
//     @repeat(drop) level         the level, once for everything in drop
//     @ifNotExists(count) total   the total, but only where there is no count
//     @json item, @keys item, @values item
struct ASTExpression {
    // The values of this enumeration are stored in files, so their order must not change.
    enum class Kind { FieldAccess, Map, Repeat, IfNotExists, JSON, Keys, Values };
    using Path = std::vector<std::string>;
    using Pointer = std::shared_ptr<const ASTExpression>;  // handlers share the trees of the configuration

    static constexpr int mostDepth = 100;  // of operators in each other, and of the names of a path

    // Gives the undefined value when the expression finds nothing.
    AnalyticsValue Evaluate(const OAEventParameters& parameters) const;

    Kind kind = Kind::FieldAccess;
    Path fieldNames;       // of a field access
    Pointer argument;      // of map, repeat and ifNotExists
    Pointer continuation;  // of every operator
};

// Both throw DataError.
namespace OAFieldMapperParser {

ASTExpression::Pointer ParseExtractionExpression(std::string_view line);
ASTExpression::Path ParseOnlyFieldAccessExpression(std::string_view line);

}  // namespace OAFieldMapperParser
}  // namespace Orvalib
