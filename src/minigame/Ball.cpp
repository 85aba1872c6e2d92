/*
 * Shows the marbles of a path on screen and sees them off. A marble keeps its place in the chain
 * as a number, which UpdateBall turns into a position for each one that is not in flight. A tap
 * only reports to onBallPressed, and a catch by the well only marks the marble once its flight
 * ends, so taking it out of the chain is left to others. Destroying then plays the farewell and
 * destroys the object.
 */
#include "minigame/Ball.h"

#include "minigame/Goal.h"
#include "minigame/MatchMarble.h"
#include "minigame/ParticleEffect.h"
#include "platform/content/Content.h"
#include "platform/physics/Physics.h"
#include "platform/routine/Routine.h"
#include "platform/ui/TouchArea.h"
#include "ui/effects/ColoredSprite.h"

namespace VelmorGames::Marble {
namespace {

const char* NameOf(ItemColor color) {
    // The colour's value is the index, so this order must follow ItemColor; a value past the end
    // counts as "Uncolored". OnInit builds an address from these names.
    constexpr const char* NAMES[] = {"Uncolored", "Blue", "Red", "Green", "Purple", "Yellow"};
    const auto i = static_cast<size_t>(color);
    return i < std::size(NAMES) ? NAMES[i] : NAMES[0];
}

}  // namespace

// --- Ball

void Ball::OnCreated() {
    animator = Object()->Get<ContentAnimator>();
    sound = Object()->Get<ContentSound>();
}

void Ball::Repaint() {
    for (ColoredSprite* const sprite : Object()->InChildren<ColoredSprite>(true))
        sprite->SetColor(_itemColor, false);
}

void Ball::PlayNamed(std::string_view name) {
    if (animator) animator->Play(name);
    if (sound) sound->Play(name);
}

bool Ball::IsArriveFailurePoint() const {
    const MatchMarble* const board = MatchMarble::Instance();
    // Without a board or a level no marble has arrived.
    return board && board->Level() && processIndex >= board->Level()->FailurePoint();
}

// --- SimpleBall

void SimpleBall::Describe(Description& d) {
    d.Link("transBall", transBall);
}

SimpleBall* SimpleBall::OnInit(ItemColor color) {
    SetColor(color);
    Object()->SetActive(true);
    IsNextDelete = false;
    Pre = Next = nullptr;
    Repaint();
    PlayNamed("Appear");
    const std::string address = std::string("UI/Marble/DestroyingEffect") + NameOf(color);
    // Until this has loaded, destroyingEffect is empty and a marble goes without its burst. The
    // template is kept as a member because destroyingEffect points into it.
    platform::Content::Load<SceneObject>(address).Then(this, [this](platform::LoadHandle<SceneObject>& load) {
        m_effectTemplate = load.Result();
        if (m_effectTemplate) destroyingEffect = m_effectTemplate->Get<ParticleEffect>();
    });
    return this;
}

void SimpleBall::Tick(float seconds) {
    constexpr float TURN = 200;  // degrees a second
    // A frame of 0.05 seconds turns it by 10 degrees.
    transBall->SetLocalAngles(transBall->LocalAngles() + Vec3{0, 0, TURN * seconds});
}

void SimpleBall::UpdateBall() {
    const MatchMarble* const board = MatchMarble::Instance();
    // During a flight the path would pull the marble back from where the tween has put it.
    if (board && !m_flight.IsRunning()) Object()->SetLocalPosition(board->GetPoint(processIndex));
}

void SimpleBall::FlyTo(const Vec3& position, float seconds, std::function<void()> arrived) {
    m_flight = Tween::To(this, platform::TweenProperty::WorldPosition, position, seconds)
                   .SetEase(platform::Ease::OutQuad)
                   .OnFinished(std::move(arrived));
}

Routine SimpleBall::Destroying() {
    m_flight.Stop();
    LetTouchesThrough();
    OnStartDestroying();
    co_await NextFrame();
    PlayNamed("Destroying");
    if (animator && IsAbsorbed) animator->Play("Sinking");  // in place of the burst
    if (MatchMarble* const board = MatchMarble::Instance()) board->OnBallPrepareToDestroy(this);
    co_await NextFrame();
    // Without an animator there is nothing to wait for.
    co_await Until{[this] { return !animator || !animator->IsPlaying(); }};
    OnEndDestroying();
    // IsDestroy goes by this flag.
    Object()->SetActive(false);
    Object()->Destroy();
}

// What rolls into its place while it fades can be tapped at once.
void SimpleBall::LetTouchesThrough() {
    if (auto* const area = Object()->Get<platform::TouchArea>()) area->SetTakesTouches(false);
    if (auto* const area = Object()->Get<platform::FlatCollider>()) area->SetEnabled(false);
}

void SimpleBall::OnStartDestroying() {
    if (IsAbsorbed || !destroyingEffect) return;
    ParticleEffect* const effect = MatchMarble::Emit(destroyingEffect.Get(), Object()->Position(), 1);
    if (!effect) return;
    effect->Repaint(_itemColor);
    effect->Play();
}

// In a chain (r)(r)(b), the second red finds one more behind it and stops at the blue ahead: first
// is the rear red, last is itself, and the count is 2. Links end at a gap, so the same colour
// beyond it is not counted. The casts need every neighbour to be a SimpleBall.
int SimpleBall::TheSameColorQueue(SimpleBall*& first, SimpleBall*& last) {
    int count = 1;
    first = last = this;
    for (; first->Pre && first->Pre->_itemColor == _itemColor; ++count)
        first = static_cast<SimpleBall*>(first->Pre);
    for (; last->Next && last->Next->_itemColor == _itemColor; ++count)
        last = static_cast<SimpleBall*>(last->Next);
    return count;
}

void SimpleBall::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0 && processIndex > 1 && onBallPressed) onBallPressed(*this);
}

// --- BlackHole

void BlackHole::Describe(Description& d) {
    d.Template("absorbEffect", absorbEffect);
}

void BlackHole::Catch(SimpleBall& ball) {
    constexpr float FLIGHT = 0.3f;
    // Sets the mark and tests it in one step, so a second catch starts no new flight.
    if (std::exchange(ball.IsAbsorbed, true)) return;
    // The marble may be gone before it arrives, hence the Ref; the well's effect is played even
    // then.
    ball.FlyTo(Object()->Position(), FLIGHT, [this, ball = Ref<SimpleBall>(&ball)] {
        if (ball) ball->IsNextDelete = true;
        if (ParticleEffect* const effect = MatchMarble::Emit(absorbEffect.Get(), Object()->Position(), 1))
            effect->Play();
    });
}

}  // namespace VelmorGames::Marble
