#pragma once

#include <span>
#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/ItemColor.h"
#include "framework/util/TypeName.h"
#include "platform/math/Colour.h"
#include "platform/template/Description.h"
#include "ui/widgets/CardKinds.h"

namespace VelmorGames {

struct RealColors {
    // White for those that no ball can have.
    static Colour Get(ItemColor color);
};
std::span<const EnumName<ItemColor>> EnumNames(ItemColor);
std::span<const EnumName<CardQuality>> EnumNames(CardQuality);

// Which component of an object takes colours and sprites.
enum class ColorTarget {
    Sprite = 0,
    Image = 1,
    Text = 2,
    ParticleSystem = 3,
    TrailRenderer = 4,
    LegacyParticlesRenderer = 5,
    ParticleSystemRenderer = 6,
};
std::span<const EnumName<ColorTarget>> EnumNames(ColorTarget);

// The colour that the target has; white when the object lacks such a component.
Colour ReadColor(const SceneObject* object, ColorTarget target);
void WriteColor(SceneObject* object, ColorTarget target, const Colour& color);
// Loads the sprite; targets that can't show one are left alone.
void WriteSprite(SceneObject* object, ColorTarget target, const std::string& address);

namespace Marble {

// Shows one of the mini game's colours, as a tint or by another sprite.
class ColoredSprite : public Component {
    VELMOR_CLASS(ColoredSprite);

    enum class Action { ChangeColor = 0, ChangeSprite = 1 };
    friend std::span<const EnumName<Action>> EnumNames(Action);
    struct SpriteInfo {
        ItemColor color = ItemColor::Uncolored;
        std::string sprite;  // content address
        void Describe(Description& d) { d.Field("color", color).Field("sprite", sprite); }
    };
    struct ColorInfo {
        ItemColor itemColor = ItemColor::Uncolored;
        Colour rgbColor;
        void Describe(Description& d) { d.Field("itemColor", itemColor).Field("rgbColor", rgbColor); }
    };

    // Unless `changeAlpha`, the target keeps its own. Without a sprite for that colour it is hidden.
    void SetColor(ItemColor color, bool changeAlpha);
    // "" when it has none, or changes no sprites.
    std::string GetSprite(ItemColor color) const;

    void Describe(Description& d) override;

private:
    Action m_action = Action::ChangeColor;
    ColorTarget m_target = ColorTarget::Sprite;
    std::vector<SpriteInfo> m_sprites;
    std::vector<ColorInfo> m_colors;  // in place of the usual ones, if `m_enableCustomColor`
    bool m_enableCustomColor = false;
};

}  // namespace Marble

// Shows a quality, by tint and sprite.
class UIColoredSprite : public Component {
    VELMOR_CLASS(UIColoredSprite);

    struct ColorInfo {
        CardQuality quality = CardQuality::White;
        Colour color;
        std::string sprite;
        void Describe(Description& d) {
            d.Field("quality", quality).Field("color", color).Field("sprite", sprite);
        }
    };

    // Nothing changes for a quality that isn't listed.
    void SetQuality(CardQuality quality);
    static Colour Get(CardQuality quality);

    void Describe(Description& d) override;

private:
    ColorTarget m_target = ColorTarget::Sprite;  // Sprite, Image or Text
    bool m_enableCustomColor = false;
    std::vector<ColorInfo> m_colors;
};

}  // namespace VelmorGames
