#pragma once

#include <functional>
#include <memory>

#include "config/Templates.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"
#include "ui/core/ItemCell.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

struct StageBonus;

// A hero's tile, as lineups, bags and rewards show it.
class UICardItemView : public SampleView<UICardItemViewModel>, public IItemCell {
    VELMOR_CLASS(UICardItemView);

    enum class InUIState { kInPackUI = 1, kInAdvanced = 2 };

    std::function<void(UICardItemViewModel&)> OnItemClicked;
    std::function<void(UICardItemView&)> OnItemClickedAsView;

    // Draws the model's card again.
    void SetBaseData();
    // Any card, also one that the player doesn't own; null draws the player's card of the model's id. The
    // mind link's level goes before the card's own unless told otherwise.
    void SetBaseData(const std::shared_ptr<Card>& card, bool isShowMindlinkLevel);
    void SetData(InUIState state);
    // An empty frame in place of the hero.
    void SetFrameMode(bool isHide);
    void ShowItem(const std::shared_ptr<Item>& item) override;

    // As a mission's reward, with the marks of what has been reached there.
    void SetMissionBonusData(const std::shared_ptr<Card>& card, const StageBonus& bonus);

    void SetSelected(bool isSelected);
    void SetLocked(bool isLocked);
    void ShowLevel(bool isShown);
    void SetScale(const Vec3& scale, const Vec3& position);
    // The dark look of a card that can't be used, and back. Without a root for the whole tile.
    void SetColorToBlack(SceneObject* root = nullptr, bool isForceSetBlack = false);
    void ResetColor(SceneObject* root = nullptr, bool isForceResetToWhite = false);

    // The glow that says that the hero could rise.
    void PlayAdvancedTipEffect(UiRect* mask = nullptr, int addOrdetLayer = 0);
    void StopAndHideAdvancedTipEffect();

    void OnClick();
    const std::shared_ptr<Card>& ShownCard() const { return card; }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void DrawCard(bool isShowMindlinkLevel);
    void ShowMissionMarks(bool isRaid, bool hasStars, bool isComplete);
    void ShowFrame(bool hasCard);

    // All but the first six are optional.
    Link<platform::Label> labelLevel;
    Link<platform::Image> imgProfession, imgFaction, imgFrame, imgQuality, rawImgRole;
    Link<platform::Label> textLevel, textName;
    Link<SceneObject> imgThumb, rectMask, objLock;
    Link<SceneObject> objHaveRole, objSelected, objSelect, objIsElite, objLevel, objHot, objScaleRoot;
    Link<SceneObject> imgThreeStars, imgTagRaid, imgComplete;
    std::string m_sprBian = "card_bian", m_sprHui = "card_hui";  // frames with a card and without

    std::shared_ptr<Card> card;
    Ref<SceneObject> m_hint;  // the glow, once it was loaded
    bool m_isHintWanted = false;
    InUIState m_inUIState = InUIState::kInPackUI;
};

}  // namespace VelmorGames
