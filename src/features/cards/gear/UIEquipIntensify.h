#pragma once

#include <memory>
#include <vector>

#include "platform/rx/Collection.h"
#include "session/model/Equip.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/UIWrapList.h"

namespace platform {
class Button;
class Image;
class Label;
class LocalImage;
}  // namespace platform

namespace VelmorGames {

class AttrItemView;
class ItemView;
class UICardEquipView;

// A material that can go into the fire: a stack of the bag, or a piece that nobody wears.
class UIEquipIntensifyItemViewModel : public ViewModel {
    VELMOR_CLASS(UIEquipIntensifyItemViewModel);

    int Rest() const { return Item->Count - SelectCountProperty.Value(); }

    std::shared_ptr<VelmorGames::Item> Item;
    Property<int> SelectCountProperty;
    Command<UIEquipIntensifyItemViewModel*> OnAddItemCmd, OnSubItemCmd;
};

// The forge: a piece that a hero wears grows by what is chosen. Its opener sets the piece.
class UIEquipIntensifyViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIEquipIntensifyViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Command<> IntensifyCmd, AutoFillCmd;
    Property<std::shared_ptr<Equip>> ReactivePropertyEquip;
    Collection<std::shared_ptr<UIEquipIntensifyItemViewModel>> ItemConllection;
    Property<int64_t> SelectedExpProperty;  // that is charged for; told anew after each choice
    int FillLevel = 0;                      // what the choice leads to
    int64_t FillExp = 0;                    // left over there
    int64_t NeedGold = 0;
};

class UIEquipIntensifyController : public UIScreenControllerOf<UIEquipIntensifyViewModel> {
    VELMOR_CLASS(UIEquipIntensifyController);

    void Wire(UIEquipIntensifyViewModel& model) override;
    void OnAddItemClick(UIEquipIntensifyItemViewModel& item);
    void OnSubItemClick(UIEquipIntensifyItemViewModel& item);
    // As much as the next level takes.
    void OnAutoFillCmd(UIEquipIntensifyViewModel& model);
    void OnIntensifyCmd(UIEquipIntensifyViewModel& model);

private:
    void InitData(UIEquipIntensifyViewModel& model);
    static void RefreshExp(UIEquipIntensifyViewModel& model);
};

class UIEquipIntensifyItem : public SampleView<UIEquipIntensifyItemViewModel> {
    VELMOR_CLASS(UIEquipIntensifyItem);

    void OnItemClick();
    void OnSubCountClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowCount(int chosen);

    Link<ItemView> item;
    Link<SceneObject> btnSub;
    Link<platform::Label> textSelectedNum;
};

class UIEquipIntensifyList : public UIWrapList<UIEquipIntensifyItemViewModel, UIEquipIntensifyItem> {
    VELMOR_CLASS(UIEquipIntensifyList);
};

class UIEquipIntensifyView : public UIScreenView<UIEquipIntensifyViewModel> {
    VELMOR_CLASS(UIEquipIntensifyView);

    void Intensify();
    void AutoFill() { Model()->AutoFillCmd.Execute(); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void ShowLevels(const Equip& equip, int next);
    void SetTopAttr(const Equip& equip, int next);

    Link<platform::Label> textName, textQuality, txtEquipProfession, textCurLevel, textNextLevel, textCurEXP,
        textNeedEXP, textNeedGlod, textHaveGlod;
    Link<platform::Image> imgProfession, imgBar, imgBtnFilling;
    Link<platform::LocalImage> qualityLocalImage;
    Link<UICardEquipView> equipView;
    std::vector<Link<platform::Image>> imgCurStarList, imgNextStarList;
    std::vector<Link<AttrItemView>> attItemList;
    Link<SceneObject> objNextStars, objMax, objBottom;
    Link<UiRect> panel, tray;
    Link<UIEquipIntensifyList> equipIntensifyList;
    Link<platform::Button> btnSubmit;
    int m_shownLevel = -1;  // of the piece, to cheer when it rises
};

}  // namespace VelmorGames
