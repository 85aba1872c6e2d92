/*
 * Fills a row with a property's translated name, its present value and, where the row has a place
 * for it, the next value with an arrow. Numbers pass through one helper that writes them plain or
 * formatted. SetData with two numbers sets the whole row, while the other setters change a part
 * and leave the rest as it was. Every link but textBase may be absent and is checked before use.
 */
#include "ui/popups/AttrItemView.h"

#include "framework/services/LanguageManager.h"
#include "platform/template/Description.h"
#include "platform/ui/Label.h"
#include "session/model/PropertyNames.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

std::string Number(int64_t value, bool isFormat) {
    return isFormat ? LabelTextX::Format(value) : std::to_string(value);
}

}  // namespace

std::string PropertyTextKey(PropertyType type) {
    for (const PropertyName& entry : PROPERTY_NAMES) {
        if (entry.m_type == type) return "ATTR_" + std::string(entry.m_name);
    }
    // A type that the table lacks still gets a key of its own, made from its number.
    return "ATTR_" + std::to_string(static_cast<int>(type));
}

void AttrItemView::Describe(Description& d) {
    d.Link("textAttrName", textAttrName, Optional)
        .Link("textBase", textBase)
        .Link("textNext", textNext, Optional)
        .Link("objArrow", objArrow, Optional);
}

void AttrItemView::SetName(PropertyType type) {
    if (textAttrName) textAttrName->SetText(LanguageManager::GetText(PropertyTextKey(type)));
}

void AttrItemView::SetData(PropertyType type, int64_t current, int64_t next, bool isFormat) {
    SetName(type);
    textBase->SetText(Number(current, isFormat));
    SetNextValue(next, isFormat);
    // Only a rise shows the arrow: 100 to 120 does, 120 to 100 doesn't. The test for 0 matters
    // when the present value is negative.
    if (objArrow) objArrow->SetActive(current < next && next != 0);
}

void AttrItemView::SetData(PropertyType type, const std::string& text) {
    SetName(type);
    textBase->SetText(text);
}

void AttrItemView::SetBaseValue(int64_t value, PropertyType type, bool isFormat) {
    SetStringValue(Number(value, isFormat), type);
}

void AttrItemView::SetStringValue(const std::string& text, PropertyType type) {
    // Unknown, the default, keeps the name already shown.
    if (type != PropertyType::Unknown) SetName(type);
    textBase->SetText(text);
}

void AttrItemView::SetNextValue(int64_t value, bool isFormat) {
    if (!textNext) return;
    // 0 hides the label; the arrow stays as it is.
    textNext->Object()->SetActive(value != 0);
    textNext->SetText(Number(value, isFormat));
}

void AttrItemView::SetNextValue(const std::string& text) {
    // Texts can't be compared as numbers can, so the arrow shows regardless.
    if (objArrow) objArrow->SetActive(true);
    if (!textNext) return;
    textNext->Object()->SetActive(true);
    textNext->SetText(text);
}

void AttrItemView::ResetNextValue() {
    if (objArrow) objArrow->SetActive(false);
    if (textNext) textNext->Object()->SetActive(false);
}

}  // namespace VelmorGames
