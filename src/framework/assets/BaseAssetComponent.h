#pragma once

#include "engine/scene/Pool.h"
#include "framework/assets/Assets.h"
#include "framework/modules/BaseComponent.h"

namespace Orvalib {

// The root of whatever a view factory makes: an entity's view, a dialog, a tab, an arrow.
class BaseAssetComponent : public BaseComponent {
public:
    // Whether it belongs to the content of one bundle, as the dialogs of a live event do.
    virtual bool BundleDependent() const { return false; }
    // Returns what is wrong with the template, or an empty text. The packer calls it when all fields are set and no
    // hook has run.
    virtual std::string ValidateAssetConfiguration() const { return {}; }

    void SetPool(PoolList* list) { pool = list; }
    // Returns the object to its pool; without a pool it is destroyed.
    virtual void RemoveToPool() {
        if (pool) pool->ToPool(Object());
        else Object().Destroy();
    }

    AssetKey assetKey;  // of its template

protected:
    Ref<PoolList> pool;
};

}  // namespace Orvalib
