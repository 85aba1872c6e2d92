/*
 * Draws cards, items and their small signs as layers of boxes, icons and texts, painted from back
 * to front, so the order of calls decides what covers what. Constant tables turn a quality,
 * element or profession into colours, icon names and outlines. Hundredths turns places counted
 * from the upper left into rectangles of the painter, whose y grows upward, and thus lets one set
 * of numbers serve for all sizes. The only state kept between calls is the list of badge outlines,
 * which are registered as icons at first use.
 */
#include "look/Cards.h"

#include <algorithm>
#include <string>

#include "look/Icons.h"
#include "platform/text/TextLayout.h"

namespace look {

namespace {

constexpr Colour Hex(unsigned rgb) {
    return Colour::Hex(rgb);
}

struct QualityRow {
    Quality m_quality;
    std::string_view m_name;
    ColourPair m_colours;
};
// Looked up by the number of the quality, so the rows must stand in the order of the enum. The
// assert below checks only how many there are.
constexpr QualityRow QUALITIES[] = {
    {Quality::White, "white", {Hex(0xD9D3C6), Hex(0xA9A294)}},
    {Quality::Green, "green", {Hex(0x5DB85C), Hex(0x2F7A3A)}},
    {Quality::Blue, "blue", {Hex(0x3F97E0), Hex(0x1E5CA4)}},
    {Quality::Purple, "purple", {Hex(0xA663E0), Hex(0x6A34A6)}},
    {Quality::Gold, "gold", {Hex(0xF5B935), Hex(0xB97A10)}},
    {Quality::Red, "red", {Hex(0xEA4B40), Hex(0xA3221F)}},
    {Quality::Rainbow, "rainbow", {Hex(0xFF8AC2), Hex(0x5CC8E8)}},
};
static_assert(std::size(QUALITIES) == size_t(Quality::Count));

struct ElementRow {
    Element m_element;
    std::string_view m_name, m_icon;
    ColourPair m_colours;
};
// In the order of the enum too. The names are matched letter by letter, with their hyphens.
constexpr ElementRow ELEMENTS[] = {
    {Element::Neutral, "neutral", "plain-circle", {Hex(0x6B5D52), Hex(0x3B312A)}},
    {Element::Gift, "gift", "magic-palm", {Hex(0xE4552F), Hex(0xA32614)}},
    {Element::Life, "life", "three-leaves", {Hex(0x5FA336), Hex(0x35681C)}},
    {Element::Machine, "machine", "gears", {Hex(0x2E8FD6), Hex(0x155A98)}},
    {Element::YoungGods, "young-gods", "sun", {Hex(0xE0A01E), Hex(0xA5650A)}},
    {Element::OldGods, "old-gods", "evil-moon", {Hex(0x8D5BD0), Hex(0x553090)}},
};
static_assert(std::size(ELEMENTS) == size_t(Element::Count));

struct ProfessionRow {
    Profession m_profession;
    std::string_view m_name, m_icon;
    std::string_view m_plate;  // its outline, a path like those of the icons
    // Its y counts from the lower edge: the guard's icon has 0.17 below it and 1 - 0.17 - 0.56 =
    // 0.27 above, to make room for the arch.
    Rect m_place;              // of the icon on the plate, which is 1 wide and high
};
// In the order of the enum, like the tables above. None has a full row as well, so that a badge
// can be painted for it without a special case.
constexpr ProfessionRow PROFESSIONS[] = {
    {Profession::None, "none", "plain-circle", "M46 82H466V430H46Z", {0.2f, 0.2f, 0.6f, 0.6f}},
    {Profession::Tank, "tank", "checked-shield", "M46 82H466V430H46Z", {0.19f, 0.19f, 0.62f, 0.62f}},
    {Profession::Guard,
     "guard",
     "barbute",
     "M67 466V236A189 189 0 0 1 445 236V466Z",
     {0.22f, 0.17f, 0.56f, 0.56f}},
    {Profession::Firepower, "firepower", "flame", "M77 46H435V466H77Z", {0.18f, 0.18f, 0.64f, 0.64f}},
    {Profession::Sniper,
     "sniper",
     "targeted",
     "M92 466V195L256 41L420 195V466Z",
     {0.22f, 0.14f, 0.56f, 0.56f}},
    {Profession::Support,
     "support",
     "health-normal",
     "M256 36A220 220 0 1 1 255.5 36Z",
     {0.2f, 0.2f, 0.6f, 0.6f}},
    {Profession::Blade,
     "blade",
     "plain-dagger",
     "M72 466V184L179 46H333L440 184V466Z",
     {0.18f, 0.15f, 0.64f, 0.64f}},
};
static_assert(std::size(PROFESSIONS) == size_t(Profession::Count));

// The CSS habit: a place inside a rectangle by its distances from the upper left, in hundredths of the width.
struct Hundredths {
    Rect m_whole;
    float m_unit;

    // The unit comes from the width alone and serves for heights too, so a card of 200 by 268 is
    // 100 wide and 134 high in these numbers.
    explicit Hundredths(const Rect& whole) : m_whole(whole), m_unit(whole.width / 100) {}
    // Turns y around, for the painter counts it from below. In a rectangle 200 wide, (17, 19, 66,
    // 66) begins 34 from the left, ends 2 * (19 + 66) = 170 below the top and is 132 wide and
    // high.
    Rect operator()(float left, float top, float width, float height) const {
        return {m_whole.x + left * m_unit, m_whole.YMax() - (top + height) * m_unit, width * m_unit,
                height * m_unit};
    }
};

// The first call adds the outlines of all rows to the icons, under names such as "plate-tank", and
// keeps their ids; later calls only look them up. The list is filled in the order of the table, so
// the number of the profession is its index.
IconId PlateIcon(Profession profession) {
    static const std::vector<IconId> plates = [] {
        std::vector<IconId> all;
        for (const ProfessionRow& row : PROFESSIONS) {
            const std::string name = "plate-" + std::string(row.m_name);
            AddIcon(name, row.m_plate);
            all.push_back(*FindIcon(name));
        }
        return all;
    }();
    return plates[size_t(profession)];
}

BoxLook Face(float radius) {
    return {.top = Hex(0xFCF5E6), .bottom = Hex(0xEAD8B5), .radius = radius};
}

// The height is in hundredths of the width, like the other places, and has to reach the lower
// edge: 134 for a card of 100 by 134.
void PaintBack(UiPainter& paint, const Hundredths& at, float height, Quality quality) {
    const float u = at.m_unit;
    const Rect whole = at(0, 0, 100, height);
    paint.Shadow(whole, 12 * u, {.drop = 3 * u, .blur = 6 * u, .colour = Colour::Hex(0x050C10, 0.5f)});
    paint.Box(whole, PlateOf(quality, 12 * u));
}
// The shaded edge of the bone and the bone itself.
void PaintFace(UiPainter& paint, const Hundredths& at, float height, float edgeBottom, float faceBottom) {
    const float u = at.m_unit;
    // Both boxes start at the same place, but the face ends higher, so a strip of the darker one
    // shows below it. On a card 134 high the edge ends at 134 - 21 = 113 and the face at 109.5,
    // which leaves 3.5. Their corners of 9 are close to the plate's 12 less the inset of 3.6, so
    // the rim stays about even around them.
    paint.Box(at(3.6f, 3.6f, 92.8f, height - 3.6f - edgeBottom), BoxLook::Plain(Hex(0xBFA678), 9 * u));
    paint.Box(at(3.6f, 3.6f, 92.8f, height - 3.6f - faceBottom), Face(9 * u));
}
constexpr float CARD_EDGE = 21, CARD_FACE = 24.5f;  // from the card's lower edge
void PaintTile(UiPainter& paint, const Hundredths& at, float height, float edgeBottom, float faceBottom,
               Quality quality) {
    PaintBack(paint, at, height, quality);
    PaintFace(paint, at, height, edgeBottom, faceBottom);
}

}  // namespace

// Count has no row: this and the next three expect one of the real values.
ColourPair ColoursOf(Quality quality) {
    return QUALITIES[size_t(quality)].m_colours;
}
ColourPair ColoursOf(Element element) {
    return ELEMENTS[size_t(element)].m_colours;
}
std::string_view IconOf(Element element) {
    return ELEMENTS[size_t(element)].m_icon;
}
std::string_view IconOf(Profession profession) {
    return PROFESSIONS[size_t(profession)].m_icon;
}

// Compares whole names, and upper and lower case differ. A name that no row has gives nullopt, so
// the caller picks the fallback.
std::optional<Quality> FindQuality(std::string_view name) {
    for (const QualityRow& row : QUALITIES) {
        if (row.m_name == name) return row.m_quality;
    }
    return std::nullopt;
}
std::optional<Element> FindElement(std::string_view name) {
    for (const ElementRow& row : ELEMENTS) {
        if (row.m_name == name) return row.m_element;
    }
    return std::nullopt;
}
std::optional<Profession> FindProfession(std::string_view name) {
    for (const ProfessionRow& row : PROFESSIONS) {
        if (row.m_name == name) return row.m_profession;
    }
    return std::nullopt;
}

BoxLook PlateOf(Quality quality, float radius) {
    const ColourPair colours = ColoursOf(quality);
    BoxLook look{.top = colours.top, .bottom = colours.bottom, .radius = radius};
    // The two colours stay set; only the way of filling changes.
    if (quality == Quality::Rainbow) look.fill = BoxLook::Fill::Rainbow;
    return look;
}

// The text stays on one line and may shrink to a third of the size asked for: 12 can go down to 4.
void PaintCaption(UiPainter& paint, const Rect& rect, std::string_view text, float size, Colour colour,
                  float outline, Colour outlineColour) {
    const TextStyle style{.font = FontFace::Title,
                          .size = size,
                          .colour = colour,
                          .align = TextAlign::Centre,
                          .anchor = TextAnchor::Middle,
                          .wrap = false,
                          .richText = false,
                          .minSize = size / 3,
                          .outline = outline,
                          .outlineColour = outlineColour};
    // The layout gets the size of the rectangle to centre the text in, and hangs from its upper
    // left corner, which is at YMax because y grows upward.
    paint.Text(TextLayout(text, style, rect.Size()), {rect.x, rect.YMax()});
}

void PaintDisc(UiPainter& paint, const Rect& rect, std::string_view icon, ColourPair colours,
               Colour iconColour, Colour rim) {
    // The disc is round in a rectangle of any shape: it takes the shorter side and sits in the
    // middle.
    const float side = std::min(rect.width, rect.height);
    const Rect disc{rect.Centre().x - side / 2, rect.Centre().y - side / 2, side, side};
    paint.Shadow(disc, side / 2, {.drop = side * 0.04f, .blur = side * 0.08f, .colour = {0, 0, 0, 0.35f}});
    paint.Box(disc, {.top = colours.top,
                     .bottom = colours.bottom,
                     .radius = side,
                     .border = side * 0.075f,
                     .borderColour = rim});
    // A square of 0.6 has a diagonal of about 0.85, so the corners of the icon stay inside the
    // disc.
    const float inner = side * 0.6f;
    paint.Icon({disc.Centre().x - inner / 2, disc.Centre().y - inner / 2, inner, inner}, icon,
               IconLook::Plain(iconColour));
}

void PaintGem(UiPainter& paint, const Rect& rect, Element element) {
    PaintDisc(paint, rect, IconOf(element), ColoursOf(element), Hex(0xFFF6E0), Hex(0xFBF3E2));
}

void PaintBadge(UiPainter& paint, const Rect& rect, Profession profession, Colour plate, Colour icon) {
    const float side = std::min(rect.width, rect.height);
    // The outline has the plate's own colour, so it only makes the shape larger and softens its
    // corners.
    paint.Icon(rect, PlateIcon(profession),
               {.top = plate, .bottom = plate, .outline = side * 0.06f, .outlineColour = plate});
    const Rect& place = PROFESSIONS[size_t(profession)].m_place;
    // The places in the table are parts of a square, so they are applied to the largest one in the
    // middle of the rectangle. In 100 by 60 it is 60 wide and starts 20 from the left.
    const Vec2 corner = rect.Centre() - Vec2{side, side} / 2;
    paint.Icon(
        {corner.x + place.x * side, corner.y + place.y * side, place.width * side, place.height * side},
        IconOf(profession), IconLook::Plain(icon));
}

void PaintBadge(UiPainter& paint, const Rect& rect, Profession profession, bool isSecondForm) {
    if (!isSecondForm) return PaintBadge(paint, rect, profession, Hex(0x4C392D), Hex(0xF8EED8));
    const float side = std::min(rect.width, rect.height);
    const Colour dark = Hex(0x7A4A12), light = Hex(0xFFF0C4);
    // Three layers, the widest first, so that each leaves a ring of the one below. In a badge 100
    // wide the dark plate gets an outline of 11 and the light one 6; the golden badge is then
    // painted only 90 wide, with 5.4. Painted in another order, the wide ones would hide the rest.
    paint.Icon(rect, PlateIcon(profession),
               {.top = dark, .bottom = dark, .outline = side * 0.11f, .outlineColour = dark});
    paint.Icon(rect, PlateIcon(profession),
               {.top = light, .bottom = light, .outline = side * 0.06f, .outlineColour = light});
    const float inset = side * 0.05f;
    const Rect inner{rect.x + inset, rect.y + inset, rect.width - 2 * inset, rect.height - 2 * inset};
    PaintBadge(paint, inner, profession, Hex(0xF2B548), Hex(0x4A2A0E));
}

void PaintBead(UiPainter& paint, const Rect& rect) {
    // Counts in twentieths of the side. On a card, where the bead is 20 hundredths wide, this
    // equals the card's own unit.
    const float u = std::min(rect.width, rect.height) / 20;
    const Vec2 c = rect.Centre();
    paint.Box({c.x - 10 * u, c.y - 10 * u, 20 * u, 20 * u}, {.top = Hex(0xFFE7A6),
                                                             .bottom = Hex(0xD9982E),
                                                             .radius = 10 * u,
                                                             .border = 1.6f * u,
                                                             .borderColour = Hex(0x7A4A12)});
    // The two bars of the plus, each 2.8 thick and 11 long; their offsets are half of that, so
    // they cross in the centre.
    paint.Box({c.x - 1.4f * u, c.y - 5.5f * u, 2.8f * u, 11 * u}, BoxLook::Plain(Hex(0x5A3208), u));
    paint.Box({c.x - 5.5f * u, c.y - 1.4f * u, 11 * u, 2.8f * u}, BoxLook::Plain(Hex(0x5A3208), u));
}

void PaintCardBack(UiPainter& paint, const Rect& rect, Quality quality) {
    const Hundredths at(rect);
    PaintBack(paint, at, rect.height / at.m_unit, quality);
}

void PaintCardFace(UiPainter& paint, const Rect& rect) {
    const Hundredths at(rect);
    PaintFace(paint, at, rect.height / at.m_unit, CARD_EDGE, CARD_FACE);
}

void PaintCardHollow(UiPainter& paint, const Rect& rect) {
    const Hundredths at(rect);
    const float u = at.m_unit;
    paint.Box(rect, {.top = Hex(0x3C505B), .bottom = Hex(0x2B3C46), .radius = 12 * u});
    // 28.1 is the inset of 3.6 plus CARD_FACE, so the hollow ends where the face of a real card
    // does. Change them together.
    paint.Box(at(3.6f, 3.6f, 92.8f, rect.height / u - 28.1f),
              {.top = Hex(0x22343E), .bottom = Hex(0x1B2B34), .radius = 9 * u});
}

void PaintCard(UiPainter& paint, const Rect& rect, const CardLook& look) {
    const Hundredths at(rect);
    const float u = at.m_unit, height = rect.height / u;
    // Between the bone and the lower rim: on a card 134 high it runs from 113.8 to 131.8, and the
    // edge of the bone ends at 113.
    const Rect band = at(3, height - 20.2f, 94, 18);
    // Quality, element, profession, level and bead are left out here; only the icon and the name
    // of the look are used.
    if (look.isMissing) {
        PaintCardHollow(paint, rect);
        paint.Icon(at(17, 19, 66, 66), look.icon, IconLook::Plain(Hex(0x41596A)));
        PaintCaption(paint, band, look.name, 13.4f * u, Hex(0x9FB4BA));
        return;
    }
    const ColourPair paintColours = ColoursOf(look.element);
    PaintTile(paint, at, height, CARD_EDGE, CARD_FACE, look.quality);
    paint.Icon(at(17, 19, 66, 66), look.icon,
               {.top = paintColours.top, .bottom = paintColours.bottom, .carved = true});
    // Sticks out by 3 beyond the upper left corner, so whoever places cards must leave room around
    // them and not clip at the rectangle.
    PaintGem(paint, at(-3, -3, 27, 27), look.element);
    if (look.profession != Profession::None)
        PaintBadge(paint, at(73, 6, 21, 21), look.profession, look.isSecondForm);
    // Lies on the bone below the icon: on a card 134 high it takes 93.5 to 107.5, while the icon
    // ends at 85 and the face at 109.5.
    if (!look.level.empty())
        PaintCaption(paint, at(10, height - 40.5f, 80, 14), look.level, 12 * u, Hex(0x5B4636));
    // The name has to stand out from its plate: white with an outline on the changing colours of
    // the rainbow, dark ink on the pale white plate, and white above a shadow on the others.
    if (look.quality == Quality::Rainbow) {
        PaintCaption(paint, band, look.name, 13.4f * u, Hex(0xFFFFFF), 1.2f * u, Hex(0x6A3A6E));
    } else if (look.quality == Quality::White) {
        PaintCaption(paint, band, look.name, 13.4f * u, palette::INK);
    } else {
        // The same text a little lower, as a shadow. It is painted first so that the white one
        // covers it.
        const Rect lower{band.x, band.y - 1.2f * u, band.width, band.height};
        PaintCaption(paint, lower, look.name, 13.4f * u, Colour::Hex(0x1E0F05, 0.45f));
        PaintCaption(paint, band, look.name, 13.4f * u, Hex(0xFFFFFF));
    }
    // Reaches 3 beyond the right side, and comes after the name so that it lies on top of a long
    // one.
    if (look.isPlus) PaintBead(paint, at(83, height - 21.6f, 20, 20));
}

void PaintHandCard(UiPainter& paint, const Rect& rect, const CardLook& look, std::string_view cost,
                   bool isTooDear) {
    const Hundredths at(rect);
    const float u = at.m_unit, height = rect.height / u;
    // No name is painted here, so the bone reaches further down than on a full card: 8 and 12 from
    // the lower edge instead of 21 and 24.5.
    PaintTile(paint, at, height, 8, 12, look.quality);
    ColourPair colours = ColoursOf(look.element);
    if (isTooDear) {
        // Grey over the face and exactly as large, for 15.6 is the inset of 3.6 plus the 12 from
        // above. The plate keeps the colour of its quality, so that can still be told.
        paint.Box(at(3.6f, 3.6f, 92.8f, height - 15.6f),
                  {.top = Hex(0xB9B3A4), .bottom = Hex(0x938D80), .radius = 9 * u});
        colours = {Colour::Hex(0x5A544C, 0.55f), Colour::Hex(0x3E3A35, 0.55f)};
    }
    paint.Icon(at(15, 32, 70, 70), look.icon,
               {.top = colours.top, .bottom = colours.bottom, .carved = !isTooDear});
    if (look.profession != Profession::None) {
        // Pushed even when it is 1, so that the pop below has its partner in both cases.
        paint.PushAlpha(isTooDear ? 0.6f : 1);
        PaintBadge(paint, at(69, 6, 25, 25), look.profession, look.isSecondForm);
        paint.PopAlpha();
    }
    // Hangs over the corner by 7 to the left and 9 above. Its radius of 22 is half its side, which
    // makes it round.
    const Rect bead = at(-7, -9, 44, 44);
    BoxLook disc{.top = Hex(0xFFE7A0),
                 .bottom = Hex(0xF0A032),
                 .radius = 22 * u,
                 .border = 3.4f * u,
                 .borderColour = Hex(0x6B3C0E)};
    if (isTooDear) disc.top = Hex(0x7C8A8C), disc.bottom = Hex(0x56666A), disc.borderColour = Hex(0x2E3F46);
    paint.Box(bead, disc);
    PaintCaption(paint, bead, cost, 27 * u, isTooDear ? Hex(0xDCE4E2) : Hex(0x4A2A0E));
}

void PaintItem(UiPainter& paint, const Rect& rect, std::string_view icon, Quality quality, ColourPair colours,
               std::string_view count) {
    // A tile is 1.08 times as high as wide, and the largest that fits is centred: in 100 by 100 it
    // becomes about 92.6 wide and 100 high.
    const float side = std::min(rect.width, rect.height / 1.08f);
    const Rect tile{rect.Centre().x - side / 2, rect.Centre().y - side * 0.54f, side, side * 1.08f};
    const Hundredths at(tile);
    const float u = at.m_unit;
    paint.Shadow(tile, 20 * u, {.drop = 3.2f * u, .blur = 7.5f * u, .colour = Colour::Hex(0x040A0E, 0.45f)});
    paint.Box(tile, PlateOf(quality, 20 * u));
    // The tile is 108 high in these numbers, so the bone leaves 5 of the plate at the top and
    // sides but 12 at the bottom, as a thicker coloured foot.
    paint.Box(at(5, 5, 90, 91), {.top = Hex(0xFCF5E6), .bottom = Hex(0xE8D6B1), .radius = 15 * u});
    paint.Icon(at(20, 12, 60, 60), icon, {.top = colours.top, .bottom = colours.bottom, .carved = true});
    if (count.empty()) return;
    TextStyle style{.font = FontFace::Title,
                    .size = 27 * u,
                    .colour = Hex(0xFFFFFF),
                    .align = TextAlign::Right,
                    .anchor = TextAnchor::Bottom,
                    .wrap = false,
                    .richText = false,
                    .minSize = 12 * u,
                    .outline = 2.8f * u,
                    .outlineColour = Hex(0x3A2418)};
    // Ends 9 from the right and 10 from the bottom of the tile. It can overlap the icon, which is
    // why the digits have an outline and are painted last.
    const Rect place = at(6, 62, 85, 36);
    paint.Text(TextLayout(count, style, place.Size()), {place.x, place.YMax()});
}

}  // namespace look
