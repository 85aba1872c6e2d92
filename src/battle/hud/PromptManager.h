#pragma once

#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/math/Colour.h"
#include "platform/template/Description.h"

namespace VelmorGames {

class Actor;
class NcNumberPrompt;
struct Damage;
struct Heal;

// Numbers that rise above actors: what a hit took, what a heal gave, and energy. Those of one actor come one after
// another: `nextPlayTime` (Time::Real, seconds) says when there is room. Those of neighbours make room for each other.
class PromptManager : public Component {
    VELMOR_CLASS(PromptManager);

    void ShowDamage(const Damage& damage, const Actor& master, float nextPlayTime);
    void ShowHeal(const Heal& heal, const Actor& master, float nextPlayTime);
    void ShowSp(const Actor& master);

    void Describe(Description& d) override;

private:
    void ShowNumber(float value, const Actor& master, float nextPlayTime, NcNumberPrompt* original);
    static Vec3 GetWorldPosition(const Actor& actor);
    void Appear(SceneObject* number, Vec2 size, const Vec3& place);
    Vec2 FreePlace(Vec2 wanted, Vec2 size);

    Link<NcNumberPrompt> normalHeal, normalHurt, criticalHurt, dotHurt;
    Link<SceneObject> skillPoint;
    Colour m_ownLoss =
        Colour::Hex(0xFF7A52);  // what the player's own side loses is told apart from what it deals
    struct Shown {
        Ref<SceneObject> m_object;
        Vec2 m_size;
    };
    std::vector<Shown> m_shown;
};

}  // namespace VelmorGames
