#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "game/core/LazyEntity.h"
#include "game/data/EntityFilter.h"
#include "game/data/formulas/DropFormula.h"

namespace Game {

// What comes out of something at once: the whole of a chest, one egg of a basket.
using EntityPack = std::vector<LazyEntity>;

EntityPack PackOf(const EntityTypeList& types);
EntityPack PackOf(const Entities& entities);
inline EntityPack PackOf(const DropFormula& formula) { return PackOf(formula.GenerateResult()); }  // one roll
EntityTypeList TypesOf(const EntityPack& pack);

// Anything that packs are taken from. Amounts count packs, not what is in them.
class IEntitySource {
public:
    using Counts = OrderedMap<EntityType, int>;

    virtual ~IEntitySource() = default;

    virtual int Amount() const = 0;
    virtual int Limit() const = 0;
    virtual bool IsEmpty() const = 0;
    virtual bool HasFreeSpace() const = 0;

    virtual std::optional<EntityPack> TryExtract() = 0;
    // What the source gives next: a copy of that pack. It takes nothing out, and is no bonus, whatever its name says.
    virtual std::optional<EntityPack> TryExtractBonus() const = 0;
    // These put a pack at the front or at the back, ignoring the limit.
    virtual void Restore(EntityPack) {}
    virtual void Add(EntityPack) {}
    virtual void Clear() {}

    // The type of what comes out next.
    virtual EntityType GetPreviewType() const = 0;
    EntityTypeList FirstPackPreview() const { return TypesOf(TryExtractBonus().value_or(EntityPack())); }
    virtual bool HasContentNotInBlacklist(const EntityFilter& blacklist) const = 0;
    // Counts the entities in all packs. With no types given, it counts every type that it has held.
    virtual Counts GetEntitiesAmount(const EntityTypeList& types = {}) const = 0;

    Event<const EntityPack&> AddedEvent;
    Event<const EntityPack&> RemovedEvent;
    Event<> UpdateEvent;  // after either
};

// A named place inside an entity, saved with it. The first pack is the next to come out.
class EntityStorage final : public IEntitySource {
public:
    // Call it after setting `limit` or `content`. Until then the storage gives and takes nothing, as does a saved
    // storage that the table no longer names.
    void Init();

    int Amount() const override { return static_cast<int>(Packs().size()); }
    int Limit() const override { return limit; }
    bool IsEmpty() const override { return isEmpty; }
    bool HasFreeSpace() const override { return hasFreeSpace; }

    std::optional<EntityPack> TryExtract() override;
    std::optional<EntityPack> TryExtractBonus() const override;
    void Restore(EntityPack pack) override { Insert(0, std::move(pack)); }
    void Add(EntityPack pack) override { Insert(Amount(), std::move(pack)); }
    void Clear() override;

    EntityType GetPreviewType() const override;
    bool HasContentNotInBlacklist(const EntityFilter& blacklist) const override;
    Counts GetEntitiesAmount(const EntityTypeList& types = {}) const override;

    // Makes the storage give these packs instead, for a tutorial. The real content is kept untouched, and no event is
    // raised.
    void SetOverride(std::vector<EntityPack> packs);
    void ClearOverride();

    int nameHash = 0;
    int limit = 0;
    std::vector<EntityPack> content;
    FIELDS(EntityStorage, nameHash, limit, content, Named("HasPlace", hasPlace))

private:
    const std::vector<EntityPack>& Packs() const { return contentOverride ? *contentOverride : content; }
    std::vector<EntityPack>& Packs() { return contentOverride ? *contentOverride : content; }
    void Insert(int place, EntityPack pack);
    void Count(const EntityPack& pack, int each);
    void UpdateFlags();

    std::optional<std::vector<EntityPack>> contentOverride;
    Counts contentMap;
    bool isEmpty = true, hasFreeSpace = false;
    bool hasPlace = false;  // only for the save
};

// It never runs out: every pack is a new roll of its formula.
class InfiniteEntitySource final : public IEntitySource {
public:
    explicit InfiniteEntitySource(DropFormula formula)
        : formula(std::move(formula)), products(this->formula.GetAllPossibleProducts()) {}

    int Amount() const override { return endless; }
    int Limit() const override { return endless; }
    bool IsEmpty() const override { return false; }
    bool HasFreeSpace() const override { return true; }
    std::optional<EntityPack> TryExtract() override;
    std::optional<EntityPack> TryExtractBonus() const override { return PackOf(formula); }
    EntityType GetPreviewType() const override { return formula.GetPreview(); }
    bool HasContentNotInBlacklist(const EntityFilter& blacklist) const override;
    Counts GetEntitiesAmount(const EntityTypeList& = {}) const override;

private:
    static constexpr int endless = std::numeric_limits<int>::max();

    DropFormula formula;
    EntityTypeList products;
};

// Stands in for a storage that an entity does not have: it gives nothing and takes nothing.
class EmptyEntitySource final : public IEntitySource {
public:
    static EmptyEntitySource& Instance();

    int Amount() const override { return 0; }
    int Limit() const override { return 0; }
    bool IsEmpty() const override { return true; }
    bool HasFreeSpace() const override { return false; }
    std::optional<EntityPack> TryExtract() override { return {}; }
    std::optional<EntityPack> TryExtractBonus() const override { return {}; }
    EntityType GetPreviewType() const override { return {}; }
    bool HasContentNotInBlacklist(const EntityFilter&) const override { return false; }
    Counts GetEntitiesAmount(const EntityTypeList& types = {}) const override;
};

}  // namespace Game
