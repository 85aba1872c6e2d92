/*
 * Runs a marble chain whose speed, colours and rules come from sliders and toggles. OnCreated
 * loads the level; with a usable one OnStarted starts Begin, which turns the state to runningTime
 * after a short wait. From then on OnUpdate moves the chain each frame, lets it take new marbles
 * from CreateBall and starts the destruction of those that go. A tap marks marbles through
 * OnClick. The goal, where there is one, is told of counters and of marbles about to go.
 */
#include "minigame/MarblePlayer.h"

#include <algorithm>
#include <stdexcept>

#include "minigame/Goal.h"
#include "minigame/MatchMarble.h"
#include "platform/app/Random.h"
#include "platform/graphics/Camera.h"
#include "platform/physics/Physics.h"
#include "platform/routine/Routine.h"
#include "platform/time/Time.h"

namespace VelmorGames::Marble {
namespace {

// As this never returns, a function with a result, such as SceneObject, can end in it without a
// return.
[[noreturn]] void RefuseCall(const char* what) {
    throw std::logic_error(std::string("MarblePlayer: not implemented: ") + what);
}

}  // namespace

void MarblePlayer::Describe(Description& d) {
    d.Template("ball", ball).Link("Map", MapBallMountNode).Link("collectionGoal", collectionGoal, Optional);
    d.Link("toggleFallback", toggleFallback).Link("toggleThrust", toggleThrust);
    d.Link("sliderIntervel", sliderIntervel)
        .Link("sliderSpeed", sliderSpeed)
        .Link("sliderColorCount", sliderColorCount);
    d.Field("level", level).Field("maxMatchCount", maxMatchCount);
    d.Handler("OnIntervelValueChanged", &MarblePlayer::OnIntervelValueChanged)
        .Handler("OnSpeedValueChanged", &MarblePlayer::OnSpeedValueChanged)
        .Handler("OnColorCountChanged", &MarblePlayer::OnColorCountChanged);
}

void MarblePlayer::OnCreated() {
    s_instance = this;
    levelData = LevelData::Load(level);
    // Null stands for an unusable level as well as a missing one. Begin isn't started then, the
    // state stays at beginEnvirment, and OnUpdate doesn't reach the steps that need levelData.
    if (levelData && !levelData->InitRunningConfg()) levelData = nullptr;
}

void MarblePlayer::OnStarted() {
    if (levelData) Start(Begin());
}

Routine MarblePlayer::Begin() {
    DebugLogger("MarblePlayer").DebugFormat("The path has {0} points.", levelData->Length());
    co_await Seconds{0.2f};
    // No wait lies between this and the two calls below, so no frame runs with the speed and
    // colour count the class starts with.
    mgameState = GameState::runningTime;
    OnSpeedValueChanged();
    OnColorCountChanged();
    co_await Seconds{1};
    mAttackSpeed = _ballSpeed;
}

// --- A frame

bool MarblePlayer::OnUpdate(int /*time*/, int /*delta*/) {
    const float seconds = platform::Time::Delta().Seconds();
    if (mgameState == GameState::runningTime) {
        // Read anew each frame, so a toggle works at once; the level's own fallback and
        // rollByTrust aren't used here.
        const Chains::Rules rules{
            .fallback = toggleFallback->IsOn(), .rollByTrust = toggleThrust->IsOn(), .waitsForWell = false};
        m_chains.CheckEliminate(rules, [](ChainBall& gone) {
            // The cast holds because m_chains gets its marbles from CreateBall, which makes
            // SimpleBalls.
            auto& marble = static_cast<SimpleBall&>(gone);
            marble.Start(marble.Destroying());
        });
        m_chains.CloseGaps(rules, seconds);
        m_chains.CheckFirstSegmentAttack(rules, mAttackSpeed, seconds, [this] { return CreateBall(); });
        // Comes after CheckEliminate, so marks set here are first there for that call in the next
        // frame.
        MarkWhoArrives();
        m_chains.CheckSnakeConnect();
    }
    m_chains.ForEach([&](ChainBall& shown) {
        auto& marble = static_cast<SimpleBall&>(shown);
        marble.Tick(seconds);
        marble.UpdateBall();
    });
    return true;
}

// There is no well here: the whole run goes at once.
void MarblePlayer::MarkWhoArrives() {
    if (m_chains.Segments().empty()) return;
    ChainBall& front = *m_chains.Segments().back()->Tail();
    if (front.processIndex < levelData->FailurePoint()) return;
    // Goes back from the foremost marble while the colour stays the same: of red, red, blue, red,
    // counted from the front, the first two are marked.
    for (ChainBall* marble = &front; marble && marble->_itemColor == front._itemColor; marble = marble->Pre)
        marble->IsNextDelete = true;
}

ItemColor MarblePlayer::GameStrategy() const {
    // At least 1, so that a slider at 0 doesn't give an empty range.
    return static_cast<ItemColor>(platform::Random::Range(0, std::max(_ballColorCount, 1)));
}

SimpleBall* MarblePlayer::CreateBall() {
    const MatchMarble* const board = MatchMarble::Instance();
    SimpleBall* const made = platform::Clone(ball.Get(), board ? board->BallRoot() : Object());
    made->OnInit(GameStrategy());
    made->Object()->SetName("SimpleBall[" + std::to_string(m++) + "]");
    return made;
}

// --- Taps

void MarblePlayer::OnLButtonDown(const Vec3& position) {
    const platform::Camera* const camera = platform::Camera::Main();
    if (!camera) return;
    // Only x and y of the ray's origin count, not its direction, which fits a camera without
    // perspective.
    const Vec3 origin = camera->ScreenRay({position.x, position.y}).m_origin;
    const platform::FlatCollider* const hit = platform::Physics::PickFlat({origin.x, origin.y});
    if (SimpleBall* const marble = hit ? hit->Object()->Get<SimpleBall>() : nullptr) OnClick(*marble);
}
void MarblePlayer::OnClick(SimpleBall& pressed) {
    pressed.OnPress();
    Chains::Mark(pressed, maxMatchCount);
}
void MarblePlayer::OnFingerGesture(Gesture /*gesture*/) {
    RefuseCall("OnFingerGesture");
}
void MarblePlayer::OnMulitiTouchBegin(int /*finger*/) {
    RefuseCall("OnMulitiTouchBegin");
}
void MarblePlayer::OnMulitiTouchEnd(int /*finger*/) {
    RefuseCall("OnMulitiTouchEnd");
}

// --- The board's duties

Vec3 MarblePlayer::GetPoint(float place) const {
    return levelData ? levelData->GetPoint(place) + MapBallMountNode->Position() : Vec3{};
}
void MarblePlayer::RegisteCollectionCounter(TargetCounter* counter) {
    if (collectionGoal) collectionGoal->AddTargetCounter(counter);
}
void MarblePlayer::OnBallPrepareToDestroy(SimpleBall* gone) {
    if (collectionGoal) collectionGoal->OnSlotContentPrepareToDestroy(gone);
}
ILiveContent* MarblePlayer::Emit(ILiveContent* reference) {
    return MatchMarble::Emit(reference);
}
ILiveContent* MarblePlayer::Emit(ILiveContent* reference, const Vec3& position, float scale) {
    ILiveContent* const copy = Emit(reference);
    if (!copy) return nullptr;
    // Has to come before the position and scale are set, or it would undo them.
    copy->Object()->ResetLocal();
    copy->Object()->SetPosition(position);
    copy->Object()->SetLocalScale({scale, scale, scale});
    return copy;
}

// --- IGamePlayer

const std::string& MarblePlayer::Name() const {
    static const std::string name = "MarblePlayer";
    return name;
}
IScene* MarblePlayer::SceneObject() const {
    RefuseCall("SceneObject");
}
void MarblePlayer::OnGameStart(int /*time*/, int /*delta*/) {
    RefuseCall("OnGameStart");
}
void MarblePlayer::OnGameStop(int /*time*/, int /*delta*/) {
    RefuseCall("OnGameStop");
}
void MarblePlayer::BindScene(IScene* scene) {
    // A plain pointer that owns nothing; binding null forgets the former scene without telling it.
    m_bindScene = scene;
    if (scene) scene->SetGamePlayerObject(this);
}

}  // namespace VelmorGames::Marble
