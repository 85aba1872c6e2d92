/*
 * Shows the details of one bag item or one piece of equipment in a shared layout. Bind switches
 * the parts that differ and sets the height of the content, then hands over to ShowEquip or
 * ShowItem for the texts and gives the same object to the icon. Equipment goes first if the model
 * has both; with neither, the texts and the icon stay as they were.
 */
#include "ui/popups/UIPopupItemDetail.h"

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/LocalImage.h"
#include "platform/ui/LocalLabel.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/popups/AttrItemView.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

std::string OwnedText(int64_t count) {
    return LanguageManager::GetText("UI_POPUP_CURRENT_HAVE") + LabelTextX::Format(count);
}

}  // namespace

void UIPopupItemDetailView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, tectContent, localTitle, localItemInfomation, txtItemName, txtOwenNumber, txtDetail,
                 itemView, objEquip, txtEquipProfession, imgProfession);
    d.Link("qualityLocalImage", qualityLocalImage, Optional)
        .Field("attrList", attrList)
        .Field("itemConentHeight", itemConentHeight)
        .Field("equipConentHeight", equipConentHeight);
}

void UIPopupItemDetailView::Bind() {
    UIPopupViewBase::Bind();
    const UIPopupItemDetailViewModel& model = *Model();
    objEquip->SetActive(model.Equip != nullptr);
    txtOwenNumber->Object()->SetActive(!model.Equip);
    tectContent->SetSize({tectContent->Size().x, model.Equip ? equipConentHeight : itemConentHeight});
    // By itself a tapped tile would open this popup once more.
    const auto stay = [](ItemView&) {};
    // The icon is looked for below itemView and may be missing; the texts are filled in either
    // way.
    ItemView* const icon = itemView->FirstInChildren<ItemView>(true);
    if (model.Equip) {
        ShowEquip(model.Equip);
        if (icon) icon->SetData(model.Equip, stay);
    } else if (model.Item) {
        ShowItem(model.Item);
        if (icon) icon->SetData(model.Item, stay);
    }
}

void UIPopupItemDetailView::ShowItem(const std::shared_ptr<PackItem>& item) {
    // Without a Me the count reads 0.
    const Me* const me = Me::Instance();
    txtOwenNumber->SetText(OwnedText(me ? me->GetItemCount(item->Id) : 0));
    // An item without a template record still shows its count, but its name and description are
    // left untouched.
    if (const Template::ItemTemplate* const record = item->Template()) {
        txtItemName->SetText(LanguageManager::GetText(record->NameText));
        txtDetail->SetText(LanguageManager::GetText(record->DescriptionText));
    }
}

void UIPopupItemDetailView::ShowEquip(const std::shared_ptr<Equip>& equip) {
    txtOwenNumber->SetText(OwnedText(equip->Count));
    // The colour is written into the text as a tag around the title, so the label has to
    // understand such tags.
    txtItemName->SetText(Format("<color={0}>{1}</color>", equip->QualityColour(), equip->Title()));
    txtDetail->SetText(equip->Description());
    if (const auto* const profession =
            ConfigManager::Instance().FindProfessionTemplate(equip->Profession())) {
        LabelTextX::SetLocalText(txtEquipProfession, profession->NameText);
    }
    ShowSprite(imgProfession, ATLAS_NAME_CARD, ProfessionSprite(equip->Profession()));
    if (qualityLocalImage) qualityLocalImage->SetKey(QualityImageKey(equip->Quality()));

    const std::vector<CardPropertyAttribute>& attributes = equip->GetAttributes();
    // The views set the limit, not the attributes. With four views, two attributes fill the first
    // two and hide the rest, while of six attributes the last two aren't shown. Empty links are
    // skipped but still use up their index.
    for (size_t i = 0; i < attrList.size(); ++i) {
        if (!attrList[i]) continue;
        attrList[i]->Object()->SetActive(i < attributes.size());
        if (i < attributes.size()) attrList[i]->SetData(attributes[i].PropertyType, attributes[i].ToString());
    }
    // Only equipment changes these two headings; for an item they keep what the template gave
    // them.
    localTitle->SetKey("UI_TEXT_EQUIP_INFORMATION");
    localItemInfomation->SetKey("UI_TEXT_EQUIP_DETAILS");
}

}  // namespace VelmorGames
