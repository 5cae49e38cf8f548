// Extenders that show how full an entity is. Templates name them.
#include <limits>

#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/StageUtils.h"
#include "game/land/money/CurrencyStorageExpanderController.h"
#include "game/views/entity/GameEntityViewComponent.h"
#include "game/views/marks/GameLabels.h"

using Orvalib::Loc;

namespace Game {

ENUM(StorageState, Empty, Filled)

namespace {

std::vector<EntityStorage*> StoragesOf(const GameEntity& entity) {
    std::vector<EntityStorage*> storages;
    if (Storehouse* storehouse = entity.Get<Storehouse>())
        for (auto [nameHash, storage] : storehouse->storageMap) storages.push_back(&storage);
    return storages;
}

// A part of a picture with an empty and a filled look, such as one egg of a basket. Its animator has the states Empty
// and Filled, and the triggers SetEmpty and SetFilled.
class StorageViewItem : public Component {
public:
    Ref<Animator> animator;
    StorageState defaultState = StorageState::Filled;  // of a view without an entity
    FIELDS(StorageViewItem, animator, defaultState)

    void SetState(StorageState state, bool animate) {
        bufferedState = state;
        if (!Object().IsActiveInTree()) return;
        const bool filled = state == StorageState::Filled;
        const bool changes = std::exchange(currentState, state) != state;
        animator->ResetTriggers();
        if (animate && changes) animator->SetTrigger(Symbol(filled ? "SetFilled" : "SetEmpty"));
        else animator->Play(Symbol(filled ? "Filled" : "Empty"), 1);
    }

    void OnEnabled() override { SetState(bufferedState.value_or(defaultState), false); }

private:
    std::optional<StorageState> currentState;   // the one played last
    std::optional<StorageState> bufferedState;  // the one asked for last
};

// Counts the things in all storages of its entity.
class BaseStorageView : public GameEntityViewComponent {
public:
    EntityTypeList trackingEntityTypesNames;  // without any, all types count
    std::vector<Ref<StorageViewItem>> itemsUnderControl;
    FIELDS(BaseStorageView, trackingEntityTypesNames, itemsUnderControl)

    void Subscribe() override {
        for (EntityStorage* storage : StoragesOf(*gameEntity))
            whileShown += storage->UpdateEvent.Subscribe([this] { UpdateState(); });
        state = StateFor(Count());
        UpdateView(false);
    }

protected:
    virtual int StateFor(int count) const = 0;
    virtual void UpdateView(bool animate) = 0;

    int state = 0;

private:
    void UpdateState() {
        const int now = StateFor(Count());
        if (std::exchange(state, now) != now) UpdateView(true);
    }

    int Count() const {
        int sum = 0;
        for (const EntityStorage* storage : StoragesOf(*gameEntity))
            for (const auto [type, count] : storage->GetEntitiesAmount(trackingEntityTypesNames)) sum += count;
        return sum;
    }
};

// All items look filled while there is anything inside.
class StorageViewImageReplace : public BaseStorageView {
    int StateFor(int count) const override { return count != 0; }
    void UpdateView(bool animate) override {
        for (const auto& item : itemsUnderControl)
            item->SetState(state ? StorageState::Filled : StorageState::Empty, animate);
    }
};

// One item looks filled for each thing inside.
class StorageViewMultipleImages : public BaseStorageView {
    int StateFor(int count) const override { return count; }
    void UpdateView(bool) override {
        for (int i = 0; const auto& item : itemsUnderControl)
            item->SetState(i++ < state ? StorageState::Filled : StorageState::Empty, false);
    }
};

// Shrinks a part of the view as the entity is used up. The last thing taken changes nothing: the entity goes with it.
class ExhaustibleResourceViewBase : public GameEntityViewComponent {
public:
    Ref<SceneObject> scaleTarget;
    FIELDS(ExhaustibleResourceViewBase, scaleTarget)

protected:
    virtual int GetAmountLeft() const = 0;

    void UpdateScale() {
        const int collected = totalAmount - GetAmountLeft();
        const float share =
            totalAmount > 0 ? Clamp01(static_cast<float>(collected) / static_cast<float>(totalAmount)) : 0;
        if (share >= 1) return;
        const float scale = AnimationsConfig::Current().manufactureViewConfig.scaleByResourceLeft.Evaluate(share);
        scaleTween.Kill();
        scaleTween = Tween::Scale(*scaleTarget, Vector3(scale), 0.3f);
    }

    int totalAmount = 0;

private:
    Tween scaleTween;
};

// For what is full at first and is never refilled.
class ExhaustibleResourceViewStorage : public ExhaustibleResourceViewBase {
public:
    void Subscribe() override {
        for (EntityStorage* storage : StoragesOf(*gameEntity))
            whileShown += storage->UpdateEvent.Subscribe([this] { UpdateScale(); });
        UpdateScale();
    }

private:
    void OnInit(GameEntity& entity) override {
        totalAmount = 0;
        for (const auto [name, config] : entity.description.storages)
            totalAmount += config.initialFill.GetRandomValue();
    }

    int GetAmountLeft() const override {
        int packs = 0;
        for (const EntityStorage* storage : StoragesOf(*gameEntity)) packs += storage->Amount();
        return packs;
    }
};

// For what makes only so many things in its life.
class ExhaustibleResourceViewManufacture : public ExhaustibleResourceViewBase {
public:
    // A new entity gets its view before its processes get their storages.
    void Subscribe() override {
        Manufacture* manufacture = gameEntity->Get<Manufacture>();
        if (!manufacture) return;
        if (counted) return Follow();
        whileShown += manufacture->InitedEvent.Subscribe([this](Manufacture&) { OnManufactureInited(); });
        if (manufacture->processList.front()->storage) OnManufactureInited();
    }

private:
    void OnInit(GameEntity&) override { counted = false; }

    void OnManufactureInited() {
        counted = true;
        totalAmount = 0;
        for (const ManufactureProcess* process : Limited())
            totalAmount += process->productionLimit + process->storage->Amount();
        Follow();
    }

    void Follow() {
        for (const ManufactureProcess* process : Limited())
            whileShown += process->storage->RemovedEvent.Subscribe([this](const EntityPack&) { UpdateScale(); });
        UpdateScale();
    }

    int GetAmountLeft() const override {
        int left = 0;
        for (const ManufactureProcess* process : Limited())
            left += process->productionLimit - process->productionCount + process->storage->Amount();
        return left;
    }

    std::vector<ManufactureProcess*> Limited() const {
        std::vector<ManufactureProcess*> processes = gameEntity->Get<Manufacture>()->processList;
        std::erase_if(processes, [](const ManufactureProcess* process) {
            return process->productionLimit < 0 || process->productionLimit == std::numeric_limits<int>::max();
        });
        return processes;
    }

    bool counted = false;
};

// Says by how much a statue has raised the limit of the purse. In other worlds than the garden that ends with the
// visit, so there it says nothing.
class StorageExpanderView : public GameEntityViewComponent {
public:
    void Subscribe() override {
        whileShown += GameManager::current->Get<CurrencyStorageExpanderController>()->ExpanderAddedEvent.Subscribe(
            [this](GameEntity& entity) {
                if (&entity == gameEntity.Get()) StartRoutine(ShowIncrease());
            });
    }

private:
    static std::string GetText(const EntityDescription& description) {
        if (description.currencyPile.IsEmpty()) return {};
        const auto [currency, amount] = *description.currencyPile.begin();
        return Loc::Str("storage_expander_value_to_limit", amount, currency);
    }

    // A new entity has its place only a frame later.
    Routine ShowIncrease() {
        co_await NextFrame();
        if (!gameEntity || !StageUtils::IsGarden()) co_return;
        GameManager::current->Get<GameCellLabelsController>()->ShowLabel(
            GameLabel::storageExpander, gameEntity->GetCell(), GetText(gameEntity->description));
    }
};

}  // namespace

COMPONENT(ExhaustibleResourceViewManufacture)
COMPONENT(ExhaustibleResourceViewStorage)
COMPONENT(StorageExpanderView)
COMPONENT(StorageViewImageReplace)
COMPONENT(StorageViewItem)
COMPONENT(StorageViewMultipleImages)

}  // namespace Game
