/*
 * Hands the platform's Makers one table of functions for icons, art, models and sounds in a single
 * call, so that the platform can reach them all through it.
 */
#include "look/RegisterLook.h"

#include "look/Art.h"
#include "look/Icons.h"
#include "look/Pieces.h"
#include "look/Sounds.h"
#include "look/StandIns.h"
#include "platform/content/Makers.h"

namespace look {

void RegisterLook() {
    Makers::Use({
        .m_findIcon = FindIcon,
        .m_iconPath = IconPath,
        .m_art = [](std::string_view address) -> std::shared_ptr<const IArt> { return Art::For(address); },
        .m_model = FindModel,
        .m_sound = SynthesiseSound,
        .m_isMusic = IsMusic,
        .m_addStandIns = AddStandIns,
    });
}

}  // namespace look
