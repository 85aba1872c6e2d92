/*
 * Puts what several gear screens tell about a piece onto the widgets they pass in. ShowGearKind
 * writes quality and profession, with InQualityColour wrapping the text in a colour tag, and
 * ShowStep fills one attribute row. Nothing is kept between calls.
 */
#include "features/cards/gear/GearSigns.h"

#include "platform/ui/LocalImage.h"
#include "session/model/Equip.h"
#include "ui/popups/AttrItemView.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

std::string InQualityColour(const Equip& equip, const std::string& text) {
    return Format("<color={0}>{1}</color>", equip.QualityColour(), text);
}

void ShowGearKind(const Equip& equip, platform::Label* quality, platform::LocalImage* qualityImage,
                  platform::Label* profession, platform::Image* professionImage) {
    LabelTextX::SetTextValue(quality, InQualityColour(equip, equip.QualityName()));
    qualityImage->SetKey(QualityImageKey(equip.Quality()));
    if (const auto* const record = ConfigManager::Instance().FindProfessionTemplate(equip.Profession())) {
        LabelTextX::SetLanguageText(profession, record->NameText);
    }
    ShowProfession(professionImage, equip.Profession());
}

void ShowStep(AttrItemView& row, const CardPropertyAttribute& now, const Template::EquipValueTemplate* then) {
    row.SetData(now.PropertyType, now.ToString());
    // Rows are used again, so an old next value is cleared before the early return.
    row.ResetNextValue();
    if (!then) return;
    for (const auto& risen : then->Attributes) {
        if (risen.Id != static_cast<int>(now.PropertyType)) continue;
        const std::string next = CardPropertyAttribute(now.PropertyType, now.AddType, risen.Value).ToString();
        // The formatted texts are compared, not the numbers, so a rise too small to show in the
        // text is not announced.
        if (next != now.ToString()) row.SetNextValue(next);
    }
}

}  // namespace VelmorGames
