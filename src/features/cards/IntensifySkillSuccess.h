#pragma once

#include <functional>
#include <memory>

#include "features/cards/SkillViews.h"
#include "framework/kernel/GameComponent.h"

namespace VelmorGames {

// The moment in which a hero's skill has opened or grown, with what the level has brought besides. It
// announces itself as a popup.
class IntensifySkillSuccess : public GameComponent {
    VELMOR_CLASS(IntensifySkillSuccess);

    std::function<void()> action;  // when it is closed

    // `skill` as it was before. Opens the panel.
    void SetData(const Card& previous, const Card& card, const std::shared_ptr<Skill>& skill);
    void Open();
    void Close();
    void Describe(Description& d) override;

private:
    Link<platform::Label> textPrevPower, textCurPower, textPrevHp, textCurHp, textPrevAttack, textCurAttack;
    Link<platform::Label> textPrevDefence, textCurDefence, textPrevRes, textCurRes;
    Link<SceneObject> objUnlockMode, objUpgradeMode;
    Link<SkillItemView> unlockSkillItem, prevSkillItem, curSkillItem;
    Link<platform::Label> textUnlockSkillName, textPrevSkillName, textCurSkillName;
};

}  // namespace VelmorGames
