/*
 * Turns a hero's data into the texts, pictures and rows that hero screens share. Each view links
 * its widgets in Describe and is then filled by a call with a Card or with plain values. Names,
 * colours and display order come from the config tables, while the values come from the card. The
 * four properties in GROWING tie several parts together: number labels, gain rows and
 * GrowingValues go by their position in it, so its order can't change alone.
 */
#include "features/cards/CardPanels.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/DelegateX.h"
#include "framework/util/Split.h"
#include "platform/object/UiRect.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/popups/AttrItemView.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr const char* DETAIL_ATLAS_NAME = "card_detail_atlas";
constexpr int TEXT_PROPERTIES = 101000070;
constexpr float ATTRIBUTE_HEIGHT = 80, POPUP_WIDTH = 890, POPUP_EDGES = 200, ROWS_WIDTH = 835;
constexpr float GAIN_HEIGHT = 60;
constexpr size_t SECONDS_UNIT = 4;  // of "COMMON_TIME_UNIT"

// Advanced grades have the picture of their colour.
int ColourOf(int quality) {
    return quality > 0 && quality % 2 == 0 ? quality - 1 : quality;
}

// A star count set in the table wins. Otherwise DefaultClass decides: up to 2 gives 4 stars, 3 and
// 4 give 5, and anything higher gives 6.
int StarsOf(const Template::HeroTemplateX& hero) {
    if (hero.Star > 0) return hero.Star;
    if (hero.DefaultClass > 4) return 6;
    return hero.DefaultClass > 2 ? 5 : 4;
}

// Properties whose values are kept in hundredths of a percent; ValueOf divides them by 100.
bool IsShare(PropertyType type) {
    constexpr PropertyType SHARES[] = {PropertyType::CriticalRate, PropertyType::CriticalAnti,
                                       PropertyType::CriticalMultiplier, PropertyType::Dodge,
                                       PropertyType::Hit};
    return std::ranges::find(SHARES, type) != std::end(SHARES);
}

}  // namespace

void OpenPanel(SceneObject* panel) {
    panel->SetActive(true);
    EndDoubleTap();
}

// --- The title

void TopQualityView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, textQuality);
    d.Link("textFaction", textFaction, Optional);
    VELMOR_LINKS(d, imgFaction, imgBottomBar);
    d.Link("textLocal", textLocal, Optional);
    d.Link("imgQuality", imgQuality, Optional).Field("stars", stars);
}

void TopQualityView::SetData(const Card& card) {
    const Template::HeroTemplateX* const hero = card.Template();
    // Without a template nothing is touched, so the view still shows the hero before.
    if (!hero) return;
    const ConfigManager& config = ConfigManager::Instance();
    LabelTextX::SetTextValue(textName, card.Name());
    if (const auto* const faction = config.FindFactionTemplate(hero->Elemental))
        LabelTextX::SetLanguageText(textFaction, faction->NameText);
    if (const auto* const quality = config.FindHeroClassTemplate(card.Quality())) {
        LabelTextX::SetLanguageText(textQuality, quality->TextId);
        // A colour that can't be parsed leaves the label in the colour it had.
        if (const auto colour = Colour::Parse(quality->Colour); colour && textQuality)
            textQuality->SetColour(*colour);
    }
    // Part of two sprite names: quality 4 leads to "diban_bian_3" and "dise_3".
    const std::string colour = std::to_string(ColourOf(card.Quality()));
    ShowSprite(imgFaction, "faction_atlas", FactionSprite(hero->Elemental));
    ShowSprite(imgBottomBar, "quality_atlas", "diban_bian_" + colour);
    ShowSprite(imgQuality, ATLAS_NAME_CARD, "dise_" + colour);

    std::string roles;
    for (const int32_t text : hero->PositioningTexts)
        roles += (roles.empty() ? "" : "/") + LanguageManager::GetText(text);
    LabelTextX::SetTextValue(textLocal, roles);
    // Stars past the hero's count are hidden, which also clears those left from a hero with more.
    for (size_t i = 0; i < stars.size(); ++i)
        SetShown(stars[i], static_cast<int>(i) < StarsOf(*hero));
}

// --- Costs

void UICardMaterialView::Describe(Description& d) {
    VELMOR_LINKS(d, textNeedCount, textCurCount);
}
void UICardMaterialView::SetMaterialCountText(int64_t needed, int64_t owned) const {
    // SetCost takes what is owned before what is needed, the reverse of this method's own
    // parameters.
    LabelTextX::SetCost(textNeedCount, owned, static_cast<double>(needed), {.m_format = true});
    LabelTextX::SetShortNumber(textCurCount, owned);
}
void UICardMaterialView::Show(const MaterialCost& cost) const {
    Object()->SetActive(cost.Needed > 0);
    SetMaterialCountText(cost.Needed, cost.Owned);
}

// --- All properties

void UICardAttrItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textAttr, textAttrName);
}
void UICardAttrItemView::SetData(PropertyType type, const std::string& value) const {
    const auto* const record = ConfigManager::Instance().FindAttributeTemplate(static_cast<int>(type));
    // A record without a name text falls back to the text key that belongs to the type.
    if (record && record->NameText > 0) {
        LabelTextX::SetLanguageText(textAttrName, record->NameText);
    } else {
        LabelTextX::SetTextKey(textAttrName, PropertyTextKey(type));
    }
    LabelTextX::SetTextValue(textAttr, value);
}

// A DisplayOrder of 0 keeps a property off the list. The stable sort leaves records with equal
// order as the table yields them.
std::vector<const Template::AttributeTemplate*> UICardAttrView::ShownAttributes() {
    std::vector<const Template::AttributeTemplate*> shown;
    for (const auto& [id, record] : ConfigManager::Instance().GetAttributeTemplate())
        if (record->DisplayOrder != 0) shown.push_back(record);
    std::ranges::stable_sort(shown, {}, &Template::AttributeTemplate::DisplayOrder);
    return shown;
}

// Picks the wording by type. Attack speed is a text from the hero's template, or empty without
// one. Shares become percentages with a decimal only where needed: 1200 gives "12%" and 1250 gives
// "12.5%". The rest are plain numbers, and the revive time gets a unit as well.
std::string UICardAttrView::ValueOf(const Card& card, PropertyType type) {
    if (type == PropertyType::AttackSpeed)
        return card.Template() ? LanguageManager::GetText(card.Template()->AttackRateDisplay) : "";
    const int32_t value = card.GetPropertieValue(type);
    if (IsShare(type))
        return Format(value % 100 == 0 ? "{0:N0}%" : "{0:N1}%", static_cast<float>(value) / 100);
    std::string text = LabelTextX::Format(value);
    if (type != PropertyType::ReviveTime) return text;
    const std::vector<std::string> units = Split(LanguageManager::GetText("COMMON_TIME_UNIT"), '|');
    // The unit is the fifth piece of the split text; with fewer pieces the number stands alone.
    return units.size() > SECONDS_UNIT ? text + units[SECONDS_UNIT] : text;
}

void UICardAttrView::Describe(Description& d) {
    VELMOR_LINKS(d, imgDi, imgNeiDi1, imgNeiDiRoot);
    d.Template("item", item).Link("textConstTitle", textConstTitle);
    d.Handler("Close", &UICardAttrView::Close);
}
void UICardAttrView::SetDataAndOpen(const Card& card,
                                    const std::vector<const Template::AttributeTemplate*>& attributes,
                                    std::function<void()> closed) {
    // Replaces a callback that is still waiting, without calling it.
    m_closed = std::move(closed);
    m_rows.Fill(item.Get(), imgNeiDiRoot->Object(), attributes,
                [&card](UICardAttrItemView& row, const Template::AttributeTemplate* record) {
                    const auto type = static_cast<PropertyType>(record->Id);
                    row.SetData(type, ValueOf(card, type));
                });
    // The popup grows with its rows: ten attributes make the inner parts 800 high and the outer
    // frame 1000.
    const float height = ATTRIBUTE_HEIGHT * static_cast<float>(attributes.size());
    imgDi->SetSize({POPUP_WIDTH, height + POPUP_EDGES});
    imgNeiDi1->SetSize({ROWS_WIDTH, height});
    imgNeiDiRoot->SetSize({ROWS_WIDTH, height});
    LabelTextX::SetLanguageText(textConstTitle, TEXT_PROPERTIES);
    Open();
}
void UICardAttrView::Close() {
    Object()->SetActive(false);
    // The callback is taken out of m_closed before it runs. So a second Close doesn't call it
    // again, and a callback that reopens the panel can store a new one without losing it.
    DelegateX::InvokeSafely(std::exchange(m_closed, nullptr));
}

// --- Gains

std::vector<int64_t> GrowingValues(const Card& card) {
    std::vector<int64_t> values;
    for (const PropertyType type : GROWING)
        values.push_back(card.GetPropertieValue(type));
    return values;
}

void IntensifyAttrItemsView::Describe(Description& d) {
    d.Link("imgDI", imgDI).Field("objList", objList).Field("textList", textList);
}
void IntensifyAttrItemsView::SetData(const std::vector<int64_t>& current,
                                     const std::vector<int64_t>& previous) {
    // The timer starts only if Show found a gain and opened the panel.
    if (Show(current, previous)) m_closing = After(this, SECONDS, [this] { Close(); });
}
void IntensifyAttrItemsView::SetData(const Card& current, const Card& previous) {
    // Ends the timer of an earlier call with plain values, which would otherwise close this panel
    // too.
    m_closing.End();
    Show(GrowingValues(current), GrowingValues(previous));
}
// Gives back whether the panel was opened. Lists of different length are refused before any row
// changes. For {120, 30, 10, 10} after {100, 30, 8, 10} the first and third rows show 20 and 2,
// and the background becomes 120 high.
bool IntensifyAttrItemsView::Show(const std::vector<int64_t>& current, const std::vector<int64_t>& previous) {
    if (current.size() != previous.size()) return false;
    int gains = 0;
    for (size_t i = 0; i < objList.size() && i < textList.size(); ++i) {
        // Rows beyond the given values count as no gain and are hidden.
        const int64_t gain = i < current.size() ? current[i] - previous[i] : 0;
        SetShown(objList[i], gain > 0);
        if (gain <= 0) continue;
        LabelTextX::SetShortNumber(textList[i], gain);
        ++gains;
    }
    // Without a gain the panel isn't opened, but one that is already open isn't closed here
    // either.
    if (gains == 0) return false;
    imgDI->SetSize({imgDI->Size().x, GAIN_HEIGHT * static_cast<float>(gains)});
    Object()->SetActive(true);
    return true;
}

// --- Numbers and signs

void CardNumbers::Describe(Description& d) {
    VELMOR_LINKS(d, textLevel, textPower, textHp);
    VELMOR_LINKS(d, textAttack, textDefense, textSpecDefense);
}
void CardNumbers::Show(const Card& card) const {
    // A mind link level of 1 or more takes the place of the hero's own level.
    LabelTextX::SetNumber(textLevel, card.MindLinkLevel() >= 1 ? card.MindLinkLevel() : card.Level());
    LabelTextX::SetNumber(textPower, card.GetPowerValue());
    // Must match GROWING in order and length, since the loop pairs them by index.
    Label* const labels[] = {textHp, textAttack, textDefense, textSpecDefense};
    for (size_t i = 0; i < std::size(GROWING); ++i)
        LabelTextX::SetShortNumber(labels[i], card.GetPropertieValue(GROWING[i]));
}

void CardSigns::Describe(Description& d) {
    d.Link("textProfession", textProfession).Link("textFaction", textFaction, Optional);
    d.Link("textFeature", textFeature, Optional)
        .Link("imgProfession", imgProfession)
        .Link("imgRange", imgRange, Optional);
    d.Link("spriteQulityBg", spriteQulityBg, Optional).Link("qualityLocalImage", qualityLocalImage, Optional);
}
void CardSigns::Show(const Card& card) const {
    const Template::HeroTemplateX* const hero = card.Template();
    if (!hero) return;
    const ConfigManager& config = ConfigManager::Instance();
    ShowSprite(imgProfession, DETAIL_ATLAS_NAME, "zhiye_A_" + std::to_string(hero->Profession));
    if (const auto* const profession = config.FindProfessionTemplate(hero->Profession))
        LabelTextX::SetLanguageText(textProfession, profession->NameText);
    if (const auto* const faction = config.FindFactionTemplate(hero->Elemental))
        LabelTextX::SetLanguageText(textFaction, faction->NameText);
    LabelTextX::SetLanguageText(textFeature, hero->BriefText);
    // The range picture follows the hero's first skill. If he has none, or it isn't in the tables,
    // the picture stays as it was.
    const auto* const skill =
        hero->Skills.empty() ? nullptr : config.FindSkillTemplate(hero->Skills.front().SkillId);
    if (skill && imgRange) {
        ShowSprite(imgRange, GameDefines::ATLAS_ADDRESS_ABILITY_USE_RANGE,
                   "range_" + std::to_string(skill->UseRange));
        imgRange->SetNativeSize();
    }
    // Two neighbouring qualities share a background, numbered without gaps: 1 and 2 give 1, 3 and
    // 4 give 2. ColourOf would give 1 and 3 for these pairs.
    ShowSprite(spriteQulityBg, DETAIL_ATLAS_NAME, "di_heroxinxi_" + std::to_string((card.Quality() + 1) / 2));
    if (qualityLocalImage) qualityLocalImage->SetKey(QualityImageKey(card.Quality()));
}

}  // namespace VelmorGames
