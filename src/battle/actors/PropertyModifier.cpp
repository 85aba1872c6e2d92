/*
 * Reads and writes a property modifier as XML attributes, and reads it from comma-separated text.
 * Both readers share ParsePropertyType and IntOf, which throw std::invalid_argument on input they
 * can't use, so callers must be ready for that.
 */
#include "battle/actors/PropertyModifier.h"

#include <pugixml.hpp>
#include <stdexcept>
#include <string>

#include "battle/ParseNumber.h"
#include "session/model/PropertyNames.h"

namespace VelmorGames {

namespace {
int IntOf(std::string_view text) {
    int value = 0;
    if (!ParseNumber(text, value)) throw std::invalid_argument("not a number: " + std::string(text));
    return value;
}
}  // namespace

// Takes a number or a name, but a number too must belong to a row of PROPERTY_NAMES, or it throws.
PropertyType ParsePropertyType(std::string_view text) {
    text = Trimmed(text);
    int value = 0;
    const bool isNumber = ParseNumber(text, value);
    for (const PropertyName& row : PROPERTY_NAMES) {
        if (isNumber ? static_cast<int>(row.m_type) == value : row.m_name == text) return row.m_type;
    }
    throw std::invalid_argument("unknown property: " + std::string(text));
}

std::string_view NameOf(PropertyType type) {
    for (const PropertyName& row : PROPERTY_NAMES) {
        if (row.m_type == type) return row.m_name;
    }
    return "Unknown";
}

pugi::xml_node PropertyModifier::Serialize(pugi::xml_node parent, const char* name) const {
    pugi::xml_node element = parent.append_child(name);
    Serialize(element);
    return element;
}

void PropertyModifier::Serialize(pugi::xml_node element) const {
    element.append_attribute("propertyType") = std::string(NameOf(PropertyType)).c_str();
    element.append_attribute("modifyType") = ModifyType;
    element.append_attribute("value") = Value;
}

// Fields are set one by one: when a later attribute throws, the earlier ones have already changed.
void PropertyModifier::Deserialize(pugi::xml_node element) {
    PropertyType = ParsePropertyType(element.attribute("propertyType").value());
    ModifyType = IntOf(element.attribute("modifyType").value());
    Value = IntOf(element.attribute("value").value());
}

// Fewer than two commas give nullopt, while a bad number or property throws.
std::optional<PropertyModifier> PropertyModifier::Deserialize(std::string_view text) {
    const size_t first = text.find(',');
    const size_t second = first == std::string_view::npos ? first : text.find(',', first + 1);
    if (second == std::string_view::npos) return std::nullopt;
    const size_t third = text.find(',', second + 1);  // whatever stands behind it is passed over
    PropertyModifier modifier;
    modifier.PropertyType = ParsePropertyType(text.substr(0, first));
    modifier.ModifyType = IntOf(text.substr(first + 1, second - first - 1));
    // In "3,1,50,x" the commas stand at 1, 3 and 6, so the value is 6 - 3 - 1 = 2 characters long:
    // "50". Without a third comma it runs to the end.
    modifier.Value =
        IntOf(text.substr(second + 1, third == std::string_view::npos ? third : third - second - 1));
    return modifier;
}

}  // namespace VelmorGames
