#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Editor {

// Composes the text of an entity filter from types, chains and chain groups, by clicks. It looks no term up, and writes
// what it does not understand back as it came.
class EntityFilterEditorDialog {
public:
    enum class Kind { Type, Chain, Group };
    struct Term {
        Kind kind;
        std::string id;
        std::optional<int> count;  // the level of a group
    };

    void SetValue(const std::string& filter);
    std::string GetValue() const;  // types, then chains, then groups

    // Up to 15 search results that the filter does not have yet, sorted by where in the name the text matches.
    std::vector<std::string> Results(Kind kind) const;
    void AddItem(Kind kind, const std::string& id);

    // Show, and then Draw in every frame, both under the same ImGui id. Draw gives true when it has set the filter.
    void Show(const std::string& filter);
    bool Draw(std::string& filter);

    std::string search;  // it stays from one showing to the next

private:
    bool HasItem(Kind kind, std::string_view id) const;
    void DrawTerms();

    std::vector<Term> terms;                 // in the order in which they came
    std::map<std::string, int> groupCounts;  // a group that is added again has the level that it had
};

}  // namespace Editor
