#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/rx/Collection.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/CardKinds.h"

namespace platform {
class Label;
class LocalImage;
}  // namespace platform

namespace VelmorGames {

// The parts of the album: the types of the hero table.
enum class HandbookSectionTypeEnum { Ascended = 1, Legendary = 2, Common = 3 };

// A hero in the album.
class UIHandbookItemViewModel : public UIMessageBoxContentViewModel,
                                public IItemProfessionalModel,
                                public IItemElementalModel {
    VELMOR_CLASS(UIHandbookItemViewModel);
    UIHandbookItemViewModel() = default;
    explicit UIHandbookItemViewModel(const Template::HeroTemplateX& hero);

    CardProfession GetProfession() const override { return static_cast<CardProfession>(Profession); }
    CardElemental GetItemElemental() const override { return static_cast<CardElemental>(1 << Faction); }

    Command<> UpdateViewCmd;  // rewards may have been taken
    int Id = 0;
    int Type = 0;
    std::string Icon;
    int Profession = 0;
    int Faction = 0;
    int Quality = 0;
};

// Whom the album shows, in its order: by part, profession and number.
std::vector<std::shared_ptr<UIHandbookItemViewModel>> HandbookHeroes();

class UIHandbookSectionViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIHandbookSectionViewModel);
    Collection<std::shared_ptr<UIHandbookItemViewModel>> CardCollection;
    Command<> UpdateViewCmd;
    HandbookSectionTypeEnum Type{};
};

// Dark until the player has had the hero once, then with its gift.
class UIHandbookItemView : public SampleView<UIHandbookItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UIHandbookItemView);

    void RefreshUI();
    // The hero at his best, on a screen of his own.
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Image> imgFaction, imgQuality, imgAvatar;
    Link<platform::Label> txtStatus;
    Link<SceneObject> objMask, objNegativeMask, objHotPoint, obj6StarFrame;
};

class UIHandbookSectionView : public SampleView<UIHandbookSectionViewModel> {
    VELMOR_CLASS(UIHandbookSectionView);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::LocalImage> titleLocalImage;
    Link<SceneObject> starRoot, gridVerticalRoot;
    Link<platform::Image> objStar;
    Link<UIHandbookItemView> itemExhibits;
    RowList<platform::Image> m_stars;
    RowList<UIHandbookItemView> m_heroes;
};

// The album, a part of the heroes' screen: everybody who can join. It is made with that screen's binding.
class UIHandbookComponent : public ViewComponent {
    VELMOR_CLASS(UIHandbookComponent);

    // The player has come back to it.
    void OnForeground();
    void Bind(IViewBase& view) override;
    void Unbind(IViewBase& view) override;
    void Describe(Description& d) override {
        d.Template("itemSection", itemSection).Link("sectionRoot", sectionRoot);
    }

private:
    void LoadArchvieHeros();

    Link<UIHandbookSectionView> itemSection;
    Link<SceneObject> sectionRoot;
    RowList<UIHandbookSectionView> m_sections;
};

}  // namespace VelmorGames
