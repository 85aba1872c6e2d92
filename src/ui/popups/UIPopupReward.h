#pragma once

#include <memory>
#include <vector>

#include "platform/input/Pointer.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Label;
class UiRect;
}  // namespace platform

namespace VelmorGames {

class Item;

// What the player has gained.
class UIPopupRewardViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupRewardViewModel);

    Collection<std::shared_ptr<Item>> ItemCollection;
    bool isNeedBottom = false;  // with the line below
    bool IsEquipBack = false;   // of dismantled equipment
};

class UIPopupRewardView : public UIPopupViewBase<UIPopupRewardViewModel>, public IPointerClick {
    VELMOR_CLASS(UIPopupRewardView);

    // A tap anywhere.
    void OnPointerClick(const PointerEvent& event) override;
    // For buttons: with the shower of coins or gems, if there were any.
    void Close();

    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void BuildCells();

    static constexpr float multiRowHeight = 936;  // from nine gains on

    Link<SceneObject> objModeOne, objModeTwo;                     // one row, several
    Link<SceneObject> objItemInit, objHeroInit, objArtifactInit;  // each has an IItemCell
    Link<SceneObject> trsModeOneItemRoot, trsModeMultiRowItemRoot;
    Link<platform::UiRect> rtSizeBonus;  // around several rows
    Link<SceneObject> objBottom;
    Vec2 vecCenter, vecTop;                                        // where that stands
    Link<SceneObject> modeOneParticalaCtrl, modeTwoParticalaCtrl;  // optional effects, shown to be played
    Link<platform::Label> textConstClickSpace, textBottomTitle;
    Link<SceneObject> transExtraRoot;  // for returned equipment
    std::vector<Ref<SceneObject>> objItemList;
    bool isNeedMoneyEffect = false, isNeedDiamondEffect = false;
};

}  // namespace VelmorGames
