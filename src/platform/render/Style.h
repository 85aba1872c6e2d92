#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/math/Vec.h"
#include "platform/render/UiPainter.h"
#include "platform/text/TextLayout.h"

namespace platform {

// The numbers are those that Selectable reports.
enum class LookState : uint8_t { Normal, Highlighted, Pressed, Selected, Disabled, Count };

struct Insets {
    float left = 0, bottom = 0, right = 0, top = 0;

    Rect Shrink(const Rect& r) const {
        return {r.x + left, r.y + bottom, r.width - left - right, r.height - bottom - top};
    }
};

// How one part of the screens looks, by name, for templates and widgets alike:
//
//   button.primary  button.secondary  button.danger  button.plain   tab  nav  toggle
//   panel  panel.small  panel.inner  popup  row  row.selected  well  slot  toast  tooltip  rack  tag  capsule
//   line  sign  round  glow  glow.green|blue|purple  hole  hole.round  guide.frame  guide.ring
//   veil (over the screen, behind popups)  night (the background)
//   bar  bar.life  bar.monster  bar.honey  bar.progress  scroll  scroll.grip  slider.grip  input
//   dot  coin.honey  coin.energy  coin.coins  coin.gems  coin.dark
//   text.title  text.heading  text.body  text.quiet  text.small  text.number  text.ink  text.ink.title
//   text.outlined  text.plate (names on cards)
struct Style {
    struct Layer {
        Insets inset;
        BoxLook box;
        ShadowLook shadow{.blur = 0};
    };
    struct State {
        std::vector<Layer> layers;
        Insets content;  // where text and icons go; moves with a pressed face
        TextStyle text;
        Colour icon;
        std::string mark{};  // an icon that belongs to the state itself, such as the tick of a toggle
    };

    std::string name;
    std::array<State, static_cast<size_t>(LookState::Count)> states;

    const State& In(LookState state) const { return states[static_cast<size_t>(state)]; }

    // An unknown name ends in the one before its last dot ("button.buy" is "button"); at last in a plain
    // panel.
    static const Style& Find(std::string_view name);
    static bool Has(std::string_view name);
};

}  // namespace platform
