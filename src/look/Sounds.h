#pragma once

#include <memory>
#include <string_view>

#include "platform/audio/Audio.h"

namespace look {

using namespace platform;

// What a name without a recording sounds like: the same every time. Names with "lobby", "battle",
// "music" or "bgm" give a piece that loops, unless they belong to a screen ("_ui_").
std::shared_ptr<const AudioClip> SynthesiseSound(std::string_view name);
bool IsMusic(std::string_view name);

}  // namespace look
