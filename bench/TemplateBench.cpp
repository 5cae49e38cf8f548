#include "bench/Bench.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/scene/Template.h"

namespace {

struct BenchPicture : Component {
    Symbol picture;
    Color color;
    int order = 0;
    FIELDS(BenchPicture, picture, color, order)
};
COMPONENT(BenchPicture)

struct BenchView : Component {
    Ref<BenchPicture> body, shadow;
    Vector2 size{};
    FIELDS(BenchView, body, shadow, size)
};
COMPONENT(BenchView)

// As large as the view of a plant.
SceneObject& BuildByHand(SceneObject& parent) {
    static const Symbol bodyPicture = "Flower_3", shadowPicture = "shadow";
    SceneObject& root = parent.AddChild("view");
    BenchView& view = root.Add<BenchView>();
    view.size = {1, 2};
    view.shadow = &root.AddChild("shadow").Add<BenchPicture>();
    view.shadow->picture = shadowPicture;
    view.shadow->color.a = 0.4f;
    view.body = &root.AddChild("sway").AddChild("body").Add<BenchPicture>();
    view.body->picture = bodyPicture;
    view.body->order = 1;
    return root;
}

}  // namespace

BENCHMARK(Templates) {
    constexpr int count = 3000;
    Frame frame;
    Ref<SceneObject> board = &frame.Root().AddChild("board");
    const std::string bytes = Template::Pack(BuildByHand(*board));
    const Template view("view", bytes);

    const auto fromTemplate = [&] {
        for (int i = 0; i < count; ++i) view.Instantiate(*board);
    };
    const auto byHand = [&] {
        for (int i = 0; i < count; ++i) BuildByHand(*board);
    };
    Compare("3,000 views from a template", fromTemplate, byHand, 3.2, [&] {
        board->Destroy();
        frame.Step(0);
        board = &frame.Root().AddChild("board");
    });
}
