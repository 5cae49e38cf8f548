#include "wiki/ui/CreatureEditDialog.h"

#include "engine/data/Text.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/data/StageUtils.h"

using namespace Game;

namespace App {
namespace {

CreatureEditDialogData Sample() {
    GameContentLayer& layer = *GameManager::current->contentLayer;
    GameEntity* keeper = layer.TryFindGameEntity(EntityFilter::Keepers());
    return {keeper ? keeper : layer.Create("Keeper_1_2", {})};
}

}  // namespace

DIALOG(CreatureEditDialog, Sample)

void CreatureEditDialog::OnSetData() {
    preview->SetEntity(data.entity->Type());
    keeperStats->SetEntity(data.entity.Get());
    nameInputField->characterLimit = longestName;
    nameInputField->SetTextSilently(data.entity->metaData->name);
}

void CreatureEditDialog::Prepare() {
    OnClick(confirmButton, [this] { Confirm(); });
}

void CreatureEditDialog::OnShown() {
    nameInputField->BeginEditing();
    nameInputField->SelectAll();
}

// A name of nothing but blanks would leave the card without a title, so it counts as empty.
void CreatureEditDialog::Confirm() {
    if (data.entity) {
        const std::string& typed = nameInputField->Text();
        GameManager::current->Get<EntityMetaDataController>()->ApplyName(*data.entity,
                                                                         Trim(typed).empty() ? "" : typed);
        StageUtils::SaveWorld();
    }
    Finish(true);
}

}  // namespace App
