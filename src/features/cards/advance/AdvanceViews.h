#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "features/cards/CardPanels.h"
#include "features/cards/advance/AdvanceRules.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "ui/lists/RowList.h"
#include "ui/lists/UIWrapList.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace platform {
class CanvasGroup;
class Image;
class Label;
}  // namespace platform

// What the screen on which heroes advance is made of.
namespace VelmorGames {

class ParticleaCtrl;
class UICardIconComponent;
class UICardItemView;

// A hero in the list, who follows the flags of his model; or the one who advances, above it.
class UIAdvancedCardIcon : public SampleView<UICardItemViewModel> {
    VELMOR_CLASS(UIAdvancedCardIcon);

    std::function<void(UIAdvancedCardIcon&)> OnItemClicked;  // not of those who don't fit
    bool IsMainIcon = false;

    void Describe(Description& d) override;
    void OnCreated() override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    Link<UICardIconComponent> cardIcon;
    Link<SceneObject> objMax, objMainSelected;
    Link<ParticleaCtrl> m_particleaCtrl;  // on those who fit
};

class UICardAdvanceList : public UIWrapList<UICardItemViewModel, UIAdvancedCardIcon> {
    VELMOR_CLASS(UICardAdvanceList);
    std::function<void(UIAdvancedCardIcon&)> OnItemClicked;

    // Glides to the hero of that place, unless he is in sight.
    void Reveal(int index);

protected:
    void Show(UIAdvancedCardIcon& cell, const std::shared_ptr<UICardItemViewModel>& hero) override;
};

// A place for a helper. While it is empty a ghost says who fits.
class CardAdvancedMaterial : public Component, public IPointerClick {
    VELMOR_CLASS(CardAdvancedMaterial);

    std::function<void(CardAdvancedMaterial&)> OnItemClick;  // only of a filled one

    void SetMaterialCardData(const CardMaterial& rule, const Card& main);
    void SetSelectedMaterialData(const Card& helper);
    int LocalId() const { return m_localId; }  // of the helper, or 0

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    void ShowQuality(int quality) const;
    void ShowPortrait(const Card& card) const;
    void SetGhost(bool isGhost);

    Link<platform::Image> imgQuality, imgMaterialFaction, imgMaterialProfession, imgProfession, imgFaction,
        rawImgRole;
    Link<SceneObject> objIsElite, objHaveRole, objAdd;
    int m_localId = 0;
};

// A hero before and after his advance: the question before it, and the moment of joy.
class CardAdvancedPreview : public Component {
    VELMOR_CLASS(CardAdvancedPreview);
    enum class State { kAdvancedPreview = 1, kAdvancedSuccess = 2 };

    std::function<void()> action;       // the player agrees
    std::function<void()> closeAction;  // it has been closed

    // Opens it. `card` as he is before the advance.
    void SetData(const Card& card, const Cards& helpers, State state);
    void Open() { OpenPanel(Object()); }
    void Close() { Close(true); }
    void Close(bool isExecuteAction);
    void Sure();
    void Describe(Description& d) override;

private:
    void ShowNumbers(const Card& now, const Card& next) const;
    void ShowQualities(int quality) const;
    void ShowHelpers(const Cards& helpers);

    Link<SceneObject> objCurCardRoot, objNextCardRoot;
    std::vector<Link<platform::Label>> textCurValueList, textNextValueList;
    std::vector<Link<SceneObject>> objMaterialList;
    Link<UICardItemView> objPackItem;
    Link<platform::Label> textConstMaxLevel, textConstHp, textConstAttack, textConstDefence, textConstTitle,
        textConstDesc, textConstCancel, textConstSure, textConstSpaceClick, textCurQuality, textNextQuality;
    Link<ParticleaCtrl> particleaCtrl;
    Ref<UICardItemView> m_now, m_next;
    std::vector<Ref<SceneObject>> m_helpers;
};

}  // namespace VelmorGames
