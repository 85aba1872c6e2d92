/*
 * Turns table records of arena team buffs into rows and lists them in a popup. A view model reads
 * its texts from a record once, when it is built; its IsActivated starts as false and decides both
 * the colour of a row and which of two sets of objects is shown. The popup fills its rows from
 * BuffCollection and hands each its view model.
 */
#include "features/lineup/TeamBuffs.h"

#include "framework/kernel/GameDefines.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// Keeps a pointer to the record besides the texts, so the record has to outlive the view model. An
// Id of 3 gives the icon PvpBuffIcon_3.png.
UIArenaTeamBuffItemViewModel::UIArenaTeamBuffItemViewModel(const Template::PvpTeamBuffTemplate& record)
    : Template(&record),
      Id(record.Id),
      Name(LanguageManager::GetText(record.NameTextId)),
      ConditionText(LanguageManager::GetText(record.ConditionTextId)),
      BuffText(LanguageManager::GetText(record.BuffTextId)),
      IconPath(Format("UI/Thumbs/Buff/PvpBuffIcon_{0}.png", record.Id)) {
    if (Name.empty()) Name = std::to_string(record.NameTextId);
}

void UIArenaTeamBuffItemView::Describe(Description& d) {
    // A template may lack any of these links, which is why Bind checks its labels for null before
    // it writes to them.
    d.Link("textBuffName", textBuffName, Optional)
        .Link("textCondition", textCondition, Optional)
        .Link("textEffect", textEffect, Optional)
        .Link("textEffectActivated", textEffectActivated, Optional)
        .Field("colorActivated", colorActivated)
        .Field("colorDisabled", colorDisabled)
        .Link("objLocked", objLocked, Optional)
        .Link("objActivate", objActivate, Optional)
        .Link("imgIcon", imgIcon, Optional);
}

void UIArenaTeamBuffItemView::Bind() {
    SampleView::Bind();
    const UIArenaTeamBuffItemViewModel& buff = *Model();
    const Colour colour = buff.IsActivated ? colorActivated : colorDisabled;
    for (const auto& [label, text] :
         {std::pair{textBuffName.Get(), &buff.Name}, {textCondition.Get(), &buff.ConditionText}}) {
        if (!label) continue;
        label->SetText(*text);
        label->SetColour(colour);
    }
    // Both labels get the same words; the calls to SetShown below leave just one of them visible.
    for (platform::Label* const label : {textEffect.Get(), textEffectActivated.Get()}) {
        if (label) label->SetText(buff.BuffText);
    }
    SetShown(textEffect.Get(), !buff.IsActivated);
    SetShown(textEffectActivated.Get(), buff.IsActivated);
    SetShown(objLocked.Get(), !buff.IsActivated);
    SetShown(objActivate.Get(), buff.IsActivated);
    ShowTexture(imgIcon, buff.IconPath);
}

void UIPopupArenaTeamBuffView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, textBlankClick, objBuffRoot);
    d.Template("objItemBuff", objItemBuff);
}
void UIPopupArenaTeamBuffView::Bind() {
    UIPopupViewBase::Bind();
    LabelTextX::SetLanguageText(textBlankClick, GameDefines::TEXT_CLICK_CLOSE);
    m_rows.Fill(objItemBuff.Get(), objBuffRoot.Get(), Model()->BuffCollection.Items(),
                [](UIArenaTeamBuffItemView& row, const auto& buff) { row.SetViewModelObject(buff); });
}

}  // namespace VelmorGames
