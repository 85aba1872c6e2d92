/*
 * Floats numbers and signs above actors and lets them fade. The damage and heal entries each
 * choose a template and a signed value, then pass them to ShowNumber, which spawns the number at
 * once or when its turn comes. Numbers and the skill point sign meet in Appear, which asks
 * FreePlace for a spot, notes the newcomer in m_shown and starts its motion. m_shown is what lets
 * neighbours avoid each other, so whatever is to keep its distance has to pass through Appear.
 */
#include "battle/hud/PromptManager.h"

#include <algorithm>
#include <cmath>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/effects/NumberEffects.h"
#include "platform/motion/Tween.h"
#include "platform/time/Time.h"
#include "ui/core/UIMainCanvas.h"

namespace VelmorGames {

namespace {
constexpr float SECONDS = 0.9f;
constexpr float RISE = 110;  // canvas units
}  // namespace

void PromptManager::Describe(Description& d) {
    d.Template("normalHeal", normalHeal).Template("normalHurt", normalHurt);
    d.Template("criticalHurt", criticalHurt).Template("dotHurt", dotHurt).Template("skillPoint", skillPoint);
    d.Field("ownLoss", m_ownLoss);
}

// Damage over time wins over a critical result: a critical Dot hit still uses dotHurt.
void PromptManager::ShowDamage(const Damage& damage, const Actor& master, float nextPlayTime) {
    NcNumberPrompt* const original = damage.DamageType == DamageType::Dot            ? dotHurt.Get()
                                     : damage.DamageResult == DamageResult::Critical ? criticalHurt.Get()
                                                                                     : normalHurt.Get();
    // The minus sign does more than change the text: ShowNumber knows a loss by value < 0.
    ShowNumber(-damage.Value, master, nextPlayTime, original);
}
void PromptManager::ShowHeal(const Heal& heal, const Actor& master, float nextPlayTime) {
    ShowNumber(heal.FinalValue(), master, nextPlayTime, normalHeal);
}
void PromptManager::ShowSp(const Actor& master) {
    SceneObject* const sign = platform::Clone(skillPoint.Get(), Object());
    Appear(sign, sign->Rect()->Size(), GetWorldPosition(master));
}

void PromptManager::ShowNumber(float value, const Actor& master, float nextPlayTime,
                               NcNumberPrompt* original) {
    // The place is worked out now and captured by value, because the number may appear later and
    // the lambda must not hold on to `master`. A delayed number thus rises from where the actor
    // stood when it was hit.
    const Vec3 place = GetWorldPosition(master);
    const auto show = [this, original, place, value,
                       isOwnLoss = value < 0 && master.GetActorRace() == ActorRace::Red] {
        auto* const number = platform::Clone(original->Object(), Object())->Get<NcNumberPrompt>();
        // The cast drops the fraction towards zero: -12.7 reads "-12", and 0.6 reads "0".
        number->SetShowPrompt(std::to_string(static_cast<int>(value)));
        if (isOwnLoss) number->SetFontColor(m_ownLoss);
        Appear(number->Object(), number->Size(), place);
    };
    // nextPlayTime is a moment, not a duration: at 20.0 s, a value of 20.3 waits 0.3 s, and one of
    // 19.5 shows at once.
    const float wait = nextPlayTime - platform::Time::Real().Seconds();
    if (wait <= 0) return show();
    platform::After(this, wait, show);
}
Vec3 PromptManager::GetWorldPosition(const Actor& actor) {
    if (!actor.GetActorObject()) return actor.GetPosition();
    const ActorAppearance* const seen = actor.GetActorAppearance();
    // One and a half times the capsule's height above the position: 3 units for a capsule of 2.
    return actor.GetPosition() + (seen ? seen->Aside() : Vec3()) +
           Vec3{0, actor.GetCapsuleHeight() * 1.5f, 0};
}

void PromptManager::Appear(SceneObject* number, Vec2 size, const Vec3& place) {
    number->SetActive(true);
    // The search comes before push_back, or the number would find itself among those in its way.
    const Vec2 from = FreePlace(UIMainCanvas::ScenePointToLocalPointInRectangle(place), size);
    m_shown.push_back({number, size});
    number->Rect()->SetAnchoredPosition(from);
    number->SetLocalScale({0.6f, 0.6f, 1});
    using platform::Tween;
    using platform::TweenProperty;
    Tween::To(number, TweenProperty::Scale, Vec3{1, 1, 1}, 0.16f).SetEase(platform::Ease::OutBack);
    // All at the same pace: who begins apart stays apart.
    Tween::To(number, TweenProperty::Position, from + Vec2{0, RISE}, SECONDS)
        .SetEase(platform::Ease::Linear)
        .OnFinished([number] { number->Destroy(); });
    // The fade waits 0.6 s and takes 0.3 s, so it ends together with the rise, whose end destroys
    // the number.
    Tween::To(number, TweenProperty::Alpha, 0, 0.3f).SetDelay(SECONDS - 0.3f);
}

// Beside those that are there, or above them; in the thick of it over them all the same.
Vec2 PromptManager::FreePlace(Vec2 wanted, Vec2 size) {
    constexpr Vec2 TRIES[] = {{0, 0}, {1, 0}, {-1, 0}, {0, 1}, {1, 1}, {-1, 1}, {0, 2}, {2, 0}, {-2, 0}};
    // Numbers destroyed since the last call are dropped first, since the loop below reads the Rect
    // of each one left.
    std::erase_if(m_shown, [](const Shown& shown) { return !shown.m_object; });
    for (const Vec2 step : TRIES) {
        const Vec2 place = wanted + step * size;
        const bool isTaken = std::ranges::any_of(m_shown, [&](const Shown& other) {
            // Slightly less than half of both sizes together: two numbers 100 wide need 96 between
            // their centres, so one whole step of 100 counts as free. The others are measured
            // where they have risen to by now.
            const Vec2 apart = other.m_object->Rect()->AnchoredPosition() - place,
                       room = (size + other.m_size) * 0.48f;
            return std::abs(apart.x) < room.x && std::abs(apart.y) < room.y;
        });
        if (!isTaken) return place;
    }
    return wanted;
}

}  // namespace VelmorGames
