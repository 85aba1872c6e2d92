/*
 * Declares a popup that shows either a bag item or a piece of equipment. The opener sets one of
 * the two pointers in the view model, and the view's Bind picks ShowItem or ShowEquip by them. The
 * model shares ownership, so what is shown lives at least as long as the model holds it.
 */
#pragma once

#include <memory>
#include <vector>

#include "ui/core/UIPopupView.h"

namespace platform {
class Image;
class Label;
class LocalImage;
class LocalLabel;
class UiRect;
}  // namespace platform

namespace VelmorGames {

class AttrItemView;
class Equip;
class PackItem;

// An item of the bag or a piece of equipment; the latter wins.
class UIPopupItemDetailViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupItemDetailViewModel);

    std::shared_ptr<PackItem> Item;
    // The type needs its namespace here, because the member of the same name hides the class
    // within this scope.
    std::shared_ptr<VelmorGames::Equip> Equip;
};

class UIPopupItemDetailView : public UIPopupViewBase<UIPopupItemDetailViewModel> {
    VELMOR_CLASS(UIPopupItemDetailView);

    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void ShowItem(const std::shared_ptr<PackItem>& item);
    void ShowEquip(const std::shared_ptr<Equip>& equip);

    Link<platform::UiRect> tectContent;
    Link<platform::LocalLabel> localTitle, localItemInfomation;
    Link<platform::Label> txtItemName, txtOwenNumber, txtDetail;
    Link<SceneObject> itemView;  // has an ItemView
    Link<SceneObject> objEquip;  // what only equipment has
    Link<platform::Label> txtEquipProfession;
    Link<platform::Image> imgProfession;
    Link<platform::LocalImage> qualityLocalImage;  // optional
    std::vector<Link<AttrItemView>> attrList;
    float itemConentHeight = 920;
    float equipConentHeight = 1100;
};

}  // namespace VelmorGames
