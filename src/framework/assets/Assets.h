#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Types.h"

// How content reaches those who read it. It is sorted by asset type; at the start of the game every asset user is
// handed each package that holds one of its types.
//
//     struct SpeechManager : BaseAppModule, TablesUser {
//         SpeechManager() { UseTables(AssetType::KeepersSelectionSpeeches, &SpeechManager::AddTable); }
//         void AddTable(std::string_view csv, std::string_view asset);
//     };
namespace Orvalib {

// The framework's own asset types.
namespace AssetType {
inline constexpr std::string_view Sound = "Sound";
inline constexpr std::string_view AnalyticsCSV = "AnalyticsCSV";
inline constexpr std::string_view Localization = "Localization";
}  // namespace AssetType

// Bytes of content stay readable until the game ends, whatever becomes of their package.
struct Asset {
    std::string name;
    std::string_view bytes;
};

class AssetLink;

// A package of content. It lives as long as the resource manager.
class IAssetSource {
public:
    virtual ~IAssetSource() = default;

    // Both in the package's order. ReadAll is for what is read once: it leaves nothing in use.
    std::vector<Asset> ReadAll(std::string_view contentType);
    std::vector<AssetLink> LoadList(std::string_view contentType);

    // Keeps the package open from the end of start-up on.
    virtual void StayLoaded() {}
    // Keeps the package open until the end of start-up.
    virtual void DoNotDestroy() {}

protected:
    friend class AssetLink;
    virtual std::vector<std::string> Names(std::string_view type) const = 0;
    virtual std::optional<std::string_view> UseAsset(std::string_view type, std::string_view name) = 0;
    virtual void UnloadAsset(std::string_view, std::string_view) {}
    virtual bool IsLoaded() const { return true; }
    virtual void LoadBundleFromDisk() {}
};

// One asset of a package, to be fetched when it is needed.
class AssetLink {
public:
    AssetLink() = default;
    AssetLink(IAssetSource& source, std::string_view type, std::string name)
        : assetName(std::move(name)), source(&source), type(type) {}

    // Counts one use, which keeps the package open. None when the package cannot be opened.
    std::optional<std::string_view> Get() const { return source->UseAsset(type, assetName); }
    // Gives up one use.
    void Unload() const { source->UnloadAsset(type, assetName); }

    bool IsSourceLoaded() const { return source->IsLoaded(); }
    void LoadSource() const { source->LoadBundleFromDisk(); }

    std::string assetName;

private:
    IAssetSource* source = nullptr;
    std::string type;
};

using AssetMap = OrderedMap<std::string, AssetLink>;

// A factory, or a module of the application, that takes content.
class IAssetsUser {
public:
    virtual std::vector<std::string_view> AssetTypes() const = 0;
    // An exception thrown here is logged, and skips only the rest of this call.
    virtual void AddPackage(IAssetSource& package) = 0;

protected:
    ~IAssetsUser() = default;
};

// An asset user that reads each table once. An exception from a table is logged, and costs only that table.
class TablesUser : public IAssetsUser {
public:
    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(IAssetSource& package) override;

protected:
    // Called by the constructor, once for each type. A package's types are read in the order of these calls.
    template <class User>
    void UseTables(std::string_view assetType, void (User::*add)(std::string_view bytes, std::string_view asset)) {
        uses.emplace_back(assetType, static_cast<Add>(add));
    }

private:
    using Add = void (TablesUser::*)(std::string_view bytes, std::string_view asset);
    std::vector<std::pair<std::string_view, Add>> uses;
};

// Names an asset that belongs to one bundle: "name@bundleName".
struct AssetKey {
    std::string name;
    std::string bundleName;

    std::string ToText() const { return bundleName.empty() ? name : name + '@' + bundleName; }
    void FromText(std::string_view text);
};

// The rows of a table as an asset in MessagePack holds them.
template <class Row>
struct ParsedCSVListWrapper {
    std::vector<Row> rows;

    FIELDS(ParsedCSVListWrapper, rows)
};

}  // namespace Orvalib
