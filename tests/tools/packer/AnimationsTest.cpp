#include "tests/support/ContentTest.h"
#include "tools/packer/templates/Templates.h"

using testing::ElementsAre;

using AnimationsPacking = ContentTest;

TEST_F(AnimationsPacking, RefusesWhatNamesNothingAtItsLine) {
    EXPECT_THAT(Pack({{"animations/Door.yaml", R"(clips:
  Open:
    next: Shut
    tracks:
      leaf:w: 0 0
      Image.color: 0 0
transitions:
  - {from: Ajar, to: Open}
  - {to: Open, when: Knock})"}}),
                ElementsAre("animations/Door.yaml:3: there is no clip 'Shut'",
                            "animations/Door.yaml:5: 'w' is no field of an object",
                            "animations/Door.yaml:6: 'Image.color' names no number or switch",
                            "animations/Door.yaml:8: there is no clip 'Ajar'",
                            "animations/Door.yaml:9: there is no parameter 'Knock'"));
}

TEST_F(AnimationsPacking, RefusesTemplatesThatTheirClipsDoNotFit) {
    const std::string at = "templates/Doors.yaml:";
    EXPECT_THAT(Pack({{"animations/Door.yaml", "clips: {Hop: {tracks: {y: 0 1}}, Open: {tracks: {'leaf:x': 0 1}}}"},
                      {"templates/Doors.yaml", R"({name: Whole, Animator: Door, children: {leaf: }}
--- {name: Hopping, ClipPlayer: {animations: Door, defaultClip: Hop}}
--- {name: Bare, children: {door: {active: false, Animator: Door}}}
--- {name: Lost, ClipPlayer: {animations: Door, defaultClip: Slam}})"}}),
                ElementsAre(at + "3: the clip 'Open' of 'Door' does not fit: 'leaf:x' names no child",
                            at + "4: the animations 'Door' have no clip 'Slam'"));
}

TEST_F(AnimationsPacking, RefusesKeepersAndMeshesThatCannotBeDrawn) {
    Pack::Packer packer(folder.path);
    packer.Provide("species of keeper", "moss");
    packer.Provide("clip of a keeper", "fly");
    AddTemplate(packer, "Good", {"a", 1}, "{KeeperRenderer: {species: moss, clip: fly}, KeeperShow: [fly]}");
    AddTemplate(packer, "Bad", {"a", 2}, "{KeeperRenderer: {species: mud, clip: swim}, KeeperShow: [fly, dive]}");
    AddTemplate(packer, "Torn", {"a", 3}, "{MeshRenderer: {vertices: [{}, {}], triangles: [0, 1, 2]}}");
    packer.Run({"templates"});
    EXPECT_THAT(packer.Refusals(),
                ElementsAre("a:3: a triangle of the mesh 'Torn' is not three of its vertices",
                            "a:2: there is no species of keeper 'mud'", "a:2: there is no clip of a keeper 'swim'",
                            "a:2: there is no clip of a keeper 'dive'"));
}
