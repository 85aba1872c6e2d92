/*
 * Draws the pictures that addresses stand for out of boxes, icons and cards. Art::For makes a
 * description once for each address and keeps it; Make takes it from a line of sprites.txt or,
 * without one, from the closest icon to the name. Paint then picks the drawing by kind. The two
 * halves share a rule: a kind that is drawn with an icon leaves Make with one, or else it has
 * become a caption. Heights grow upwards, so a rectangle's y is its lower edge.
 */
#include "look/Art.h"

#include <algorithm>
#include <charconv>
#include <unordered_map>
#include <vector>

#include "look/ArtTable.h"
#include "platform/render/Style.h"

namespace look {

namespace {

// Ties the first word of a line in sprites.txt to a kind. Caption has no word, because Make
// chooses it itself when no icon is found.
struct KindName {
    std::string_view m_name;
    Art::Kind m_kind;
};
constexpr KindName KINDS[] = {
    {"blank", Art::Kind::Blank},   {"icon", Art::Kind::Icon},   {"edged", Art::Kind::Edged},
    {"carved", Art::Kind::Carved}, {"item", Art::Kind::Item},   {"disc", Art::Kind::Disc},
    {"gem", Art::Kind::Gem},       {"badge", Art::Kind::Badge}, {"plate", Art::Kind::Plate},
    {"frame", Art::Kind::Frame},   {"back", Art::Kind::Back},   {"face", Art::Kind::Face},
    {"hollow", Art::Kind::Hollow}, {"bead", Art::Kind::Bead},   {"style", Art::Kind::Style},
    {"scene", Art::Kind::Scene},   {"heap", Art::Kind::Heap},   {"cells", Art::Kind::Cells},
};

// Tries the name of an element, then that of a quality, then colours written as "top/bottom". A
// single colour serves for both ends, and so does the top one when the bottom can't be read. An
// unreadable top gives nothing, which leaves the choice to the caller.
std::optional<ColourPair> ReadColours(std::string_view text) {
    if (const auto element = FindElement(text)) return ColoursOf(*element);
    if (const auto quality = FindQuality(text)) return ColoursOf(*quality);
    const size_t slash = text.find('/');
    const auto top = Colour::Parse(text.substr(0, slash));
    if (!top) return std::nullopt;
    const auto bottom = slash == std::string_view::npos ? top : Colour::Parse(text.substr(slash + 1));
    return ColourPair{*top, bottom.value_or(*top)};
}

// The number must fill the whole text: "12" is read, while "12a" and "" give nothing.
std::optional<int> ReadNumber(std::string_view text) {
    int value = 0;
    const auto [stop, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && stop == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

// Goods on a shelf: one large thing (no rows), or a heap with so many in its lowest row; the largest fill a
// crate.
void PaintHeap(UiPainter& paint, const Rect& rect, IconId icon, ColourPair colours, int rows,
               bool isInCrate) {
    constexpr Colour wood = Colour::Hex(0xC08A5A), woodLow = Colour::Hex(0x7A4A30),
                     rim = Colour::Hex(0x3A2018);
    const auto shade = [](Colour c, float by) { return Colour{c.r * by, c.g * by, c.b * by, c.a}; };
    // Here x is the middle of the thing and y its lower edge. The outline grows with the size, so
    // small things in a high heap keep the same look as a single large one.
    const auto put = [&](float x, float y, float size, float light, float turn) {
        paint.Icon({x - size / 2, y, size, size}, icon,
                   {.top = shade(colours.top, light),
                    .bottom = shade(colours.bottom, light),
                    .outline = size * 0.032f,
                    .outlineColour = shade(colours.bottom, 0.32f),
                    .turn = turn});
    };
    const float side = std::min(rect.width, rect.height), middle = rect.x + rect.width / 2;
    const auto bottom = static_cast<float>(rows);
    // More rows make a wider heap. With a side of 100, three rows take 94 loose and 80 in a crate,
    // while one large thing takes 86.
    const float width = side * (rows < 1 ? 0.86f : isInCrate ? 0.5f + 0.1f * bottom : 0.34f + 0.2f * bottom);
    const float crate = isInCrate ? width * 0.33f : 0;
    paint.Shadow({middle - width * 0.4f, rect.y + side * 0.01f, width * 0.8f, side * 0.02f}, side * 0.01f,
                 {.drop = 0, .blur = side * 0.12f, .colour = Colour::Hex(0x040A0E, 0.75f)});
    // One large thing is complete here; the crate is left out even if it was asked for.
    if (rows < 1) return put(middle, rect.y, width, 1, 0);

    // Neighbours overlap by a third, rows by half; those in front hide the ones behind.
    const float size = (isInCrate ? width * 0.94f : width) / (1 + (bottom - 1) * 0.64f);
    // In a crate the lowest row starts 30% of its size below the upper edge, so that the front,
    // painted later, hides its feet.
    const float foot = rect.y + (isInCrate ? crate - size * 0.3f : 0);
    // Goes from the highest row down, as later things cover earlier ones. A row has one thing more
    // than the row above it: three loose rows hold 1, 2 and 3. A crate leaves out the single one
    // on top, so five rows there hold 2, 3, 4 and 5.
    for (int row = isInCrate ? rows - 2 : rows - 1; row >= 0; --row) {
        for (int i = 0; i < rows - row; ++i) {
            // Worked out from the position and not drawn at random, so that a heap looks the same
            // at every paint. The result is from -2 to 2: row 1 of 3 gives 10 % 5 - 2 = -2, which
            // means a light of 0.9 and a turn of -16.
            const int chance = (row * 7 + i * 5 + rows) % 5 - 2;
            put(middle + (static_cast<float>(i) - static_cast<float>(rows - row - 1) / 2) * size * 0.64f,
                foot + static_cast<float>(row) * size * 0.46f, size,
                0.98f + 0.04f * static_cast<float>(chance), rows == 1 ? 0 : static_cast<float>(chance) * 8);
        }
    }
    if (!isInCrate) return;
    const float line = side * 0.014f, radius = side * 0.03f, left = middle - width / 2;
    // Has to come after the heap, whose lowest row it partly covers.
    paint.Box({left, rect.y, width, crate},
              {.top = wood, .bottom = woodLow, .radius = radius, .border = line, .borderColour = rim});
    paint.Box({left + line, rect.y + crate * 0.48f, width - 2 * line, line},
              BoxLook::Plain(rim.WithAlpha(0.7f)));
    // Two posts, each a tenth of the width, leave 5% free at either end and stand out by one line
    // above and below.
    for (const float x : {0.05f, 0.85f}) {
        paint.Box({left + width * x, rect.y - line, width * 0.1f, crate + 2 * line},
                  {.top = Colour::Hex(0xD9A66E),
                   .bottom = woodLow,
                   .radius = radius,
                   .border = line,
                   .borderColour = rim});
    }
    // What no longer fits lies before it.
    if (rows < 5) return;
    // Painted last, to lie in front of the crate, and a little below its lower edge.
    put(left + width * 0.28f, rect.y - size * 0.16f, size * 0.9f, 1.06f, -14);
    put(left + width * 0.7f, rect.y - size * 0.16f, size * 0.9f, 1, 10);
}

// Five rows of as many cells: ".xxx." for those that a hero on "O" reaches.
void PaintCells(UiPainter& paint, const Rect& rect, std::string_view rows, Colour reached) {
    constexpr float ACROSS = 5, FILLED = 0.84f;
    // The grid is a square in the middle of the rectangle, whatever the shape of that is.
    const float step = std::min(rect.width, rect.height) / ACROSS;
    Vec2 cell{-ACROSS / 2, ACROSS / 2 - 1};  // from the centre, the highest row first
    for (const char sign : rows) {
        // Ends a row: back to the left edge and one cell down. The signs themselves set the length
        // of a row, so more than five would run out of the square.
        if (sign == '/') {
            cell = {-ACROSS / 2, cell.y - 1};
            continue;
        }
        const Vec2 corner = rect.Centre() + cell * step;
        const Colour colour = sign == 'O'   ? Colour::Hex(0xFFC94A)
                              : sign == 'x' ? reached
                                            : reached.WithAlpha(0.15f);
        // The cell fills 84% of its step; the rest is the gap to its neighbours.
        paint.Box({corner.x, corner.y, step * FILLED, step * FILLED}, BoxLook::Plain(colour, step * 0.15f));
        ++cell.x;
    }
}

// "UI/Thumbs/btn_mail_new.png" is named "btn_mail_new".
std::string_view NameOf(std::string_view address) {
    // Without a slash rfind gives npos, and npos + 1 is 0, so the whole address stays.
    address = address.substr(address.rfind('/') + 1);
    return address.substr(0, address.rfind('.'));
}

// Describes the picture of one address. The words of its line are the kind, what it shows, its
// colours or quality, and then, depending on the kind, a spare icon or the rows of a heap, and
// "crate".
Art Make(std::string_view address) {
    constexpr ColourPair ink{Colour::Hex(0x7A5A44), Colour::Hex(0x4C392D)};
    const size_t dot = address.rfind('.');
    // A dot counts only after the last slash, so a folder named "v1.2" isn't cut. The key keeps
    // its folders.
    const bool hasExtension =
        dot != std::string_view::npos && address.find('/', dot) == std::string_view::npos;
    const std::string_view key = hasExtension ? address.substr(0, dot) : address;
    std::string_view star;
    if (const ArtLine* const line = FindArtLine("sprites.txt", key, &star)) {
        Art art;
        const auto kind = std::find_if(std::begin(KINDS), std::end(KINDS),
                                       [&](const KindName& row) { return row.m_name == line->Word(0); });
        // An unknown word leaves the kind that a new Art starts with.
        if (kind != std::end(KINDS)) art.kind = kind->m_kind;
        // With "*" one line serves many addresses: the thing shown is then what FindArtLine put
        // into `star`.
        const std::string_view what = line->Word(1) == "*" ? star : std::string_view(line->Word(1));
        const int number = ReadNumber(what).value_or(0);
        // The same word is read twice: the name of a quality sets both colours and quality, while
        // plain colours leave the quality at White.
        art.colours = ReadColours(line->Word(2)).value_or(ink);
        art.quality = FindQuality(line->Word(2)).value_or(Quality::White);
        switch (art.kind) {
            case Art::Kind::Blank:
                break;
            case Art::Kind::Cells:
                art.text = what;
                break;
            case Art::Kind::Style:
                art.text = what;
                art.size = {200, 120};
                break;
            case Art::Kind::Gem:
                // A name goes before a number, and a number out of range is brought to the nearest
                // element instead of failing.
                art.element =
                    FindElement(what).value_or(Element(std::clamp(number, 0, int(Element::Count) - 1)));
                break;
            case Art::Kind::Badge: {
                // Second forms have two digits, the first of which is their profession's.
                art.isSecondForm = number > 9;
                art.isLight = line->Word(2) == "light";
                // 23 is a second form with first digit 2, while 7 is a first form and stays 7.
                const int first = art.isSecondForm ? number / 10 : number;
                art.profession = FindProfession(what).value_or(
                    Profession(std::clamp(first, 0, int(Profession::Count) - 1)));
                break;
            }
            case Art::Kind::Face:
            case Art::Kind::Hollow:
                art.size = {200, 268};
                break;
            case Art::Kind::Bead:
                art.size = {40, 40};
                break;
            case Art::Kind::Plate:
            case Art::Kind::Back:
            case Art::Kind::Frame: {
                // Two numbers share a quality: 1 and 2 give step 1, 3 and 4 give step 2, and 0
                // stays 0. Higher ones end at the last quality. A quality named in the second word
                // wins over the step.
                const int step = std::clamp((number + 1) / 2, 0, int(Quality::Count) - 1);
                art.quality = FindQuality(what).value_or(Quality(step));
                art.size = {240, 240};
                break;
            }
            // The kinds that are drawn with an icon. The second word is tried first, then the
            // fourth.
            default:
                art.icon = ClosestIcon(what);
                if (!art.icon) art.icon = FindIcon(line->Word(3));
                if (art.kind == Art::Kind::Scene) art.size = {720, 480};
                if (art.kind == Art::Kind::Heap) {
                    // Without a number this is 0, one large thing. The upper limit of 5 is the
                    // count at which PaintHeap adds the two in front of the crate.
                    art.rows = std::clamp(ReadNumber(line->Word(3)).value_or(0), 0, 5);
                    art.isInCrate = line->Word(4) == "crate";
                    art.size = {256, 256};
                }
                // Paint dereferences the icon of these kinds without a test, so the kind must
                // change when there is none.
                if (!art.icon) {
                    art.kind = Art::Kind::Caption;
                    art.text = ReadableName(NameOf(key));
                }
        }
        return art;
    }
    // No line fits: the name alone decides, as an item in plain ink or as a caption.
    Art art;
    art.kind = Art::Kind::Item;
    art.colours = ink;
    art.icon = ClosestIcon(NameOf(key));
    if (!art.icon) {
        art.kind = Art::Kind::Caption;
        art.text = ReadableName(NameOf(key));
    }
    return art;
}

}  // namespace

// Addresses are compared as written, so "a" and "a.png" have an entry each. Entries stay until the
// program ends, and no lock guards the map, so calls must not overlap between threads.
std::shared_ptr<const Art> Art::For(std::string_view address) {
    static std::unordered_map<std::string, std::shared_ptr<const Art>> known;
    // The lookup adds an empty entry that is filled next. The reference writes straight into the
    // map.
    std::shared_ptr<const Art>& art = known[std::string(address)];
    if (!art) art = std::make_shared<const Art>(Make(address));
    return art;
}

void Art::Paint(UiPainter& paint, const Rect& rect, Colour tint) const {
    // Leaves before the tint is pushed. Below, each case has to end with break and not return, or
    // the tint would stay on for whatever is painted next.
    if (kind == Kind::Blank || rect.width <= 0 || rect.height <= 0) return;
    const float side = std::min(rect.width, rect.height);
    const Vec2 centre = rect.Centre();
    // A centred square, as a share of the shorter side, for pictures that mustn't be stretched
    // with the rectangle.
    const auto square = [&](float share) {
        return Rect{centre.x - side * share / 2, centre.y - side * share / 2, side * share, side * share};
    };
    paint.PushTint(tint);
    switch (kind) {
        case Kind::Blank:
            break;
        case Kind::Icon:
        case Kind::Carved:
            paint.Icon(rect, *icon,
                       {.top = colours.top, .bottom = colours.bottom, .carved = kind == Kind::Carved});
            break;
        case Kind::Edged:
            paint.Icon(square(0.88f), *icon,
                       {.top = colours.top,
                        .bottom = colours.bottom,
                        .outline = side * 0.09f,
                        .outlineColour = Colour::Hex(0x241A2E)});
            break;
        case Kind::Item:
            PaintItem(paint, rect, IconName(*icon), quality, colours);
            break;
        case Kind::Disc:
            PaintDisc(paint, rect, IconName(*icon), colours, Colour::Hex(0xFFF6E0), Colour::Hex(0xFBF3E2));
            break;
        case Kind::Gem:
            PaintGem(paint, square(1), element);
            break;
        case Kind::Badge:
            // The light badge has fixed colours and doesn't show whether it is a second form.
            if (isLight) {
                PaintBadge(paint, square(0.86f), profession, palette::BONE_LOW, palette::INK);
            } else {
                PaintBadge(paint, square(0.86f), profession, isSecondForm);
            }
            break;
        case Kind::Plate: {
            paint.Box(rect, PlateOf(quality, side * 0.12f));
            const float rim = side * 0.045f;
            // The inner panel leaves one rim at the left, right and top but two at the bottom.
            // With a side of 100 that is 4.5 and 9, so the plate seems to have a thicker lower
            // edge.
            paint.Box({rect.x + rim, rect.y + rim * 2, rect.width - 2 * rim, rect.height - 3 * rim},
                      {.top = palette::BONE, .bottom = Colour::Hex(0xE8D6B1), .radius = side * 0.09f});
            break;
        }
        case Kind::Back:
            PaintCardBack(paint, rect, quality);
            break;
        case Kind::Face:
            PaintCardFace(paint, rect);
            break;
        case Kind::Hollow:
            PaintCardHollow(paint, rect);
            break;
        case Kind::Bead:
            PaintBead(paint, square(1));
            break;
        case Kind::Frame: {
            const ColourPair rim = ColoursOf(quality);
            // The fill is fully transparent, so only the border covers what was painted before.
            paint.Box(rect, {.top = rim.top.WithAlpha(0),
                             .bottom = rim.top.WithAlpha(0),
                             .radius = side * 0.12f,
                             .border = side * 0.05f,
                             .borderColour = rim.top});
            break;
        }
        case Kind::Heap:
            PaintHeap(paint, rect, *icon, colours, rows, isInCrate);
            break;
        case Kind::Cells:
            PaintCells(paint, rect, text, colours.top);
            break;
        case Kind::Style:
            // The style is looked up by name at each paint, not kept in the Art.
            paint.Part(rect, platform::Style::Find(text), LookState::Normal);
            break;
        case Kind::Scene: {
            const ColourPair light = colours;
            paint.Box(rect, {.top = palette::FELT_LOW, .bottom = palette::NIGHT_LOW, .radius = side * 0.05f});
            // The large faint icon can reach past the rectangle: at 720 by 480 it starts at 360,
            // is 432 wide and begins 48 below the lower edge. The clip cuts that off and must be
            // popped before the tint is.
            paint.PushClip(rect);
            paint.Icon({rect.x + rect.width * 0.5f, rect.y - side * 0.1f, side * 0.9f, side * 0.9f}, *icon,
                       IconLook::Plain(light.top.WithAlpha(0.12f)));
            paint.PopClip();
            paint.Icon(square(0.5f), *icon, {.top = light.top, .bottom = light.bottom});
            break;
        }
        case Kind::Caption:
            paint.Box(rect, {.top = palette::BONE,
                             .bottom = palette::BONE_LOW,
                             .radius = side * 0.12f,
                             .border = std::max(1.0f, side * 0.02f),
                             .borderColour = Colour::Hex(0xBFA678)});
            // The text keeps 6% free at both sides. Its size follows the shorter side up to 40: a
            // side of 100 gives 30, one of 200 gives 40 and not 60.
            PaintCaption(paint, {rect.x + side * 0.06f, rect.y, rect.width - side * 0.12f, rect.height}, text,
                         std::min(side * 0.3f, 40.0f), palette::INK);
            break;
    }
    paint.PopTint();
}

}  // namespace look
