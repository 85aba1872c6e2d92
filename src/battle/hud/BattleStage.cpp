/*
 * Clones models and effects for a battle, plays its sounds and passes its numbers on to the HUD's
 * prompts. Clones and preloads share one count, raised when a load starts and lowered in its
 * callback, so it tells how many are still under way. The numbers need the view from
 * SetGameView(); without it, or without its prompts, they are dropped.
 */
#include "battle/hud/BattleStage.h"

#include "battle/actors/ActorHud.h"
#include "battle/actors/Damage.h"
#include "battle/hud/PromptManager.h"
#include "battle/hud/UIActorHead.h"
#include "battle/hud/UIGame.h"
#include "framework/services/AudioManager.h"
#include "platform/content/Content.h"
#include "platform/motion/Clips.h"

namespace VelmorGames {

namespace {
PromptManager* PromptsOf(UIGameView* view) {
    return view ? view->Prompts() : nullptr;
}
}  // namespace

void BattleStage::SetGameView(UIGameView* view) {
    m_gameView = view;
}

// An effect is heard from the call on, before its clone has arrived. Whoever still wants the
// answer gets the result as it is, so `done` has to reckon with null.
Subscription BattleStage::Instantiate(std::string_view address, SceneObject* parent,
                                      std::function<void(SceneObject*)> done) {
    // What an effect sounds like stands with all other sounds, under its address.
    if (address.starts_with("Effects/")) PlaySound("Effects", address);
    // The address is copied, since the load can outlast the text the caller's view points to.
    // Without a parent the clone stands below the stage's own object.
    const platform::OneShot<SceneObject*> load(
        [this, address = std::string(address), place = Ref<SceneObject>(parent ? parent : Object())](
            const platform::OneShot<SceneObject*>::Answer& answer) {
            ++m_taskCount;
            platform::Content::CloneAsync(address, place.Get())
                .Then(this, [this, answer](const platform::CloneHandle& clone) {
                    --m_taskCount;
                    SceneObject* const object = clone.Result();
                    if (answer.IsWanted()) {
                        answer.Succeed(object);
                    } else if (object) {
                        // Nobody waits for this clone any more, so it is given back here;
                        // otherwise it would stay in the scene without an owner.
                        Release(object);
                    }
                });
        });
    return load.Subscribe(std::move(done));
}
void BattleStage::Release(SceneObject* object) {
    platform::Content::ReleaseClone(object);
}
void BattleStage::Preload(std::string_view address) {
    ++m_taskCount;
    platform::Content::Load<SceneObject>(std::string(address)).Then(this, [this](const auto&) {
        --m_taskCount;
    });
}

// Returns 0 when nothing is played: there is no audio manager, or the sound has no name.
uint32_t BattleStage::PlaySound(std::string_view bank, std::string_view sound) {
    AudioManager* const audio = AudioManager::Instance();
    if (!audio || sound.empty()) return 0;
    return bank.empty() ? audio->PlaySound(std::string(sound))
                        : audio->PlaySound(std::string(bank), std::string(sound));
}
void BattleStage::StopSound(uint32_t playingId) {
    if (AudioManager* const audio = AudioManager::Instance()) audio->StopSound(playingId);
}

void BattleStage::ShowDamage(Actor& actor, Actor* /*source*/, const Damage& damage, float wait) {
    if (PromptManager* const prompts = PromptsOf(m_gameView.Get())) prompts->ShowDamage(damage, actor, wait);
}
void BattleStage::ShowHeal(Actor& actor, Actor* /*source*/, const Heal& heal, float wait) {
    if (PromptManager* const prompts = PromptsOf(m_gameView.Get())) prompts->ShowHeal(heal, actor, wait);
}
void BattleStage::ShowEnergy(Actor& actor, int /*count*/) {
    if (PromptManager* const prompts = PromptsOf(m_gameView.Get())) prompts->ShowSp(actor);
}
std::unique_ptr<ActorHud> BattleStage::MakeHud(Actor& actor) {
    return std::make_unique<UIActorHead>(&actor);
}

// Animators that go on run at speed 1, whatever they had before they stopped.
void BattleStage::SetStill(bool isStill) {
    for (auto* const animator : Object()->InChildren<platform::Animator>(true))
        animator->SetSpeed(isStill ? 0.0f : 1.0f);
}

}  // namespace VelmorGames
