/*
 * Prints a curve's keys as time:value pairs with a space between, such as "0:1 0.5:2"; no keys
 * give "".
 */
#include "platform/template/CurveField.h"

#include "platform/template/FieldType.h"

namespace platform {

std::string PrintField(const Curve& value) {
    std::string text;
    for (const Curve::Key& key : value.Keys()) {
        if (!text.empty()) text += ' ';
        text += detail::PrintNumber(key.time) + ":" + detail::PrintNumber(key.value);
    }
    return text;
}

}  // namespace platform
