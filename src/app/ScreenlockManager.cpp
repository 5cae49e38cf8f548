#include "app/ScreenlockManager.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/utils/EnumTools.h"

namespace App {

COMPONENT(ScreenLocker)
COMPONENT(ScreenlockManager)
APP_MODULE(ScreenlockManager, screenlocker)

void ScreenLocker::OnEnabled() {
    const auto show = [this](bool held) {
        if (content) content->SetActive(held);
    };
    whileEnabled += owners.ChangedEvent.Subscribe(show);
    show(owners.Composed());
}

void ScreenlockManager::OnCreated() {
    for (ScreenLocker* locker : Object().GetInTree<ScreenLocker>()) map[locker->type] = locker;
}

void ScreenlockManager::RemoveProcess(Owner process) {
    for (const auto [type, locker] : map) locker->owners.Remove(process);
}

ScreenLocker& ScreenlockManager::Locker(ScreenLockType type) {
    if (ScreenLocker** locker = map.Find(type)) return **locker;
    throw std::logic_error("The start scene has no overlay " + Orvalib::EnumTools::NameOf(type));
}

}  // namespace App
