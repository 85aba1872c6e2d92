/*
 * Plays one battle by finger and takes pictures along the way. It opens a level, gathers cells to
 * place cards on, drags the cards there, and then touches the field, picks an actor and brings up
 * a boss warning. The steps build on each other: the actor to pick is one of those placed before,
 * and the finger needs cells and cards turned into screen points first.
 */
#include "battle/abilities/AbilityUseRange.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/Actor.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/hud/OpenBattle.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

// What a finger does on the field, and what it sees of it.
TEST_F(Tour, Field) {
    using Status = UIGameActorHeadView::ActorStatus;
    EnterVillage();
    // Text that is no number makes atoi return 0, which is then used as the level.
    const int level = std::getenv("LOOK_LEVEL") ? std::atoi(std::getenv("LOOK_LEVEL")) : 510205;
    const auto settings = std::make_shared<PVESettings>();
    settings->LevelDesignPath = "Levels/" + std::to_string(level);
    settings->Name = "SC_Chapter01";
    settings->DuplicateId = level;
    settings->Template = ConfigManager::Instance().FindDuplicateTemplate(level);
    settings->SetNeedLoadSceneObject(true);
    OpenBattle<PVEPlayer>(settings);
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    PVEPlayer& player = *GameManager::GetActivePlayer<PVEPlayer>();
    const ZoneManager& zones = *player.GetZoneManager();
    player.AddCost(1000);
    WatchBattle(2);

    std::vector<Int2> cells;
    // Each lane replaces the cells of the one before, so the track of the last lane is what
    // remains.
    for (const auto& [id, lane] : zones.Lanes())
        cells = zones.GetTrackPoints(id);
    // The lane must have at least four points. The third cell of the finished list is also the
    // goal of the drag that is photographed.
    cells.erase(cells.begin(), cells.begin() + 4);
    // Free cells go behind those of the track, so they are tried after them. With 12 columns y
    // runs from 8 down to 2.
    for (int y = zones.numberOfColumns - 4; y > 1; --y) {
        for (int x = 0; x < zones.numberOfRows; ++x) {
            if (zones.Fits({x, y}, {1, 1}, AreaType::Placement) == FitStatus::Fits) cells.push_back({x, y});
        }
    }
    BattleScene& scene = *GameManager::GetActiveScene<BattleScene>();
    int count = 0;
    auto cards = scene.GameView()->Cards();
    std::ranges::reverse(cards);  // those who see far cost more
    for (const auto& card : cards) {
        if (!card || !card->GetActor()) continue;
        player.AddCost(100);
        m_platform.Run(0.05f);
        // The third usable card is dragged by hand, so that a picture can be taken before the
        // finger lifts.
        if (++count == 3) {
            const Vec2 from = test::TestPlatform::CentreOf(card->Object());
            const Vec3 to = platform::Camera::Main()->WorldToScreen(zones.ZoneToWorld(cells[2]));
            auto finger = m_platform.Touch();
            // The last move is repeated to give the drag one more frame with the finger at its
            // goal.
            finger.Down(from).MoveTo(from + Vec2{0, 60}).MoveTo({to.x, to.y}).MoveTo({to.x, to.y});
            m_platform.Run(0.3f);
            Shot("field-dragged");
            finger.Up();
        }
        // On a platform if he can, to see farther.
        if (count > 3) std::ranges::reverse(cells);
        for (const Int2 cell : cells) {
            // Both are asked anew for each cell: a card that has been placed is no longer
            // deployable, and cards before it may have taken the cell.
            if (card->Status() == Status::Deployable && zones.Fits(cell, {1, 1}) == FitStatus::Fits)
                Drag(*card, cell);
        }
        // Puts the order back, or the next card would start from the wrong end.
        if (count > 3) std::ranges::reverse(cells);
    }
    WatchBattle(12);
    Shot("field-numbers");
    m_platform.Tap(m_platform.At({300, 800}));
    m_platform.Run(0.08f);
    Shot("field-touched");
    // Whoever reaches farthest.
    Actor* picked = nullptr;
    const auto reach = [](const Actor* actor) {
        return actor->GetActorAbility()->GetAttackRange().Slots.size();
    };
    for (const auto& card : scene.GameView()->Cards()) {
        if (!card || card->Status() != Status::InCombat) continue;
        // Among equals the first stays. At least one card has to be in combat, as the pick is used
        // below without a check.
        if (!picked || reach(card->GetActor()) > reach(picked)) picked = card->GetActor();
    }
    const Vec3 place = platform::Camera::Main()->WorldToScreen(picked->GetPosition() + Vec3{0, 0.4f, 0});
    m_platform.Tap(Vec2{place.x, place.y});
    m_platform.Run(0.7f);
    Shot("field-picked");
    // Drops the pick before the warning comes up.
    scene.OnPickNoActor();
    scene.AddBossWarning(0, 209011);
    m_platform.Run(1.5f);
    Shot("field-boss");
}

}  // namespace
}  // namespace VelmorGames
