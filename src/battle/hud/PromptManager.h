#pragma once

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/math/Colour.h"
#include "platform/template/Description.h"

namespace platform {
class Label;
}

namespace VelmorGames {

class Actor;
struct Damage;
struct Heal;

// One rising number. Its template says how it looks; it moves by the tweens there.
class NumberPrompt : public Component {
    VELMOR_CLASS(NumberPrompt);
    void SetText(std::string text);
    // What the player's own side loses is told apart from what it deals.
    void MarkAsOwnLoss();
    void Describe(Description& d) override;

private:
    Link<platform::Label> label;
    platform::Colour m_ownLoss = platform::Colour::Hex(0xFF7A52);
};

// Numbers that rise above actors: what a hit took, what a heal gave, and energy. Those of one actor come one after
// another: `nextPlayTime` (Time::Real, seconds) says when there is room.
class PromptManager : public Component {
    VELMOR_CLASS(PromptManager);

    void ShowDamage(const Damage& damage, const Actor& master, float nextPlayTime);
    void ShowHeal(const Heal& heal, const Actor& master, float nextPlayTime);
    void ShowSp(const Actor& master);

    void Describe(Description& d) override;

private:
    void ShowNumber(float value, const Actor& master, float nextPlayTime, NumberPrompt* original);
    static Vec3 GetWorldPosition(const Actor& actor);
    NumberPrompt* Appear(NumberPrompt* original, const Vec3& place);

    Link<NumberPrompt> normalHeal, normalHurt, criticalHurt, dotHurt, skillPoint;
    int m_count = 0;  // spreads those that rise from one place
};

}  // namespace VelmorGames
