/*
 * Times two things a player waits for: a whole start of the game, set against loading the tables
 * and painting a similar picture without the game, and the refilling of a shop shelf. Both
 * fixtures enter the village in their constructors and then work through the platform that Visit
 * gives them. The fastest of many rounds counts, as other work on the machine can only add time.
 */
#include <algorithm>
#include <chrono>
#include <limits>

#include "app/Visit.h"
#include "bench/support/RatioBench.h"
#include "features/shop/UIVarietyStore.h"
#include "gallery/Scenes.h"
#include "platform/content/Content.h"
#include "platform/graphics/Screen.h"
#include "platform/render/Palette.h"
#include "platform/render/Renderer.h"

using namespace VelmorGames;

namespace {

using Clock = std::chrono::steady_clock;

// A player who opens the program again and again.
class Starts : public Visit {
public:
    Starts() { EnterVillage(); }
    void TestBody() override {}

    // From nothing to the village's first picture.
    double StartGame() {
        // The clock starts inside End(), once the last game is gone, so taking that down is not
        // part of the start.
        const Clock::time_point begin = End();
        Open();
        // A visible button is not enough: while the view manager still blocks, the loop goes on
        // stepping.
        while (!m_platform.IsShown("Lobby/btnPlay") || UIViewManager::Instance()->IsBlock())
            m_platform.Step();
        platform::Screen::Draw();
        return Finish(begin);
    }

    // The tables, and all that is painted in that picture.
    double LoadAlone() {
        const Clock::time_point begin = End();
        ConfigManager& config = ConfigManager::Instance();
        config.BeginLoad();
        const auto tables =
            platform::Content::LoadAll<platform::TextAsset>("ProtoData", [&config](const auto& asset) {
                const std::string& bytes = asset->Bytes();
                config.LoadAsset(asset->Name(),
                                 {reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
            });
        // The assets arrive while the platform runs, so EndLoad() has to wait until the whole
        // batch is done.
        m_platform.RunUntil([&tables] { return tables.IsDone(); });
        config.EndLoad(tables.Succeeded());

        platform::World world;
        platform::UiDrawList list;
        platform::UiPainter paint(list);
        gallery::BuildVillage(world);
        gallery::PaintLobby(gallery::Sheet(paint), world);
        platform::Renderer& renderer = platform::Renderer::Get();
        renderer.Begin({1080, 1920}, platform::palette::NIGHT);
        renderer.Draw(world);
        renderer.Draw(list);
        renderer.End();
        return Finish(begin);
    }

private:
    // The time is taken as the last act of the callback, so whatever Restart() does after it
    // belongs to the measurement, for StartGame() and LoadAlone() alike.
    Clock::time_point End() {
        Clock::time_point begin;
        m_platform.Restart([&begin] {
            EndGame();
            Me::Destroy();
            ConfigManager::Renew();
            begin = Clock::now();
        });
        return begin;
    }
    static double Finish(Clock::time_point begin) {
        platform::Renderer::Get().ReadScreen({0, 0, 1, 1});  // waits until all is drawn
        return std::chrono::duration<double>(Clock::now() - begin).count();
    }
};

double StartAgainstLoading() {
    constexpr int ROUNDS = 12;
    Starts starts;
    // Both begin at the largest double, so the first round replaces them. The two minima may come
    // from different rounds: 0.9 s for the game and 0.5 s for loading give 1.8.
    double game = std::numeric_limits<double>::max(), loading = game;
    for (int round = 0; round < ROUNDS; ++round) {
        game = std::min(game, starts.StartGame());
        loading = std::min(loading, starts.LoadAlone());
    }
    return game / loading;
}

// Filling a trader's shelf again, as each purchase and each coin does.
class Trader : public Visit {
public:
    Trader() {
        EnterVillage();
        OpenScreen<UIVarietyStoreViewModel>();
        // MillisecondsForRedraw() looks the view up by name, so the shelf must be on screen before
        // the constructor returns.
        WaitUntilShown("UIVarietyStore/itemRoot/thumb");
    }
    void TestBody() override {}

    double MillisecondsForRedraw() {
        auto* const shelf = m_platform.Find("UIVarietyStore")->Get<UIVarietyStoreView>();
        double best = std::numeric_limits<double>::max();
        for (int round = 0; round < 200; ++round) {
            const Clock::time_point begin = Clock::now();
            shelf->Refresh();
            best = std::min(best, std::chrono::duration<double, std::milli>(Clock::now() - begin).count());
            // Lets a frame pass between refreshes, outside the timed stretch. What Refresh()
            // leaves to a later frame is therefore not in the figure.
            m_platform.Step();
        }
        return best;
    }
};

double RedrawOfAShelf() {
    return Trader().MillisecondsForRedraw();
}

}  // namespace

int main(int argc, char** argv) {
    bench::AddFigure("app.start_against_loading", 2, StartAgainstLoading);
    bench::AddFigure("app.ms_to_redraw_a_shelf", 0.1, RedrawOfAShelf);
    return bench::RunRatios(argc, argv);
}
