/*
 * Keeps the list of live objects: Add initialises before listing, and Kill unlists before OnKill
 * runs and the object is destroyed.
 */
#include "framework/util/ILiveContent.h"

#include <utility>

namespace VelmorGames::Marble {

std::vector<Ref<ILiveContent>> ILiveContent::s_all;

void ILiveContent::Add(ILiveContent* clone) {
    clone->Initialize();
    s_all.push_back(clone);
}

void ILiveContent::Kill() {
    std::erase(s_all, Ref<ILiveContent>(this));
    OnKill();
    Object()->Destroy();
}

void ILiveContent::KillEverything() {
    // Walks over a copy, because Kill erases from s_all; the check passes over those that went
    // away meanwhile.
    for (const Ref<ILiveContent>& content : std::vector<Ref<ILiveContent>>(s_all)) {
        if (content) content->Kill();
    }
    s_all.clear();
}

bool ILiveContent::EqualContent(const ILiveContent* content) const {
    if (!content || content->IsDestroyed()) return false;
    if (content == this) return true;
    if (Original() && content->Original()) return Original() == content->Original();
    return Original() == content->Object() || content->Original() == Object();
}

}  // namespace VelmorGames::Marble
