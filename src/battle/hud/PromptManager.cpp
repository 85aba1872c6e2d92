#include "battle/hud/PromptManager.h"

#include "battle/actors/Actor.h"
#include "platform/motion/Tween.h"
#include "platform/time/Time.h"
#include "platform/ui/Label.h"
#include "ui/core/UIMainCanvas.h"

namespace VelmorGames {

namespace {
constexpr float SECONDS = 0.9f;
constexpr float RISE = 110;  // canvas units
constexpr float SPREAD[] = {0, 34, -34, 16, -16};
}  // namespace

void NumberPrompt::Describe(Description& d) {
    d.Link("label", label).Field("ownLoss", m_ownLoss);
}
void NumberPrompt::SetText(std::string text) {
    label->SetText(std::move(text));
}
void NumberPrompt::MarkAsOwnLoss() {
    label->SetColour(m_ownLoss);
}

void PromptManager::Describe(Description& d) {
    d.Template("normalHeal", normalHeal).Template("normalHurt", normalHurt);
    d.Template("criticalHurt", criticalHurt).Template("dotHurt", dotHurt).Template("skillPoint", skillPoint);
}

void PromptManager::ShowDamage(const Damage& damage, const Actor& master, float nextPlayTime) {
    NumberPrompt* const original = damage.DamageType == DamageType::Dot             ? dotHurt.Get()
                                   : damage.DamageResult == DamageResult::Critical ? criticalHurt.Get()
                                                                                    : normalHurt.Get();
    ShowNumber(-damage.Value, master, nextPlayTime, original);
}
void PromptManager::ShowHeal(const Heal& heal, const Actor& master, float nextPlayTime) {
    ShowNumber(heal.FinalValue(), master, nextPlayTime, normalHeal);
}
void PromptManager::ShowSp(const Actor& master) {
    Appear(skillPoint, GetWorldPosition(master));
}

void PromptManager::ShowNumber(float value, const Actor& master, float nextPlayTime, NumberPrompt* original) {
    const Vec3 place = GetWorldPosition(master);
    const auto show = [this, original, place, value, isOwnLoss = value < 0 && master.GetActorRace() == ActorRace::Red] {
        NumberPrompt* const number = Appear(original, place);
        number->SetText(std::to_string(static_cast<int>(value)));
        if (isOwnLoss) number->MarkAsOwnLoss();
    };
    const float wait = nextPlayTime - platform::Time::Real().Seconds();
    if (wait <= 0) return show();
    platform::After(this, wait, show);
}
Vec3 PromptManager::GetWorldPosition(const Actor& actor) {
    return actor.GetPosition() + Vec3{0, actor.GetActorObject() ? actor.GetCapsuleHeight() * 1.5f : 0, 0};
}

NumberPrompt* PromptManager::Appear(NumberPrompt* original, const Vec3& place) {
    SceneObject* const number = platform::Clone(original->Object(), Object());
    number->SetActive(true);
    const Vec2 from = UIMainCanvas::ScenePointToLocalPointInRectangle(place) +
                      Vec2{SPREAD[static_cast<size_t>(m_count++) % std::size(SPREAD)], 0};
    number->Rect()->SetAnchoredPosition(from);
    number->SetLocalScale({0.6f, 0.6f, 1});
    using platform::Tween;
    using platform::TweenProperty;
    Tween::To(number, TweenProperty::Scale, Vec3{1, 1, 1}, 0.16f).SetEase(platform::Ease::OutBack);
    Tween::To(number, TweenProperty::Position, from + Vec2{0, RISE}, SECONDS).OnFinished([number] { number->Destroy(); });
    Tween::To(number, TweenProperty::Alpha, 0, 0.3f).SetDelay(SECONDS - 0.3f);
    return number->Get<NumberPrompt>();
}

}  // namespace VelmorGames
