#pragma once

#include <memory>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "framework/util/OrderedMap.h"
#include "protocol/profile.h"
#include "session/interfaces/RedDots.h"

namespace VelmorGames {

class PackItem;

// The red dots: how much of each kind is new for the player. The server tells some counts, screens and the
// player model set others, and some are worked out here from the player model.
class NewNoticeManager : public SystemServiceComponent<NewNoticeManager>, public RedDots {
    VELMOR_CLASS(NewNoticeManager);

    // After every full state. Begins anew with what the player model says; the server tells the rest.
    void Init();
    // At logout.
    void Shutdown() override;

    void SetNewNotice(NewNoticeType type, int count) override;
    void AddNewNotice(NewNoticeType type, int number) override;
    int GetNewNoticeCount(NewNoticeType type) const override { return m_counts.Get(type); }
    void UpdateNewNotice(const std::vector<Protocol::NewNoticeProto>& notices);

    // Type and its count. SetNewNotice is silent when nothing changes.
    Signal<NewNoticeType, int> OnChanged;
    Signal<const std::vector<Protocol::NewNoticeProto>&> OnNoticeDataChanged;

    // --- Worked out: heroes that could advance at the same time, draw tickets, handbook rewards.
    void RefreshHeroBreakthroughNotice();
    void RefreshItemsNotice();
    void RefreshHandBookNotice();

    void OnCreated() override;

private:
    void Apply(const Protocol::NewNoticeProto& notice);
    void OnItemChanged(const PackItem& item);
    void CountSocialNotices();

    OrderedMap<NewNoticeType, int> m_counts;
    platform::Disposer m_model;  // what listens to the player model
};

}  // namespace VelmorGames
