#include "app/NativeFeaturesManager.h"

#include "app/AppManager.h"
#include "engine/input/Input.h"

namespace App {

Routine BackButtonFeature::WatchKey() {
    while (true) {
        if (Input::Current().WentDown(Key::Escape) && !backButtonLock.Composed()) PressEvent.Invoke(true);
        co_await NextFrame();
    }
}

APP_MODULE(NativeFeaturesManager, nativeFeatures)

Routine NativeFeaturesManager::Init() {
    backButton.Init(*this);
    isInitialized = true;
    co_await NextFrame();
}

}  // namespace App
