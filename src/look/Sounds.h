#pragma once

#include <memory>
#include <string_view>

#include "platform/audio/Audio.h"

namespace look {

using namespace platform;

// What a name without a recording sounds like, by the first line of content/art/sounds.txt that fits; silent
// where none does. One that has several ways to sound takes them in turn. What takes long, such as music, is
// only written down, and composed by whoever plays it.
std::shared_ptr<const AudioClip> SynthesiseSound(std::string_view name);
bool IsMusic(std::string_view name);

}  // namespace look
