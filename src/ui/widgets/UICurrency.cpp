/*
 * Shows one price: SetData looks the currency's item id up in ICONS, draws a picture file or an
 * atlas sprite for it, and passes the owned and the needed amount to LabelTextX for the text. The
 * player's own amount is read only if the template asks for the highlight. A widget may be given
 * another currency later, so the icon size is worked out anew on each call.
 */
#include "ui/widgets/UICurrency.h"

#include <algorithm>
#include <iterator>

#include "platform/ui/Image.h"
#include "session/model/Me.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

struct CurrencyIcon {
    ResType m_type;
    const char* m_name;
    bool m_isFile;  // a picture of its own, else a sprite of "CommonAtlas"
};
constexpr CurrencyIcon ICONS[] = {
    {ResType::JingBi, "icon_jingbi", false},       {ResType::ZuanShi, "icon_zuanshi", false},
    {ResType::JiNianHuiZhang, "601008.png", true}, {ResType::DongLiHeXin, "601009.png", true},
    {ResType::HeroExp, "icon_heroexp", false},     {ResType::MagicCrystal, "icon_magiccrystal", false},
};
constexpr Vec2 FILE_SIZE{82, 82};

}  // namespace

void UICurrency::Describe(Description& d) {
    d.Link("imgIcon", imgIcon, Optional).Link("textValue", textValue, Optional);
    d.Field("highLightWhenResNotEnough", highLightWhenResNotEnough).Field("format", format);
}

void UICurrency::SetData(int resType, int64_t value) {
    // The end of the table means that the id has no row, so it is tested before each use of the
    // pointer.
    const auto* const icon =
        std::find_if(std::begin(ICONS), std::end(ICONS),
                     [resType](const CurrencyIcon& row) { return static_cast<int>(row.m_type) == resType; });
    const bool isFile = icon != std::end(ICONS) && icon->m_isFile;
    if (imgIcon) {
        // Read once, before the first SetSize: after a file icon the rect would give 82 by 82, and
        // a later sprite would wrongly keep that size.
        if (!m_iconSize) m_iconSize = imgIcon->GetRect()->Size();
        imgIcon->GetRect()->SetSize(isFile ? FILE_SIZE : *m_iconSize);
    }
    if (imgIcon && isFile) {
        ShowTexture(imgIcon.Get(), std::string("UI/Thumbs/Item/") + icon->m_name);
    } else if (imgIcon) {
        // An id without a row gets a sprite name made from the number: 7 becomes "icon_7".
        ShowSprite(imgIcon, ATLAS_NAME_COMMON,
                   icon != std::end(ICONS) ? icon->m_name : "icon_" + std::to_string(resType));
    }
    // Whoever doesn't want the warning owns enough.
    const int64_t owned = highLightWhenResNotEnough ? HaveResourceCount(resType) : value;
    LabelTextX::SetCost(textValue, owned, static_cast<double>(value), {.m_format = format});
}

int64_t UICurrency::HaveResourceCount(int coinType) {
    const PlayerInfo& info = *Me::Instance()->PlayerInfo;
    switch (static_cast<ResType>(coinType)) {
        case ResType::JingBi:
            return info.Gold();
        case ResType::ZuanShi:
            return info.Crystal();
        case ResType::JiNianHuiZhang:
            return info.CommemorativeBadges();
        case ResType::DongLiHeXin:
            return info.CorePower();
        default:
            return 0;
    }
}

}  // namespace VelmorGames
