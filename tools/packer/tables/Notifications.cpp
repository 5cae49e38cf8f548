// What calls the player back: notifications.yaml.

#include "app/assets/AssetType.h"
#include "framework/utils/EnumTools.h"
#include "game/notifications/NotificationManager.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

void PackNotifications(Packer& packer) {
    const YamlFile file(packer, "tables/notifications.yaml");
    const auto defaults = file.As<NotificationInfo>(file.root["all"]);
    std::vector<NotificationInfo> rows;
    for (const auto& [name, cells] : file.MapsIn(file.root)) {
        if (name.Scalar() == "all") continue;
        NotificationInfo& row = rows.emplace_back(file.As(cells, defaults));
        row.id = name.Scalar();
        if (row.rangeHours && (row.rangeHours->min > row.rangeHours->max || row.rangeHours->max > 23))
            file.Refuse(cells["rangeHours"] ? cells["rangeHours"] : file.root["all"]["rangeHours"],
                        "rangeHours goes from an hour to a later one, up to 23");
        for (int variant = 1; variant <= row.availableLocalizations; ++variant)
            for (const char* part : {"header", "text"})
                packer.Require(NameKind::text, fmt::format("{}_{}_{}", row.id, variant, part), file.PlaceOf(name));
    }
    for (const NotificationType type : Orvalib::EnumTools::GetValues<NotificationType>())
        if (type != NotificationType::Unknown && std::ranges::count(rows, type, &NotificationInfo::type) != 1)
            packer.Refuse({file.file}, "{} needs exactly one row", Orvalib::EnumTools::NameOf(type));
    packer.Write(AssetType::NotificationsConfig, "notifications", ToCsv(rows));
}

const Step step("settings", 40, PackNotifications);

}  // namespace
}  // namespace Pack
