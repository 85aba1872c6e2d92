/*
 * Fills the album with the heroes that the config exposes, in sections by type. LoadArchvieHeros
 * runs on Bind, makes the view models and writes the ids to HandbookDisplayOrder in Me, where the
 * details screen looks for a hero's neighbours. Whether a tile is dark or has a gift waiting isn't
 * kept in its view model; RefreshUI reads it from Me each time. A refresh of them all runs from
 * OnForeground through each section's UpdateViewCmd to that of its heroes.
 */
#include "features/cards/album/UIHandbookComponent.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "features/cards/album/UIHandbookDetails.h"
#include "platform/ui/LocalImage.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

using Section = HandbookSectionTypeEnum;

// Whatever is neither Ascended nor Legendary gets 4, also a number outside the enum, since the
// type is cast from the hero table unchecked.
int StarsOf(Section section) {
    return section == Section::Ascended ? 6 : section == Section::Legendary ? 5 : 4;
}

}  // namespace

// --- A hero

UIHandbookItemViewModel::UIHandbookItemViewModel(const Template::HeroTemplateX& hero)
    : Id(hero.Id),
      Type(hero.Type),
      Icon(hero.Icon),
      Profession(hero.Profession),
      Faction(hero.Elemental),
      Quality(hero.DefaultClass) {}

std::vector<std::shared_ptr<UIHandbookItemViewModel>> HandbookHeroes() {
    std::vector<std::shared_ptr<UIHandbookItemViewModel>> heroes;
    for (const auto* const hero : ConfigManager::Instance().GetExposeHeroTemplates())
        heroes.push_back(std::make_shared<UIHandbookItemViewModel>(*hero));
    // The Id at the end of the key settles ties: (1, 2, 30) stands before (1, 2, 31), and both
    // before (1, 3, 5).
    std::ranges::sort(heroes, {},
                      [](const auto& hero) { return std::tuple(hero->Type, hero->Profession, hero->Id); });
    return heroes;
}

void UIHandbookItemView::Describe(Description& d) {
    VELMOR_LINKS(d, imgFaction, imgQuality, imgAvatar, txtStatus, objMask, objNegativeMask, objHotPoint,
                 obj6StarFrame);
}

void UIHandbookItemView::Bind() {
    SampleView::Bind();
    const UIHandbookItemViewModel& hero = *Model();
    // Integer division joins the qualities in pairs: 1 and 2 give 1, 3 and 4 give 3, 5 and 6 give
    // 5. Only odd numbers appear in the sprite's name.
    const int frame = (hero.Quality - 1) / 2 * 2 + 1;  // those of advanced grades are the same
    obj6StarFrame->SetActive(hero.Type == static_cast<int>(Section::Ascended));
    ShowSprite(imgFaction, "small_faction", Format("zhenying_book_{0}", hero.Faction));
    ShowSprite(imgQuality, ATLAS_NAME_CARD, Format("kapai_{0}_B", frame));
    ShowTexture(imgAvatar, hero.Icon);
    LabelTextX::SetTextKey(txtStatus, "UI_HANDBOOK_TEXT_NOT_ACQUIRED");
    hero.UpdateViewCmd.Subscribe([this] { RefreshUI(); }).EndWith(Bindings());
    // The signal belongs to Me and not to this tile, so the subscription has to end with the
    // binding. It reaches every bound tile, and the id picks the one to redraw.
    Me::Instance()
        ->OnNewHandBook
        .Subscribe([this](int id) {
            if (id == Model()->Id) RefreshUI();
        })
        .EndWith(Bindings());
    RefreshUI();
}

void UIHandbookItemView::RefreshUI() {
    // There are three cases. Null means the player has never had the hero: masks and text are
    // shown. False means the gift is waiting: the hot point is shown. True means it has been
    // taken: none of them is shown.
    const bool* const isRewarded = Me::Instance()->HandBookList().Find(Model()->Id);
    objHotPoint->SetActive(isRewarded && !*isRewarded);
    objMask->SetActive(!isRewarded);
    objNegativeMask->SetActive(!isRewarded);
    SetShown(txtStatus, !isRewarded);
}

void UIHandbookItemView::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0) return;
    OpenScreen<UIHandbookDetailsViewModel>(
        [this](UIHandbookDetailsViewModel& page) { page.ShowHero(Model()->Id); });
}

// --- Heroes of one rank

void UIHandbookSectionView::Describe(Description& d) {
    VELMOR_LINKS(d, titleLocalImage, starRoot, gridVerticalRoot);
    d.Template("objStar", objStar).Template("itemExhibits", itemExhibits);
}

void UIHandbookSectionView::Bind() {
    SampleView::Bind();
    const UIHandbookSectionViewModel& section = *Model();
    titleLocalImage->SetKey(Format("IMAGE_HANDBOOK_{0}", static_cast<int>(section.Type)));
    // The range only supplies the number of copies, 0 to 4 for the five stars of Legendary. The
    // stars are all alike, so there is nothing to fill in.
    m_stars.Fill(objStar.Get(), starRoot.Get(), std::views::iota(0, StarsOf(section.Type)),
                 [](const auto&, int) {});
    m_heroes.Follow(itemExhibits.Get(), gridVerticalRoot.Get(), section.CardCollection,
                    [](UIHandbookItemView& cell, const auto& hero) { cell.SetViewModelObject(hero); });
    // A tile listens to its own hero's command, so the section's command is passed on to each of
    // its heroes.
    section.UpdateViewCmd
        .Subscribe([this] {
            for (const auto& hero : Model()->CardCollection)
                hero->UpdateViewCmd.Execute();
        })
        .EndWith(Bindings());
}

// --- All of them

void UIHandbookComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    LoadArchvieHeros();
}

void UIHandbookComponent::LoadArchvieHeros() {
    std::vector<int32_t>& order = Me::Instance()->HandbookDisplayOrder;
    // The vector belongs to Me and may hold ids from an earlier load; without this they would be
    // there twice.
    order.clear();
    // Sorted by key, so the sections come out as 1, 2, 3. A type without heroes gets no section.
    std::map<int, std::shared_ptr<UIHandbookSectionViewModel>> sections;
    for (const auto& hero : HandbookHeroes()) {
        auto& section = sections[hero->Type];
        if (!section) section = std::make_shared<UIHandbookSectionViewModel>();
        section->Type = static_cast<Section>(hero->Type);
        section->CardCollection.Add(hero);
        // The heroes come sorted by type first, so the ids stand in the same order as the tiles on
        // the screen.
        order.push_back(hero->Id);
    }
    m_sections.Fill(
        itemSection.Get(), sectionRoot.Get(), sections | std::views::values,
        [](UIHandbookSectionView& view, const auto& section) { view.SetViewModelObject(section); });
}

void UIHandbookComponent::OnForeground() {
    for (const UIHandbookSectionView* const section : m_sections.Views())
        section->Model()->UpdateViewCmd.Execute();
}

void UIHandbookComponent::Unbind(IViewBase& view) {
    // Once this is empty, Neighbour on the details screen finds no place for its hero and answers
    // 0.
    Me::Instance()->HandbookDisplayOrder.clear();
    ViewComponent::Unbind(view);
}

}  // namespace VelmorGames
