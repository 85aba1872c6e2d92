/*
 * Paints three still screens, a card collection, a lobby and a battle, each as one run of draw
 * calls with sample values written in place. Positions are units on a page of 1080 by 1920;
 * Sheet::At and Words count from the top, while calls straight to the painter count y from the
 * bottom, hence the 1920 - top. What is painted later covers what came before, so the order of the
 * lines is the stacking order. The lobby and the battle also project points of a World onto the
 * page, so their labels and bars must match the pieces that the world scenes place.
 */
#include <cmath>
#include <string>
#include <vector>

#include "gallery/Scenes.h"
#include "look/Cards.h"
#include "look/Pieces.h"
#include "platform/render/Style.h"
#include "platform/text/TextLayout.h"

namespace gallery {

using namespace platform;
using namespace look;

namespace {

constexpr Colour Hex(unsigned rgb, float alpha = 1) {
    return Colour::Hex(rgb, alpha);
}

// The chosen tab is an index from 0 to 4; another number leaves all tabs in their normal look. The
// alerts go to the Heroes tab alone, whichever tab is chosen, and zero leaves the badge out.
void PaintNav(const Sheet& sheet, int chosen, int alerts) {
    static constexpr struct {
        const char *m_icon, *m_name;
    } tabs[] = {{"shop", "Shop"},
                {"lion", "Heroes"},
                {"lantern-flame", "Village"},
                {"treasure-map", "Map"},
                {"three-friends", "Friends"}};
    // Both ends share one colour and only the alpha grows, from 0 to 0.85, so the scene fades out
    // behind the tabs. The box sticks out by 20 on either side of the page to keep its side edges
    // out of sight.
    sheet.Paint().Box(sheet.At(-20, 1700, 1120, 180),
                      {.top = Hex(0x081015, 0), .bottom = Hex(0x081015, 0.85f)});
    for (int i = 0; i < 5; ++i) {
        const bool isChosen = i == chosen;
        // Tabs of 192 at a step of 207 leave gaps of 15, and the last one ends at 858 + 192 =
        // 1050, which gives the same margin of 30 on both sides. Only the contents use top: icon,
        // name and badge of the chosen tab sit 30 higher, while its plate stays at 1722.
        const float left = 30 + static_cast<float>(i) * 207, top = isChosen ? 1692 : 1722;
        sheet.Paint().Part(sheet.At(left, 1722, 192, 176), Style::Find("nav"),
                           isChosen ? LookState::Selected : LookState::Normal);
        sheet.Icon(sheet.At(left + 56, top + 18, 80, 80), tabs[i].m_icon,
                   isChosen ? Hex(0x5A3208) : Hex(0x5B4636));
        PaintCaption(sheet.Paint(), sheet.At(left, top + 100, 192, 40), tabs[i].m_name, 28, Hex(0x4C392D));
        if (i == 1 && alerts)
            sheet.Part(sheet.At(left + 156, top - 14, 46, 46), "dot", std::to_string(alerts));
    }
    // Comes last because the tabs reach down to 1898: the rack starts at 1868 and hides their
    // lower 30.
    sheet.Part(sheet.At(-20, 1868, 1120, 80), "rack");
}

// One counter of the top row. The amount starts at left + 60 because the coin, painted afterwards,
// covers the capsule's left end. The coin is taller than the capsule and stands out by 4 above and
// below: 36 to 108 against 40 to 104.
void PaintCurrency(const Sheet& sheet, float left, float width, const char* style, const char* icon,
                   const char* amount) {
    sheet.Part(sheet.At(left, 40, width, 64), "capsule");
    PaintCaption(sheet.Paint(), sheet.At(left + 60, 40, width - 74, 64), amount, 32, palette::PALE);
    sheet.Part(sheet.At(left - 7, 36, 72, 72), style);
    // The icon's colour comes from the coin's own style, so a new coin style has to bring one for
    // its Normal state. An icon of 42 in a coin of 72 leaves 15 all round, hence left - 7 + 15 =
    // left + 8.
    sheet.Icon(sheet.At(left + 8, 51, 42, 42), icon, Style::Find(style).In(LookState::Normal).icon);
}

void PaintTop(const Sheet& sheet) {
    UiPainter& paint = sheet.Paint();
    PaintCurrency(sheet, 390, 196, "coin.energy", "candle-flame", "24/30");
    PaintCurrency(sheet, 624, 206, "coin.coins", "two-coins", "48.2k");
    PaintCurrency(sheet, 868, 184, "coin.gems", "cut-diamond", "1,260");
    const Rect head = sheet.At(26, 24, 122, 130);
    paint.Shadow(head, 28, {.drop = 6, .blur = 16});
    paint.Box(head, PlateOf(Quality::Blue, 28));
    // Inset by 6 at the left, top and right but by 16 at the bottom, 138 against 154, so the plate
    // shows a thicker rim below.
    paint.Box(sheet.At(32, 30, 110, 108), {.top = Hex(0xFCF5E6), .bottom = Hex(0xE8D6B1), .radius = 22});
    paint.Icon(sheet.At(43, 39, 88, 88), "hedgehog",
               {.top = Hex(0x7A5A44), .bottom = Hex(0x4C392D), .carved = true});
    sheet.Words(166, 34, "Marlow", "text.title", 36);
    sheet.Part(sheet.At(166, 84, 170, 30), "bar");
    // The fill lies 3 inside the bar, so a full one would be 164 wide; 105 shows about 64 percent.
    sheet.Part(sheet.At(169, 87, 105, 24), "bar.life");
    // Follows the portrait because it overlaps the plate's lower right corner. A radius of 27 is
    // half the height of 54, which rounds the short sides completely.
    paint.Box(sheet.At(96, 112, 64, 54), {.top = palette::HONEY,
                                          .bottom = Hex(0xF0A032),
                                          .radius = 27,
                                          .border = 4,
                                          .borderColour = Hex(0x6B3C0E)});
    PaintCaption(paint, sheet.At(96, 112, 64, 54), "27", 30, Hex(0x4A2A0E));
}

}  // namespace

// Paints the background first and then the text, if there is one, inside the content area that the
// style gives for the same state. A size of zero or less keeps the style's own size; the alignment
// is set to the centre whatever the style says.
void Sheet::Part(Rect rect, std::string_view name, std::string_view text, float size, LookState state) const {
    const Style& style = Style::Find(name);
    m_paint.Part(rect, style, state);
    if (text.empty()) return;
    TextStyle words = style.In(state).text;
    if (size > 0) words.size = size;
    words.align = TextAlign::Centre;
    const Rect place = style.In(state).content.Shrink(rect);
    // The text is placed by its upper left corner, and as y grows upwards here, the top of the box
    // is YMax and not y.
    m_paint.Text(TextLayout(text, words, place.Size()), {place.x, place.YMax()});
}

// Takes the Normal look of the named style and replaces its size only by one above zero. The
// layout gets an empty size instead of a box, so the caller has to see that the text fits. A top
// of 38 becomes y = 1882.
void Sheet::Words(float left, float top, std::string_view text, std::string_view name, float size) const {
    TextStyle style = Style::Find(name).In(LookState::Normal).text;
    if (size > 0) style.size = size;
    style.align = TextAlign::Left;
    m_paint.Text(TextLayout(text, style, {}), {left, 1920 - top});
}

// Shortcut for icons in one colour. A gradient, a carved look or a turn needs the painter's own
// Icon with a full look, as some calls below do.
void Sheet::Icon(Rect rect, std::string_view name, Colour colour) const {
    m_paint.Icon(rect, name, IconLook::Plain(colour));
}

void PaintCards(const Sheet& sheet) {
    UiPainter& paint = sheet.Paint();
    sheet.Part(sheet.At(0, 0, 1080, 1920), "night");
    struct Row {
        const char* m_icon;
        Element m_element;
        Quality m_quality;
        bool m_isPlus;
        Profession m_profession;
        const char* m_name;
        // Zero stands for no level and gives an empty text instead of "Lv 0".
        int m_level;
        // Picks the extras of a card: '2' is the second form, 'L' a lantern, 'U' an upgrade mark,
        // 'X' a missing hero, and a space is none. '2' brings the lantern as well.
        char m_sign;
    };
    using Element::Neutral, Element::Gift, Element::Life, Element::Machine, Element::YoungGods,
        Element::OldGods;
    using Profession::Tank, Profession::Guard, Profession::Firepower, Profession::Sniper, Profession::Support,
        Profession::Blade;
    static constexpr Row rows[] = {
        {"lion", YoungGods, Quality::Rainbow, false, Firepower, "Leandro", 60, '2'},
        {"bear-head", Gift, Quality::Gold, true, Tank, "Bruna", 60, 'L'},
        {"raven", OldGods, Quality::Red, true, Blade, "Corvin", 58, 'L'},
        {"unicorn", YoungGods, Quality::Red, false, Support, "Elowen", 55, ' '},
        {"owl", Machine, Quality::Purple, true, Sniper, "Odile", 52, 'L'},
        {"badger", Life, Quality::Gold, false, Guard, "Brock", 48, ' '},
        {"swan", Machine, Quality::Blue, true, Support, "Isolde", 46, 'L'},
        {"fox-head", Gift, Quality::Purple, false, Blade, "Vesper", 44, 'U'},
        {"hawk-emblem", Life, Quality::Blue, false, Sniper, "Arla", 41, ' '},
        {"turtle", Machine, Quality::Green, true, Tank, "Mossback", 38, 'U'},
        {"ram-profile", Neutral, Quality::Green, false, Firepower, "Horace", 35, ' '},
        {"rabbit-head", Life, Quality::White, false, Support, "Pip", 30, ' '},
        {"wolf-head", OldGods, Quality::Purple, false, Firepower, "Fenn", 0, 'X'},
        {"griffin-symbol", YoungGods, Quality::Gold, false, Guard, "Gryphe", 0, 'X'},
        {"porcupine", Gift, Quality::Blue, false, Sniper, "Quill", 0, 'X'},
        {"octopus", Machine, Quality::Red, false, Support, "Ombo", 0, 'X'},
    };
    for (size_t i = 0; i < std::size(rows); ++i) {
        const Row& row = rows[i];
        // Four cards a row: i = 6 is column 2 of row 1, so left is 34 + 514 = 548 and top 548 +
        // 352 = 900. The division by 4 must stay in whole numbers, before the cast. The last row
        // ends at 1927, below the page, and runs under the tabs painted at the end. With u as a
        // hundredth of the card's width of 241, the marks below are placed in hundredths of that
        // width.
        const float left = 34 + static_cast<float>(i % 4) * 257, top = 548 + static_cast<float>(i / 4) * 352,
                    u = 2.41f;
        const std::string level = row.m_level ? "Lv " + std::to_string(row.m_level) : "";
        PaintCard(paint, sheet.At(left, top, 241, 323),
                  {.quality = row.m_quality,
                   .isPlus = row.m_isPlus,
                   .element = row.m_element,
                   .profession = row.m_profession,
                   .isSecondForm = row.m_sign == '2',
                   .icon = row.m_icon,
                   .name = row.m_name,
                   .level = level,
                   .isMissing = row.m_sign == 'X'});
        // The marks follow PaintCard because they lie within the card's area and would be covered
        // otherwise.
        if (row.m_sign == 'U')
            paint.Icon(sheet.At(left + 79 * u, top + 94 * u, 13 * u, 13 * u), "upgrade",
                       {.top = Hex(0x6CC45F), .bottom = Hex(0x2F8A42)});
        if (row.m_sign == 'L' || row.m_sign == '2')
            sheet.Icon(sheet.At(left + 9 * u, top + 93.5f * u, 14 * u, 14 * u), "lantern-flame",
                       Hex(0xD9822A));
    }
    sheet.Words(40, 38, "Heroes", "text.title");
    sheet.Words(272, 62, "38 of 64", "text.quiet", 32);
    sheet.Part(sheet.At(760, 32, 292, 106), "button.secondary");
    sheet.Icon(sheet.At(812, 59, 40, 40), "upgrade", Hex(0x5B4636));
    PaintCaption(paint, sheet.At(856, 32, 110, 92), "Level", 38, palette::INK);
    paint.Icon(sheet.At(970, 64, 30, 30), "play-button",
               {.top = Hex(0x5B4636), .bottom = Hex(0x5B4636), .turn = -90});

    const char* const tabs[] = {"Cards", "Lineups", "Album"};
    for (int i = 0; i < 3; ++i) {
        const float left = 48 + static_cast<float>(i) * 334;
        paint.Part(sheet.At(left, 174, 318, 110), Style::Find("tab"),
                   i == 0 ? LookState::Selected : LookState::Normal);
        // The chosen name sits 14 higher than the others, while all three plates share one
        // position.
        PaintCaption(paint, sheet.At(left, i == 0 ? 164 : 178, 318, 76), tabs[i], 38,
                     i == 0 ? Hex(0x4A2A0E) : Hex(0xD5E3E2));
    }
    // Has to follow the tabs: they reach down to 284 and the panel starts at 236, so it covers
    // their lower 48 and they seem to stand behind it.
    sheet.Part(sheet.At(20, 236, 1040, 272), "panel");
    const Rect all = sheet.At(73, 264, 100, 100);
    // Without a drop the shadow spreads evenly and works as a glow that marks "All" as the chosen
    // filter. The radius of 50, half the side, makes both shadow and box round.
    paint.Shadow(all, 50, {.drop = 0, .blur = 22, .spread = 4, .colour = Hex(0xFFBE50, 0.55f)});
    paint.Box(all, {.top = palette::HONEY,
                    .bottom = palette::HONEY_LOW,
                    .radius = 50,
                    .border = 7,
                    .borderColour = Hex(0xFFF3CC)});
    PaintCaption(paint, all, "All", 36, Hex(0x4A2A0E));
    constexpr Element elements[] = {Gift, Machine, Life, YoungGods, OldGods, Neutral};
    for (int i = 0; i < 6; ++i) {
        // The first column belongs to "All", hence i + 1: the discs run from 212 to 907.
        const float left = 73 + static_cast<float>(i + 1) * 139;
        PaintDisc(paint, sheet.At(left, 264, 100, 100), IconOf(elements[i]), ColoursOf(elements[i]),
                  Hex(0xFFF6E0), Hex(0x0F2A34));
        // The badges start in the first column, under "All". They are 94 wide where the discs are
        // 100, so 76 instead of 73 keeps them centred below. The cast relies on the professions
        // having the values 1 to 6; a change in that enum changes this row.
        PaintBadge(paint, sheet.At(76 + static_cast<float>(i) * 139, 384, 94, 94), Profession(i + 1),
                   Hex(0xE9D9B8), Hex(0x4C392D));
    }
    // Fills the column that the six badges leave free, right under the last disc at 907.
    sheet.Part(sheet.At(907, 382, 100, 100), "coin.dark");
    sheet.Icon(sheet.At(931, 406, 52, 52), "magnifying-glass", Hex(0xD5E3E2));
    PaintNav(sheet, 1, 0);
}

// The tags name the buildings that BuildVillage puts up, so a building moved there needs its point
// moved here too. The tags come first and the fixed controls afterwards, which keeps the controls
// on top wherever the camera puts a tag.
void PaintLobby(const Sheet& sheet, const World& world) {
    UiPainter& paint = sheet.Paint();
    struct Place {
        Vec3 m_at;
        // Fine adjustment on the page after projection; a negative value moves the tag up.
        float m_shift;
        const char *m_icon, *m_name;
        int m_alerts;
    };
    static constexpr Place places[] = {
        {{-2.2f, 0, 6.45f}, -6, "anvil", "Forge", 0},
        {{2.3f, 0, 7.6f}, -34, "white-tower", "Tower", 0},
        {{-2.3f, 0, 3.45f}, -4, "beer-stein", "Inn", 0},
        {{2.35f, 0, 3.45f}, 0, "shop", "Market", 1},
        {{-2.25f, 0, 0.5f}, -6, "envelope", "Post", 3},
        {{2.3f, 0, 0.75f}, -8, "scroll-unfurled", "Tasks", 5},
    };
    for (const Place& place : places) {
        const Vec2 at = world.ToScreen(place.m_at, {1080, 1920});
        // 86 beyond the measured name: 58 before it for the icon and 20 after it leave the caption
        // the name's width plus 8, which is the width - 78 below.
        const float width =
            MeasureText(place.m_name, Style::Find("tag").In(LookState::Normal).text).x + 36 + 50;
        // Centres the tag on the projected point. ToScreen counts y from the bottom, so it is
        // turned round before it goes to sheet.At.
        const float left = at.x - width / 2, top = 1920 - at.y + place.m_shift;
        sheet.Part(sheet.At(left, top, width, 58), "tag");
        sheet.Icon(sheet.At(left + 17, top + 11, 36, 36), place.m_icon, Hex(0x8A4A22));
        PaintCaption(paint, sheet.At(left + 58, top, width - 78, 58), place.m_name, 29, palette::INK);
        // The badge hangs over the tag's upper right corner, 22 beyond it each way.
        if (place.m_alerts)
            sheet.Part(sheet.At(left + width - 24, top - 22, 46, 46), "dot", std::to_string(place.m_alerts));
    }
    PaintTop(sheet);
    sheet.Part(sheet.At(380, 1318, 320, 76), "sign", "Wickhold");
    // Two round nails, each 16 from its end of the sign: 396 - 380 and 700 - 684.
    for (const float x : {396.0f, 672.0f})
        paint.Box(sheet.At(x, 1350, 12, 12), BoxLook::Plain(Hex(0x7A4A1E), 6));
    sheet.Part(sheet.At(30, 1478, 170, 168), "button.secondary");
    sheet.Icon(sheet.At(77, 1500, 76, 76), "stack", Hex(0x5B4636));
    PaintCaption(paint, sheet.At(30, 1578, 170, 40), "Lineup", 28, palette::INK);
    sheet.Part(sheet.At(880, 1478, 170, 168), "button.secondary");
    sheet.Icon(sheet.At(927, 1500, 76, 76), "locked-chest", Hex(0x5B4636));
    PaintCaption(paint, sheet.At(880, 1578, 170, 40), "1h 20m", 28, palette::INK);
    sheet.Part(sheet.At(224, 1462, 632, 184), "button.primary");
    PaintCaption(paint, sheet.At(224, 1492, 632, 80), "Play", 72, Hex(0x4A2A0E));
    TextStyle below = Style::Find("text.body").In(LookState::Normal).text;
    below.size = 31;
    below.colour = Hex(0x7A4512);
    below.align = TextAlign::Centre;
    // The box is as wide as the button and starts at its left edge, so the centred line lies in
    // the middle of it, under "Play".
    paint.Text(TextLayout("3-7  The Salt Orchard", below, {632, 50}), {224, 1920 - 1565});
    // Village is the chosen tab, while the 2 appears on Heroes.
    PaintNav(sheet, 2, 2);
}

// Expects the world as BuildBattle sets it up: bars, missiles and numbers are placed by board
// column and row, not read from the pieces.
void PaintBattle(const Sheet& sheet, const World& world) {
    UiPainter& paint = sheet.Paint();
    // From board to page, with the same rule as at() in BuildBattle: column 3 is x = 0 and row 10
    // is z = 0. Fractions are welcome, for things between two cells; y is the height above the
    // board.
    const auto place = [&](float column, float y, float row) {
        return world.ToScreen({column - 3, y, 10 - row}, {1080, 1920});
    };
    // The point comes from place(), with y upwards, so + 7 lifts the bar above it. The fill lies 2
    // inside the well: a width of 78 and a share of 0.8 give 74 * 0.8 = 59.2. The share has to
    // stay within 0 and 1, or the fill leaves the well.
    const auto bar = [&](Vec2 at, float share, const char* style, float width) {
        const Rect well{at.x - width / 2, at.y + 7, width, 13};
        paint.Box(well, {.top = Hex(0x14222B),
                         .bottom = Hex(0x14222B),
                         .radius = 7,
                         .border = 2,
                         .borderColour = Hex(0x0B151B)});
        paint.Part({well.x + 2, well.y + 2, (width - 4) * share, 9}, Style::Find(style), LookState::Normal);
    };
    struct Bar {
        float m_column, m_row, m_height, m_share;
        bool m_isMonster;
    };
    // The first six stand on the cells of the heroes in BuildBattle, the last three on monsters
    // there: the imp at x = -1.5 and z = 8.1 is column 1.5, row 1.9.
    constexpr Bar bars[] = {
        {2, 3, 0.9f, 0.8f, false},      {5, 8, 1.15f, 1, false},      {4, 2, 1, 0.65f, false},
        {2, 8, 0.95f, 1, false},        {6, 4, 1, 0.9f, false},       {0, 3, 1, 0.55f, false},
        {1.5f, 1.9f, 0.8f, 0.7f, true}, {3, 3.4f, 0.8f, 0.45f, true}, {1, 6.8f, 0.95f, 0.3f, true}};
    for (const Bar& b : bars)
        bar(place(b.m_column, b.m_height, b.m_row), b.m_share, b.m_isMonster ? "bar.monster" : "bar.life",
            b.m_isMonster ? 66 : 78);

    // A tail that fades in from nothing at its start to the full colour at the head. The side
    // vector is the direction turned by a right angle and cut to half the width, so the four
    // corners make a strip of that width at any slant.
    const auto missile = [&](Vec2 from, Vec2 to, Colour colour, float width) {
        const Vec2 way = (to - from).Normalised(), side{-way.y * width / 2, way.x * width / 2};
        const UiVertex corners[] = {{from + side, {}, colour.WithAlpha(0)},
                                    {from - side, {}, colour.WithAlpha(0)},
                                    {to + side, {}, colour},
                                    {to - side, {}, colour}};
        // Two triangles that share the edge between corners 1 and 2.
        constexpr int indices[] = {0, 1, 2, 2, 1, 3};
        paint.Triangles(corners, indices);
        const Rect head{to.x - width * 0.9f, to.y - width * 0.9f, width * 1.8f, width * 1.8f};
        paint.Shadow(head, width, {.drop = 0, .blur = 18, .spread = 8, .colour = colour});
        paint.Box(head, BoxLook::Plain({}, width));
    };
    missile(place(5, 1.15f, 8), place(4.8f, 0.55f, 5.5f), Hex(0x6CC4FF), 13);
    missile(place(3.7f, 0.8f, 2.1f), place(3.3f, 0.8f, 3.3f), Hex(0xFFD060), 12);
    // Centres a box of 300 on the point and stands it on the point's height. Box and outline grow
    // with the size: 60 gives a height of 72 and an outline of 6.
    const auto number = [&](Vec2 at, const char* text, float size, Colour colour, Colour outline) {
        PaintCaption(paint, {at.x - 150, at.y, 300, size * 1.2f}, text, size, colour, size * 0.1f, outline);
    };
    number(place(4.88f, 1.62f, 4.9f), "342", 60, Hex(0xFFD45C), Hex(0x5A1E08));
    number(place(2.58f, 1, 3.1f), "86", 40, Hex(0xFFF6E2), Hex(0x2A1410));
    number(place(1.5f, 1.1f, 7), "51", 40, Hex(0xFFF6E2), Hex(0x2A1410));
    number(place(2.6f, 1.2f, 8), "+40", 40, Hex(0xA9F08C), Hex(0x16391C));

    sheet.Part(sheet.At(28, 34, 112, 118), "button.secondary");
    sheet.Icon(sheet.At(55, 57, 58, 58), "pause-button", palette::INK);
    sheet.Part(sheet.At(940, 34, 112, 118), "button.secondary", "x2", 54);
    sheet.Part(sheet.At(172, 26, 736, 152), "panel.small");
    sheet.Words(206, 47, "Wave 7", "text.title", 44);
    for (int i = 0; i < 10; ++i) {
        // Counted from zero, so index 6 is the "Wave 7" of the title. It is a boss wave as well,
        // which is why the size below asks for isNow first.
        const bool isBoss = i == 3 || i == 6 || i == 9, isNow = i == 6, isOver = i < 6;
        const float size = isNow ? 48 : isBoss ? 40 : 26, x = 411 + static_cast<float>(i) * 48;
        // The dots have three sizes, so each is placed by its centre, at 74 from the top, to keep
        // them in one line.
        const Rect dot = sheet.At(x - size / 2, 74 - size / 2, size, size);
        if (isNow)
            paint.Shadow(dot, size / 2, {.drop = 0, .blur = 18, .spread = 5, .colour = Hex(0xFF6E32, 0.7f)});
        BoxLook look{.top = Hex(0x0D1A21),
                     .bottom = Hex(0x0D1A21),
                     .radius = 24,
                     .border = 3,
                     .borderColour = Hex(0x3E5C66)};
        if (isOver) look.top = Hex(0xFFD879), look.bottom = Hex(0xE89A30), look.borderColour = Hex(0x7A4A12);
        if (isNow) look.top = Hex(0xFF8A4A), look.bottom = Hex(0xD8401E), look.borderColour = Hex(0xFFE0B0);
        paint.Box(dot, look);
        const float icon = size * 0.63f;
        if (isBoss)
            sheet.Icon(sheet.At(x - icon / 2, 74 - icon / 2, icon, icon), "daemon-skull",
                       isOver  ? Hex(0x6B3C0E)
                       : isNow ? Hex(0xFFF3DC)
                               : Hex(0xFF7A45));
    }
    sheet.Part(sheet.At(206, 112, 668, 42), "bar");
    // 412 of the 662 inside the bar, about 62 percent.
    sheet.Part(sheet.At(209, 115, 412, 36), "bar.monster");
    sheet.Words(224, 116, "Old Grumble", "text.number", 26);

    sheet.Part(sheet.At(452, 1392, 176, 62), "tag");
    sheet.Icon(sheet.At(500, 1406, 34, 34), "hearts", Hex(0xD3422F));
    PaintCaption(paint, sheet.At(536, 1392, 60, 62), "18", 38, palette::INK);
    sheet.Part(sheet.At(110, 1496, 942, 52), "bar");
    sheet.Part(sheet.At(113, 1499, 618, 46), "bar.honey");
    // Nine marks for ten steps of 90; the two ends need none.
    for (int i = 1; i < 10; ++i)
        paint.Box(sheet.At(153 + static_cast<float>(i) * 90 - 3, 1507, 4, 30),
                  BoxLook::Plain(Hex(0x0E1D26, 0.35f), 2));
    // Painted after the bar, whose left end from 110 to 148 it hides.
    const Rect coin = sheet.At(26, 1462, 122, 122);
    paint.Shadow(coin, 61, {.drop = 0, .blur = 34, .spread = 6, .colour = Hex(0xFFB446, 0.5f)});
    sheet.Part(coin, "coin.honey", "13", 66);

    sheet.Paint().Box(sheet.At(-20, 1640, 1120, 200), {.top = Hex(0x081015, 0), .bottom = Hex(0x081015)});
    struct Card {
        const char* m_icon;
        Element m_element;
        Quality m_quality;
        Profession m_profession;
        const char* m_cost;
    };
    // An empty cost marks the card that has left the hand. It is the fox, named Vesper in the
    // collection, whom BuildBattle shows lifted above the board.
    constexpr Card cards[] = {{"unicorn", Element::YoungGods, Quality::Red, Profession::Support, "11"},
                              {"turtle", Element::Machine, Quality::Green, Profession::Tank, "9"},
                              {"fox-head", Element::Gift, Quality::Purple, Profession::Blade, ""},
                              {"hawk-emblem", Element::Life, Quality::Blue, Profession::Sniper, "12"},
                              {"ram-profile", Element::Neutral, Quality::Green, Profession::Firepower, "16"},
                              {"swan", Element::Machine, Quality::Blue, Profession::Support, "8"}};
    for (int i = 0; i < 6; ++i) {
        const Card& card = cards[i];
        const float left = 30 + static_cast<float>(i) * 172;
        // Looks at the first character, so a card without a cost needs an empty string and not a
        // null pointer.
        if (!*card.m_cost) {
            sheet.Part(sheet.At(left, 1606, 160, 230), "slot");
            sheet.Icon(sheet.At(left + 30, 1662, 100, 100), card.m_icon, Hex(0x22394A));
            continue;
        }
        // The last argument is true for the fifth card alone, the one whose cost of 16 is above
        // the 13 on the coin. It hangs on the index and not on the cost, so it has to change along
        // with the order of the cards.
        PaintHandCard(paint, sheet.At(left, 1606, 160, 217),
                      {.quality = card.m_quality,
                       .element = card.m_element,
                       .profession = card.m_profession,
                       .icon = card.m_icon},
                      card.m_cost, i == 4);
    }
    // Covers the lower ends of the cards, which reach 1823, and carries the hint.
    sheet.Part(sheet.At(-20, 1806, 1120, 134), "rack");
    TextStyle hint = Style::Find("rack").In(LookState::Normal).text;
    paint.Text(TextLayout("<color=#FFD879><b>Vesper</b></color>  leaps at the weakest monster in reach", hint,
                          {1080, 70}),
               {0, 1920 - 1818});
}

}  // namespace gallery
