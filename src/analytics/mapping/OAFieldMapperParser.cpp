/*
 * Parses a mapping line into an expression tree by recursive descent, looking one letter ahead.
 * Expression reads an operator and calls itself for what follows, until a path ends the chain as
 * its leaf. Whole then demands that the line is used up, and a mismatch anywhere throws DataError.
 */
#include <algorithm>
#include <cctype>

#include "analytics/mapping/ASTExpression.h"

namespace Orvalib::OAFieldMapperParser {
namespace {

struct Operator {
    std::string_view name;
    ASTExpression::Kind kind;
    int argumentsCount;
};

using enum ASTExpression::Kind;
constexpr Operator operators[] = {
    {"map", Map, 1},   {"repeat", Repeat, 1}, {"ifNotExists", IfNotExists, 1},
    {"json", JSON, 0}, {"keys", Keys, 0},     {"values", Values, 0},
};

class Parser {
public:
    explicit Parser(std::string_view line) : line(line) {}

    // In "@map(drop) type" it takes '@', the name map and the argument drop, then reads type one
    // level deeper. The depth limit bounds the recursion: 100 operators pass, the 101st fails.
    ASTExpression::Pointer Expression(int depth = 0) {
        if (!Take('@')) return Access();
        if (depth == ASTExpression::mostDepth) Fail("fewer operators");
        const std::string name = Identifier();
        ASTExpression::Pointer argument;
        if (Take('(')) {
            SkipBlanks();
            argument = Access();
            if (!Take(')')) Fail("')'");
        }
        SkipBlanks();
        // The operator's name is checked only after the rest is parsed, so a mistake further on is
        // reported before an unknown operator.
        return Create(name, std::move(argument), Expression(depth + 1));
    }

    ASTExpression::Path Path() {
        ASTExpression::Path names{Identifier()};
        while (Take('.')) {
            if (names.size() == ASTExpression::mostDepth) Fail("fewer names");
            names.push_back(Identifier());
        }
        // Blanks may follow a path, as in "@map(drop ) type", but not stand around its dots or at
        // the start of a line.
        SkipBlanks();
        return names;
    }

    template <class Result>
    Result Whole(Result result) const {
        // "item level" stops after the blank and fails at position 6, as positions are told from
        // 1.
        if (at != line.size()) Fail("the end");
        return result;
    }

private:
    static ASTExpression::Pointer Create(const std::string& name, ASTExpression::Pointer argument,
                                         ASTExpression::Pointer continuation) {
        const Operator* known = std::ranges::find(operators, name, &Operator::name);
        if (known == std::end(operators))
            throw DataError("AnalyticsMapper parse error: unknown operator '@" + name + "'");
        // An argument is there exactly when the parentheses were, so both "@map type" and
        // "@json(item) item" are refused.
        if (known->argumentsCount != (argument ? 1 : 0))
            throw DataError(fmt::format("AnalyticsMapper parse error: operator '@{0}' must have {1} arguments", name,
                                        known->argumentsCount));
        return std::make_shared<ASTExpression>(
            ASTExpression{known->kind, {}, std::move(argument), std::move(continuation)});
    }

    ASTExpression::Pointer Access() { return std::make_shared<ASTExpression>(ASTExpression{.fieldNames = Path()}); }

    std::string Identifier() {
        const std::size_t start = at;
        while (std::isalnum(Next()) || Next() == '_') ++at;
        if (at == start) Fail("a name");
        return std::string(line.substr(start, at - start));
    }

    // The 0 at the end is neither a letter nor a blank, so the loops stop there. The unsigned type
    // matters because isalnum and isspace must not get negative values.
    unsigned char Next() const { return at < line.size() ? line[at] : 0; }
    bool Take(char letter) { return Next() == letter ? ++at, true : false; }
    void SkipBlanks() {
        while (std::isspace(Next())) ++at;
    }

    [[noreturn]] void Fail(std::string_view expected) const {
        throw DataError(fmt::format("AnalyticsMapper parse error (at position {0}): expected {1}\ninput: {2}", at + 1,
                                    expected, line));
    }

    // Only a view: the text must outlive the parser. The tree does not need it, since Identifier
    // copies each name.
    const std::string_view line;
    std::size_t at = 0;
};

}  // namespace

ASTExpression::Pointer ParseExtractionExpression(std::string_view line) {
    Parser parser(line);
    // Expression runs before the body of Whole, which therefore sees the position after parsing.
    return parser.Whole(parser.Expression());
}

ASTExpression::Path ParseOnlyFieldAccessExpression(std::string_view line) {
    Parser parser(line);
    return parser.Whole(parser.Path());
}

}  // namespace Orvalib::OAFieldMapperParser
