#pragma once

#include <optional>

#include "app/assets/AssetType.h"
#include "app/config/Features.h"
#include "engine/data/Decimal.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/tables/ParseUtils.h"

namespace App {

struct FeatureConfig {
    std::string name;
    bool enabled = false;
    std::string param;

    FIELDS(FeatureConfig, name, enabled, param)
};

// Which features are switched on, as content/tables/features.yaml and later packages say. What no table names is off.
class FeaturesManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    FeaturesManager() { UseTables(AssetType::FeaturesConfig, &FeaturesManager::SetFromCsv); }

    bool IsFeatureEnabled(std::string_view featureName) const;

    // The feature's parameter, even if the feature is off. An empty cell is none.
    template <class T>
    std::optional<T> TryGetFeatureParam(std::string_view featureName) const {
        const FeatureConfig* feature = features.Find(featureName);
        T value{};
        if (!feature || feature->param.empty() || !Orvalib::ParseUtils::TryConvert(feature->param, value)) return {};
        return value;
    }

    // All prices in gems are multiplied by this: the parameter of GemsX5, or 1 while that is off or has no sound one.
    Decimal GemMultiplier() const;

    // Logs the names that only the table or only the game knows.
    void Validate() const;

    // Throws DataError, and changes nothing, when the table names a feature twice.
    void SetFromCsv(std::string_view csv, std::string_view asset);

private:
    OrderedMap<std::string, FeatureConfig> features;
};

}  // namespace App
