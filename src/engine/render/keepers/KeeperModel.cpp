/*
 * Loads a keeper's mesh and skeleton, mixes poses and turns a pose into the places of the bones on
 * screen. PlaceBones goes from parents to children and yields three rows for each bone, which the
 * shaders apply to points and Extent to the bones' boxes. The constructor checks the indices and
 * the order of bones that this relies on.
 */
#include "engine/render/keepers/KeeperModel.h"

#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtx/euler_angles.hpp>
#include <glm/gtx/quaternion.hpp>

#include "engine/content/AssetCheck.h"
#include "engine/render/Blocks.h"

static const AssetCheck check("KeeperModel", [](std::string_view bytes) { KeeperModel{bytes}; });

// The head's own rotation, turned towards the player: in the view, a face without any rotation looks at them.
static glm::mat4 Glancing(const glm::mat4& head, const glm::mat4& neck, KeeperModel::Glance glance) {
    glm::mat3 base(neck);
    // A neck squashed flat has no rotation to take out, and its axes could not be normalised.
    if (glance.share <= 0 || glm::determinant(base) == 0) return head;
    for (int axis = 0; axis < 3; ++axis) base[axis] = glm::normalize(base[axis]);
    const glm::quat held = glm::quat_cast(head);
    // The head is placed as base * head, so for it to end up at the offset, the inverse of the
    // base goes in front. For a unit quaternion that is its conjugate.
    const glm::quat atPlayer = glm::conjugate(glm::quat_cast(base)) * glm::quat(glm::radians(glance.offset));
    // A quaternion and its negative are the same rotation, hence abs; min keeps rounding above 1
    // from making acos NaN.
    const float way = 2 * glm::degrees(std::acos(std::min(std::abs(glm::dot(held, atPlayer)), 1.f)));
    // If the way is 90 degrees and 45 are allowed, this is .5; a share of .8 then turns the head
    // by 36.
    const float allowed = way > glance.mostDegrees ? glance.mostDegrees / way : 1;
    return glm::mat4_cast(glm::slerp(held, atPlayer, glance.share * allowed));
}

KeeperPose KeeperPose::MixedWith(const KeeperPose& other, float share) const {
    KeeperPose mixed;
    for (int bone = 0; bone < maxBones; ++bone)
        for (int move = 0; move < moveCount; ++move) {
            float way = other.moves[bone][move] - moves[bone][move];
            // Relies on the angles standing side by side in BoneMove. From 10 to 350 the way is
            // -20, not 340, so a half share gives 0.
            const bool isAngle = BoneMove(move) >= BoneMove::Nod && BoneMove(move) <= BoneMove::Tilt;
            if (isAngle) way = std::remainder(way, 360.f);  // who has turned a somersault does not turn it back
            mixed.moves[bone][move] = moves[bone][move] + way * share;
        }
    return mixed;
}

std::string KeeperModel::NameOf(std::string_view species, int age, const Mesh& mesh) {
    return fmt::format("{}-{}-{}", species, age, mesh.fineness);
}

KeeperModel::KeeperModel(std::string_view bytes) {
    BlockReader blocks(bytes);
    counts = blocks.One<Counts>();
    bones = blocks.Next<Bone>();
    vertices = blocks.Next<Vertex>();
    indices = blocks.Next<std::uint16_t>();

    CheckAsset(std::ssize(bones) <= KeeperPose::maxBones, "a keeper has too many bones");
    const int lastBone = static_cast<int>(bones.size()) - 1;
    CheckAsset(IsUpTo(counts.headBone, lastBone), "a keeper lacks its head");
    // The outline pass draws this many indices from the front of the list.
    CheckAsset(IsUpTo<std::int64_t>(counts.lined, std::ssize(indices)), "a keeper has more outline than faces");
    for (int i = 0; i <= lastBone; ++i) {
        const Bone& bone = bones[i];
        // PlaceBones reads the parent's matrix in the same loop, so it must be done by then. Bone
        // 0 therefore has a negative parent, which means none.
        CheckAsset(bone.parent < i, "a bone comes before its parent");
        CheckAsset(AreModest(bone.at, bone.turn, bone.size, bone.shown, bone.boxMiddle, bone.boxReach),
                   "a bone has a wild number");
    }
    for (const Vertex& vertex : vertices)
        CheckAsset(vertex.traits.x <= lastBone && AreModest(vertex.point), "a point has no bone or no place");
    for (const std::uint16_t index : indices) CheckAsset(index < vertices.size(), "a face names a missing point");
}

KeeperModel::Places KeeperModel::PlaceBones(const KeeperPose& pose, float angle, Glance glance) const {
    using enum BoneMove;
    constexpr float lookDown = 13;  // degrees; less than the board's, so that faces stay in sight
    const glm::mat4 view = glm::eulerAngleXY(glm::radians(lookDown), glm::radians(std::abs(angle)));
    std::array<glm::mat4, KeeperPose::maxBones> matrices;
    Places places{};
    for (int i = 0; i < std::ssize(bones); ++i) {
        const Bone& bone = bones[i];
        const auto move = [&](BoneMove kind) { return pose.At(i, kind); };
        // The first bone's own shift is left out here; its turns and sizes count.
        const Vector3 shift = i == 0 ? Vector3(0) : Vector3(move(Side), move(Lift), move(Fore));
        const Vector3 turn = glm::radians(bone.turn + Vector3(move(Nod), move(Turn), move(Tilt)));
        // Volume is kept: a stretch of .44 makes the bone 1.44 long and 1/1.2 as thick both ways.
        // The move must stay above -1 for the root.
        const float stretch = 1 + move(Stretch), thin = 1 / std::sqrt(stretch);  // what gets longer gets thinner
        const Vector3 size = bone.size * (move(Size) + bone.shown) * Vector3(thin, stretch, thin);

        const glm::mat4& parent = bone.parent < 0 ? view : matrices[bone.parent];
        glm::mat4 matrix = glm::yawPitchRoll(turn.y, turn.x, turn.z);
        // The glance comes before the scaling, as it needs a matrix that is a pure rotation.
        if (i == counts.headBone) matrix = Glancing(matrix, parent, glance);
        for (int axis = 0; axis < 3; ++axis) matrix[axis] *= size[axis];
        matrix[3] = glm::vec4(bone.at + shift, 1);
        matrices[i] = parent * matrix;
        // Transposed, each row gives one coordinate as its dot product with (point, 1).
        places[i] = glm::transpose(glm::mat4x3(matrices[i]));
        // The view took the angle without its sign, so a negative one is the mirror image. Only
        // the result is flipped; flipping `matrices` would pass the mirror on to the children,
        // which would then be flipped again.
        if (angle < 0) places[i][0] = -places[i][0];
    }
    return places;
}

Rect KeeperModel::Extent(const Places& places) const {
    Rect extent;
    for (int i = 0; i < std::ssize(bones); ++i)
        for (int axis = 0; axis < 2; ++axis) {
            const glm::vec4 row = places[i][axis];
            const float middle = glm::dot(row, glm::vec4(bones[i].boxMiddle, 1));
            // The corner farthest along an axis lies this far from the middle: a row of (.6, .8,
            // 0) and a reach of (1, 2, 0) give 2.2, with no need to try all eight corners.
            const float reach = glm::dot(glm::abs(Vector3(row)), bones[i].boxReach);
            extent.min[axis] = std::min(extent.min[axis], middle - reach);
            extent.max[axis] = std::max(extent.max[axis], middle + reach);
        }
    return extent;
}
