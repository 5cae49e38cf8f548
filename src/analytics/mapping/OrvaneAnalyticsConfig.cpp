#include "analytics/mapping/OrvaneAnalyticsConfig.h"

#include "engine/data/MessagePackCursor.h"

namespace Orvalib {
namespace {

using Sort = MessagePackCursor::Sort;

// The expressions are unions, which the type table does not know, so this form is read by hand.
class ConfigReader {
public:
    explicit ConfigReader(std::string_view bytes) : cursor(bytes) {}

    std::optional<OrvaneAnalyticsConfig> Config() {
        OrvaneAnalyticsConfig config;
        const auto readAdapter = [&](std::string id) { Adapter(config.map[id]); };
        if (!Record([&] { Entries(readAdapter); })) return {};
        return config;
    }

private:
    void Adapter(OrvaneAnalyticsAdapterConfig& adapter) {
        Record([&] { Entries([&](std::string name) { Event(adapter.eventConfigs[name]); }); });
    }

    void Event(OrvaneAnalyticsEventConfig& event) {
        Record([&] { event.skip = Take(Sort::Bool).integer; }, [&] { event.name = Text(); },
               [&] { event.category = Text(); }, [&] { Elements([&] { Field(event.fields.emplace_back()); }); });
    }

    void Field(OrvaneAnalyticsFieldMapEntry& entry) {
        if (!Record([&] { FieldAccess(entry.fieldPath); }, [&] { entry.valueExtractor = Expression(0); }))
            throw DataError("typecode is null, struct not supported");
    }

    void FieldAccess(ASTExpression::Path& names) {
        Record([&] { Elements([&] { names.push_back(Text()); }); });
        if (names.size() > ASTExpression::mostDepth) throw DataError("nested too deeply");
    }

    ASTExpression::Pointer Expression(int depth) {
        if (depth > ASTExpression::mostDepth) throw DataError("nested too deeply");
        const MessagePackCursor::Token pair = Take(Sort::Array);
        if (pair.sort == Sort::Nil) return {};
        if (pair.integer != 2)
            throw DataError(
                "Invalid Union data was detected. Type:global::Orvalib.Analytics.Core.Mapper.Ast.IASTExpression");
        const std::int64_t key = Take(Sort::Integer).integer;
        if (key < 0 || key > static_cast<int>(ASTExpression::Kind::Values)) return cursor.Skip(), nullptr;

        ASTExpression node{static_cast<ASTExpression::Kind>(key)};
        if (node.kind == ASTExpression::Kind::FieldAccess) FieldAccess(node.fieldNames);
        else Record([&] { node.argument = Expression(depth + 1); }, [&] { node.continuation = Expression(depth + 1); });
        // An operator without an argument may be stored as its continuation alone.
        if (node.kind >= ASTExpression::Kind::JSON && !node.continuation) std::swap(node.argument, node.continuation);
        return std::make_shared<ASTExpression>(std::move(node));
    }

    // Reads the members that are there and passes over those that are surplus. False for nil.
    template <class... Members>
    bool Record(const Members&... members) {
        const MessagePackCursor::Token record = Take(Sort::Array);
        std::int64_t left = record.integer;
        ((left-- > 0 ? members() : void()), ...);
        while (left-- > 0) cursor.Skip();
        return record.sort != Sort::Nil;
    }

    template <class ReadElement>
    void Elements(const ReadElement& read) {
        for (std::int64_t left = Take(Sort::Array).integer; left > 0; --left) read();
    }

    template <class ReadValue>
    void Entries(const ReadValue& read) {
        for (std::int64_t left = Take(Sort::Map).integer; left > 0; left -= 2) read(Text());
    }

    std::string Text() { return std::string(Take(Sort::Text).text); }

    // Nil stands for anything, and is empty.
    MessagePackCursor::Token Take(Sort sort) {
        const MessagePackCursor::Token token = cursor.Next();
        if (token.sort != sort && token.sort != Sort::Nil) throw DataError("this is no analytics configuration");
        return token;
    }

    MessagePackCursor cursor;
};

}  // namespace

std::optional<OrvaneAnalyticsConfig> OrvaneAnalyticsConfig::Read(std::string_view bytes, std::string_view asset) try {
    return ConfigReader(bytes).Config();
} catch (const DataError& error) {
    throw DataError(fmt::format("{}: {}", asset, error.what()));
}

}  // namespace Orvalib
