#include "app/config/FeaturesManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/Log.h"

using namespace Orvalib;

namespace App {

APP_MODULE(FeaturesManager, features, resourceProvider)

bool FeaturesManager::IsFeatureEnabled(std::string_view featureName) const {
    const FeatureConfig* feature = features.Find(featureName);
    return feature && feature->enabled;
}

Decimal FeaturesManager::GemMultiplier() const {
    if (!IsFeatureEnabled(Features::GemsX5)) return 1;
    const Decimal multiplier = TryGetFeatureParam<Decimal>(Features::GemsX5).value_or(1);
    return multiplier > 0 ? multiplier : 1;
}

void FeaturesManager::Validate() const {
    std::vector<std::string_view> missing, unknown;
    for (const std::string_view name : Features::all)
        if (!features.Contains(name)) missing.push_back(name);
    for (const auto [name, feature] : features)
        if (!std::ranges::count(Features::all, name)) unknown.push_back(name);
    if (!missing.empty()) LogError("Some feature names are missing in the config: {}", fmt::join(missing, ", "));
    if (!unknown.empty()) LogError("Some feature names are missing in Features class: {}", fmt::join(unknown, ", "));
}

void FeaturesManager::SetFromCsv(std::string_view csv, std::string_view asset) {
    const auto rows = ParseUtils::ToList<FeatureConfig>(CsvModel(csv, asset));
    for (const FeatureConfig& row : rows)
        if (std::ranges::count(rows, row.name, &FeatureConfig::name) > 1)
            throw DataError(fmt::format("{}: the feature '{}' is there twice", asset, row.name));
    for (const FeatureConfig& row : rows) features[row.name] = row;
}

}  // namespace App
