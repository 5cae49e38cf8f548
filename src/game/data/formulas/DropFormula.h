#pragma once

#include "game/data/EntityType.h"
#include "game/data/formulas/Formula.h"

namespace Game {

// What a merge, a harvest or a chest yields: a formula over entity types. Saves hold its text.
class DropFormula : public Formula {
public:
    using Formula::Formula;
    static DropFormula Create(std::string_view text) { return DropFormula(text); }
    static std::optional<DropFormula> TryCreate(std::string_view text);  // none for an empty text

    EntityTypeList GenerateResult() const;
    // These append to the lists, and allocate nothing while those have capacity.
    void GenerateResult(EntityTypeList& result) const { GenerateResult(result, result); }
    void GenerateResult(EntityTypeList& mainResult, EntityTypeList& additionalResult) const;

    // Every type that the formula can give, each once, in the order of the text.
    EntityTypeList GetAllPossibleProducts() const;
    // The type that stands for the formula in pictures.
    EntityType GetPreview() const;

    void Validate(std::string_view source) const;

    std::string ToText() const { return ToString(); }
    void FromText(std::string_view text) { *this = Create(text); }
};

ENUM(FreeBehaviourTask, none = 0, harvest = 1, fly = 2, construct = 4, any = -1)

constexpr FreeBehaviourTask operator|(FreeBehaviourTask a, FreeBehaviourTask b) {
    return static_cast<FreeBehaviourTask>(static_cast<int>(a) | static_cast<int>(b));
}

// What an idle keeper takes up next: a formula over the names of tasks.
class FreeBehaviourFormula : public Formula {
public:
    FreeBehaviourFormula() = default;
    static FreeBehaviourFormula Create(std::string_view text);  // throws DataError for an unknown task
    static std::optional<FreeBehaviourFormula> TryCreate(std::string_view text);

    // Adds to the list. Tasks of the blacklist are out of the draw.
    void GenerateResult(std::vector<FreeBehaviourTask>& list, FreeBehaviourTask blacklist = {}) const;

    std::string ToText() const { return ToString(); }
    void FromText(std::string_view text) { *this = Create(text); }

private:
    explicit FreeBehaviourFormula(std::string_view text) : Formula(text) {}
};

}  // namespace Game
