#include "devtools/stats/StatisticsStorageManager.h"

#include <ranges>

#include "app/AppManager.h"
#include "framework/GameConfig.h"
#include "framework/persistence/PersistenceManager.h"
#include "levels/StatisticsController.h"

using namespace Orvalib;
using Game::StatisticsController;

namespace App {
namespace {

struct StatisticsStorage {
    std::vector<std::string> statistics;  // the oldest first
    std::optional<std::string> statisticsTitles;
    FIELDS(StatisticsStorage, statistics, statisticsTitles)
};

class StatisticsStorageManager : public IStatisticsStorageManager {
public:
    static constexpr int MAX_SIZE_OF_STORAGE = 50;

    void Prepare() override {
        PersistenceManager::TryLoad(storage, persistenceKey);
        untilDestroyed += StatisticsController::AttemptEndEvent.Subscribe([this](const StatisticsController& level) {
            SetTitles(StatisticsController::GetStatisticsTitles());
            AddStatisticsToStorage(level.GetStatisticsTsv());
        });
    }

    void AddStatisticsToStorage(std::string line) override {
        std::vector<std::string>& lines = storage.statistics;
        lines.push_back(std::move(line));
        if (std::ssize(lines) > MAX_SIZE_OF_STORAGE) lines.erase(lines.begin(), lines.end() - MAX_SIZE_OF_STORAGE);
        PersistenceManager::Save(storage, persistenceKey, true);
    }

    void SetTitles(std::string titles) override { storage.statisticsTitles = std::move(titles); }

    std::string GetCertainAmountOfStatistics(int amount) const override {
        std::string text = storage.statisticsTitles.value_or("") + '\n';
        for (const std::string& line : storage.statistics | std::views::reverse | std::views::take(std::max(amount, 0)))
            text += line + '\n';
        return text;
    }

private:
    const PKey persistenceKey = PKey::Create("statisticsStorage", PKey::Type::Game);
    StatisticsStorage storage;
};

class StatisticsStorageManagerDummy : public IStatisticsStorageManager {
    void AddStatisticsToStorage(std::string) override {}
    void SetTitles(std::string) override {}
    std::string GetCertainAmountOfStatistics(int) const override { return {}; }
};

const AppModule storageModule("statisticsStorageManager", [](SceneObject* root) {
    IStatisticsStorageManager*& manager = AppManager::statisticsStorageManager;
    if (!root) manager = nullptr;
    else if (GameConfig::buildConfig.DevBuild()) manager = &AppManager::AddModule<StatisticsStorageManager>(*root);
    else manager = &AppManager::AddModule<StatisticsStorageManagerDummy>(*root);
});

}  // namespace
}  // namespace App
