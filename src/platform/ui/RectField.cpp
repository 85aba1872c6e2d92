/*
 * Reads and prints rectangles and insets as numbers between commas. Insets take the way through
 * Rect, so both share one parser and one printer.
 */
#include "platform/ui/RectField.h"

#include <algorithm>

#include "platform/template/FieldType.h"

namespace platform {

bool ParseField(std::string_view text, Rect& value) {
    float parts[4];
    size_t count = 0;
    for (;;) {
        const size_t comma = text.find(',');
        // The count is tested first, so a fifth number fails before it could be written past the
        // array.
        if (count == 4 || !detail::ParseNumber(text.substr(0, comma), parts[count])) return false;
        ++count;
        if (comma == std::string_view::npos) break;
        text.remove_prefix(comma + 1);
    }
    // "8" becomes 8,8,8,8, while two or three numbers fail. `value` is written only on success.
    if (count == 1) std::fill(parts + 1, parts + 4, parts[0]);
    if (count != 1 && count != 4) return false;
    value = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

std::string PrintField(const Rect& value) {
    std::string text;
    for (const float part : {value.x, value.y, value.width, value.height})
        text += (text.empty() ? "" : ",") + detail::PrintNumber(part);
    return text;
}

bool ParseField(std::string_view text, Insets& value) {
    Rect parts;
    if (!ParseField(text, parts)) return false;
    value = {parts.x, parts.y, parts.width, parts.height};
    return true;
}

std::string PrintField(const Insets& value) {
    return PrintField(Rect{value.left, value.bottom, value.right, value.top});
}

}  // namespace platform
