/*
 * Keeps the program's one table of maker functions, which starts with defaults that can be called
 * without a null check and is replaced as a whole by Use.
 */
#include "platform/content/Makers.h"

#include "platform/audio/Audio.h"
#include "platform/render/World.h"
#include "platform/text/Coverage.h"

namespace platform {
namespace {

Makers& InUse() {
    static Makers makers{
        .m_findIcon = [](std::string_view) -> std::optional<IconId> { return std::nullopt; },
        .m_iconPath = [](IconId) -> const VectorPath& {
            static const VectorPath none;
            return none;
        },
        .m_art = [](std::string_view) { return std::shared_ptr<const IArt>(); },
        .m_model = [](std::string_view) { return std::shared_ptr<const Model>(); },
        .m_sound = [](std::string_view) { return std::make_shared<const AudioClip>(); },
        .m_isMusic = [](std::string_view) { return false; },
        .m_addStandIns = [] {},
    };
    return makers;
}

}  // namespace

const Makers& Makers::Get() {
    return InUse();
}

void Makers::Use(const Makers& makers) {
    // Copied into the same object, so references that Get gave out earlier see the new functions
    // too.
    InUse() = makers;
}

}  // namespace platform
