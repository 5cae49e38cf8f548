#include "sales/SaleTrigger.h"

namespace App {

void SaleTriggerCondition::Start(SaleContext started) {
    context = started;
    OnStart();
}

void SaleTriggerCondition::Stop() {
    whileStarted.Clear();
    OnStop();
    context = {};
}

void SaleTrigger::SetNextCondition() {
    if (index + 1 >= std::ssize(conditions)) return;
    conditions[index++]->Stop();
    if (context.sale) conditions[index]->Start(context);
}

void SaleTrigger::SetState(int saved) {
    const bool inRange = saved >= 0 && saved < std::ssize(conditions);
    if (!inRange) LogError("Sale trigger conditions index is out of range");
    index = inRange ? saved : 0;
}

}  // namespace App
