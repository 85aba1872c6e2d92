#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "features/cards/CardPanels.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Card;
class Skill;

// One of a hero's skills: picture, level and name, or a lock. Whoever shows it is told of a finger on it.
class SkillItemView : public Component, public IPointerDown {
    VELMOR_CLASS(SkillItemView);

    using OnDown = std::function<void(SkillItemView& place, const std::shared_ptr<Skill>& skill)>;

    // Null is an empty place with a lock. With `isUnlock` a skill that isn't open yet shows as if it were.
    void SetData(std::shared_ptr<Skill> skill, OnDown onDown = nullptr, bool isUnlock = false);
    // Once for a skill that has just been unlocked: its picture comes out of the light.
    void PlayHeroSkillEffect();
    void UnlockAfterSetRawImg() const;
    // The same with light that has been loaded already.
    void LoadEffectComplated(SceneObject* original);

    void OnPointerDown(const PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    Link<SceneObject> objHaveSkill, objLock;
    Link<platform::Label> textLevel, textName;
    Link<platform::Image> imageSkill;
    std::shared_ptr<Skill> m_skill;
    OnDown m_onDown;
};

// What a skill does now and with its next level.
class TooltipView : public Component {
    VELMOR_CLASS(TooltipView);

    // `x` is where the skill stands, from the middle of the layer. The hero tells at which level the skill
    // grows; it is the skill's own unless given.
    void SetData(const Skill& skill, float x, const Card* card = nullptr);
    void Show() { Object()->SetActive(true); }
    void Hide() { Object()->SetActive(false); }
    void Describe(Description& d) override;

private:
    void ShowLevel(const Skill& skill, const Card* card) const;
    void ShowLocked(const Skill& skill, const Card* card) const;

    Link<SceneObject> bgLeft, bgRight;  // meet below the skill
    Link<platform::Label> textName, textDesc, textTPoint, textCost, textTime, textUnlockTips, tmpSkillTag1,
        tmpSkillTag2;
    Link<platform::Image> imgRange, imgTips1;
    Link<SceneObject> objTPoint, objCost, objTime, objRange, objNextLevel;
    Link<platform::Label> textNextLevelName, textNextLevelDesc, textNextLevelCost, textNextLevelTime,
        textNextLevelPoint;
    Link<platform::Label> textUnlockLvDesc;
};

// The layer over a screen on which the tooltip of a skill lies. A tap anywhere or the back key closes it.
class SkillOverlay : public Component {
    VELMOR_CLASS(SkillOverlay);

    // That of the screen, which is made with the first skill and goes with the screen.
    static SkillOverlay& GetOverlayCanvas(SceneObject* screen);
    void Explain(const SkillItemView& place, const std::shared_ptr<Skill>& skill,
                 const std::shared_ptr<Card>& card = nullptr);
    void Close() { Object()->SetActive(false); }

private:
    Ref<TooltipView> m_tooltip;
    bool m_isLoading = false;
    std::function<void()> m_fill;
};

// What a skill's next step brings, in the question before it.
struct SkillStepParts {
    Link<SceneObject> objUnlockMode, objUpgradeMode;
    Link<SkillItemView> unlockSkillItem, curSkillItem, nextSkilItem;
    Link<platform::Label> unlockSkillName, curSkillName, nextSkillName, curPower, upgradedPower;
    std::vector<Link<UICardMaterialView>> cardMaterialViewList;

    void Describe(Description& d);
    // `hero` as he is before that step; the skill's own unless given.
    void Show(const std::shared_ptr<Skill>& skill, std::shared_ptr<Card> hero,
              const std::vector<MaterialCost>& costs) const;
};

// Asks whether a hero shall rise to a level that unlocks or improves a skill. Answers OK or Close.
class UIPopupSkillUpgradeDetailViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupSkillUpgradeDetailViewModel);
    std::shared_ptr<VelmorGames::Skill> Skill;
    std::shared_ptr<Card> Hero;           // as he is before that level; null for the skill's own
    std::vector<MaterialCost> Materials;  // in the order of the screen's rows
};

class UIPopupSkillUpgradeDetailView : public UIPopupViewBase<UIPopupSkillUpgradeDetailViewModel> {
    VELMOR_CLASS(UIPopupSkillUpgradeDetailView);

    void OnClick_Confirm() { SetResult(DialogResult::OK); }
    void OnClickCancel() { SetResult(DialogResult::Close); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textTitle;
    SkillStepParts m_parts;
};

// The same question as a panel of a screen.
class SkillUpgradeView : public Component {
    VELMOR_CLASS(SkillUpgradeView);

    std::function<void()> sureAction, cancelAction;

    void SetData(const std::shared_ptr<Skill>& skill, const std::vector<MaterialCost>& costs) {
        m_parts.Show(skill, nullptr, costs);
    }
    void Open() { Object()->SetActive(true); }
    void Sure();
    void Close();
    void Describe(Description& d) override;

private:
    SkillStepParts m_parts;
};

}  // namespace VelmorGames
