/*
 * Measures the CPU time that screens cost and prints it, without holding it against a limit.
 * AtRest steps through 20 s of game time without input and keeps the cost of frames apart from
 * that of pictures, while InMotion changes something before each frame and times the pictures
 * alone. The tests bring the game to a screen with the helpers of Tour and then call Measure.
 * AtRest also checks that a picture built up from partial changes matches one drawn as a whole.
 */
#include <sys/resource.h>

#include "battle/flow/PVEPlayer.h"
#include "platform/graphics/Screen.h"
#include "platform/object/Scenes.h"
#include "platform/render/Renderer.h"
#include "platform/ui/ScrollView.h"
#include "server/Game.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

// Of all threads.
double CpuSeconds() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const auto seconds = [](const timeval& time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

// What screens cost while nobody touches them, without a graphics card: the CPU time of all threads as a share
// of one core, and how many of 60 pictures a second differ from the one before. The goal is 5 %.
class AtRest : public Tour {
protected:
    void Measure(const char* name) {
        constexpr int SECONDS = 20, FRAME_MS = 17;
        // Gives opening animations time to end. The draws after it use up changes still waiting,
        // so they don't count as cost at rest.
        m_platform.Run(3);
        for (int i = 0; i < 3; ++i)
            platform::Screen::DrawWhatChanged();
        int drawn = 0;
        double stepping = 0, drawing = 0;
        // 20000 ms in steps of 17 make 1177 frames, close to 60 a second.
        for (int ms = 0; ms < SECONDS * 1000; ms += FRAME_MS) {
            const double begin = CpuSeconds();
            m_platform.Step(FRAME_MS);
            const double stepped = CpuSeconds();
            // Finding out that nothing has changed costs time too, and that is counted as drawing.
            if (platform::Screen::DrawWhatChanged()) {
                ++drawn;
                platform::Renderer::Get().ReadScreen({0, 0, 1, 1});  // waits until all is drawn
            }
            stepping += stepped - begin;
            drawing += CpuSeconds() - stepped;
        }
        // Drawn bit by bit it looks as if drawn at once.
        const platform::Rect all{0, 0, 9999, 9999};
        // Has to be read before Draw paints the whole screen over it.
        const Bitmap seen = platform::Renderer::Get().ReadScreen(all);
        platform::Screen::Draw();
        const Bitmap whole = platform::Renderer::Get().ReadScreen(all);
        int off = 0;
        for (size_t i = 0; i < whole.pixels.size(); ++i)
            off += std::abs(whole.pixels[i] - seen.pixels[i]) > 8;
        // Small differences of up to 8 are ignored, and fewer than 100 larger ones are let pass.
        EXPECT_LT(off, 100) << name;
        // The share is of game time, not of the time the test took: 1 s of CPU time over the 20 s
        // is 5 %. With several threads it can exceed 100 %.
        std::printf(
            "REST %-16s %5.1f %% of a core (frames %.1f, pictures %.1f), %.1f new pictures a second\n", name,
            (stepping + drawing) * 100 / SECONDS, stepping * 100 / SECONDS, drawing * 100 / SECONDS,
            double(drawn) / SECONDS);
        // Puts the line out at once, so it isn't lost if a later screen ends the program.
        std::fflush(stdout);
    }
};

TEST_F(AtRest, Title) {
    m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", R"({"status":3})"); });
    WaitUntilShown("Entry/btnStart");
    Measure("title");
}

// LOOK_SCREEN=UIDrawCard measures that one alone, LOOK_SCREEN=village the village.
TEST_F(AtRest, Screens) {
    EnterVillage();
    // The value goes to OpenScreen as it is, except for the village, which is already open here.
    if (const char* const only = std::getenv("LOOK_SCREEN")) {
        if (std::string(only) != "village") OpenScreen(only);
        return Measure(only);
    }
    Measure("village");
    for (const char* const panel : {"shop", "heroes", "map", "challenge"}) {
        m_platform.Tap(std::string("Lobby/bar/") + panel);
        Measure(panel);
    }
    GoHome();
    for (const char* const screen :
         {"UITask", "UIDrawCard", "UIVarietyStore", "UIFriends", "UIHeroRetreat"}) {
        OpenScreen(screen);
        Measure(screen);
        // Closes the screen before the next one opens, so that each is measured by itself.
        GoHome();
    }
}

TEST_F(AtRest, Marbles) {
    OpenMarbles();
    m_platform.Run(12);
    Measure("marbles");
}

// What a picture costs while much of it changes.
class InMotion : public Tour {
protected:
    // `move` begins or goes on with it, before each frame.
    void Measure(const char* name, int frames, const std::function<void(int)>& move) {
        double drawing = 0;
        int drawn = 0;
        for (int frame = 0; frame < frames; ++frame) {
            move(frame);
            m_platform.Step(17);
            // The timing begins after the move and the step, so the figure holds drawing alone.
            // Frames that change nothing are left out of the average.
            const double begin = CpuSeconds();
            if (!platform::Screen::DrawWhatChanged()) continue;
            platform::Renderer::Get().ReadScreen({0, 0, 1, 1});  // waits until all is drawn
            drawing += CpuSeconds() - begin;
            ++drawn;
        }
        std::printf("MOTION %-10s %5.1f ms a picture, %d pictures\n", name, drawing * 1000 / drawn, drawn);
    }
};

TEST_F(InMotion, Fade) {
    EnterVillage();
    Measure("fade", 88, [&](int frame) {
        // Acts in frames 0, 22, 44 and 66, which gives each of four openings 22 frames, or 374 ms.
        if (frame % 22 != 0) return;
        GoHome();
        // Draws the way home outside the timed part, so that its cost isn't added to the first
        // picture of the opening.
        platform::Screen::DrawWhatChanged();
        OpenScreen("UITask");
    });
}

TEST_F(InMotion, Heroes) {
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::Changes changes;
        // A copy, so the source of the ids stays the same while heroes are added. With 10 owned,
        // 70 more are added by going round those ten. The player must own at least one, or the
        // remainder has no divisor.
        const auto owned = game.m_player.m_heroes;
        for (size_t i = owned.size(); i < 80; ++i)
            game.AddHero(owned[i % owned.size()].m_id, changes);
    });
    EnterHeroes();
    m_platform.Run(1);
    // The list with the tallest content is taken for that of the heroes, which is why the 80
    // heroes are made first.
    const auto lists = platform::Scenes::FindAll<platform::ScrollView>();
    platform::UiRect* const heroes = (*std::ranges::max_element(lists, {}, [](auto* list) {
                                         return list->ContentBounds().height;
                                     }))->Content();
    Measure("heroes", 120, [&](int frame) {
        // Moves 17 a frame for 60 frames, 1020 in all, and then the same way back.
        heroes->SetAnchoredPosition(heroes->AnchoredPosition() +
                                    platform::Vec2{0, frame < 60 ? 17.0f : -17.0f});
    });
}

TEST_F(InMotion, StruckCrystal) {
    Strong();
    EnterVillage();
    EnterChapter();
    GoToBattle(510201);
    m_platform.Run(12);
    Measure("crystal", 120, [](int frame) {
        // Strikes in frames 0, 30, 60 and 90, so each hit has 510 ms to play out.
        if (frame % 30 == 0) GameManager::GetActivePlayer<PVEPlayer>()->OnCrystalHurt(1);
    });
}

}  // namespace
}  // namespace VelmorGames
