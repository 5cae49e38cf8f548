#include "app/ScreenlockManager.h"

#include "app/AppManager.h"
#include "app/NativeFeaturesManager.h"
#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "framework/utils/EnumTools.h"

namespace App {

COMPONENT(ScreenLocker)
COMPONENT(ScreenlockManager)
APP_MODULE(ScreenlockManager, screenlocker)

void ScreenLocker::OnEnabled() {
    whileEnabled += owners.ChangedEvent.Subscribe([this](bool held) { held ? Cover() : Clear(); });
    content->Object().SetActive(owners.Composed());
}

void ScreenLocker::Cover() {
    AppManager::nativeFeatures->BackButton().LockBackButton(this);
    Tween::KillAll(*content);
    content->alpha = 1;
    content->blocksPointer = true;
    content->Object().SetActive(true);
}

void ScreenLocker::Clear() {
    constexpr float seconds = 0.3f;
    AppManager::nativeFeatures->BackButton().UnlockBackButton(this);
    content->blocksPointer = false;
    Tween::Field(*content, content->alpha, 0, seconds).OnComplete([this] { content->Object().SetActive(false); });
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
