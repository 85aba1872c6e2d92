/*
 * Feeds materials and unworn gear to a worn piece and previews the level this would reach. The
 * controller keeps one item model with a chosen count for each material. Adding, subtracting and
 * auto fill change those counts and end in RefreshExp, which writes level, leftover experience and
 * gold into the model and then notifies the view. Submitting sends the counts; the reply clears
 * them and sets the forged piece, which runs the same calculation again. The view redraws when the
 * piece, the chosen experience or the player's gold changes.
 */
#include "features/cards/gear/UIEquipIntensify.h"

#include <algorithm>

#include "config/Kinds.h"
#include "features/cards/ButtonFaces.h"
#include "features/cards/gear/ForgeRules.h"
#include "features/cards/gear/GearSigns.h"
#include "platform/ui/Image.h"
#include "platform/ui/LocalImage.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/popups/AttrItemView.h"
#include "ui/widgets/Cheer.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardEquipView.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NOT_FORGED[] = {{2, "UI_MSG_NOT_ENOUGH"},
                                   {3, "TEXT_GOLD_LESS"},
                                   {4, "UI_EQUIP_ADVANCED_EXP_MAX"},
                                   {ReplyTip::ANY, "TEXT_ERROR_DATA"}};

// The order matters, because auto fill takes from the front: pack materials by id come first, then
// gear from the lowest quality up, so that the best pieces are used last.
std::vector<std::shared_ptr<Item>> Materials() {
    const Me& me = *Me::Instance();
    std::vector<std::shared_ptr<Item>> items, pieces;
    for (const auto& [id, item] : me.PackList()) {
        if (item->Template() && item->Template()->Type == BagItemType::GearMaterial) items.push_back(item);
    }
    std::ranges::sort(items, {}, &Item::Id);
    for (const std::shared_ptr<Equip>& piece : me.EquipList()) {
        // An expired owner means that nobody wears the piece. Worn gear, including the piece being
        // forged, is thus kept out of the list.
        if (piece->Owner.expired()) pieces.push_back(piece);
    }
    // The cast holds because this list is filled from EquipList alone. A stable sort leaves pieces
    // of equal quality in the order they had there.
    std::ranges::stable_sort(pieces, {},
                             [](const auto& piece) { return static_cast<const Equip&>(*piece).Quality(); });
    items.insert(items.end(), pieces.begin(), pieces.end());
    return items;
}

}  // namespace

// --- Controller

void UIEquipIntensifyController::Wire(UIEquipIntensifyViewModel& model) {
    InitData(model);
    // What was under way may have been done.
    WhenReconnected(model, [this, &model] {
        InitData(model);
        // The piece may be the same, but the list is new. Notifying makes RefreshExp add it up
        // again, so the preview drops what was chosen on the discarded items.
        model.ReactivePropertyEquip.SetAndNotify(model.ReactivePropertyEquip.Value());
    });
    model.IntensifyCmd.Subscribe([this, &model] { OnIntensifyCmd(model); }).EndWith(model.Bindings());
    model.AutoFillCmd.Subscribe([this, &model] { OnAutoFillCmd(model); }).EndWith(model.Bindings());
    // RefreshExp reads the piece without asking whether there is one, so the property must not be
    // set to null.
    model.ReactivePropertyEquip.SubscribeChanges([&model](const auto&) { RefreshExp(model); })
        .EndWith(model.Bindings());
}

void UIEquipIntensifyController::InitData(UIEquipIntensifyViewModel& model) {
    model.ItemConllection.Clear();
    for (const std::shared_ptr<Item>& material : Materials()) {
        const auto item = std::make_shared<UIEquipIntensifyItemViewModel>();
        item->Item = material;
        item->OnAddItemCmd.Subscribe([this](auto* chosen) { OnAddItemClick(*chosen); })
            .EndWith(model.Bindings());
        item->OnSubItemCmd.Subscribe([this](auto* chosen) { OnSubItemClick(*chosen); })
            .EndWith(model.Bindings());
        model.ItemConllection.Add(item);
    }
}

void UIEquipIntensifyController::RefreshExp(UIEquipIntensifyViewModel& model) {
    int64_t added = 0;
    // Two units of 100 and one piece worth 250 add 450.
    for (const auto& item : model.ItemConllection)
        added += GetSingeExp(*item->Item) * item->SelectCountProperty.Value();
    const Forging forging = CheckEquipExp(*model.ReactivePropertyEquip.Value(), added);
    model.FillLevel = forging.Level;
    model.FillExp = forging.Exp;
    model.NeedGold = ForgeGold(forging.Charged);
    // This comes last, because its notice makes the view read the three fields above. It is sent
    // even if the number stays the same, as with 0 before and after a change of piece, since level
    // and leftover may differ.
    model.SelectedExpProperty.SetAndNotify(forging.Charged);
}

void UIEquipIntensifyController::OnAddItemClick(UIEquipIntensifyItemViewModel& item) {
    UIEquipIntensifyViewModel& model = *Model();
    // The previewed level counts here, not the piece's own: once the choice reaches the maximum,
    // no more can be added. Whether a unit is left was checked by the item's view in OnItemClick.
    if (model.FillLevel >= model.ReactivePropertyEquip.Value()->MaxLevel())
        return ShowPrompt("UI_EQUIP_ADVANCED_EXP_MAX");
    item.SelectCountProperty.Set(item.SelectCountProperty.Value() + 1);
    RefreshExp(model);
}
// The count is not checked against 0 here; OnSubCountClick does that before it executes the
// command.
void UIEquipIntensifyController::OnSubItemClick(UIEquipIntensifyItemViewModel& item) {
    item.SelectCountProperty.Set(item.SelectCountProperty.Value() - 1);
    RefreshExp(*Model());
}

// Chooses just enough for one level beyond the preview, on top of what is chosen already. Pressing
// it again goes for the level after that.
void UIEquipIntensifyController::OnAutoFillCmd(UIEquipIntensifyViewModel& model) {
    const auto* const next = FindEquipStep(*model.ReactivePropertyEquip.Value(), model.FillLevel + 1);
    if (!next) return ShowPrompt("UI_EQUIP_ADVANCED_EXP_MAX");
    int64_t added = 0;
    for (const auto& item : model.ItemConllection) {
        // FillExp stays as it was until RefreshExp runs at the end, so what this loop has added is
        // subtracted separately.
        const int64_t missing = next->MaterialCost - model.FillExp - added;
        if (missing <= 0) break;
        // Units are rounded up and limited by what is left. With 800 missing, a material of 300
        // needs 3, but if 2 are left it gives 600. The next one, worth 500, then needs 1 for the
        // remaining 200, and the loop ends.
        const int64_t exp = GetSingeExp(*item->Item);
        const int64_t units =
            exp > 0 ? std::min<int64_t>((missing + exp - 1) / exp, item->Rest()) : item->Rest();
        item->SelectCountProperty.Set(item->SelectCountProperty.Value() + static_cast<int>(units));
        added += units * exp;
    }
    RefreshExp(model);
    // Nothing was gained, be it that the list is empty or that all units in it were chosen before.
    if (added == 0) ShowPrompt("UI_EQUIPMENT_MATERIAL_LACK_TEXT");
}

void UIEquipIntensifyController::OnIntensifyCmd(UIEquipIntensifyViewModel& model) {
    const std::shared_ptr<Equip>& equip = model.ReactivePropertyEquip.Value();
    const std::shared_ptr<Card> owner = equip->Owner.lock();
    if (!owner) return;
    Network::EquipIntensify request(owner->LocalId, equip->Slot());
    // Remembers what this request contains, so that the reply clears those items and no others.
    std::vector<std::shared_ptr<UIEquipIntensifyItemViewModel>> sent;
    for (const auto& item : model.ItemConllection) {
        const int count = item->SelectCountProperty.Value();
        if (count < 1) continue;
        sent.push_back(item);
        item->Item->type == Item::Type::kEquip ? request.AddEquip(item->Item->LocalId, count)
                                               : request.AddMaterial(item->Item->LocalId, count);
    }
    if (sent.empty()) return;
    Ask(request, NOT_FORGED,
        [this, asked = std::weak_ptr(Model()), sent, hero = owner->LocalId,
         slot = equip->Slot()](const auto&) {
            const std::shared_ptr<UIEquipIntensifyViewModel> open = asked.lock();
            if (!open) return;
            // The walk goes over the sent items, so used-up ones can be taken out of the
            // collection on the way. It reads the counts that are left, so the pack must be up to
            // date by now.
            for (const auto& item : sent) {
                item->SelectCountProperty.SetAndNotify(0);
                if (item->Item->Count < 1) open->ItemConllection.Remove(item);
            }
            // The piece is looked up again by hero and slot. It is set after the counts are
            // cleared, because that sets off RefreshExp, which would otherwise add the spent
            // materials once more. If the hero or the piece is gone, the screen has nothing to
            // show.
            const std::shared_ptr<Card> wearer = Me::Instance()->GetCardByLocalId(hero);
            const std::shared_ptr<Equip> forged = wearer ? wearer->GetEquipBySlot(slot) : nullptr;
            forged ? open->ReactivePropertyEquip.SetAndNotify(forged) : Revoke();
        });
}

// --- A material

void UIEquipIntensifyItem::Describe(Description& d) {
    VELMOR_LINKS(d, item, btnSub, textSelectedNum);
    VELMOR_HANDLERS(d, OnSubCountClick);
}

void UIEquipIntensifyItem::Bind() {
    SampleView::Bind();
    const std::shared_ptr<Item>& material = Model()->Item;
    const auto click = [this](ItemView&) { OnItemClick(); };
    if (const auto equip = std::dynamic_pointer_cast<Equip>(material)) {
        item->SetData(equip, click);
    } else {
        item->SetData(std::dynamic_pointer_cast<PackItem>(material), click);
    }
    // The icon's own number is hidden, because ShowCount writes the amount into a label of this
    // row.
    item->SetNumberVisible(false);
    Model()->SelectCountProperty.Subscribe([this](int chosen) { ShowCount(chosen); }).EndWith(Bindings());
}

// With 3 of 10 chosen the label reads 3/10 and the minus button shows; with none chosen it reads
// 10 and the button is hidden.
void UIEquipIntensifyItem::ShowCount(int chosen) {
    const int count = Model()->Item->Count;
    btnSub->SetActive(chosen > 0);
    if (chosen > 0) {
        LabelTextX::SetTextValue(textSelectedNum, "{0}/{1}", chosen, count);
    } else {
        LabelTextX::SetNumber(textSelectedNum, count);
    }
}

// This is where the upper limit is kept: the controller adds one without asking how many units are
// left.
void UIEquipIntensifyItem::OnItemClick() {
    if (Model()->Rest() > 0) Model()->OnAddItemCmd.Execute(Model());
}
void UIEquipIntensifyItem::OnSubCountClick() {
    if (Model()->SelectCountProperty.Value() > 0) Model()->OnSubItemCmd.Execute(Model());
}

// --- View

void UIEquipIntensifyView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, textName, textQuality, txtEquipProfession, imgProfession, qualityLocalImage, equipView,
                 objNextStars, textCurLevel, textNextLevel, imgBar, textCurEXP, textNeedEXP, objMax, panel,
                 tray, equipIntensifyList, textNeedGlod, textHaveGlod, btnSubmit, objBottom, imgBtnFilling);
    VELMOR_HANDLERS(d, Intensify, AutoFill);
    d.Field("imgCurStarList", imgCurStarList)
        .Field("imgNextStarList", imgNextStarList)
        .Field("attItemList", attItemList);
}

void UIEquipIntensifyView::Bind() {
    UIScreenView::Bind();
    // Means that no level has been shown yet, so the first Refresh does not cheer.
    m_shownLevel = -1;
    equipIntensifyList->Bind(Model()->ItemConllection);
    equipIntensifyList->CheckListEmpty();
    RefreshOn(Model()->ReactivePropertyEquip, Model()->SelectedExpProperty,
              Me::Instance()->PlayerInfo->OnGoldChanged);
}
void UIEquipIntensifyView::DoArrange() {
    UIScreenView::DoArrange();
    equipIntensifyList->Scroll()->SetVerticalPosition(1);
}

void UIEquipIntensifyView::Refresh() {
    UIScreenView::Refresh();
    const UIEquipIntensifyViewModel& model = *Model();
    const std::shared_ptr<Equip>& equip = model.ReactivePropertyEquip.Value();
    if (!equip) return;
    equipView->SetData(equip);
    LabelTextX::SetTextValue(textName, equip->Title());
    ShowGearKind(*equip, textQuality, qualityLocalImage, txtEquipProfession, imgProfession);
    objBottom->SetActive(!equip->isMaxLevel());
    SetUsable(*btnSubmit, model.SelectedExpProperty.Value() > 0, "UI_WHY_CHOOSE");
    LabelTextX::SetShortNumber(textHaveGlod, Me::Instance()->PlayerInfo->Gold());
    LabelTextX::SetCost(textNeedGlod, ResourceKind::Gold, static_cast<double>(model.NeedGold),
                        {.m_format = true});
    // Also true for an empty list, so the fill button then wears the same face as when all is
    // chosen.
    const bool isAllChosen =
        std::ranges::none_of(model.ItemConllection, [](const auto& item) { return item->Rest() > 0; });
    ShowSprite(imgBtnFilling, ATLAS_NAME_COMMON, isAllChosen ? "button_1_0" : "button_2");

    // Keeps the preview from falling below the piece's own level, should FillLevel not have been
    // worked out anew yet.
    const int next = std::max(model.FillLevel, equip->Level());
    ShowLevels(*equip, next);
    SetTopAttr(*equip, next);
    // Cheers when the piece itself has risen since the last drawing, from 4 to 5 for example. A
    // mere choice raises FillLevel and not this level, so it passes quietly.
    const int before = std::exchange(m_shownLevel, equip->Level());
    if (before >= 0 && before < equip->Level()) Cheer(equipView->Object());
}

// A bar that the choice has just filled stays full, between the levels that it leads from and to.
void UIEquipIntensifyView::ShowLevels(const Equip& equip, int next) {
    const int64_t left = Model()->FillExp;
    const auto* const reached = FindEquipStep(equip, next);
    const auto* const following = FindEquipStep(equip, next + 1);
    // A piece at level 4 with a choice that reaches 6 exactly shows a full bar from 5 to 6. With
    // 30 left over it shows 30 of the next cost, from 6 to 7. At the last level there is no
    // following step, so the bar is full as well.
    const bool isFull = !following || (next > equip.Level() && left == 0);
    const auto* const step = isFull ? reached : following;
    const int64_t cost = step ? step->MaterialCost : 0;
    // On a full bar the leftover is added to the cost, so experience beyond the last level still
    // shows in the number.
    const int64_t exp = isFull ? cost + left : left;
    LabelTextX::SetNumber(textCurEXP, exp);
    LabelTextX::SetNumber(textNeedEXP, cost);
    LabelTextX::SetTextKey(textCurLevel, "UI_LEVEL", isFull ? next - 1 : next);
    LabelTextX::SetTextKey(textNextLevel, "UI_LEVEL", isFull ? next : next + 1);
    // The division is reached only when there is a following step to take the cost from.
    imgBar->SetFill(isFull ? 1 : static_cast<float>(exp) / static_cast<float>(cost));
    objMax->SetActive(!following);
}

void UIEquipIntensifyView::SetTopAttr(const Equip& equip, int next) {
    const bool isRising = equip.Level() < next;
    const auto* const risen = ConfigManager::Instance().FindEquipValueTemplate(
        equip.Profession(), equip.Slot(), equip.Quality(), next);
    ShowStars(imgCurStarList, equip.Level(), equip.MaxLevel());
    objNextStars->SetActive(isRising);
    // Without values for that level the next stars are not redrawn.
    if (risen) ShowStars(imgNextStarList, next, equip.MaxLevel());

    const std::vector<CardPropertyAttribute>& attributes = equip.GetAttributes();
    // The panel is as high as its rows, and leaves the rest to the materials.
    constexpr float LEVELS = 172, ROW = 90, GAP = 20;
    // If the panel's upper edge is at 0, three attributes put its lower edge at -442 and the top
    // of the tray at -462.
    const float bottom = panel->OffsetMax().y - LEVELS - ROW * static_cast<float>(attributes.size());
    panel->SetOffsets({panel->OffsetMin().x, bottom}, panel->OffsetMax());
    tray->SetOffsets(tray->OffsetMin(), {tray->OffsetMax().x, bottom - GAP});
    for (size_t i = 0; i < attItemList.size(); ++i) {
        AttrItemView& row = *attItemList[i];
        row.Object()->SetActive(i < attributes.size());
        if (i >= attributes.size()) continue;
        // Without a rise null is passed on purpose, so that ShowStep clears the next value and
        // shows the present one alone.
        ShowStep(row, attributes[i], isRising ? risen : nullptr);
    }
}

void UIEquipIntensifyView::Intensify() {
    // Compares with the cost from the last RefreshExp and spares a request that gold would not
    // cover. The server can still refuse for the same reason, which NOT_FORGED answers with the
    // same text.
    if (Me::Instance()->PlayerInfo->Gold() < Model()->NeedGold) return ShowPrompt("TEXT_GOLD_LESS");
    Model()->IntensifyCmd.Execute();
}

}  // namespace VelmorGames
