/*
 * Takes a piece at its highest level on to the next quality and shows what that brings. Bind fills
 * two panels from the piece in the model, the preview and the hidden success panel. The button
 * leads through Advanced and CtoSAdvanced to the controller, which asks the server. Its reply puts
 * the changed piece into the model and executes UpdateCmd, whereupon the view swaps the panels.
 * The success panel already holds its texts by then, as it was filled for one quality higher.
 */
#include "features/cards/gear/UIEquipAdvanced.h"

#include "features/cards/gear/GearSigns.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "platform/audio/Audio.h"
#include "platform/ui/Image.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/popups/AttrItemView.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_GO_ON = 101000068;
constexpr ReplyTip GEAR_NOT_ADVANCED[] = {
    {2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_EQUIP_ADVANCED_EXP_MAX"}, {ReplyTip::ANY, "TEXT_ERROR_DATA"}};

// A quality without a record leaves the label as it is, which can happen for the quality after the
// last.
void ShowQuality(Label* label, int quality) {
    const auto* const record = ConfigManager::Instance().FindHeroClassTemplate(quality);
    if (record)
        LabelTextX::SetTextValue(label, "<color={0}>{1}</color>", record->Colour,
                                 LanguageManager::GetText(record->TextId));
}

}  // namespace

// --- Controller

void UIEquipAdvancedController::Advanced(const Protocol::C2SEquipmentUpgrateReq& request) {
    Ask(Network::EquipAdvanced(request), GEAR_NOT_ADVANCED,
        [asked = std::weak_ptr(Model()), part = request.Part](const auto& reply) {
            const std::shared_ptr<UIEquipAdvancedViewModel> open = asked.lock();
            if (!open) return;
            for (const Protocol::ItemChangeProto& change : reply.Changes) {
                // Other changes in the reply are passed over. In a hero's change, Index serves as
                // the local id of the card, and the slot then leads to the piece.
                if (change.Type != Protocol::ItemChangeProto::ItemType::Hero) continue;
                const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(change.Index);
                const std::shared_ptr<Equip> piece = card ? card->GetEquipBySlot(part) : nullptr;
                if (!piece) continue;
                // The piece is set before the command, so that whoever hears UpdateCmd finds the
                // new one in the model.
                open->ReactivePropertyEquip.Set(piece);
                open->UpdateCmd.Execute();
            }
        });
}

// --- View

void UIEquipAdvancedView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, rawImgEquip, rawImgSuccessEquip, textName, textSuccessName, textRoleName, textCurLevel,
                 textNeedLevel, textCurQuality, textNextQuality, textSuccessQuality, textSuccessCurMaxLevel,
                 textSuccessNextMaxLevel, textConstClickSpace, itemView1, itemView2, objAdvancedPreview,
                 objAdvancedSuccess);
    VELMOR_HANDLERS(d, Advanced, CloseAdvancedSuccess);
    d.Field("attrItemViewList", attrItemViewList).Field("successAttrItemList", successAttrItemList);
}

void UIEquipAdvancedView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetLocalText(textConstClickSpace, TEXT_GO_ON);
    Model()->UpdateCmd.Subscribe([this] { OpenAdvancedSuccess(); }).EndWith(Bindings());
    // Both panels are set outright, so the screen starts on the preview whatever state they were
    // in.
    objAdvancedPreview->SetActive(true);
    objAdvancedSuccess->SetActive(false);
    const std::shared_ptr<Equip> piece = Model()->ReactivePropertyEquip.Value();
    if (!piece) return;
    SetData(piece);
    // What was under way may have been done.
    WhenReconnected(*Model(), [this, piece, quality = piece->Quality()] {
        // The quality noted at binding is held against what the same object says now: 3 then and 4
        // now means that the advance went through, even if its reply was lost. This relies on that
        // Equip object being updated in place.
        if (piece->Quality() > quality) OpenAdvancedSuccess();
    });
}

void UIEquipAdvancedView::SetData(const std::shared_ptr<Equip>& equip) {
    m_curEquip = equip;
    ShowTexture(rawImgEquip, equip->ThumbPath());
    ShowTexture(rawImgSuccessEquip, equip->ThumbPath());
    LabelTextX::SetTextValue(textName, equip->Title());
    LabelTextX::SetTextValue(textSuccessName, equip->Title());
    if (const std::shared_ptr<Card> owner = equip->Owner.lock())
        LabelTextX::SetTextValue(textRoleName, owner->Name());
    LabelTextX::SetNumber(textCurLevel, equip->Level());
    // White tells that the level suffices; the other colour marks a piece that Advanced will turn
    // down.
    textCurLevel->SetColour(equip->isMaxLevel() ? Colour::Hex(0xFFFFFF) : GameDefines::COST_LESS_COLOR);
    LabelTextX::SetNumber(textNeedLevel, equip->MaxLevel());
    LabelTextX::SetNumber(textSuccessCurMaxLevel, equip->MaxLevel());
    ShowQuality(textCurQuality, equip->Quality());
    ShowQuality(textNextQuality, equip->Quality() + 1);
    ShowQuality(textSuccessQuality, equip->Quality() + 1);
    ShowAttributes(*equip);
    ShowCosts(*equip);
}

void UIEquipAdvancedView::ShowAttributes(const Equip& equip) {
    const ConfigManager& config = ConfigManager::Instance();
    // The last argument is the level: the next quality is looked up at level 0, and the rows
    // compare the present values with those.
    const auto* const next =
        config.FindEquipValueTemplate(equip.Profession(), equip.Slot(), equip.Quality() + 1, 0);
    // Without a next quality this is 0, which is not above the present maximum, so the line for
    // the new maximum is hidden below.
    const int nextMaxLevel =
        next ? config.GetEquipMaxLevel(next->Professional, next->Position, next->Class) : 0;
    LabelTextX::SetNumber(textSuccessNextMaxLevel, nextMaxLevel);
    textSuccessNextMaxLevel->Object()->Parent()->SetActive(nextMaxLevel > equip.MaxLevel());
    const std::vector<CardPropertyAttribute>& attributes = equip.GetAttributes();
    for (const auto* const rows : {&attrItemViewList, &successAttrItemList}) {
        for (size_t i = 0; i < rows->size(); ++i) {
            AttrItemView& row = *(*rows)[i];
            row.Object()->SetActive(i < attributes.size());
            if (i >= attributes.size()) continue;
            ShowStep(row, attributes[i], next);
        }
    }
}

void UIEquipAdvancedView::ShowCosts(const Equip& equip) {
    const auto* const price =
        ConfigManager::Instance().FindEquipUpgrateTemplate(equip.NextQualityUpgrateID());
    itemView2->Object()->SetActive(price && price->TextIds.size() > 1);
    if (!price) return;
    for (size_t i = 0; i < price->TextIds.size(); ++i) {
        const auto& cost = price->TextIds[i];
        // The first cost takes the first icon and a further one the second, so there is room for
        // two.
        ItemView& icon = i == 0 ? *itemView1 : *itemView2;
        icon.SetRequired(std::make_shared<PackItem>(cost.Id, cost.Num, -1),
                         static_cast<int>(Me::Instance()->GetItemCount(cost.Id)));
    }
}

// --- Going on

void UIEquipAdvancedView::Advanced() {
    // The level is checked here, so a piece that is not ready costs no request.
    m_curEquip->isMaxLevel() ? CtoSAdvanced() : ShowNotice("TEXT_LEVEL_NOT");
}

void UIEquipAdvancedView::CtoSAdvanced() {
    // The request names the piece by hero and slot, not by its own id, so without a wearer there
    // is nothing to ask for.
    const std::shared_ptr<Card> owner = m_curEquip->Owner.lock();
    if (!owner) return;
    GameKernel::Container().Resolve<UIEquipAdvancedController>()->Advanced(
        {.HeroIndex = owner->LocalId, .Part = m_curEquip->Slot()});
}

// Reached from UpdateCmd as well as after a reconnection. It sets both panels without regard to
// their present state, so a second call does no more than play the sound again.
void UIEquipAdvancedView::OpenAdvancedSuccess() {
    platform::Audio::PlayTouch("gear", "forged");
    objAdvancedSuccess->SetActive(true);
    objAdvancedPreview->SetActive(false);
}

}  // namespace VelmorGames
