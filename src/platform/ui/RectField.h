#pragma once

#include <string>
#include <string_view>

#include "platform/render/Style.h"

// Four numbers as described fields: "x,y,width,height" and "left,bottom,right,top". One number stands for
// all.
namespace platform {

bool ParseField(std::string_view text, Rect& value);
std::string PrintField(const Rect& value);
bool ParseField(std::string_view text, Insets& value);
std::string PrintField(const Insets& value);

}  // namespace platform
