/*
 * Gives an object the colour or the picture that belongs to an item colour or a card quality.
 * ReadColor, WriteColor and WriteSprite hide which component holds it: the ColorTarget chooses,
 * and the component is looked up on the object at each call. Both classes go through them, after
 * finding their entry with FindEntry. ColoredSprite changes either the colour or the sprite, as
 * its action says, while UIColoredSprite sets both from one entry. The EnumNames overloads pair
 * the enum values with their texts.
 */
#include "ui/effects/ColoredSprite.h"

#include <algorithm>

#include "platform/graphics/Drawable.h"
#include "platform/graphics/Material.h"
#include "platform/motion/Effects.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/TrailRenderer.h"

namespace VelmorGames {
namespace {

// The first entry for that value, or null.
template <class Entries, class Field, class Value>
auto FindEntry(const Entries& entries, Field field, const Value& value) {
    // The key is a pointer to member, so one search serves tables with different entry types. The
    // result points into the table itself and holds only as long as that isn't changed.
    const auto found = std::find_if(entries.begin(), entries.end(),
                                    [&](const auto& entry) { return entry.*field == value; });
    return found == entries.end() ? nullptr : &*found;
}

struct QualityColor {
    CardQuality m_quality;
    Colour m_color;
};
// A plus quality has the colour of its plain one: GreenPlus gives 0x23D012 just as Green does.
// White and Iris take the default Colour.
constexpr QualityColor QUALITY_COLORS[] = {
    {CardQuality::White, {}},
    {CardQuality::Green, Colour::Hex(0x23D012)},
    {CardQuality::GreenPlus, Colour::Hex(0x23D012)},
    {CardQuality::Blue, Colour::Hex(0x1DA1F4)},
    {CardQuality::BluePlus, Colour::Hex(0x1DA1F4)},
    {CardQuality::Purple, Colour::Hex(0xB268FC)},
    {CardQuality::PurplePlus, Colour::Hex(0xB268FC)},
    {CardQuality::Golden, {1, 0.84f, 0.4745098f}},
    {CardQuality::GoldenPlus, {1, 0.84f, 0.4745098f}},
    {CardQuality::Red, Colour::Hex(0xF54040)},
    {CardQuality::RedPlus, Colour::Hex(0xF54040)},
    {CardQuality::Iris, {}},
};

}  // namespace

Colour RealColors::Get(ItemColor color) {
    switch (color) {
        case ItemColor::Blue:
            return {0.04f, 0.41f, 0.99f};
        case ItemColor::Red:
            return {0.85f, 0.11f, 0};
        case ItemColor::Green:
            return {0.59f, 0.9f, 0.09f};
        case ItemColor::Purple:
            return {0.95f, 0.09f, 0.98f};
        case ItemColor::Yellow:
            return {1, 0.84f, 0};
        // Uncolored, Unknown and Universal end here, with the default Colour.
        default:
            return {};
    }
}

std::span<const EnumName<ItemColor>> EnumNames(ItemColor) {
    // Static, because the returned span only points at the array and must outlive the call. The
    // unnamed parameter merely selects the overload by its type.
    static constexpr EnumName<ItemColor> NAMES[] = {{ItemColor::Uncolored, "uncolored"},
                                                    {ItemColor::Blue, "blue"},
                                                    {ItemColor::Red, "red"},
                                                    {ItemColor::Green, "green"},
                                                    {ItemColor::Purple, "purple"},
                                                    {ItemColor::Yellow, "yellow"},
                                                    {ItemColor::Unknown, "unknown"},
                                                    {ItemColor::Universal, "universal"}};
    return NAMES;
}

std::span<const EnumName<CardQuality>> EnumNames(CardQuality) {
    static constexpr EnumName<CardQuality> NAMES[] = {
        {CardQuality::White, "white"},        {CardQuality::Green, "green"},
        {CardQuality::GreenPlus, "green+"},   {CardQuality::Blue, "blue"},
        {CardQuality::BluePlus, "blue+"},     {CardQuality::Purple, "purple"},
        {CardQuality::PurplePlus, "purple+"}, {CardQuality::Golden, "golden"},
        {CardQuality::GoldenPlus, "golden+"}, {CardQuality::Red, "red"},
        {CardQuality::RedPlus, "red+"},       {CardQuality::Iris, "iris"}};
    return NAMES;
}

std::span<const EnumName<ColorTarget>> EnumNames(ColorTarget) {
    static constexpr EnumName<ColorTarget> NAMES[] = {
        {ColorTarget::Sprite, "sprite"},
        {ColorTarget::Image, "image"},
        {ColorTarget::Text, "text"},
        {ColorTarget::ParticleSystem, "particles"},
        {ColorTarget::TrailRenderer, "trail"},
        {ColorTarget::LegacyParticlesRenderer, "legacyParticlesMaterial"},
        {ColorTarget::ParticleSystemRenderer, "particlesMaterial"}};
    return NAMES;
}

// --- Targets

Colour ReadColor(const SceneObject* object, ColorTarget target) {
    // An object without the component for its target reads as the default Colour. The three
    // particle targets leave the switch, since they share the lookup of the ParticleSystem below
    // it.
    switch (target) {
        case ColorTarget::Sprite: {
            const SpriteRenderer* const sprite = object->Get<SpriteRenderer>();
            return sprite ? sprite->GetColour() : Colour{};
        }
        case ColorTarget::Image:
        case ColorTarget::Text: {
            // Image and Text are both reached through Graphic, so nothing here checks which of the
            // two the object really has.
            const Graphic* const graphic = object->Get<Graphic>();
            return graphic ? graphic->GetColour() : Colour{};
        }
        case ColorTarget::TrailRenderer: {
            const TrailRenderer* const trail = object->Get<TrailRenderer>();
            // The start colour stands for the whole trail, as WriteColor gives both of its colours
            // the same value.
            return trail ? trail->StartColour() : Colour{};
        }
        case ColorTarget::ParticleSystem:
        case ColorTarget::LegacyParticlesRenderer:
        case ColorTarget::ParticleSystemRenderer:
            break;
    }
    const ParticleSystem* const sparks = object->Get<ParticleSystem>();
    if (!sparks) return {};
    if (target == ColorTarget::ParticleSystem) return sparks->Look().m_startColour;
    // The two renderer targets read the material's tint instead of the start colour; without a
    // material the default Colour is returned.
    return sparks->GetMaterial() ? sparks->GetMaterial()->GetColour("_TintColor") : Colour{};
}

void WriteColor(SceneObject* object, ColorTarget target, const Colour& color) {
    // Mirrors ReadColor case by case; when the component is missing, nothing is written and
    // nothing is reported.
    switch (target) {
        case ColorTarget::Sprite:
            if (SpriteRenderer* const sprite = object->Get<SpriteRenderer>()) sprite->SetColour(color);
            return;
        case ColorTarget::Image:
        case ColorTarget::Text:
            if (Graphic* const graphic = object->Get<Graphic>()) graphic->SetColour(color);
            return;
        case ColorTarget::TrailRenderer:
            if (TrailRenderer* const trail = object->Get<TrailRenderer>()) trail->SetColours(color, color);
            return;
        case ColorTarget::ParticleSystem:
        case ColorTarget::LegacyParticlesRenderer:
        case ColorTarget::ParticleSystemRenderer:
            break;
    }
    ParticleSystem* const sparks = object->Get<ParticleSystem>();
    if (!sparks) return;
    if (target == ColorTarget::ParticleSystem) {
        // The look is copied, changed and set again as a whole, so its other settings stay as they
        // were.
        SparkLook look = sparks->Look();
        look.m_startColour = color;
        return sparks->SetLook(look);
    }
    sparks->OwnMaterial().SetColour("_TintColor", color);
    // Both renderer targets get "_TintColor", the one that ReadColor reads back;
    // ParticleSystemRenderer gets "_Color" in addition.
    if (target == ColorTarget::ParticleSystemRenderer) sparks->OwnMaterial().SetColour("_Color", color);
}

void WriteSprite(SceneObject* object, ColorTarget target, const std::string& address) {
    // Only Image and Sprite can show a picture; for the other targets the call does nothing.
    if (target == ColorTarget::Image) {
        if (Image* const image = object->Get<Image>()) image->Show(address);
    } else if (target == ColorTarget::Sprite) {
        if (SpriteRenderer* const sprite = object->Get<SpriteRenderer>()) sprite->Show(address);
    }
}

// --- ColoredSprite

namespace Marble {

// Lies in Marble like the class whose enum it describes, so argument-dependent lookup finds it
// from outside that namespace.
std::span<const EnumName<ColoredSprite::Action>> EnumNames(ColoredSprite::Action) {
    using Action = ColoredSprite::Action;
    static constexpr EnumName<Action> NAMES[] = {{Action::ChangeColor, "changeColor"},
                                                 {Action::ChangeSprite, "changeSprite"}};
    return NAMES;
}

void ColoredSprite::Describe(Description& d) {
    d.Field("action", m_action).Field("target", m_target).Field("sprites", m_sprites);
    d.Field("colors", m_colors).Field("enableCustomColor", m_enableCustomColor);
}

std::string ColoredSprite::GetSprite(ItemColor color) const {
    const SpriteInfo* const entry = FindEntry(m_sprites, &SpriteInfo::color, color);
    // Empty in three cases: the action is ChangeColor, the colour has no entry, or its entry names
    // no sprite.
    return m_action == Action::ChangeSprite && entry ? entry->sprite : "";
}

void ColoredSprite::SetColor(ItemColor color, bool changeAlpha) {
    // With this action the function returns before any colour is worked out, so changeAlpha and
    // the colour table play no part.
    if (m_action == Action::ChangeSprite) {
        const std::string sprite = GetSprite(color);
        // A colour without a sprite hides the whole object, so the picture of an earlier colour
        // doesn't stay in view.
        if (sprite.empty()) return Object()->SetActive(false);
        return WriteSprite(Object(), m_target, sprite);
    }
    Colour wanted = RealColors::Get(color);
    // The custom table replaces the built-in colours entirely. If Red has no entry in it, the
    // result is the default Colour and not the {0.85, 0.11, 0} of RealColors.
    if (m_enableCustomColor) {
        const ColorInfo* const entry = FindEntry(m_colors, &ColorInfo::itemColor, color);
        wanted = entry ? entry->rgbColor : Colour{};
    }
    // Keeps the transparency that the target has now. Blue on an image with alpha 0.5 becomes
    // {0.04, 0.41, 0.99}, still with alpha 0.5.
    if (!changeAlpha) wanted.a = ReadColor(Object(), m_target).a;
    WriteColor(Object(), m_target, wanted);
}

}  // namespace Marble

// --- UIColoredSprite

Colour UIColoredSprite::Get(CardQuality quality) {
    for (const QualityColor& row : QUALITY_COLORS) {
        if (row.m_quality == quality) return row.m_color;
    }
    // Reached only by a value that has no row in QUALITY_COLORS.
    return {};
}

void UIColoredSprite::Describe(Description& d) {
    d.Field("target", m_target).Field("enableCustomColor", m_enableCustomColor).Field("colors", m_colors);
}

void UIColoredSprite::SetQuality(CardQuality quality) {
    const ColorInfo* const entry = FindEntry(m_colors, &ColorInfo::quality, quality);
    // An entry is needed even when the built-in colours are used, because it also supplies the
    // sprite. Without one the object keeps its colour and picture.
    if (!entry) return;
    // For GreenPlus this writes the entry's own colour when custom colours are enabled, otherwise
    // 0x23D012 from the table. The alpha is overwritten as well, as there is no counterpart to
    // changeAlpha here.
    WriteColor(Object(), m_target, m_enableCustomColor ? entry->color : Get(quality));
    // With a text, trail or particle target this has no effect, and the entry's colour setting is
    // all that counts.
    WriteSprite(Object(), m_target, entry->sprite);
}

}  // namespace VelmorGames
