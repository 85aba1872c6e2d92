#pragma once

#include <vector>

#include "features/tasks/EventRow.h"

namespace VelmorGames {

class SideBox;

// The signs of the events that are open, in the box at the lobby's left side. They come and go with the
// player model; the box opens by itself, and grows and shrinks with them.
class EventBox : public Component {
    VELMOR_CLASS(EventBox);

    void OnStarted() override;
    void Describe(Description& d) override;

private:
    void BindLimitEvent();
    void AddActivityListItemItem(const EventItem& event);
    void OnEventLimtItemEnd(const UIActivityListItemViewModel* event);
    void OnOpenInfoChanged(int32_t operate, const EventInfo::OpenInfo& info);
    void OnTimeLimitPackageItemChanged();
    template <class Condition>
    void Remove(Condition isMeant);
    void Fit();

    Link<SceneObject> leftGrid;
    Link<UIActivityListItemView> objLimitItem;
    std::vector<Ref<UIActivityListItemView>> m_signs;
    float m_scale = 0;  // of a few
};

}  // namespace VelmorGames
