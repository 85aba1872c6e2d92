/*
 * Chooses the picture of a small view part from what the view's model tells about itself. Each
 * part asks the model by dynamic_cast for one of the interfaces of CardKinds.h, so it works with
 * models of different classes. The sign components look the value up in a list from the template
 * and hide themselves without a match. The tiny components build a sprite name instead, and an
 * empty name changes nothing.
 */
#include "ui/widgets/CardSigns.h"

#include <algorithm>

#include "framework/util/Format.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// The argument only selects the overload; its value is not read.
std::span<const platform::EnumName<CardProfession>> EnumNames(CardProfession) {
    using P = CardProfession;
    // Static, because the returned span points into the array and outlives the call.
    static constexpr platform::EnumName<P> NAMES[] = {
        {P::Monster, "Monster"}, {P::Tank, "Tank"},         {P::JinWei, "JinWei"},
        {P::HuoLi, "HuoLi"},     {P::JuJi, "JuJi"},         {P::ZhiYuan, "ZhiYuan"},
        {P::JianDao, "JianDao"}, {P::ShuFaShi, "ShuFaShi"}, {P::HengFaShi, "HengFaShi"},
        {P::ShuJuJi, "ShuJuJi"}, {P::HengJuJi, "HengJuJi"},
    };
    return NAMES;
}

std::span<const platform::EnumName<CardElemental>> EnumNames(CardElemental) {
    using E = CardElemental;
    static constexpr platform::EnumName<E> NAMES[] = {{E::Neutral, "Neutral"}, {E::YiNeng, "YiNeng"},
                                                      {E::ShengWu, "ShengWu"}, {E::JiXie, "JiXie"},
                                                      {E::XinShen, "XinShen"}, {E::JiuShen, "JiuShen"}};
    return NAMES;
}

template <class Kind>
void UICardSignComponent<Kind>::Show(Kind kind) {
    // The first row for a kind wins if the template lists it twice.
    const auto info = std::find_if(sprites.begin(), sprites.end(),
                                   [kind](const SpriteInfo& row) { return row.elemental == kind; });
    // A row with an empty address counts as no row. The object is switched on as well as off, so a
    // part hidden for one value comes back with the next.
    const bool isKnown = info != sprites.end() && !info->sprite.empty();
    Object()->SetActive(isKnown);
    if (isKnown && m_component) ShowTexture(m_component.Get(), info->sprite);
}
// Show is defined in this file, so both kinds are instantiated here for use elsewhere. A further
// kind needs its own line.
template class UICardSignComponent<CardProfession>;
template class UICardSignComponent<CardElemental>;

void UICardProfessionComponent::Bind(IViewBase& view) {
    UICardSignComponent::Bind(view);
    const auto* const model = dynamic_cast<const IItemProfessionalModel*>(view.ViewModelObject().get());
    // A model without a profession counts as Monster, the value 0, and shows that row's picture if
    // the template has one.
    SetCardProfession(model ? model->GetProfession() : CardProfession{});
}

void UICardCampComponent::Bind(IViewBase& view) {
    UICardSignComponent::Bind(view);
    const auto* const model = dynamic_cast<const IItemElementalModel*>(view.ViewModelObject().get());
    // The same with Neutral. The list is searched by the enum's value, not by the faction's
    // number.
    SetElemental(model ? model->GetItemElemental() : CardElemental{});
}

// --- Sprites by name

void UIItemTinyComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    // The virtual call lets the derived class name the sprite; without a view model it isn't
    // asked.
    const std::string name = view.ViewModelObject() ? GetSpriteName(*view.ViewModelObject()) : "";
    if (!name.empty() && m_component) ShowSprite(m_component, ATLAS_NAME_CARD, name);
}

std::string UIItemQualityComponent::GetSpriteName(const ViewModel& viewModel) const {
    const auto* const model = dynamic_cast<const IItemQualityModel*>(&viewModel);
    // White has no background, so it yields an empty name just as a model without a quality does,
    // and the picture stays as it was.
    return model ? LookOf(model->GetItemQuality()).m_background : "";
}

std::string UIItemProfessionComponent::GetSpriteName(const ViewModel& viewModel) const {
    const auto* const model = dynamic_cast<const IItemProfessionalModel*>(&viewModel);
    return model ? ProfessionSprite(static_cast<int>(model->GetProfession())) : "";
}

std::string UIItemFactionComponent::GetSpriteName(const ViewModel& viewModel) const {
    const auto* const model = dynamic_cast<const IItemElementalModel*>(&viewModel);
    // The sprites go by the faction's number, not by its bit: "_book" with JiXie gives
    // "zhenying_book_3". Neutral gives a name ending in 0, not an empty one.
    return model ? Format("zhenying{0}_{1}", jointName, FactionNumber(model->GetItemElemental())) : "";
}

}  // namespace VelmorGames
