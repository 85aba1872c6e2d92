/*
 * Runs the chain of marbles: each update takes out marked ones, closes gaps, pushes the first
 * segment on, lets the well catch what has reached the end, and redraws the rest. The rules of
 * movement lie in Chains, while the board supplies speed, level data and new marbles. A tap only
 * marks marbles; their removal waits for the next update. Effects are copied here too, onto the
 * board's root where there is one.
 */
#include "minigame/MatchMarble.h"

#include <algorithm>

#include "framework/services/AudioManager.h"
#include "minigame/Goal.h"
#include "platform/app/Random.h"
#include "platform/time/Time.h"

namespace VelmorGames::Marble {

void MatchMarble::Describe(Description& d) {
    d.Link("ballRoot", ballRoot)
        .Link("effectRoot", effectRoot)
        .Link("m_mapBallMountNode", m_mapBallMountNode);
    d.Template("ball", ball).Link("blackHole", blackHole).Link("collectionGoal", collectionGoal, Optional);
    d.Field("level", level).Field("maxMatchCount", maxMatchCount);
}

bool MatchMarble::Init() {
    levelData = LevelData::Load(level);
    // A level that fails to load is null, so the check for null must come before the call. While
    // m_isReady is false, OnUpdate returns before it touches levelData.
    m_isReady = levelData && levelData->InitRunningConfg();
    if (!m_isReady) return false;
    m_chains = {};
    m_logger.DebugFormat("The path has {0} points.", levelData->Length());
    m_ballColorCount = 4;
    m_speed = SPEED_ON_GAME_BEGIN;
    return true;
}

bool MatchMarble::OnUpdate(int /*time*/, int delta) {
    if (!m_isReady) return true;
    const Chains::Rules rules{.fallback = levelData->fallback, .rollByTrust = levelData->rollByTrust};
    const float seconds = platform::Time::Delta().Seconds();
    SlowDown(delta);
    m_chains.CheckEliminate(rules, [this](ChainBall& gone) {
        // The cast holds because the marbles of the chain come from CreateActiveBall, which makes
        // nothing but SimpleBall.
        auto& marble = static_cast<SimpleBall&>(gone);
        marble.Start(marble.Destroying());
    });
    m_chains.CloseGaps(rules, seconds);
    if (!m_chains.Closed().empty()) AudioManager::Shot("marble/knock");
    m_chains.CheckFirstSegmentAttack(rules, m_speed, seconds, [this] { return CreateActiveBall(); });
    CheckGameFailurePoint();
    m_chains.CheckSnakeConnect();
    UpdateBallRender(seconds);
    return true;
}

// The first marbles come quickly, then all slow down within two seconds.
void MatchMarble::SlowDown(int delta) {
    if (m_speed <= m_finalSpeed) return;
    timer += delta;
    // Half of the extra speed is gone after 1000 ms: left is 0.5 and the speed 0.3 + 4.7 * 0.5 =
    // 2.65. At 2000 ms left is 0, the speed equals m_finalSpeed, and later calls return at once.
    const float left = std::clamp(1 - static_cast<float>(timer) * 0.001f * 0.5f, 0.0f, 1.0f);
    m_speed = m_finalSpeed + (SPEED_ON_GAME_BEGIN - m_finalSpeed) * left;
    m_logger.DebugFormat("speed {0}", m_speed);
}

void MatchMarble::CheckGameFailurePoint() {
    if (m_chains.Segments().empty()) return;
    ChainBall* front = m_chains.Segments().back()->Tail();
    if (front->processIndex < levelData->FailurePoint()) return;
    blackHole->Catch(static_cast<SimpleBall&>(*front));
    // The front marble is caught whatever follows; neighbours behind it go along while their
    // colour is the same. With maxMatchCount 3, red, red, blue loses two marbles, and four reds
    // lose three.
    for (int count = 1; count < maxMatchCount && front->Pre && front->Pre->_itemColor == front->_itemColor;
         ++count) {
        front = front->Pre;
        blackHole->Catch(static_cast<SimpleBall&>(*front));
    }
}

void MatchMarble::OnClick(SimpleBall& pressed) {
    pressed.OnPress();
    Chains::Mark(pressed, maxMatchCount);
}

// --- Marbles and their picture

SimpleBall* MatchMarble::CreateActiveBall() {
    SimpleBall* const made = platform::Clone(ball.Get(), ballRoot.Get());
    made->OnInit(static_cast<ItemColor>(platform::Random::Range(1, m_ballColorCount)));
    made->onBallPressed = [this](SimpleBall& pressed) { OnClick(pressed); };
    made->Object()->SetName("SimpleBall[" + std::to_string(m_ballNumber++) + "]");
    made->Object()->ResetLocal();
    return made;
}

void MatchMarble::UpdateBallRender(float seconds) {
    m_chains.ForEach([&](ChainBall& shown) {
        auto& marble = static_cast<SimpleBall&>(shown);
        marble.Tick(seconds);
        marble.UpdateBall();
    });
}

Vec3 MatchMarble::GetPoint(float place) const {
    return levelData ? levelData->GetPoint(place) + m_mapBallMountNode->LocalPosition() : Vec3{};
}

// --- What is collected

void MatchMarble::SubscribeGoal(TargetCounter* counter) {
    if (collectionGoal) collectionGoal->SubsribeToUpdate(counter);
}
void MatchMarble::OnBallPrepareToDestroy(SimpleBall* gone) {
    if (collectionGoal) collectionGoal->OnSlotContentPrepareToDestroy(gone);
}

ILiveContent* MatchMarble::CopyContent(ILiveContent& reference) {
    // A copy of a copy is made from the first template, so a reference that has already played or
    // changed doesn't pass its state on.
    SceneObject* const source = reference.Original() ? reference.Original() : reference.Object();
    SceneObject* const made = platform::Clone(source, nullptr);
    made->SetName(source->Name());
    auto* const copy = made->Get<ILiveContent>();
    copy->SetOriginal(source);
    ILiveContent::Add(copy);
    return copy;
}

void MatchMarble::PutEffect(ILiveContent& copy, const Vec3& position, float scale) {
    SceneObject* const object = copy.Object();
    MatchMarble* const board = Instance();
    if (board && board->effectRoot) object->SetParent(board->effectRoot.Get());
    // The reset comes after the new parent and before the position and scale, which it would
    // otherwise wipe out.
    object->ResetLocal();
    object->SetPosition(position);
    object->SetLocalScale({scale, scale, scale});
}

}  // namespace VelmorGames::Marble
