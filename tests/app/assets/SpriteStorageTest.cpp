/*
 * Packs one small picture, loads it twice by name with an unknown name in between, and checks that
 * the image lives until both loads have been matched by an unload.
 */
#include "app/assets/SpriteStorage.h"

#include <cairo.h>

#include "engine/device/Files.h"
#include "framework/assets/AssetProvider.h"
#include "tests/support/ContentTest.h"

using SpriteStorageTest = ContentTest;

TEST_F(SpriteStorageTest, KeepsAnImageUntilItsLastUserIsDone) {
    cairo_surface_t* blank = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 6, 4);
    cairo_surface_write_to_png(blank, (folder.path / "blank.png").c_str());
    cairo_surface_destroy(blank);
    ASSERT_EQ(Pack({{"images/banner.png", ReadFile(folder.path / "blank.png")}}, {"images"}), Lines());
    auto& storage = object.Add<App::SpriteStorage>();
    Orvalib::ResourcesFolderWrapper content;
    storage.AddPackage(content);

    std::vector<Sprite> sprites;
    // The callback does not run for the unknown name, so three requests leave two sprites.
    for (const char* name : {"banner", "missing", "banner"})
        storage.LoadImage(name, [&](Sprite sprite) { sprites.push_back(sprite); });
    ASSERT_EQ(sprites.size(), 2u);
    storage.UnloadImage("banner");
    EXPECT_EQ(sprites[0].Size(), Vector2(6, 4));
    EXPECT_EQ(sprites[0].Pivot(), Vector2(0.5));
    // This gives back the second of two uses, and the sprite still held here turns false.
    storage.UnloadImage("banner");
    EXPECT_FALSE(sprites[1]);
}
