/*
 * Evaluates a parsed expression by walking its tree over an event's parameters. An operator
 * evaluates its argument and continuation against the fields it was given itself; only map moves
 * on to the fields of each element. What cannot be found becomes undefined and not an error, and
 * the operators pass that on or, with ifNotExists, decide by it.
 */
#include "analytics/mapping/ASTExpression.h"

namespace Orvalib {
namespace {

using List = AnalyticsValue::List;
using Operator = ASTExpression::Kind;

constexpr AnalyticsValue::Undefined undefined;

// What paths start from: none for a value that has no fields.
using Fields = const OAEventParameters*;

Fields FieldsOf(const AnalyticsValue& value) {
    const auto* record = value.As<AnalyticsValue::Record>();
    return record ? &record->fields : value.As<AnalyticsValue::Map>();
}

AnalyticsValue Evaluate(const ASTExpression* expression, Fields fields);

AnalyticsValue Follow(const ASTExpression::Path& path, Fields fields) {
    const AnalyticsValue* value = nullptr;
    for (const std::string& name : path) {
        // Once a value without fields is reached, the next name finds nothing: item.level is
        // undefined when item is a number.
        value = fields ? fields->Find(name) : nullptr;
        if (!value) break;
        fields = FieldsOf(*value);
    }
    return value ? *value : undefined;
}

// A map counts as its entries and a text as its letters; neither has a field to find.
AnalyticsValue Map(const AnalyticsValue& elements, const ASTExpression* continuation) {
    // A map of three entries gives three undefined values, and the continuation is not evaluated.
    if (const auto* map = elements.As<AnalyticsValue::Map>()) return List(map->entries.size(), undefined);
    if (const auto* text = elements.As<std::string>()) return List(text->size(), undefined);
    if (!elements.As<List>()) return undefined;
    List results;
    // An element without the wanted field still takes its place as undefined, so the results line
    // up with the source list.
    for (const AnalyticsValue& element : *elements.As<List>())
        results.push_back(Evaluate(continuation, FieldsOf(element)));
    return results;
}

AnalyticsValue KeysOrValues(const AnalyticsValue& value, Operator which) {
    if (!value.As<AnalyticsValue::Map>()) return undefined;
    List results;
    for (const auto& entry : value.As<AnalyticsValue::Map>()->entries)
        results.push_back(which == Operator::Keys ? AnalyticsValue(entry.key) : entry.value);
    return results;
}

AnalyticsValue Evaluate(const ASTExpression* expression, Fields fields) {
    if (!expression) return undefined;
    // Both run only when called, so ifNotExists leaves the continuation alone when its argument is
    // there.
    const auto argument = [&] { return Evaluate(expression->argument.get(), fields); };
    const auto rest = [&] { return Evaluate(expression->continuation.get(), fields); };
    switch (expression->kind) {
    case Operator::FieldAccess: return Follow(expression->fieldNames, fields);
    case Operator::Map: return Map(argument(), expression->continuation.get());
    case Operator::Repeat:
        // The continuation is evaluated once and copied: three drops and a level of 7 give [7, 7,
        // 7]. Only a list is counted; a map or a text gives undefined, unlike in Map.
        if (const AnalyticsValue counted = argument(); counted.As<List>())
            return List(counted.As<List>()->size(), rest());
        return undefined;
    case Operator::IfNotExists: return argument().IsUndefined() ? rest() : undefined;
    case Operator::JSON:
        // Undefined is passed on as it is, so a missing value does not turn into a JSON text.
        if (const AnalyticsValue value = rest(); !value.IsUndefined()) return value.ToJson();
        return undefined;
    case Operator::Keys:
    case Operator::Values: return KeysOrValues(rest(), expression->kind);
    }
}

}  // namespace

AnalyticsValue ASTExpression::Evaluate(const OAEventParameters& parameters) const {
    return Orvalib::Evaluate(this, &parameters);
}

}  // namespace Orvalib
