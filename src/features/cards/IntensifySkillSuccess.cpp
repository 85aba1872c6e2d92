/*
 * Shows a hero before and after a skill step, side by side. SetData fills both columns, picks the
 * unlock or the upgrade layout by the skill's old level, and then opens the panel itself. Open and
 * Close announce the switch under the same popup name, so listeners can pair the two events.
 */
#include "features/cards/IntensifySkillSuccess.h"

#include "framework/util/DelegateX.h"
#include "platform/audio/Audio.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/core/ScreenEvents.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void IntensifySkillSuccess::Describe(Description& d) {
    VELMOR_LINKS(d, textPrevPower, textCurPower, textPrevHp, textCurHp, textPrevAttack, textCurAttack,
                 textPrevDefence, textCurDefence, textPrevRes, textCurRes, objUnlockMode, objUpgradeMode,
                 unlockSkillItem, prevSkillItem, curSkillItem, textUnlockSkillName, textPrevSkillName,
                 textCurSkillName);
    VELMOR_HANDLERS(d, Close);
}

void IntensifySkillSuccess::SetData(const Card& previous, const Card& card,
                                    const std::shared_ptr<Skill>& skill) {
    // Labels must come in the order of GROWING: health, attack, defence, magic defence.
    const auto show = [](const Card& of, const Link<Label>(&labels)[4]) {
        for (size_t i = 0; i < std::size(GROWING); ++i)
            LabelTextX::SetShortNumber(labels[i], of.GetPropertieValue(GROWING[i]));
    };
    show(previous, {textPrevHp, textPrevAttack, textPrevDefence, textPrevRes});
    show(card, {textCurHp, textCurAttack, textCurDefence, textCurRes});
    LabelTextX::SetNumber(textPrevPower, previous.GetPowerValue());
    LabelTextX::SetNumber(textCurPower, card.GetPowerValue());

    // `skill` is still in its old state, so a level below 1 means that this step opened it.
    const bool isNew = skill->Level() < 1;
    objUnlockMode->SetActive(isNew);
    objUpgradeMode->SetActive(!isNew);
    if (isNew) {
        unlockSkillItem->SetData(skill, nullptr, true);
    } else {
        prevSkillItem->SetData(skill);
        // A fresh Skill stands for the new state, so the one passed in keeps its level: at level 3
        // the panel shows 3 and 4.
        curSkillItem->SetData(std::make_shared<Skill>(skill->Id, skill->Level() + 1, false));
    }
    if (skill->Template()) {
        for (Label* const name : {textUnlockSkillName.Get(), textPrevSkillName.Get(), textCurSkillName.Get()})
            LabelTextX::SetLanguageText(name, skill->Template()->NameText);
    }
    Open();
}

void IntensifySkillSuccess::Open() {
    OpenPanel(Object());
    platform::Audio::PlayTouch("show", "UIPopupLevelup");
    Publish(PopupSwitchEvent{nullptr, true, "IntensifySkillSuccess"});
}
void IntensifySkillSuccess::Close() {
    // Runs while the panel is still shown, and stays set, so it runs again at the next Close
    // unless replaced.
    DelegateX::InvokeSafely(action);
    Object()->SetActive(false);
    Publish(PopupSwitchEvent{nullptr, false, "IntensifySkillSuccess"});
}

}  // namespace VelmorGames
