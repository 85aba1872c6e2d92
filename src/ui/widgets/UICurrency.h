#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "config/Kinds.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// Item ids of the currencies that prices are in.
enum class ResType {
    JingBi = GameDefines::GOOD_ITEM_ID,
    ZuanShi = GameDefines::CRYSTAL_ITEM_ID,
    JiNianHuiZhang = GameDefines::COMEMORATIVE_BADGES_ITEM_ID,
    DongLiHeXin = GameDefines::CORE_POWER_ITEM_ID,
    HeroExp = GameDefines::HERO_EXP_ITEM_ID,
    MagicCrystal = GameDefines::MAGIC_CRYSTAL_ITEM_ID,
};

// A price: the currency's icon and the amount, red when the player has less and the template asks for that.
class UICurrency : public Component {
    VELMOR_CLASS(UICurrency);

    void SetData(int resType, int64_t value);
    void SetData(ResType resType, int64_t value) { SetData(static_cast<int>(resType), value); }
    // 0 for all but gold, gems, badges and core power.
    static int64_t HaveResourceCount(int coinType);

    void Describe(Description& d) override;

private:
    Link<platform::Image> imgIcon;    // optional
    Link<platform::Label> textValue;  // optional
    bool highLightWhenResNotEnough = false;
    bool format = false;                       // 12K in place of 12000
    std::optional<platform::Vec2> m_iconSize;  // the template's
};

}  // namespace VelmorGames
