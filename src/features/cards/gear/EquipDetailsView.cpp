/*
 * Shows one worn piece of gear above a hero's screen and lets the player take it off, swap it or
 * carry it on to the two forge screens. SetData remembers the piece and the local id of its
 * wearer, subscribes to card changes and fills the panel. From then on a card change goes through
 * Follow, which either redraws or closes. The buttons work on the remembered piece, so SetData has
 * to run before them.
 */
#include "features/cards/gear/EquipDetailsView.h"

#include "features/cards/CardPanels.h"
#include "features/cards/gear/GearSigns.h"
#include "features/cards/gear/UIEquipAdvanced.h"
#include "features/cards/gear/UIEquipIntensify.h"
#include "features/cards/gear/UIPopupEquipList.h"
#include "platform/ui/Image.h"
#include "platform/ui/LocalImage.h"
#include "session/model/Me.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/popups/AttrItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UICardEquipView.h"

namespace VelmorGames {
namespace {

// 2: it is off already. So says the server when it is asked again after a lost answer.
constexpr ReplyTip GEAR_NOT_TAKEN_OFF[] = {{0, "TEXT_ERROR_DATA"}};

}  // namespace

void EquipDetailsView::Describe(Description& d) {
    VELMOR_LINKS(d, textQuality, textName, textProfession, imgProfession, textPower, qualityLocalImage,
                 equipView, btnAdvanced, btnIntensify, objAdvanceHot, objIntensifyHot);
    VELMOR_HANDLERS(d, Close, OnClick_Unequip, OnClick_Replace, GoIntensifyWeaponView, GoAdvancedWeaponView);
    d.Field("attrList", attrList);
}

void EquipDetailsView::SetData(const std::shared_ptr<Equip>& equip) {
    const std::shared_ptr<Card> owner = equip->Owner.lock();
    if (!owner) return Close();
    m_equip = equip;
    m_wearer = owner->LocalId;
    // The panel can be given another piece while it is open, so the subscription for the former
    // one ends first.
    m_changes.End();
    m_changes = Me::Instance()->OnCardChanged.Subscribe([this](const auto&...) { Follow(); });
    m_changes.EndWith(Disposer());  // the screen may close below it
    Show();
    Open();
}

// A live owner is not enough: a piece that moved to another hero still has one, so the id is
// compared with the wearer noted in SetData.
void EquipDetailsView::Follow() {
    const std::shared_ptr<Card> owner = m_equip->Owner.lock();
    owner && owner->LocalId == m_wearer ? Show() : Close();
}

void EquipDetailsView::Show() {
    const Equip& equip = *m_equip;
    equipView->SetData(m_equip);
    LabelTextX::SetTextValue(textName, InQualityColour(equip, equip.Title()));
    ShowGearKind(equip, textQuality, qualityLocalImage, textProfession, imgProfession);
    LabelTextX::SetShortNumber(textPower, static_cast<int64_t>(equip.GetPower()));

    // All rows are hidden first, so that a piece with three attributes does not keep the fourth
    // row of the piece before it. Attributes beyond the last row are left out.
    for (const Link<AttrItemView>& row : attrList)
        row->Object()->SetActive(false);
    size_t place = 0;
    for (const CardPropertyAttribute& attribute : equip.GetAttributes()) {
        if (place == attrList.size()) break;
        AttrItemView& row = *attrList[place++];
        row.Object()->SetActive(true);
        row.SetStringValue(attribute.ToString(), attribute.PropertyType);
        row.ResetNextValue();
    }

    // The hot marks exclude each other: below the highest level intensifying can be marked, at it
    // advancing can.
    const bool isMax = equip.isMaxLevel();
    btnAdvanced->SetActive(equip.EquipIsUpgratable());
    objAdvanceHot->SetActive(isMax && equip.EquipIsUpgratable());
    btnIntensify->SetActive(!isMax);
    objIntensifyHot->SetActive(!isMax && equip.EquipIsLevelupable(*Me::Instance()));
}

void EquipDetailsView::Open() {
    OpenPanel(Object());
}

void EquipDetailsView::Close() {
    m_changes.End();
    if (closeAction) closeAction();
    Object()->SetActive(false);
}

// --- What can be done

void EquipDetailsView::OnClick_Unequip() {
    // The answer may come when the view is gone, hence the Ref that is tested before use.
    const auto close = [self = Ref<EquipDetailsView>(this)](const auto&) {
        if (self) self->Close();
    };
    Ask(Network::NetUnEquipEquipment().SetEquip(*m_equip), GEAR_NOT_TAKEN_OFF, close, close);
}

void EquipDetailsView::OnClick_Replace() {
    const std::shared_ptr<Card> owner = m_equip->Owner.lock();
    if (!owner) return Close();
    // The first lambda captures by reference and is good only while this call lasts. The second
    // runs with the popup's result, so it holds a Ref.
    AskPopup<UIPopupEquipListViewModel>(
        [&](UIPopupEquipListViewModel& popup) {
            popup.CurrentSelectCard = owner;
            popup.Profession = m_equip->Profession();
            popup.Slot = m_equip->Slot();
            popup.Except = m_equip->LocalId;
        },
        [self = Ref<EquipDetailsView>(this)](DialogResult result) {
            if (self && result == DialogResult::OK) self->Close();
        });
}

void EquipDetailsView::GoIntensifyWeaponView() {
    OpenScreen<UIEquipIntensifyViewModel>(
        [this](UIEquipIntensifyViewModel& forge) { forge.ReactivePropertyEquip.Set(m_equip); }, {},
        [self = Ref<EquipDetailsView>(this)] {
            if (self) self->Close();
        });
}

void EquipDetailsView::GoAdvancedWeaponView() {
    // The advance screen reads this property while it binds and stays unfilled if it is null, so
    // the piece must be set by then.
    OpenScreen<UIEquipAdvancedViewModel>(
        [this](UIEquipAdvancedViewModel& forge) { forge.ReactivePropertyEquip.Set(m_equip); }, {},
        [self = Ref<EquipDetailsView>(this)] {
            if (self) self->Close();
        });
}

}  // namespace VelmorGames
