#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "session/model/CardProperty.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// The key of a property's name: "ATTR_Attack".
std::string PropertyTextKey(PropertyType type);

// A row with one property: its name, its value, and what it would become.
class AttrItemView : public Component {
    VELMOR_CLASS(AttrItemView);

    // `next` 0 shows the present value alone. With `isFormat` numbers have units.
    void SetData(PropertyType type, int64_t current, int64_t next, bool isFormat = false);
    void SetData(PropertyType type, const std::string& text);
    void SetBaseValue(int64_t value, PropertyType type = PropertyType::Unknown, bool isFormat = false);
    void SetStringValue(const std::string& text, PropertyType type = PropertyType::Unknown);
    void SetNextValue(int64_t value, bool isFormat = false);
    void SetNextValue(const std::string& text);
    void ResetNextValue();

    void Describe(Description& d) override;

private:
    void SetName(PropertyType type);

    Link<platform::Label> textAttrName;  // optional
    Link<platform::Label> textBase, textNext;
    Link<SceneObject> objArrow;  // optional
};

}  // namespace VelmorGames
