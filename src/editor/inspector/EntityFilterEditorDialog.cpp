#include "editor/inspector/EntityFilterEditorDialog.h"

#include "engine/data/StableSort.h"
#include "engine/data/Text.h"
#include "engine/imgui/Widgets.h"
#include "game/data/EntityFactory.h"

using namespace Game;

namespace Editor {
namespace {

using Kind = EntityFilterEditorDialog::Kind;

constexpr const char* title = "Entity filter";
constexpr std::size_t mostResults = 15;
constexpr struct {
    const char *heading, *sign;
} kinds[] = {{"Types", ""}, {"Chains", "$"}, {"Groups", "#"}};

std::vector<std::string> CandidatesOf(Kind kind) {
    const EntityFactory& catalogue = EntityFactory::Current();
    std::vector<std::string> ids;
    if (kind == Kind::Type)
        for (const EntityType type : catalogue.GetTypes()) ids.push_back(type.ToString());
    if (kind == Kind::Chain)
        for (const auto [id, chain] : catalogue.chains.chains) ids.push_back(id.ToString());
    if (kind == Kind::Group)
        for (const auto [id, group] : catalogue.chains.groupsMap) ids.push_back(id.Text());
    return ids;
}

}  // namespace

void EntityFilterEditorDialog::SetValue(const std::string& filter) {
    terms.clear();
    if (filter.empty()) return;
    for (std::string_view piece : Split(filter, ',')) {
        const Kind kind = piece.starts_with('#') ? Kind::Group : piece.starts_with('$') ? Kind::Chain : Kind::Type;
        if (kind != Kind::Type) piece.remove_prefix(1);
        const std::size_t colon = kind == Kind::Group ? piece.find(':') : piece.npos;
        const std::optional<int> count = colon == piece.npos ? std::nullopt : TryParseInt(piece.substr(colon + 1));
        terms.push_back({kind, std::string(count ? piece.substr(0, colon) : piece), count});
    }
}

std::string EntityFilterEditorDialog::GetValue() const {
    std::vector<Term> sorted = terms;
    StableSortBy(sorted, &Term::kind);
    std::vector<std::string> pieces;
    for (const auto& [kind, id, count] : sorted)
        pieces.push_back(kinds[static_cast<int>(kind)].sign + id + (count ? fmt::format(":{}", *count) : ""));
    return fmt::format("{}", fmt::join(pieces, ","));
}

bool EntityFilterEditorDialog::HasItem(Kind kind, std::string_view id) const {
    return std::ranges::any_of(terms, [&](const Term& term) {
        return term.kind == kind && (kind == Kind::Group ? Split(term.id, ':').front() : term.id) == id;
    });
}

std::vector<std::string> EntityFilterEditorDialog::Results(Kind kind) const {
    const std::string request = ToLower(search);
    std::multimap<std::size_t, std::string> byMatch;
    for (const std::string& id : CandidatesOf(kind))
        if (const std::size_t at = ToLower(id).find(request); at != id.npos && !HasItem(kind, id))
            byMatch.emplace(at, id);
    std::vector<std::string> results;
    for (const auto& [at, id] : byMatch)
        if (results.size() < mostResults) results.push_back(id);
    return results;
}

void EntityFilterEditorDialog::AddItem(Kind kind, const std::string& id) {
    if (HasItem(kind, id)) return;
    terms.push_back({kind, id});
    if (kind == Kind::Group) terms.back().count = groupCounts.try_emplace(id, 1).first->second;
}

void EntityFilterEditorDialog::Show(const std::string& filter) {
    SetValue(filter);
    ImGui::OpenPopup(title);
}

bool EntityFilterEditorDialog::Draw(std::string& filter) {
    ImGui::SetNextWindowPos(ImGui::GetMainViewport()->GetCenter(), ImGuiCond_Always, {0.5f, 0.5f});
    ImGui::SetNextWindowSize({660, 0});
    if (!ImGui::BeginPopupModal(title, nullptr, ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove)) return false;
    DrawTerms();
    if (ImGui::IsWindowAppearing()) ImGui::SetKeyboardFocusHere();
    Gui::LiveTextField("##search", search, 0, "search");
    ImGui::PushStyleColor(ImGuiCol_ChildBg, Gui::Colors::field);
    for (const Kind kind : {Kind::Type, Kind::Chain, Kind::Group}) {
        const char* heading = kinds[static_cast<int>(kind)].heading;
        if (kind != Kind::Type) ImGui::SameLine();
        ImGui::BeginChild(heading, {206, 400}, false, ImGuiWindowFlags_AlwaysUseWindowPadding);
        Gui::Text(heading, Gui::Colors::faint);
        for (const std::string& id : Results(kind))
            if (Gui::Selectable(id, false)) AddItem(kind, id);
        ImGui::EndChild();
    }
    ImGui::PopStyleColor();

    ImGui::SetCursorPosX(ImGui::GetContentRegionMax().x - 188);
    const bool cancelled = Gui::Button("Cancel", 90);
    ImGui::SameLine();
    const bool confirmed = Gui::Button("OK", 90, Gui::Colors::proceed);
    if (confirmed) filter = GetValue();
    if (confirmed || cancelled) ImGui::CloseCurrentPopup();
    ImGui::EndPopup();
    return confirmed;
}

// A click on a term removes it.
void EntityFilterEditorDialog::DrawTerms() {
    if (terms.empty()) {
        ImGui::AlignTextToFramePadding();
        Gui::Text("Without terms, the filter lets everything pass.", Gui::Colors::faint);
    }
    for (std::size_t i = 0; i < terms.size(); ++i) {
        Term& term = terms[i];
        const std::string label = fmt::format("{}{} ×", kinds[static_cast<int>(term.kind)].sign, term.id);
        if (i > 0) ImGui::SameLine();
        if (i > 0 && ImGui::GetContentRegionAvail().x < ImGui::CalcTextSize(label.c_str()).x + 70) ImGui::NewLine();
        ImGui::PushID(static_cast<int>(i));
        const bool removed = Gui::Button(label, 0, Gui::Colors::proceed);
        if (term.count) {
            ImGui::SameLine(0, 2);
            ImGui::SetNextItemWidth(40);
            if (Gui::IntField("##level", *term.count, 1)) groupCounts[term.id] = *term.count;
        }
        ImGui::PopID();
        if (removed) terms.erase(terms.begin() + i--);
    }
}

}  // namespace Editor
