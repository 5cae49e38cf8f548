#pragma once

#include <memory>

#include "engine/core/Event.h"
#include "game/data/GameCondition.h"

namespace Game {
class GameManager;
}

namespace App {

class Sale;

// What a running condition may ask: its sale, and the world in which that plays.
struct SaleContext {
    Sale* sale = nullptr;
    Game::GameManager* Manager = nullptr;
};

// Something that must hold before a sale can start. SaleConditions.h has the kinds. Asking may use up an occurrence
// that the condition has noted, so only the scheduler asks, and the order of conditions matters.
class SaleTriggerCondition {
public:
    explicit SaleTriggerCondition(std::string name) : name(std::move(name)) {}
    virtual ~SaleTriggerCondition() = default;

    void Start(SaleContext started);
    void Stop();
    bool IsTrue() { return context.sale && TriggerCondition(); }
    // In words, what made it true when it was last asked. For the log.
    virtual std::string Reason() const { return name; }

    // All that it names of the tables, as the packer checks it.
    std::vector<Game::GameCondition> named;

protected:
    virtual void OnStart() {}
    virtual void OnStop() {}
    virtual bool TriggerCondition() = 0;

    SaleContext context;  // empty unless it is started
    Subscriptions whileStarted;

private:
    const std::string name;
};
using SaleCondition = std::unique_ptr<SaleTriggerCondition>;
using SaleConditions = std::vector<SaleCondition>;

// Notes an occurrence, and is true for the first who asks afterwards.
class SaleTriggerOnceCondition : public SaleTriggerCondition {
public:
    using SaleTriggerCondition::SaleTriggerCondition;

protected:
    void OnStop() override { isComplete = false; }
    bool TriggerCondition() override { return std::exchange(isComplete, false); }

    bool isComplete = false;
};

// The conditions of a sale's first activation, of its second, and so on. The last one stays for all later ones.
class SaleTrigger {
public:
    explicit SaleTrigger(SaleConditions conditions) : conditions(std::move(conditions)) {}

    void Start(SaleContext started) { conditions[index]->Start(context = started); }
    void Stop() {
        conditions[index]->Stop();
        context = {};
    }
    bool IsActive() { return conditions[index]->IsTrue(); }
    std::string Reason() const { return conditions[index]->Reason(); }
    void SetNextCondition();

    int GetState() const { return index; }
    // Before Start. An index out of range is logged, and the trigger begins anew.
    void SetState(int saved);

private:
    const SaleConditions conditions;
    int index = 0;
    SaleContext context;
};

}  // namespace App
