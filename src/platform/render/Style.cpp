/*
 * Keeps a table of ready-made looks by name and finds them again. Small helpers put together text
 * styles, layers and whole styles: a style starts as one state copied to all LookStates, after
 * which `In` overwrites those that differ. MakeStyles fills the table, where later entries may
 * copy earlier ones, and at the end writes each key into its style. The first call of Style::Find
 * or Style::Has builds the table, which stays constant from then on; Find shortens an unlisted
 * name at its dots until something fits.
 */
#include "platform/render/Style.h"

#include <string>
#include <unordered_map>

#include "platform/log/Log.h"
#include "platform/render/Palette.h"

namespace platform {

namespace {

constexpr Colour Hex(unsigned rgb, float alpha = 1) {
    return Colour::Hex(rgb, alpha);
}
constexpr ShadowLook SOFT{.drop = 10, .blur = 22, .colour = Hex(0x040A0E, 0.5f)};
constexpr ShadowLook NONE{.blur = 0};

TextStyle Title(float size, Colour colour, TextAlign align = TextAlign::Centre) {
    return {.font = FontFace::Title,
            .size = size,
            .colour = colour,
            .align = align,
            .anchor = TextAnchor::Middle};
}
TextStyle Body(float size, Colour colour, TextAlign align = TextAlign::Left) {
    return {
        .font = FontFace::Body, .size = size, .colour = colour, .align = align, .anchor = TextAnchor::Middle};
}

// The same in every state, to be changed where it differs.
Style Even(Style::State state) {
    Style style;
    // fill copies the state, layers included, into each slot, so that a later change through `In`
    // touches one state alone.
    style.states.fill(std::move(state));
    return style;
}
// The writable counterpart of the const Style::In. `state` has to be below LookState::Count, as
// the index isn't checked.
Style::State& In(Style& style, LookState state) {
    return style.states[size_t(state)];
}
Style Plain(BoxLook box, TextStyle text = Body(32, palette::PALE), ShadowLook shadow = NONE,
            Insets content = {}) {
    return Even({{{{}, box, shadow}}, content, text, text.colour});
}
Style Words(TextStyle text) {
    return Even({{}, {}, text, text.colour});
}

// Filled by position in the calls below, so the order of the members counts: back plate, upper and
// lower colour of the face, its edge, then text and icons.
struct ButtonColours {
    Colour m_plate, m_top, m_bottom, m_edge, m_ink;
};

// A back plate, and a face in front of it that sinks when pressed.
Style ButtonStyle(const ButtonColours& c, float textSize = 46, float depth = 14, float radius = 34) {
    // Of a depth of 14 the face sinks 9.8, which leaves 4.2 of the plate in view below it.
    const float sunk = depth * 0.7f;
    // `down` is how far the face has sunk. Its lower and upper insets add up to `depth`, so it
    // moves without changing its height: 14 and 0 at rest, 4.2 and 9.8 when pressed. The plate's
    // upper inset follows, or the plate would show above the sunken face.
    const auto at = [&](float down) {
        Style::State state;
        state.layers = {
            {{0, 0, 0, down}, BoxLook::Plain(c.m_plate, radius), SOFT},
            {{0, depth - down, 0, down},
             {.top = c.m_top, .bottom = c.m_bottom, .radius = radius, .edge = 4, .edgeColour = c.m_edge},
             NONE},
        };
        // The same lower and upper insets as the face, so that text and icons sink with it.
        state.content = {depth * 1.4f, depth - down, depth * 1.4f, down};
        state.text = Title(textSize, c.m_ink);
        state.text.minSize = textSize * 0.55f;
        state.icon = c.m_ink;
        return state;
    };
    Style style = Even(at(0));
    In(style, LookState::Pressed) = at(sunk);
    Style::State& off = In(style, LookState::Disabled);
    // Insets run left, bottom, right, top: this single box lies `depth` below the upper edge,
    // where a face sunk all the way would be, and has neither plate nor shadow. The content has to
    // keep to the same lower and upper insets.
    off.layers = {{{0, 0, 0, depth},
                   {.top = Hex(0x3B5058),
                    .bottom = Hex(0x3B5058),
                    .radius = radius,
                    .border = 3,
                    .borderColour = Hex(0x2C3E46)},
                   NONE}};
    off.content = {20, 0, 20, depth};
    off.text.colour = off.icon = Hex(0xB4C4C6);
    return style;
}

// Tiles that stand behind the upper edge of a panel or of the rack; the chosen one stands higher.
Style Tab(float rise, float radius, bool isBone) {
    // A negative upper inset makes Insets::Shrink add height: with `up` at 14, a tile of 80
    // becomes 94 high while its lower edge stays put. The content grows along, which keeps the
    // text in the middle of the taller tile.
    const auto tile = [&](float up, ColourPair colours, Colour edge, Colour ink, float size) {
        Style::State state;
        state.layers = {
            {{0, 0, 0, -up},
             {.top = colours.top, .bottom = colours.bottom, .radius = radius, .edge = 4, .edgeColour = edge},
             {.drop = 6, .blur = 18, .colour = Hex(0x040A0E, 0.5f)}}};
        state.content = {10, 0, 10, -up};
        state.text = Title(size, ink);
        state.text.minSize = 18;
        state.icon = ink;
        return state;
    };
    const float size = isBone ? 28 : 38;
    Style style =
        Even(isBone ? tile(0, {palette::BONE, palette::BONE_LOW}, Hex(0xFFFFFF), Hex(0x4C392D), size)
                    : tile(0, {Hex(0x44626E), Hex(0x34505B)}, Hex(0x5E7F8B), Hex(0xD5E3E2), size));
    // The chosen tile alone is given the rise; Highlighted and Pressed keep the look of Normal.
    In(style, LookState::Selected) =
        tile(rise, {palette::HONEY, palette::HONEY_LOW}, Hex(0xFFF3CC), Hex(0x4A2A0E), size);
    In(style, LookState::Disabled) =
        tile(0, {Hex(0x2C424C), Hex(0x253841)}, Hex(0x3A525D), Hex(0x93A7AC), size);
    return style;
}

// Two layers: a frame that casts the shadow, and a surface inset by `rim`. Taking `rim` off the
// inner radius keeps both corners around the same centre, as with 44 and 14, which leave 30. So
// `radius` mustn't be smaller than `rim`.
Style Panel(float radius, float rim) {
    Style::State state;
    state.layers = {
        {{},
         {.top = palette::WOOD,
          .bottom = palette::WOOD_LOW,
          .radius = radius,
          .border = 3,
          .borderColour = Hex(0x2A1812)},
         {.drop = 16, .blur = 40, .colour = Hex(0x040A0E, 0.55f)}},
        {{rim, rim, rim, rim},
         {.top = palette::FELT,
          .bottom = palette::FELT_LOW,
          .radius = radius - rim,
          .border = 3,
          .borderColour = Hex(0x331D14)},
         NONE},
    };
    // Counted from the outer edge: with a rim of 14, 20 remain between it and the content.
    state.content = {34, 34, 34, 34};
    state.text = Body(32, palette::PALE);
    state.icon = palette::PALE;
    return Even(state);
}

Style Disc(ColourPair colours, Colour rim, Colour icon) {
    return Plain(
        {.top = colours.top, .bottom = colours.bottom, .radius = 500, .border = 4, .borderColour = rim},
        Title(32, icon));
}

Style Fill(Colour top, Colour bottom) {
    return Plain({.top = top, .bottom = bottom, .radius = 500});
}

using Styles = std::unordered_map<std::string, Style>;

// Entries that copy others have to follow them, because operator[] would quietly create an empty
// style for a name that isn't there yet.
Styles MakeStyles() {
    using namespace palette;
    Styles all;
    all["button.primary"] = ButtonStyle({Hex(0x9A5416), HONEY, HONEY_LOW, Hex(0xFFF3CC), Hex(0x4A2A0E)}, 60);
    // `button` has an entry of its own because Find falls back to it for unlisted names such as
    // `button.buy`.
    all["button.secondary"] = all["button"] =
        ButtonStyle({Hex(0x2C7C88), BONE, Hex(0xE8D6B1), Hex(0xFFFFFF), INK});
    all["button.tile"] = ButtonStyle({Hex(0x2C7C88), BONE, Hex(0xE8D6B1), Hex(0xFFFFFF), INK}, 46, 9, 28);
    all["button.danger"] =
        ButtonStyle({Hex(0x7C1E18), Hex(0xF58268), Hex(0xD3422F), Hex(0xFFB39C), Hex(0xFFF4E4)});
    Style plain = Words(Title(36, HONEY));
    // Without layers there is no face to sink, so the colour of the words has to tell the states
    // apart.
    In(plain, LookState::Pressed).text.colour = HONEY_LOW;
    In(plain, LookState::Disabled).text.colour = Hex(0xB4C4C6);
    all["button.plain"] = plain;
    all["tab"] = Tab(14, 28, false);
    all["nav"] = Tab(30, 30, true);
    all["choice"] = Tab(0, 30, true);  // in a row that is no higher than its tiles

    Style toggle =
        Plain({.top = WELL, .bottom = WELL, .radius = 18, .border = 4, .borderColour = Hex(0x3B5864)});
    // A reference into `toggle`, so the changes through it have to come before the copy into the
    // table. Plain has made exactly one layer, hence layers[0].
    Style::State& on = In(toggle, LookState::Selected);
    on.layers[0].box = {
        .top = HONEY, .bottom = HONEY_LOW, .radius = 18, .border = 4, .borderColour = Hex(0x6B3C0E)};
    on.mark = "check-mark";
    on.icon = Hex(0x4A2A0E);
    on.content = {10, 10, 10, 10};
    all["toggle"] = toggle;

    all["panel"] = Panel(44, 14);
    all["panel.small"] = Panel(38, 9);
    // Also what Find returns when nothing fits, so this entry mustn't be renamed or removed: `at`
    // would throw there.
    all["panel.inner"] = Plain({.top = Hex(0x16394A, 0.55f), .bottom = Hex(0x16394A, 0.55f), .radius = 26},
                               Body(32, PALE), NONE, {20, 20, 20, 20});
    all["row"] = Plain({.top = Hex(0x275866), .bottom = Hex(0x214E5B), .radius = 26}, Body(32, PALE), NONE,
                       {20, 14, 20, 14});
    // The same content insets as `row`, so that text stays in place when a row gets selected.
    Style row = Plain({.top = BONE, .bottom = BONE_LOW, .radius = 26, .border = 4, .borderColour = HONEY_LOW},
                      Body(32, INK), NONE, {20, 14, 20, 14});
    all["row.selected"] = row;
    In(all["row"], LookState::Selected) = row.In(LookState::Normal);
    In(all["row"], LookState::Pressed).layers[0].box = {
        .top = Hex(0x214E5B), .bottom = Hex(0x1C4450), .radius = 26};
    all["well"] =
        Plain({.top = WELL, .bottom = WELL, .radius = 20, .border = 3, .borderColour = Hex(0x2F4A55)},
              Body(32, PALE), NONE, {16, 10, 16, 10});
    all["slot"] = Plain({.top = Hex(0x0C1920),
                         .bottom = Hex(0x0C1920),
                         .radius = 20,
                         .border = 4,
                         .borderColour = Hex(0x34525E)},
                        Body(30, Hex(0x34525E)));
    all["popup"] = all["panel"];
    all["cell"] =
        Plain({.top = Hex(0xFFFFFF), .bottom = Hex(0xF2F2F2), .radius = 18});  // takes the image's colour
    all["veil"] = Plain(BoxLook::Plain(Hex(0x070F15, 0.8f)));
    all["night"] = Plain({.top = NIGHT, .bottom = NIGHT_LOW});
    all["toast"] = Plain(
        {.top = BONE, .bottom = Hex(0xE8D6B1), .radius = 48, .border = 4, .borderColour = Hex(0x8A5A38)},
        Body(34, INK, TextAlign::Centre), SOFT, {40, 8, 40, 8});
    all["tooltip"] = Plain({.top = Hex(0x12303B),
                            .bottom = Hex(0x0F2731),
                            .radius = 24,
                            .border = 3,
                            .borderColour = Hex(0x54707C)},
                           Body(28, PALE), SOFT, {24, 18, 24, 18});
    all["rack"] = Plain({.top = Hex(0x96603F), .bottom = WOOD_LOW, .edge = 5, .edgeColour = Hex(0xBD8258)},
                        Body(30, Hex(0xF8E6C8), TextAlign::Centre));
    all["tag"] = Plain(
        {.top = BONE, .bottom = Hex(0xE8D6B1), .radius = 29, .border = 3, .borderColour = Hex(0x8A5A38)},
        Title(29, INK), {.drop = 5, .blur = 12, .colour = Hex(0x040A0E, 0.5f)}, {14, 2, 20, 2});
    all["capsule"] =
        Plain({.top = WELL, .bottom = WELL, .radius = 500, .border = 3, .borderColour = Hex(0x3B5864)},
              Title(32, PALE), NONE, {16, 2, 16, 2});
    all["round"] = Plain(BoxLook::Plain(Hex(0xFFFFFF), 500));  // takes the image's colour, too
    // The dark around a hole, for guides: the image reaches 3000 beyond the hole on all sides.
    const auto hole = [](float radius) {
        // The hole is the clear inside of a box whose dark border is as wide as the image's
        // overhang, 3000, and so ends where the hole begins.
        const Colour clear = Hex(0x070F15, 0), dark = Hex(0x070F15, 0.76f);
        return Plain({.top = clear, .bottom = clear, .radius = radius, .border = 3000, .borderColour = dark});
    };
    // The border takes 3000 of the radius, which leaves 44 for the corners of the hole, the same
    // as the outer radius of `panel`.
    all["hole"] = hole(3044);
    all["hole.round"] = hole(9000);
    const auto frame = [](float radius) {
        const Colour clear = Hex(0xFFE39A, 0);
        return Plain(
            {.top = clear, .bottom = clear, .radius = radius, .border = 9, .borderColour = Hex(0xFFE39A)},
            Body(32, PALE), {.drop = 0, .blur = 30, .colour = Hex(0xFFC052, 0.1f)});
    };
    all["guide.frame"] = frame(46);
    all["guide.ring"] = frame(500);
    // Soft light in the colour of its image, which reaches beyond its edges.
    all["glow"] = Plain(BoxLook::Plain(Hex(0xFFFFFF, 0), 40), Body(32, PALE),
                        {.drop = 0, .blur = 60, .colour = Hex(0xFFFFFF)});
    // The same at the edge of a tile that lies face down: the image reaches 70 beyond it.
    const auto edge = [](Colour colour) {
        // The inset of 70 takes back the image's overhang, so the box lies on the tile itself. The
        // shadow, in the same colour and without drop, then spreads evenly into those 70.
        return Even(
            {{{{70, 70, 70, 70}, BoxLook::Plain(colour, 24), {.drop = 0, .blur = 56, .colour = colour}}},
             {},
             Body(32, PALE),
             PALE});
    };
    all["glow.green"] = edge(Hex(0x7BEB62));
    all["glow.blue"] = edge(Hex(0x4CB8FF));
    all["glow.purple"] = edge(Hex(0xC070FF));
    all["line"] = Plain(BoxLook::Plain(LINE, 2));
    all["sign"] = Plain({.top = Hex(0xF0C878),
                         .bottom = Hex(0xC08638),
                         .radius = 20,
                         .border = 4,
                         .borderColour = Hex(0x5A3418)},
                        Title(44, Hex(0x4A2A0E)));

    // The content inset equals the border of 3, so that a filling laid into the content keeps off
    // the rim.
    all["bar"] =
        Plain({.top = WELL, .bottom = WELL, .radius = 500, .border = 3, .borderColour = Hex(0x3B5864)},
              Title(26, PALE), NONE, {3, 3, 3, 3});
    all["bar.life"] = all["bar.progress"] = Fill(LIFE, LIFE_LOW);
    all["bar.monster"] = Fill(ALERT, ALERT_LOW);
    all["bar.honey"] = Fill(Hex(0xFFE08A), Hex(0xF0A032));
    all["scroll"] = Plain(BoxLook::Plain(Hex(0x0E1D26, 0.6f), 500));
    all["scroll.grip"] = Plain(BoxLook::Plain(Hex(0x9FBBC0, 0.8f), 500));
    all["slider.grip"] = Disc({BONE, BONE_LOW}, Hex(0x8A5A38), INK);
    all["input"] =
        Plain({.top = WELL, .bottom = WELL, .radius = 24, .border = 3, .borderColour = Hex(0x3B5864)},
              Body(34, PALE), NONE, {24, 8, 24, 8});
    In(all["input"], LookState::Selected).layers[0].box.borderColour = HONEY_LOW;

    all["dot"] = Plain({.top = Hex(0xFF7A52),
                        .bottom = Hex(0xD63A22),
                        .radius = 500,
                        .border = 4,
                        .borderColour = Hex(0xFFF3DC)},
                       Title(26, Hex(0xFFFFFF)), {.drop = 3, .blur = 8, .colour = {0, 0, 0, 0.4f}});
    all["coin.honey"] = all["coin"] = Disc({Hex(0xFFEBAE), Hex(0xF0A032)}, Hex(0x6B3C0E), Hex(0x4A2A0E));
    all["coin.energy"] = Disc({Hex(0xFFB65C), Hex(0xC9581E)}, PALE, Hex(0xFFF3DC));
    all["coin.coins"] = Disc({Hex(0xFFE08A), Hex(0xE0982A)}, PALE, Hex(0x6B3C0E));
    all["coin.gems"] = Disc({Hex(0x8FE3F2), Hex(0x2C86B8)}, PALE, Hex(0xF2FDFF));
    all["coin.bone"] = Disc({Hex(0xFCF5E6), Hex(0xE6D3AC)}, Hex(0xBFA678), Hex(0x3A2B22));
    all["coin.dark"] = Disc({Hex(0x12303B), Hex(0x12303B)}, Hex(0x54707C), Hex(0xD5E3E2));

    // `text` is the fallback of unlisted text names and looks like `text.body`.
    all["text"] = all["text.body"] = Words(Body(32, PALE));
    all["text.title"] = Words(Title(64, PALE, TextAlign::Left));
    all["text.heading"] = Words(Title(46, PALE));
    all["text.quiet"] = Words(Body(30, QUIET));
    all["text.small"] = Words(Body(26, QUIET));
    all["text.number"] = Words(Title(32, PALE));
    all["text.ink"] = Words(Body(32, INK));
    all["text.ink.title"] = Words(Title(40, INK));
    Style outlined = Words(Title(40, Hex(0xFFF6E2)));
    // Words has already copied the state to every slot, so the outline has to be set in each.
    for (Style::State& state : outlined.states) {
        state.text.outline = 4;
        state.text.outlineColour = Hex(0x2A1410);
    }
    all["text.outlined"] = outlined;

    // Names and numbers on coloured plates.
    Style onPlate = Words(Title(27, Hex(0xFFFFFF), TextAlign::Centre));
    for (Style::State& state : onPlate.states) {
        state.text.wrap = false;
        state.text.minSize = 14;
        state.text.outline = 2;
        state.text.outlineColour = Hex(0x1E0F05, 0.4f);
    }
    all["text.plate"] = onPlate;

    // Done last, so that copies such as `popup` carry their own key and not the name of their
    // source. A style added after this loop would stay nameless.
    for (auto& [name, style] : all)
        style.name = name;
    return all;
}

// Built once, on the first call, even if several threads come at the same time. Nothing changes
// the map afterwards, so the references that Find returns stay valid while the program runs.
const Styles& AllStyles() {
    static const Styles styles = MakeStyles();
    return styles;
}

}  // namespace

// Exact names only, without Find's shortening: `button.buy` isn't there, though Find has an answer
// for it.
bool Style::Has(std::string_view name) {
    return AllStyles().contains(std::string(name));
}

const Style& Style::Find(std::string_view name) {
    const Styles& all = AllStyles();
    // Each round cuts off the last dot and what follows: `button.buy.now`, `button.buy`, `button`.
    // The loop ends when no dot is left; an empty name skips it and gets `panel.inner` without a
    // warning.
    for (std::string_view shorter = name; !shorter.empty();) {
        const auto found = all.find(std::string(shorter));
        if (found != all.end()) return found->second;
        // Asked with the full name, not the shortened one, so the message tells what was
        // requested. It also appears if a shorter name is found afterwards.
        if (Log::IsFirst("style " + std::string(name))) Log::Warning("style: unknown: " + std::string(name));
        const size_t dot = shorter.rfind('.');
        shorter = dot == std::string_view::npos ? std::string_view{} : shorter.substr(0, dot);
    }
    return all.at("panel.inner");
}

}  // namespace platform
