/*
 * Lists the gear that fits one place of a hero and puts the chosen piece on. BindData gathers the
 * pieces, sorts them, wraps each in a row model and hands the rows to the list. A row's button
 * runs its command, which comes back to the popup; the popup sends the request and closes with OK
 * when the reply arrives. Profession, slot and hero must be in the model before Bind, which reads
 * them at once.
 */
#include "features/cards/gear/UIPopupEquipList.h"

#include <algorithm>
#include <tuple>

#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "session/model/Me.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UICardEquipView.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip GEAR_NOT_PUT_ON[] = {{ReplyTip::ANY, "TEXT_ERROR_DATA"}};

constexpr float ROW_HEIGHT = 200;

}  // namespace

// Orders by quality, then level, then whether the owner is gone, each from high to low. True
// counts above false, so of two pieces with quality 3 and level 5 the unworn one leads, yet a worn
// piece of quality 4 stands before both. The sort is stable, so full ties keep the order of the
// bag.
std::vector<std::shared_ptr<Equip>> GearThatFits(int profession, int slot, int except) {
    std::vector<std::shared_ptr<Equip>> pieces = Me::Instance()->GetEquips(profession, slot);
    std::erase_if(pieces, [except](const auto& piece) { return piece->LocalId == except; });
    std::ranges::stable_sort(pieces, std::greater(), [](const auto& piece) {
        return std::tuple(piece->Quality(), piece->Level(), piece->Owner.expired());
    });
    return pieces;
}

// --- A piece

void UIEquipmentListItem::Describe(Description& d) {
    VELMOR_LINKS(d, equipIcon, textName, objCard, cardIcon, textCardName, objEquiped, objBtnEquip,
                 qualityLocalImage);
    VELMOR_HANDLERS(d, OnEquipClick);
}

void UIEquipmentListItem::Bind() {
    SampleView::Bind();
    const std::shared_ptr<Equip>& equip = Model()->Item;
    // The owner is held weakly; lock gives null for a piece that nobody wears, and then the hero's
    // part of the row is hidden and left unfilled.
    const std::shared_ptr<Card> owner = equip->Owner.lock();
    equipIcon->SetData(equip, [](const std::shared_ptr<Equip>& tapped) { ShowPopupItem(tapped); });
    LabelTextX::SetTextValue(textName, "<color={0}>{1}</color>", equip->QualityColour(), equip->Title());
    qualityLocalImage->SetKey(QualityImageKey(equip->Quality()));
    objCard->SetActive(owner != nullptr);
    if (owner) {
        cardIcon->SetData(owner);
        LabelTextX::SetTextValue(textCardName, owner->Name());
    }
    Model()
        ->IsEquipedProterty.Subscribe([this](bool isEquiped) { SetEquiped(isEquiped); })
        .EndWith(Bindings());
}

void UIEquipmentListItem::SetEquiped(bool isEquiped) {
    objEquiped->SetActive(isEquiped);
    objBtnEquip->SetActive(!isEquiped);
}

// --- All of them

void UIPopupEquipListView::Describe(Description& d) {
    VELMOR_LINKS(d, equipmentList, objEmpty, objTitle);
}

void UIPopupEquipListView::Bind() {
    UIPopupViewBase::Bind();
    BindData();
}

void UIPopupEquipListView::BindData() {
    UIPopupEquipListViewModel& model = *Model();
    std::vector<std::shared_ptr<Equip>> pieces = GearThatFits(model.Profession, model.Slot, model.Except);
    // GearThatFits has left this piece out, so it goes in front whatever its rank and doesn't
    // appear twice.
    if (const auto worn = Me::Instance()->GetEquipByLocalId(model.Except))
        pieces.insert(pieces.begin(), worn);

    std::vector<std::shared_ptr<UIEquipmentListItemViewModel>> rows;
    for (const std::shared_ptr<Equip>& piece : pieces) {
        const auto row = std::make_shared<UIEquipmentListItemViewModel>();
        const std::shared_ptr<Card> owner = piece->Owner.lock();
        row->Item = piece;
        // Marked only when this very hero wears it. A piece worn by another hero keeps its button
        // and can be chosen.
        row->IsEquipedProterty.Set(owner && owner->LocalId == model.CurrentSelectCard->LocalId);
        row->OnEquipEquipment.Subscribe([this](const auto* chosen) { OnEquipEquipment(*chosen); })
            .EndWith(Bindings());
        rows.push_back(row);
    }
    // The collection is emptied first, so a repeated call replaces the rows and doesn't add to
    // them.
    model.EquipmentItems.Clear();
    model.EquipmentItems.AddRange(rows);
    equipmentList->Bind(model.EquipmentItems);
    equipmentList->Object()->SetActive(!rows.empty());
    // As high as its rows, as far as there is room.
    UiRect* const rect = equipmentList->Object()->Rect();
    const float wanted = static_cast<float>(rows.size()) * ROW_HEIGHT;
    // With 200 for each row, 3 rows want 600: a list 900 high shrinks to 600, while 6 rows want
    // 1200 and it stays at 900.
    rect->SetSize({rect->Size().x, std::min(rect->Size().y, wanted)});
    objTitle->SetActive(!rows.empty());
    objEmpty->SetActive(rows.empty());
}

void UIPopupEquipListView::OnEquipEquipment(const UIEquipmentListItemViewModel& row) {
    // The piece is on this hero already, so no request goes out.
    if (row.IsEquipedProterty.Value()) return;
    Ask(Network::NetEquipEquipment().SetCard(*Model()->CurrentSelectCard).SetEquip(*row.Item),
        GEAR_NOT_PUT_ON, [this](const auto&) { SetResult(DialogResult::OK); });
}

}  // namespace VelmorGames
