#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "features/cards/CardDetailComponent.h"
#include "features/cards/IntensifySkillSuccess.h"
#include "features/cards/LevelStep.h"
#include "features/cards/UICardDetails.h"
#include "ui/core/UIScreenView.h"

namespace VelmorGames {

class EquipDetailsView;
class ParticleaCtrl;
class UIEquipmentEquipComponent;

// On a button that works on while it is held; the button itself tells of clicks alone. It belongs to the
// finger that was there first.
class HoldArea : public Component, public IPointerDown, public IPointerUp {
    VELMOR_CLASS(HoldArea);
    std::function<void()> OnDown, OnUp;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnDisabled() override { m_finger.reset(); }

private:
    std::optional<int> m_finger;
};

// One hero: who he is, what he wears and can do. While the button is held he rises level by level, which
// costs the player nothing before it is let go: then the server is asked for all of them at once.
class UICardDetailsView : public UIScreenView<UICardDetailsViewModel> {
    VELMOR_CLASS(UICardDetailsView);

    // --- For the template's buttons
    void OnClick_AutoEquip();
    void OnClick_AutoRemove();
    void NextCard();
    void PrevCard();
    void OnCardAdvancedClick();
    void OnEquipBackClick();
    void OpenHelpView();
    // Training: one level by a tap, one after another while the button is held.
    void OnUpgrade_PointerDown();
    void OnUpgrade_PointerUp();
    void OnUpgrade_Click();
    // The same without the server: each press shows the hero one level further, until the screen is drawn
    // anew.
    void OnPointDown();
    void OnPointUp();

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnUpdate() override;
    void Refresh() override;
    void OnGetToForeground() override;
    void OnGetToBackground() override;

protected:
    void Bind() override;
    void DoOnscreen() override;
    void OnHidden() override;

private:
    const std::shared_ptr<Card>& ShownCard() const { return Model()->CurSelectedCard(); }
    bool IsPupilShown() const { return ShownCard() && ShownCard()->LocalId == m_pupil; }
    bool IsTraining() const { return m_isPointDown && IsPupilShown(); }
    void ShowTraining(const Card& card);
    void ShowCosts(int level);
    std::vector<MaterialCost> CostsOf(int level) const;
    // How he would be with that level.
    void ShowPreview(const Card& card, int level);

    // Shows the step, or why it can't be taken.
    bool TryUpgrade(int level);
    static void TellMissing(const std::string& what);
    void AskForSkill(const LevelStep& step);
    // `skill` is what the level improves, if anything.
    void SyncToServer(int level, std::shared_ptr<Skill> skill = nullptr);
    void EndHold();
    void OnRaised();

    CardPage m_page;
    Link<platform::Label> textConstUpgrade, textAdvancedDesc;
    Link<platform::Button> objBtnInterfity, btnAdvanced;
    Link<SceneObject> objMaterials, btnNextCard, btnPrevCard, objEquipHot;
    std::vector<Link<UICardMaterialView>> cardMaterialViewList;  // coins, experience, crystals
    Link<ParticleaCtrl> particleaCtrl1, particleaCtrl2;          // copies of them play at each level
    Link<IntensifyAttrItemsView> attrUp;
    Link<IntensifySkillSuccess> intensifySkillSuccessView;
    Link<UICardModelComponent> modelComponent;
    std::vector<Link<UIEquipmentEquipComponent>> equipComponents;
    Link<EquipDetailsView> equipDetailsView;

    // --- Training
    int m_pupil = 0;             // the hero for whom the button was pressed, by his local id
    bool m_isPointDown = false;  // it is held
    bool m_hasAsked = false;     // this press has had its answer
    TimeSpan m_lastStep;
    int m_level = 0;                 // that is shown
    LevelPurse m_purse;              // what is left after the levels that are shown
    std::shared_ptr<Card> m_before;  // as he was before the request
    std::shared_ptr<Skill> m_skill;  // that the request improves, as it was
};

}  // namespace VelmorGames
