#pragma once

#include <cstdint>
#include <optional>
#include <string>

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
    JingBi = 601001,
    ZuanShi = 601002,
    JiNianHuiZhang = 601008,
    DongLiHeXin = 601009,
    HeroExp = 602001,
    MagicCrystal = 602002,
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
