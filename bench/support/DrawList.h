#pragma once

#include "platform/render/Palette.h"
#include "platform/render/Renderer.h"

namespace bench {

// One picture of a phone's screen, to its very end.
inline void Draw(const platform::UiDrawList& list) {
    platform::Renderer& renderer = platform::Renderer::Get();
    renderer.Begin({1080, 1920}, platform::palette::NIGHT);
    renderer.Draw(list);
    renderer.End();
    renderer.ReadScreen({0, 0, 1, 1});  // waits until all is drawn
}

}  // namespace bench
