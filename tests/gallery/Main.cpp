// Shows what the platform can draw: gallery SCENE OUTPUT.png [WIDTHxHEIGHT] [FRAMES]
// Pages of living widgets open a window with "window" in place of the file.
// One template, before there is code for it, and a picture behind it:
// gallery template UI/UIShop OUTPUT.png [WIDTHxHEIGHT] [BEHIND.png]
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>

#include "gallery/Scenes.h"
#include "look/RegisterLook.h"
#include "platform/render/Palette.h"
#include "platform/render/Renderer.h"

// Tries the scene name in a fixed order: pages of widgets, then sounds, then painted scenes. The
// first two return early, so the renderer loop below serves painted scenes alone.
int main(int argc, char** argv) {
    using namespace platform;
    look::RegisterLook();
    std::string scene = argc > 1 ? argv[1] : "cards";
    if (scene == "template" && argc > 2) {
        // Folds the template arguments into one scene name and shifts the rest down by one.
        // "template UI/UIShop a.png 540x960 b.png" becomes "template:UI/UIShop>b.png", with a.png
        // then found in argv[2] and the size in argv[3]. The ">" is there even without a picture.
        scene += ":" + std::string(argv[2]) + ">" + (argc > 5 ? argv[5] : "");
        --argc, ++argv;
    }
    const std::string output = argc > 2 ? argv[2] : scene + ".png";
    Int2 size{1080, 1920};
    // Parts that do not parse keep their default: "800" alone gives 800 x 1920.
    if (argc > 3) std::sscanf(argv[3], "%dx%d", &size.x, &size.y);

    if (gallery::IsPage(scene)) {
        ProgramOptions options;
        options.m_size = size;
        if (output != "window") {
            options.m_isHeadless = true;
            options.m_seconds = 2;
            options.m_screenshot = output;
        }
        return gallery::RunPage(scene, options);
    }

    if (scene == "sounds") return gallery::WriteSounds(output);

    UiDrawList list;
    UiPainter paint(list);
    // Scenes are laid out in 1080 x 1920 units, so 540 x 960 scales both axes by 0.5. The axes
    // scale separately, and another aspect ratio stretches the picture.
    paint.SetTransform(
        Affine2::Scaling({static_cast<float>(size.x) / 1080, static_cast<float>(size.y) / 1920}));
    const gallery::Sheet sheet(paint);
    World world;
    if (scene == "cards") gallery::PaintCards(sheet);
    if (scene == "art") gallery::PaintArt(sheet);
    if (scene == "styles") gallery::PaintStyles(sheet);

    if (scene == "lobby") {
        gallery::BuildVillage(world);
        gallery::PaintLobby(sheet, world);
    }
    if (scene == "battle") {
        gallery::BuildBattle(world);
        gallery::PaintBattle(sheet, world);
    }

    // Known scenes leave shapes in the list, so an empty one stands for an unknown name. A new
    // scene that paints nothing would end here too.
    if (list.Count() == 0) {
        std::fprintf(
            stderr,
            "There is no scene \"%s\", but cards, art, styles, lobby, battle, sounds, tiles, heroes, stage, "
            "widgets, list, popup.confirm and others, and template FILE.\n",
            scene.c_str());
        return 2;
    }

    size_t triangles = 0;
    for (const Solid& solid : world.solids)
        triangles += solid.mesh->TriangleCount();
    std::printf("%zu triangles in %zu solids, %zu decals, %zu glows\n", triangles, world.solids.size(),
                world.decals.size(), world.glows.size());
    Renderer& renderer = Renderer::Get();
    const int frames = argc > 4 ? std::atoi(argv[4]) : 3;
    for (int i = 0; i < frames; ++i) {
        const auto start = std::chrono::steady_clock::now();
        renderer.Begin(size, palette::NIGHT);
        if (!world.solids.empty()) renderer.Draw(world);
        renderer.Draw(list);
        renderer.End();
        // Reading the pixels back needs the finished frame, so the time printed covers drawing as
        // well as the copy.
        const Bitmap image = renderer.ReadScreen({0, 0, 9999, 9999});
        const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
        std::printf("%zu shapes, %.1f ms\n", list.Count(), took.count());
        // Earlier frames are just timed; the last one is encoded and written. A frame count of 0
        // writes no picture.
        if (i + 1 < frames) continue;
        const std::vector<uint8_t> png = EncodePng(image);
        std::ofstream(output, std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()), static_cast<long>(png.size()));
    }
}
