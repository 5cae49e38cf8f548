/*
 * Packs a tree of objects into bytes and makes trees from such bytes, or straight from a living
 * tree. Pack writes the objects depth first, each followed by its components; the constructor
 * turns the bytes into a Plan once, with names looked up, and every instantiation replays that
 * plan. On both paths the objects and components exist before references are set, and the root
 * stays off until then. Packed references are numbers into a list of objects followed by
 * components, so Pack and InstantiateInactive must build that list alike.
 */
#include "engine/scene/Template.h"

#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/scene/PackedFields.h"

namespace {

// What an object has of its own, beside its name.
struct Placing {
    // Pack writes this struct byte for byte and Plan reads it back so, which makes the order and
    // types of its members part of the packed format.
    std::uint32_t parent;  // its place among the objects; the root, which is the first, has none
    std::int32_t layer;
    std::uint32_t active;
    Vector3 position;
    float rotation;
    Vector3 scale;

    static Placing Of(const SceneObject& object, std::uint32_t parent) {
        return {parent, object.layer, object.IsActive(), object.localPosition, object.localRotation, object.localScale};
    }

    // The root of a new tree stays switched off until the tree is whole.
    SceneObject& Make(SceneObject& under, std::string_view name, bool isRoot) const {
        SceneObject& object = under.AddChild(std::string(name));
        object.layer = layer;
        object.localPosition = position;
        object.localRotation = rotation;
        object.localScale = scale;
        object.SetActive(active && !isRoot);
        return object;
    }
};

// The objects of a tree, depth first.
struct FlatTree {
    explicit FlatTree(const SceneObject& root) { Add(root, 0); }

    // An object takes its place before its children do, so a parent's number is always below
    // theirs.
    void Add(const SceneObject& object, std::uint32_t parent) {
        const auto place = static_cast<std::uint32_t>(objects.size());
        objects.push_back({&object, Placing::Of(object, parent)});
        for (const auto& child : object.Children()) Add(*child, place);
    }

    std::vector<std::pair<const SceneObject*, Placing>> objects;
};

// The templates that were asked for.
struct Templates {
    OrderedMap<Symbol, std::unique_ptr<Template>> known;
    std::vector<std::unique_ptr<Template>> outdated;  // somebody may still hold one

    Subscription contentChanged = Content::Current().ChangedEvent.Subscribe([this] {
        for (auto [name, each] : known) outdated.push_back(std::move(each));
        known.Clear();
    });
};

// Writes the class name, the enabled flag, then pairs of field name and value, closed by an empty
// name.
void PackComponent(FieldWriter& out, Component& component, std::span<const Referable* const> things) {
    const ComponentClass* itsClass = ComponentClass::Find(typeid(component));
    if (!itsClass) throw DataError(ShortClassName(typeid(component)) + " has no COMPONENT line");
    out.Text(itsClass->name);
    out.Count(component.IsEnabled());
    if (itsClass->type) {
        const RecordInfo& record = itsClass->type->record();
        for (const FieldInfo& field : record.fields) {
            const void* value = field.In(itsClass->fieldsOf(component));
            // A field left out keeps what a new component has, since instantiation touches only
            // the fields that were packed.
            if (!field.saved || Equal(*field.type, value, field.In(record.defaults))) continue;
            // A writer of its own gives the value a length in front, by which Plan can cut it out
            // without decoding it.
            FieldWriter packed(things);
            packed.Value(*field.type, value);
            out.Text(field.name);
            out.Text(packed.bytes);
        }
    }
    out.Text("");
}

using Copies = OrderedMap<const Referable*, Referable*>;

// Goes down through records and containers and rebinds each reference whose target has a copy.
// Sets are passed over.
void PointToCopies(const TypeInfo& type, void* value, const Copies& copies) {
    if (type.bind) {
        if (Referable* const* copy = copies.Find(type.target(value))) type.bind(value, *copy);
    } else if (type.kind == Kind::Record) {
        for (const FieldInfo& field : type.record().fields) PointToCopies(*field.type, field.In(value), copies);
    } else if (type.element && type.kind != Kind::Set) {
        for (Elements all(type, value); all.Next();) PointToCopies(*all.type, const_cast<void*>(all.value), copies);
    }
}

// No hook runs in a tree that is switched off.
const AssetCheck check(Template::assetType, [](std::string_view bytes) {
    // An unknown name of a component or of its field throws from the constructor; a reference that
    // does not fit is only logged while the tree is made.
    Template("of a download", bytes).InstantiateInactive(Frame::Current().Root()).Destroy();
});

}  // namespace

// The packed bytes with every name looked up. Its things are the objects and then the components, each in order.
struct Template::Plan {
    struct Object {
        // This name, like the field values below, is a view into the packed bytes, which is why
        // they have to outlive the template.
        std::string_view name;
        Placing placing;
    };
    struct Part {
        std::size_t object;
        const ComponentClass* itsClass;
        bool enabled;
    };
    struct Field {
        std::size_t part;
        const FieldInfo* info;
        std::size_t offset;  // from the beginning of the component's fields
        std::string_view value;
    };

    explicit Plan(FieldReader in) {
        for (std::size_t left = in.Count(); left > 0; --left) {
            in.Plain(objects.emplace_back(Object{in.Text()}).placing);
            // A parent must already be made when its child is. For the third object the size is 3
            // and its own place 2, so only 0 and 1 pass. The root is exempt, as its parent number
            // is not used.
            if (objects.size() > 1 && objects.back().placing.parent >= objects.size() - 1)
                throw DataError("an object comes before its parent");
            for (std::size_t partsLeft = in.Count(); partsLeft > 0; --partsLeft) ReadPart(in);
        }
        if (objects.empty()) throw DataError("it has no root");
    }

    void ReadPart(FieldReader& in) {
        const std::string_view className = in.Text();
        const ComponentClass* itsClass = ComponentClass::Find(className);
        if (!itsClass) throw DataError(fmt::format("there is no component {}", className));
        parts.push_back({objects.size() - 1, itsClass, in.Count() != 0});
        for (std::string_view name; !(name = in.Text()).empty();) {
            const int place = itsClass->type ? itsClass->type->record().Find(name) : -1;
            if (place < 0) throw DataError(fmt::format("{} has no field '{}'", className, name));
            AddField(itsClass->type->record().fields[place], in.Text());
        }
    }

    // The numbers of a colour, a vector and the like are fields of their own here.
    void AddField(const FieldInfo& info, std::string_view value) {
        // Counts on Kind listing the plain kinds up to Float; their values are raw bytes of the
        // type's size.
        const auto isNumber = [](const FieldInfo& each) { return each.type->kind <= Kind::Float; };
        // Such a record is split here once, so that no instantiation has to look up its member
        // names. If it lies at offset 16 and its second number 4 bytes into it, that number
        // becomes a field at 20.
        if (info.type->kind != Kind::Record || !std::ranges::all_of(info.type->record().fields, isNumber))
            return fields.push_back({parts.size() - 1, &info, info.offset, value});
        FieldReader numbers(value);
        numbers.Fields(info.type->record(), [&](const FieldInfo& number) {
            fields.push_back({parts.size() - 1, &number, info.offset + number.offset, numbers.Take(number.type->size)});
        });
    }

    std::vector<Object> objects;
    std::vector<Part> parts;
    std::vector<Field> fields;
};

std::string Template::Pack(const SceneObject& root) {
    const FlatTree tree(root);
    std::vector<const Referable*> things;
    // The list has to be complete before the first component is packed, because a reference may
    // point to a later object or component.
    for (const auto& [object, placing] : tree.objects) things.push_back(object);
    for (const auto& [object, placing] : tree.objects)
        for (const auto& component : object->Components()) things.push_back(component.get());

    FieldWriter out(things);
    out.Count(tree.objects.size());
    for (const auto& [object, placing] : tree.objects) {
        out.Text(object->name);
        out.Plain(placing);
        out.Count(object->Components().size());
        for (const auto& component : object->Components()) PackComponent(out, *component, things);
    }
    return std::move(out.bytes);
}

const Template* Template::Find(Symbol name) {
    auto& known = Frame::Current().Room<Templates>().known;
    if (const auto* found = known.Find(name)) return found->get();
    const auto bytes = Content::Current().Find(assetType, name.Text());
    return bytes ? known.Add(name, std::make_unique<Template>(name, *bytes)).get() : nullptr;
}

const Template& Template::Get(Symbol name) {
    if (const Template* found = Find(name)) return *found;
    throw DataError(fmt::format("There is no template '{}'", name));
}

Template::Template(Symbol name, std::string_view bytes) : name(name) {
    try {
        plan = std::make_unique<Plan>(FieldReader(bytes));
    } catch (const DataError& error) {
        throw DataError(fmt::format("The template {}: {}", name, error.what()));
    }
}

Template::~Template() = default;

// Make keeps the root off whatever was packed, so the packed state is read from the plan.
bool Template::IsRootActive() const { return plan->objects.front().placing.active; }

SceneObject& Template::Instantiate(SceneObject& parent) const {
    SceneObject& root = InstantiateInactive(parent);
    root.SetActive(IsRootActive());
    return root;
}

SceneObject& Template::InstantiateInactive(SceneObject& parent) const {
    std::vector<Referable*> things;
    things.reserve(plan->objects.size() + plan->parts.size());
    const auto objectAt = [&](std::size_t place) -> SceneObject& { return static_cast<SceneObject&>(*things[place]); };

    for (const auto& [objectName, placing] : plan->objects)
        things.push_back(&placing.Make(things.empty() ? parent : objectAt(placing.parent), objectName, things.empty()));
    for (const Plan::Part& part : plan->parts) {
        Component& component = part.itsClass->add(objectAt(part.object));
        if (component.IsEnabled() != part.enabled) component.SetEnabled(part.enabled);
        things.push_back(&component);
    }
    // Fields wait until all objects and components exist, as a reference may point to any of them.
    // With 3 objects and 2 components, the first component is things[3], which a packed reference
    // names as 4.
    for (const auto& [part, info, offset, value] : plan->fields) {
        auto& component = static_cast<Component&>(*things[plan->objects.size() + part]);
        char* itsFields = static_cast<char*>(plan->parts[part].itsClass->fieldsOf(component));
        try {
            FieldReader(value, things).Value(*info->type, itsFields + offset);
        } catch (const DataError& error) {
            // One bad value costs only its own field; the rest of the tree is still made.
            LogError("The template {}, {}.{}: {}", name, plan->parts[part].itsClass->name, info->name, error.what());
        }
    }
    return objectAt(0);
}

void Template::FailForMissingComponent(SceneObject& made, const std::type_info& type) const {
    made.Destroy();
    throw DataError(fmt::format("The root of the template {} has no {}", name, ShortClassName(type)));
}

SceneObject& Instantiate(const SceneObject& original, SceneObject& parent) {
    Copies copies;
    std::vector<SceneObject*> objects;
    std::vector<std::pair<const TypeInfo*, void*>> records;
    // FlatTree lists the whole original before the first copy is made, so a parent inside the
    // original does not lead to endless copying.
    for (const auto& [object, placing] : FlatTree(original).objects) {
        SceneObject& copy =
            placing.Make(objects.empty() ? parent : *objects[placing.parent], object->name, objects.empty());
        copies[object] = objects.emplace_back(&copy);
        for (const auto& component : object->Components()) {
            Component& from = *component;
            const ComponentClass* itsClass = ComponentClass::Find(typeid(from));
            // Pack throws for such a component; here it is left out of the copy.
            if (!itsClass) continue;
            Component& to = itsClass->add(copy);
            to.SetEnabled(from.IsEnabled());
            copies[&from] = &to;
            if (!itsClass->type) continue;
            Copy(*itsClass->type, itsClass->fieldsOf(to), itsClass->fieldsOf(from));
            records.emplace_back(itsClass->type, itsClass->fieldsOf(to));
        }
    }
    // Only now do all the copies exist, and a reference may point to a later one.
    for (const auto& [type, record] : records) PointToCopies(*type, record, copies);
    objects.front()->SetActive(original.IsActive());
    return *objects.front();
}
