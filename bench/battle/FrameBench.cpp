#include "bench/battle/FrameBench.h"

#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <limits>
#include <optional>
#include <vector>

#include "app/Game.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/UIGame.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "bench/support/RatioBench.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameManager.h"
#include "gallery/Scenes.h"
#include "platform/graphics/Screen.h"
#include "platform/render/Palette.h"
#include "platform/render/Renderer.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

using namespace VelmorGames;

namespace {

constexpr int MONSTERS = 60;

// The game itself, in the middle of a battle in which everybody has come.
class FullBattle {
public:
    FullBattle() {
        StartGame("510206");  // a long lane
        m_platform.RunUntil([] { return Scene() && Scene()->GetBattleState() == BattleState::Playing; }, 30);
        Player().AddCost(1000);
        ZoneManager& zones = *Player().GetZoneManager();
        for (Hero* hero : Player().GetHeroList()) {
            for (int cell = 0; cell < zones.numberOfRows * zones.numberOfColumns; ++cell) {
                const Int2 place{cell % zones.numberOfRows, cell / zones.numberOfRows};
                if (zones.Fits(place, {1, 1}, AreaType::Placement) != FitStatus::Fits) continue;
                Player().AddCost(1000);
                Player().PutOn(hero, place, AreaType::Placement);
                hero->SetPosition(zones.ZoneToWorld(place));
                hero->SyncPosition();
                break;
            }
        }
        for (int i = 1; i <= MONSTERS; ++i) {  // one after the other, as on a full lane
            FillUp(i);
            m_platform.Run(0.25f);
        }
    }
    ~FullBattle() {
        EndGame();
        Me::Destroy();
    }

    // As many as before, and a crystal that stands it all.
    void FillUp(int monsters) {
        Player().BattleSide::OnCrystalHurt(-1000);  // without the shock, which shakes the camera
        WaveSetting wave;
        wave.LaneId = 1;
        wave.MonsterId = 201011;
        wave.MonsterLevel = 200;
        wave.MonsterCount = 1;
        MonsterSpawner& spawner = *Player().GetMonsterSpawner();
        for (auto there = static_cast<int>(spawner.GetSpawnedList().size()); there < monsters; ++there) {
            spawner.InsertCreep(CreepUnit::Create(wave, 0));
        }
    }
    void Step(int ms = 20) { m_platform.Step(ms); }
    static void Draw() {
        platform::Screen::DrawWhatChanged();
        platform::Renderer::Get().ReadScreen({0, 0, 1, 1});  // waits until all is drawn
    }
    static void ShowHud(bool isShown) { Scene()->GameView()->Object()->SetActive(isShown); }

private:
    static PVEPlayer& Player() { return *GameManager::GetActivePlayer<PVEPlayer>(); }
    static BattleScene* Scene() { return GameManager::GetActiveScene<BattleScene>(); }

    test::TestPlatform m_platform;
};

// Of all threads: others on the machine hardly touch it.
double CpuSeconds() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const auto seconds = [](const timeval& time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

// The page that the battle is held against, with a viewer who moves: nothing of the last picture is of use.
class Page {
public:
    Page() {
        platform::UiPainter paint(m_list);
        gallery::BuildBattle(m_world);
        gallery::PaintBattle(gallery::Sheet(paint), m_world);
    }
    void Draw() {
        platform::Renderer& renderer = platform::Renderer::Get();
        m_world.camera.eye.x += (m_isAside = !m_isAside) ? 1.0f : -1.0f;
        renderer.Begin({1080, 1920}, platform::palette::NIGHT);
        renderer.Draw(m_world);
        renderer.Draw(m_list);
        renderer.End();
        renderer.ReadScreen({0, 0, 1, 1});
    }

private:
    platform::World m_world;
    platform::UiDrawList m_list;
    bool m_isAside = false;
};

// A picture of the battle at triple speed, as a share of one of that page: the median of many.
double ShareOfPage() {
    constexpr int PICTURES = 60, TRIPLE = 60;  // ms
    FullBattle battle;
    for (int i = 0; i < 3; ++i) {  // from the third on, what stands still is kept
        battle.Step();
        FullBattle::Draw();
    }
    std::vector<double> ours, theirs;
    for (int picture = 0; picture < PICTURES; ++picture) {
        battle.FillUp(MONSTERS);
        battle.Step(TRIPLE);
        const double begin = CpuSeconds();
        FullBattle::Draw();
        ours.push_back(CpuSeconds() - begin);
    }
    Page page;
    for (int picture = 0; picture < PICTURES / 4; ++picture) {
        const double begin = CpuSeconds();
        page.Draw();
        theirs.push_back(CpuSeconds() - begin);
    }
    const auto median = [](std::vector<double>& all) {
        std::ranges::nth_element(all, all.begin() + static_cast<ptrdiff_t>(all.size() / 2));
        return all[all.size() / 2];
    };
    // Both grow when the machine is busy.
    std::fprintf(stderr, "a picture's processor time: battle %.1f ms, gallery page %.1f ms\n",
                 median(ours) * 1000, median(theirs) * 1000);
    return median(ours) / median(theirs);
}

// What a frame takes longer with the HUD than without it, before anything is drawn, of a whole frame.
double ShareOfHud() {
    constexpr int ROUNDS = 40, STEPS = 10;
    using Clock = std::chrono::steady_clock;
    const auto since = [](Clock::time_point begin) {
        return std::chrono::duration<double>(Clock::now() - begin).count();
    };
    FullBattle battle;
    double with = std::numeric_limits<double>::max(), without = with, drawing = with;
    for (int round = 0; round < ROUNDS; ++round) {
        battle.FillUp(MONSTERS);
        for (double* const fastest : {&with, &without}) {
            FullBattle::ShowHud(fastest == &with);
            battle.Step();
            const auto begin = Clock::now();
            for (int step = 0; step < STEPS; ++step)
                battle.Step();
            *fastest = std::min(*fastest, since(begin) / STEPS);
        }
        FullBattle::ShowHud(true);
        battle.Step();
        const auto begin = Clock::now();
        FullBattle::Draw();
        drawing = std::min(drawing, since(begin));
    }
    return std::max(0.0, with - without) / (with + drawing);
}

}  // namespace

void AddFrameRatios() {
    bench::AddFigure("battle.frame_against_gallery_page", 0.35, ShareOfPage);
    bench::AddFigure("battle.hud_in_a_frame", 0.1, ShareOfHud);
}
