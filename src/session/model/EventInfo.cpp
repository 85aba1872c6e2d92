/*
 * Keeps one refresh time for each kind in a short list: a later time replaces the stored one, and
 * a kind not yet set reads as an empty optional.
 */
#include "session/model/EventInfo.h"

#include <algorithm>

namespace VelmorGames {

void RefreshInfo::CreateFromProto(RefreshTypeEnum type, int64_t time) {
    const auto it = std::ranges::find(List, type, &RefreshModuleInfo::Type);
    if (it != List.end()) {
        it->RefreshTime = time;
    } else {
        List.push_back({type, time});
    }
}

std::optional<int64_t> RefreshInfo::Find(RefreshTypeEnum type) const {
    const auto it = std::ranges::find(List, type, &RefreshModuleInfo::Type);
    return it == List.end() ? std::nullopt : std::optional(it->RefreshTime);
}

}  // namespace VelmorGames
