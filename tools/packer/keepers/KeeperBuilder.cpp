#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtx/euler_angles.hpp>
#include <map>
#include <stdexcept>

#include "engine/render/Blocks.h"
#include "tools/packer/keepers/Rig.h"
#include "tools/packer/keepers/Shapes.h"

namespace Pack {

namespace {

struct Paint {
    glm::vec3 light, middle, dark, line;
};

Paint Blend(const Paint& a, const Paint& b, float share) {
    return {glm::mix(a.light, b.light, share), glm::mix(a.middle, b.middle, share), glm::mix(a.dark, b.dark, share),
            glm::mix(a.line, b.line, share)};
}

glm::mat4 Rotation(glm::vec3 degrees) {
    return glm::yawPitchRoll(glm::radians(degrees.y), glm::radians(degrees.x), glm::radians(degrees.z));
}

class KeeperBuilder {
public:
    KeeperBuilder(const YAML::Node& file, const Rig& rig, const YAML::Node& species, int age, float fineness)
        : file(file), species(species), rig(rig), age(age), fineness(fineness) {}

    std::string Build() {
        Change(file["ages"][age]);
        Change(species["build"]);
        for (const auto& part : file["body"]) Add(part);
        for (const auto& part : species["parts"]) Add(part);
        if (vertices.size() > 0xFFFF) throw std::runtime_error("the mesh has too many points");

        MeasureBones();
        std::string asset;
        AppendBlock(asset, std::array{KeeperModel::Counts{static_cast<int>(lined.size()), rig.Find("head").front()}});
        AppendBlock(asset, bones);
        AppendBlock(asset, vertices);
        lined.insert(lined.end(), unlined.begin(), unlined.end());
        AppendBlock(asset, lined);
        return asset;
    }

private:
    // Ages and species move, turn and grow the bones that all share.
    void Change(const YAML::Node& build) {
        for (const auto& row : build) {
            const YAML::Node change = row.second;
            for (const int index : rig.Find(row.first.as<std::string>())) {
                KeeperModel::Bone& bone = bones[index];
                const float side = rig.bones[index].mirrored ? -1 : 1;
                bone.at += change["at"].as<glm::vec3>(glm::vec3(0)) * glm::vec3(side, 1, 1);
                bone.turn += change["turn"].as<glm::vec3>(glm::vec3(0)) * glm::vec3(1, side, side);
                bone.size *= change["size"].as<glm::vec3>(glm::vec3(1));
            }
        }
    }

    void MeasureBones() {
        std::map<int, std::pair<glm::vec3, glm::vec3>> boxes;
        for (const KeeperModel::Vertex& vertex : vertices) {
            auto& [low, high] = boxes.try_emplace(vertex.traits.x, vertex.point, vertex.point).first->second;
            low = glm::min(low, vertex.point);
            high = glm::max(high, vertex.point);
        }
        for (const auto& [bone, box] : boxes) {
            bones[bone].boxMiddle = (box.first + box.second) / 2.f;
            bones[bone].boxReach = (box.second - box.first) / 2.f;
        }
    }

    // What can be painted on: a ball with a name, or the unit ball around a bone.
    struct Ground {
        std::string bone;
        float taper = 0;
        glm::mat4 place{1};
    };

    void Add(const YAML::Node& part) {
        const float grown = part["ages"] ? part["ages"][age - 1].as<float>() : 1;
        if (grown == 0) return;
        if (const YAML::Node on = part["on"]) {
            const auto name = on.as<std::string>();
            const auto known = grounds.find(name);
            const Ground ground = known == grounds.end() ? Ground{name} : known->second;
            Attach(Painted(part, ground, grown), ground.bone, part);
        } else {
            for (int i = 0; i < part["count"].as<int>(1); ++i)
                Attach(Solid(part, i, grown), part["bone"].as<std::string>(), part);
        }
    }

    // Of several equal parts, each is turned one step further than the one before, and smaller.
    Shape Solid(const YAML::Node& part, int index, float grown) {
        const auto name = part["shape"].as<std::string>();
        Shape shape = file["outlines"][name]
                          ? Cushion(DrawnOutline(name, part))
                          : Turned(name, part["sides"].as<int>(8), part["rings"].as<int>(0), fineness);
        const glm::vec3 size =
            part["size"].as<glm::vec3>() * grown * std::pow(part["shrink"].as<float>(1), float(index));
        const glm::vec3 turn =
            part["turn"].as<glm::vec3>(glm::vec3(0)) + part["step"].as<glm::vec3>(glm::vec3(0)) * float(index);
        const glm::mat4 place = glm::translate(glm::mat4(1), part["at"].as<glm::vec3>(glm::vec3(0))) * Rotation(turn) *
                                glm::translate(glm::mat4(1), glm::vec3(0, part["out"].as<float>(0) * grown, 0));
        const glm::mat4 scale = glm::scale(glm::mat4(1), size);
        const float taper = part["taper"].as<float>(0);
        if (part["name"])
            grounds[part["name"].as<std::string>()] = {part["bone"].as<std::string>(), taper, place * scale};
        shape.Taper(taper);
        shape.Place(scale);
        shape.Bend(part["bend"].as<glm::vec2>(glm::vec2(0)), size.y);
        shape.Place(place);
        return shape;
    }

    Shape Painted(const YAML::Node& part, const Ground& ground, float grown) const {
        const auto name = part["shape"].as<std::string>();
        const float size = part["size"].as<float>() * grown;
        Shape shape = file["strokes"][name]
                          ? Stroke(file["strokes"][name].as<Outline>(), size, part["thick"].as<float>(0.1f))
                      : file["outlines"][name] ? Mark(DrawnOutline(name, part), size)
                                               : Mark(Circle(Refined(part["sides"].as<int>(12), fineness)), size);
        const auto at = part["at"].as<glm::vec2>(glm::vec2(0));
        shape.Place(Rotation({-at.y, at.x, part["turn"].as<float>(0)}) *
                    glm::scale(glm::mat4(1), glm::vec3(1, part["stretch"].as<float>(1), 1)));
        for (glm::vec3& point : shape.points) point = glm::normalize(point);
        shape.normals = shape.points;
        shape.Taper(ground.taper);
        shape.Place(ground.place);
        return shape;
    }

    Outline DrawnOutline(const std::string& name, const YAML::Node& part) const {
        return RoundOutline(file["outlines"][name].as<std::vector<glm::vec3>>(),
                            Refined(part["smooth"].as<int>(2), fineness));
    }

    void Attach(const Shape& shape, const std::string& boneName, const YAML::Node& part) {
        for (const int bone : rig.Find(boneName)) {
            Shape own = shape;
            if (rig.bones[bone].mirrored) own.Place(glm::scale(glm::mat4(1), glm::vec3(-1, 1, 1)));
            Put(own, bone, part);
        }
    }

    void Put(const Shape& shape, int bone, const YAML::Node& part) {
        const bool painted = bool(part["on"]);
        const float line = part["line"].as<float>(painted ? 0 : 1), near = part["near"].as<float>(painted ? 1 : 0);
        const glm::u8vec4 traits(bone, line * 255, part["shine"].as<bool>(!painted) * 255, near * 255);
        const YAML::Node colour = part["colour"];
        const Paint root = FindPaint((colour.IsScalar() ? colour : colour[0]).as<std::string>());
        const Paint tip = colour.IsScalar() ? root : FindPaint(colour[1].as<std::string>());
        const std::vector<glm::vec3> edges = shape.Normals();
        const auto add = [&](unsigned i, glm::vec3 normal) {
            const Paint paint = Blend(root, tip, shape.along[i]);
            vertices.push_back({shape.points[i], glm::i8vec4(normal * 127.f, 0), glm::i8vec4(edges[i] * 127.f, 0),
                                traits, glm::u8vec4(paint.light, 255), glm::u8vec4(paint.middle, 255),
                                glm::u8vec4(paint.dark, 255), glm::u8vec4(paint.line, 255)});
        };

        auto& indices = line > 0 ? lined : unlined;
        const unsigned first = vertices.size();
        const bool facets = part["shape"].as<std::string>() == "gem";
        for (unsigned i = 0; !facets && i < shape.points.size(); ++i) add(i, edges[i]);
        for (const glm::uvec3 t : shape.triangles) {
            const glm::vec3 face =
                glm::cross(shape.points[t.y] - shape.points[t.x], shape.points[t.z] - shape.points[t.x]);
            for (int corner = 0; corner < 3; ++corner) {
                indices.push_back(facets ? vertices.size() : first + t[corner]);
                if (facets) add(t[corner], glm::normalize(face));
            }
        }
    }

    // A species may give its own colour to a word like skin.
    Paint FindPaint(const std::string& name) const {
        const YAML::Node own = species["colours"][name], colours = file["colours"][own ? own.as<std::string>() : name];
        if (!colours) throw std::runtime_error("there is no colour " + name);
        const auto colour = [&](int i) {
            const unsigned long hex = std::stoul(colours[i].as<std::string>(), nullptr, 16);
            return glm::vec3(hex >> 16, hex >> 8 & 255, hex & 255);
        };
        return {colour(0), colour(1), colour(2), colour(3)};
    }

    const YAML::Node file, species;
    const Rig& rig;
    const int age;
    const float fineness;
    std::vector<KeeperModel::Bone> bones{rig.bones.begin(), rig.bones.end()};
    std::vector<KeeperModel::Vertex> vertices;
    std::map<std::string, Ground> grounds;
    std::vector<std::uint16_t> lined, unlined;
};

}  // namespace

std::string BuildKeeper(const YAML::Node& file, const Rig& rig, const YAML::Node& species, int age, float fineness) {
    return KeeperBuilder(file, rig, species, age, fineness).Build();
}

}  // namespace Pack
