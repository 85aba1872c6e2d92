#pragma once

#include "ui/core/ReplyTips.h"

namespace VelmorGames {

// Why somebody couldn't be asked for friendship.
inline constexpr ReplyTip CANT_ASK_FRIEND[] = {
    {3, "UI_FRIEND_ALREADY"},      {5, "UI_MYFRIEND_COUNT_MAX"},   {6, "UI_FRIEND_COUNT_MAX"},
    {7, "UI_FRIEND_ADD_REQ_OVER"}, {8, "UI_FRIEND_ADD_NTF_LIMIT"}, {10, "UI_FRIEND_REQ_INBLACK_YOU"},
    {11, "UI_FRIEND_REQ_INBLACK"},
};

}  // namespace VelmorGames
