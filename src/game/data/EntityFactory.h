#pragma once

#include "framework/assets/BaseFactory.h"
#include "game/data/EntityDescription.h"
#include "game/data/tables/CSVChainsMap.h"

namespace Game {

// The catalogue: a description of every entity type, and the chains that they form. A level may have its own
// description of a type, which answers while that level runs. Look-ups allocate nothing.
class EntityFactory : public Orvalib::BaseFactory {
public:
    EntityFactory();
    ~EntityFactory() override;

    // The catalogue that was created last: the running game's, a test's or the packer's. Throws when there is none.
    static EntityFactory& Current();

    // All of these give none for a type that the catalogue lacks.
    const EntityDescription* GetEntityDescription(EntityType type) const;
    const EntityDescription* GetEntityDescription(EntityType type, std::string_view stageId) const;
    const GameEntityChain* TryGetChain(EntityType type) const;
    const GameEntityChain* GetChainOf(EntityType type) const;  // logs an error when its chain is missing
    int ShownLevel(EntityType type) const;                     // 0 in a chain where nothing merges, such as baskets

    // These never see what levels override.
    const OrderedMap<EntityType, EntityDescription>& Descriptions() const { return descriptions; }
    EntityTypeList GetTypes(const std::function<bool(const EntityDescription&)>& passes = {}) const;
    bool ValidateType(EntityType type) const { return descriptions.Contains(type); }
    std::vector<const EntityDescription*> GetAllKeepers() const;

    bool IsKeeper(EntityType type) const;
    bool IsEgg(const EntityDescription& description) const;
    // The basket of eggs from which a keeper such as Keeper_6_2 comes; none for other names. A keeper is premium when
    // the market sells that basket.
    static EntityType BasketOfKeeper(EntityType keeper);

    // Asserts that every description is sound.
    void Validate() const override;

    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;
    Routine OnInit() override;

    // For filling the catalogue: chains first, then entities, then Complete. A table whose name ends in #<stage id>
    // holds the overrides of that level. A row that cannot be read is logged and left out.
    void AddChainTable(std::string_view text, std::string_view asset);
    void AddEntityTable(std::string_view bytes, std::string_view asset);
    void Register(EntityDescription description, std::string_view levelId = {});
    void Complete();

    CSVChainsMap chains;

private:
    void Prepare(EntityDescription& description) const;

    OrderedMap<EntityType, EntityDescription> descriptions;
    OrderedMap<std::string, OrderedMap<EntityType, EntityDescription>> levelOverrides;
    OrderedSet<EntityType> keepers;
    EntityFactory* before;  // is the current one again when this one goes
};

}  // namespace Game
