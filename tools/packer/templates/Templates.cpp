// Templates and scenes: each is built as a tree of real objects that is never switched on, and then packed.

#include "tools/packer/templates/Templates.h"

#include <algorithm>
#include <list>

#include "app/assets/AssetType.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/core/ScopeExit.h"
#include "engine/render/Layers.h"
#include "engine/scene/Template.h"
#include "framework/assets/BaseAssetComponent.h"
#include "ui/dialogs/Dialog.h"

namespace Pack {
namespace {

struct Source {
    YamlFile* file = nullptr;
    YamlNode node;
    bool isBeingBuilt = false;

    // Other templates complete it; the game never gets it.
    bool IsAbstract() const { return node.IsMap() && file->As(node["abstract"], false); }
};

// All templates as they are written.
class Sources {
public:
    static Sources& Of(Packer& packer) {
        Sources& sources = packer.Shared<Sources>();
        if (!std::exchange(sources.filesAreRead, true)) sources.ReadFiles(packer);
        return sources;
    }

    void Add(const std::string& name, YamlFile& file, const YamlNode& node) {
        if (const Source* other = byName.Find(name))
            return node.Entries(), file.Refuse(node, "there is a template '{}' in {} already", name, other->file->file);
        byName[name] = {&file, node};
        if (byName[name].IsAbstract()) return;
        file.packer.Provide(NameKind::objectTemplate, name);
        file.packer.Provide(viewKind, name);
    }

    std::list<YamlFile> files;
    OrderedMap<std::string, Source> byName;

private:
    void ReadFiles(Packer& packer) {
        for (const char* folder : {"templates", "scenes"}) {
            for (const std::string& path : packer.List(folder, ".yaml")) {
                YamlFile& file = files.emplace_back(packer, path);
                for (const YamlNode& node : file.documents)
                    Add(node.IsMap() ? file.As(node["name"], NameOf(path)) : NameOf(path), file, node);
            }
        }
    }

    bool filesAreRead = false;
};

bool NamesComponent(std::string_view key) { return !key.empty() && key[0] >= 'A' && key[0] <= 'Z'; }

// "Image" is the first of its class on an object, "Image 2" the second.
struct ComponentKey {
    explicit ComponentKey(std::string_view key) : className(key.substr(0, key.find(' '))) {
        if (className.size() < key.size()) ReadText(number, key.substr(className.size()));
        itsClass = ComponentClass::Find(className);
        if (!itsClass) throw DataError(fmt::format("there is no component {}", className));
    }

    Component* FindOn(const SceneObject& object) const {
        int left = number;
        for (const auto& owned : object.Components())
            if (Component& component = *owned; typeid(component) == itsClass->id && --left == 0) return &component;
        return nullptr;
    }

    std::string_view className;
    int number = 1;
    const ComponentClass* itsClass;
};

// A position or a scale, whose depth may be left out.
void ReadVector(const YamlFile& file, Vector3& vector, const YamlNode& node) {
    if (node.IsScalar()) vector = Vector3(file.As<float>(node));
    else file.Read(vector, node);
}

int LayerNamed(const std::string& name) {
    const int layer = ObjectLayer::Find(name);
    if (layer < 0) throw DataError(fmt::format("there is no layer '{}'", name));
    return layer;
}

SceneObject* Walk(SceneObject* from, std::string_view path, SceneObject& root) {
    if (path.starts_with('/')) from = &root, path.remove_prefix(1);
    while (from && !path.empty()) {
        const std::string_view step = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(step.size() + 1, path.size()));
        if (step == "..") from = from == &root ? nullptr : from->Parent();
        else if (step != ".") from = from->FindChild(step);
    }
    return from;
}

void CollectNamed(const SceneObject& tree, std::string_view name, std::vector<SceneObject*>& found) {
    for (const auto& child : tree.Children()) {
        if (child->name == name) found.push_back(child.get());
        CollectNamed(*child, name, found);
    }
}

SceneObject& Resolve(SceneObject& from, const std::string& path, SceneObject& root) {
    for (SceneObject* base = &from; base != root.Parent(); base = base->Parent())
        if (SceneObject* found = Walk(base, path, root)) return *found;
    std::vector<SceneObject*> named;
    CollectNamed(root, path, named);
    if (named.size() != 1)
        throw DataError(fmt::format("there is {} object '{}'", named.empty() ? "no" : "more than one", path));
    return *named.front();
}

void Bind(const TypeInfo& type, void* reference, SceneObject& target) {
    if (type.bind(reference, &target)) return;
    for (const auto& component : target.Components())
        if (type.bind(reference, component.get())) return;
    throw DataError(fmt::format("'{}' has no component of the class that this field holds", target.name));
}

// Applies one template to an object: first all objects and components, then their fields, which may point anywhere.
class Builder {
public:
    static void Build(Sources& sources, Source& source, SceneObject& root) {
        source.isBeingBuilt = true;
        const ScopeExit built([&] { source.isBeingBuilt = false; });
        Builder builder(sources, *source.file, root);
        builder.BuildObject(root, source.node);
        for (const Written& each : builder.written)
            if (each.component) builder.ReadFields(*each.component, *each.itsClass, each.fields);
    }

private:
    struct Written {
        Ref<Component> component;
        const ComponentClass* itsClass;
        YamlNode fields;
    };

    Builder(Sources& sources, YamlFile& file, SceneObject& root) : sources(sources), file(file), root(root) {}

    template <class Work>
    void RefuseFailureAt(const YamlNode& node, Work work) try {
        work();
    } catch (const DataError& error) {
        file.Refuse(node, "{}", error.what());
    }

    void BuildObject(SceneObject& object, const YamlNode& node) {
        if (node.IsNull()) return;
        if (!node.IsMap()) return file.Refuse(node, "an object is a map of its settings and components");
        if (const YamlNode base = node["template"]) RefuseFailureAt(base, [&] { Nest(object, base.Scalar()); });
        for (const std::string& name : file.As<std::vector<std::string>>(node["remove"]))
            RefuseFailureAt(node["remove"], [&] { Remove(object, name); });

        for (const auto& [key, value] : node.Entries())
            RefuseFailureAt(key, [&] { ReadKey(object, key.Scalar(), value); });
        if (const YamlNode children = node["children"]) BuildChildren(object, children);
    }

    void Nest(SceneObject& object, const std::string& name) {
        Source* nested = sources.byName.Find(name);
        if (!nested) throw DataError(fmt::format("there is no template '{}'", name));
        if (nested->isBeingBuilt) throw DataError(fmt::format("the template '{}' holds itself", name));
        Build(sources, *nested, object);
    }

    static void Remove(SceneObject& object, const std::string& name) {
        if (SceneObject* child = object.FindChild(name); child && child != &object) return child->Destroy();
        Component* component = NamesComponent(name) ? ComponentKey(name).FindOn(object) : nullptr;
        if (!component) throw DataError(fmt::format("there is no '{}' to remove", name));
        component->Destroy();
    }

    void ReadKey(SceneObject& object, const std::string& key, const YamlNode& value) {
        if (key == "template" || key == "remove" || key == "children") return;
        if (&object == &root && (key == "name" || key == "assetType" || key == "abstract")) return;

        if (NamesComponent(key)) AddComponent(object, ComponentKey(key), value);
        else if (key == "position") ReadVector(file, object.localPosition, value);
        else if (key == "rotation") file.Read(object.localRotation, value);
        else if (key == "scale") ReadVector(file, object.localScale, value);
        else if (key == "active") object.SetActive(file.As(value, true));
        else if (key == "layer") object.layer = LayerNamed(value.Scalar());
        else if (const auto* shorthand = Shorthand::All().Find(key)) (*shorthand)(file, value, object);
        else throw DataError(fmt::format("objects have no '{}'", key));
    }

    void AddComponent(SceneObject& object, const ComponentKey& key, const YamlNode& fields) {
        Component* known = key.FindOn(object);
        written.push_back({known ? known : &key.itsClass->add(object), key.itsClass, fields});
    }

    void BuildChildren(SceneObject& object, const YamlNode& children) {
        for (const auto& [name, node] : file.EntriesOf(children)) {
            const std::string& path = name.Scalar();
            SceneObject* child = object.FindChild(path);
            if (!child && path.find('/') == path.npos) child = &object.AddChild(path);
            if (child) BuildObject(*child, node);
            else file.Refuse(name, "there is no object '{}'", path);
        }
    }

    void ReadFields(Component& component, const ComponentClass& itsClass, const YamlNode& node) {
        if (node.IsNull()) return;
        const RecordInfo* record = itsClass.type ? &itsClass.type->record() : nullptr;
        const bool hasSwitch = node.IsMap() && node["enabled"];
        if (hasSwitch) component.SetEnabled(file.As(node["enabled"], true));
        if (!record || record->fields.empty()) {
            if (!node.IsMap()) file.Refuse(node, "{} has no fields", itsClass.name);
            return;
        }

        file.bindReference = [&](const TypeInfo& type, void* reference, const std::string& path) {
            Bind(type, reference, Resolve(component.Object(), path, root));
        };
        const ScopeExit unbind([&] { file.bindReference = {}; });
        void* fields = itsClass.fieldsOf(component);
        const FieldInfo& first = record->fields.front();
        if (node.IsMap()) file.Read(*itsClass.type, fields, node);
        else file.Read(*first.type, first.In(fields), node);
    }

    Sources& sources;
    YamlFile& file;
    SceneObject& root;
    std::vector<Written> written;
};

// Collects the paths of the unset references in a value, but for those in optional fields.
void FindUnsetReferences(const TypeInfo& type, const void* value, const std::string& path,
                         std::vector<std::string>& unset) {
    if (type.target) {
        if (!type.target(value)) unset.push_back(path);
    } else if (type.kind == Kind::Record) {
        for (const FieldInfo& field : type.record().fields)
            if (field.saved && !field.optional)
                FindUnsetReferences(*field.type, field.In(value), fmt::format("{}.{}", path, field.name), unset);
    } else if (type.element) {
        for (Elements all(type, value); all.Next();) FindUnsetReferences(*all.type, all.value, path, unset);
    }
}

void RefuseUnsetReferences(const SceneObject& root, const Source& source) {
    for (Component* component : root.GetInTree<Component>(SceneObject::Inactive::Include)) {
        const ComponentClass* itsClass = ComponentClass::Find(typeid(*component));
        if (!itsClass || !itsClass->type) continue;
        std::vector<std::string> unset;
        FindUnsetReferences(*itsClass->type, itsClass->fieldsOf(*component), std::string(itsClass->name), unset);
        const std::string path = component->Object().Path().substr(root.Parent()->Path().size() + 1);
        for (const std::string& field : unset) source.file->Refuse(source.node, "{}: {} is not set", path, field);
    }
}

void PackTemplate(Packer& packer, const std::string& name, Source& source, SceneObject& workbench) {
    SceneObject& root = workbench.AddChild(name);
    // The next one takes its memory, which is much faster than new memory.
    const ScopeExit clearAway([&] {
        root.Destroy();
        FreeRetired();
    });
    const std::size_t refusalsBefore = packer.Refusals().size();
    Builder::Build(Sources::Of(packer), source, root);
    const YamlFile& file = *source.file;
    const YamlNode& node = source.node;
    if (source.IsAbstract()) return;
    // A reference with a wrong path has been refused already.
    if (packer.Refusals().size() == refusalsBefore) RefuseUnsetReferences(root, source);
    if (const auto* view = root.Get<Orvalib::BaseAssetComponent>())
        if (const std::string fault = view->ValidateAssetConfiguration(); !fault.empty())
            file.Refuse(node, "{}: {}", name, fault);
    for (const TemplateCheck::Run check : TemplateCheck::All()) check(packer, root, file.PlaceOf(node));
    try {
        packer.Write(Template::assetType, name, Template::Pack(root));
    } catch (const DataError& error) {
        file.Refuse(node, "{}", error.what());
    }
    // Its factory learns only the name from this.
    if (node.IsMap() && node["assetType"]) packer.Write(file.As<std::string>(node["assetType"]), name, "");
}

// The game's code opens its dialogs by these names. Without the template, the player's tap would do nothing.
void RequireDialogs(Packer& packer) {
    std::vector<std::string> missing;
    int count = 0;
    for (const auto [name, open] : UI::DialogSample::All()) {
        if (name.find('.') != name.npos) continue;  // another state of a dialog
        ++count;
        const Source* source = Sources::Of(packer).byName.Find(name);
        if (!source) missing.push_back(name);
        else if (!source->IsAbstract() &&
                 source->file->As<std::string>(source->node["assetType"]) != App::AssetType::Dialog)
            source->file->Refuse(source->node, "{} needs assetType: {}", name, App::AssetType::Dialog);
    }
    if (std::ssize(missing) == count) return;  // this content has no interface
    for (const std::string& name : missing) packer.Refuse({"templates"}, "the dialog {} is missing", name);
}

void PackTemplates(Packer& packer) {
    SceneObject& workbench = Frame::Current().Root().AddChild("templates");
    const ScopeExit clearAway([&] { workbench.Destroy(); });
    workbench.SetActive(false);
    for (auto [name, source] : Sources::Of(packer).byName) PackTemplate(packer, name, source, workbench);
    RequireDialogs(packer);
}

const Step step("templates", 90, PackTemplates);

}  // namespace

void AddTemplate(Packer& packer, std::string name, Place origin, const std::string& yaml) {
    Sources& sources = Sources::Of(packer);
    // Blank lines bring its first line to that of its origin.
    const std::string text = std::string(std::max(origin.line - 1, 0), '\n') + yaml;
    YamlFile& file = sources.files.emplace_back(packer, origin.file, text);
    sources.Add(name, file, file.root);
}

bool HasTemplate(Packer& packer, std::string_view name) { return Sources::Of(packer).byName.Contains(name); }

}  // namespace Pack
