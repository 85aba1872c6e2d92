/*
 * Picks the tip for a reply's code: null for success, else the table's entry for that code, then
 * its ANY entry, and last a general failure text.
 */
#include "ui/core/ReplyTips.h"

#include <algorithm>

#include "framework/services/LanguageManager.h"

namespace VelmorGames {

const ReplyTip* ReplyTip::Find(int code, std::span<const ReplyTip> tips) {
    static constexpr ReplyTip FAILED{0, LanguageManager::MSG_ERROR};
    if (code == 1) return nullptr;
    for (const int wanted : {code, ANY}) {
        const auto found = std::find_if(tips.begin(), tips.end(),
                                        [wanted](const ReplyTip& tip) { return tip.m_code == wanted; });
        // An empty key ends the search, so ANY can't speak for that code.
        if (found != tips.end()) return found->m_key && !*found->m_key ? nullptr : &*found;
    }
    return &FAILED;
}

}  // namespace VelmorGames
