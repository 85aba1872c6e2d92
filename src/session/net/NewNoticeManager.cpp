/*
 * Keeps a count for each kind of notice and raises OnChanged when one is to be shown anew. Counts
 * come from two sides: the server's notices pass through Apply, while those for heroes, items and
 * the hand book are worked out from the player model. Init builds everything from the model and
 * then subscribes to it, so that later changes recount just what they concern. It can run again
 * after a reconnection, and Shutdown drops the subscriptions and the counts.
 */
#include "session/net/NewNoticeManager.h"

#include <algorithm>
#include <utility>

#include "base/Sum.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

// Of the hero that rises, not of the class it reaches: one of quality 5 still counts for class 6,
// one of quality 6 for none.
constexpr int32_t LAST_QUALITY_TO_COUNT = 5;

using Cards = std::vector<const Card*>;

bool Contains(const Cards& cards, const Card* card) {
    return std::find(cards.begin(), cards.end(), card) != cards.end();
}

bool IsAlike(const Card& material, const Card& master, int32_t type) {
    switch (type) {
        case HelperKind::SameHero:
            return material.Id == master.Id;
        case HelperKind::SameElement:
            return material.Template()->Elemental == master.Template()->Elemental;
        case HelperKind::SameProfession:
            return material.Profession() == master.Profession();
        default:
            return false;
    }
}

// Whether the pool has what this line of the costs asks for. All that would do counts as used.
template <class Cost>
bool TakeMaterials(const Cost& cost, const Card& master, const Cards& pool, Cards& used) {
    Cards materials;
    for (const Card* card : pool) {
        if (card != &master && card->Quality() == cost.Id &&
            card->IsHighOrderHero() == master.IsHighOrderHero() && !Contains(used, card)) {
            materials.push_back(card);
        }
    }
    // Looks at the list anew at each call, so it gives the right answer before and after the
    // unlike heroes are removed.
    const auto isEnough = [&] { return static_cast<int32_t>(materials.size()) >= cost.Num; };
    if (cost.Type == HelperKind::Anybody) return isEnough();  // and none of them is kept for it
    std::erase_if(materials, [&](const Card* card) { return !IsAlike(*card, master, cost.Type); });
    // The range is tested too, because an unknown type leaves no materials, and zero of them would
    // be enough for a line that asks for none.
    if (cost.Type < HelperKind::SameHero || cost.Type > HelperKind::SameProfession || !isEnough())
        return false;
    used.insert(used.end(), materials.begin(), materials.end());
    return true;
}

// How many heroes of one order can rise to this class. They and their materials leave the pool.
template <class Costs>
int CountAdvances(int32_t classId, const Costs& costs, bool isHighOrder, Cards& pool) {
    // all_of is true for an empty list, so without this every candidate would count as able to
    // advance.
    if (costs.empty()) return 0;
    int count = 0;
    size_t place = 0;  // whoever stands before it can't advance
    while (place < pool.size()) {
        const Card& master = *pool[place];
        const bool isCandidate = master.Quality() <= LAST_QUALITY_TO_COUNT &&
                                 master.Quality() + 1 == classId && master.IsHighOrderHero() == isHighOrder;
        // Fresh for each master. What the first lines of the costs claimed is forgotten when a
        // later line fails, and the pool stays as it was.
        Cards used;
        const bool canAdvance = isCandidate && std::all_of(costs.begin(), costs.end(), [&](const auto& cost) {
                                    return TakeMaterials(cost, master, pool, used);
                                });
        if (!canAdvance) {
            ++place;
            continue;
        }
        ++count;
        used.push_back(&master);
        const auto isUsed = [&](const Card* card) { return Contains(used, card); };
        const auto here = pool.begin() + static_cast<std::ptrdiff_t>(place);
        // Used heroes before `place` are about to vanish, so it moves back by their number and
        // then points at the next one not yet looked at. With place 3 and 0, 2 and 3 used, it
        // becomes 1, where the former 4 will stand. This has to precede the erase, which
        // invalidates `here`.
        place -= static_cast<size_t>(std::count_if(pool.begin(), here, isUsed));
        std::erase_if(pool, isUsed);
    }
    return count;
}

int32_t Quotient(int32_t count, int32_t price) {
    return price == 0 ? 0 : count / price;
}

// Activities have a kind for each of their chapters. 0 for one without.
NewNoticeType KindOf(const Protocol::NewNoticeProto& notice) {
    if (notice.Type != Protocol::NewNoticeProto::TypeEnum::Activity) return NewNoticeType(notice.Type);
    constexpr int32_t FIRST_ACTIVITY = 90000;
    const auto kind = NewNoticeType(base::Sum(FIRST_ACTIVITY, notice.ActivityChapterId));
    switch (kind) {
        case NewNoticeType::Activity_1003:
        case NewNoticeType::Activity_1011:
        case NewNoticeType::Activity_1012:
        case NewNoticeType::Activity_1030:
            return kind;
        default:
            return NewNoticeType::Activity;
    }
}

}  // namespace

void NewNoticeManager::OnCreated() {
    SystemServiceComponent::OnCreated();
    RedDots::Provide(this);
}

void NewNoticeManager::Init() {
    // The old counts are set aside and the table starts empty. SetNewNotice then finds no earlier
    // value and raises OnChanged even for a count that is the same as before.
    const auto before = std::exchange(m_counts, {});
    RefreshHeroBreakthroughNotice();
    RefreshItemsNotice();
    RefreshHandBookNotice();

    Me& me = *Me::Instance();
    for (const auto& [id, item] : me.PackList())
        OnItemChanged(*item);
    CountSocialNotices();
    m_model.Rearm();
    m_model.Add(me.OnCardChanged.Subscribe(
        [this](const std::shared_ptr<Card>& from, const std::shared_ptr<Card>& to) {
            // Which heroes can rise depends on the qualities in the pool. A change that leaves the
            // quality alone is skipped, as a recount goes through all cards for each class.
            if (!from || !to || from->Quality() != to->Quality()) RefreshHeroBreakthroughNotice();
        }));
    m_model.Add(me.OnItemChanged.Subscribe(
        [this](const std::shared_ptr<PackItem>& item, int32_t) { OnItemChanged(*item); }));
    m_model.Add(me.OnNewHandBook.Subscribe([this](int32_t) { RefreshHandBookNotice(); }));
    // Screens that are open after a reconnection still show these.
    for (const auto& [type, count] : before) {
        // Zero counts of friends, loans and chats aren't set above. If two chats were unread
        // before and none is now, the kind is missing from the new table, and this tells listeners
        // 0.
        if (count > 0 && !m_counts.Contains(type)) OnChanged.Raise(type, 0);
    }
}

// After a reconnection these aren't told again.
void NewNoticeManager::CountSocialNotices() {
    const Me& me = *Me::Instance();
    const auto set = [this](NewNoticeType type, auto count) {
        if (count > 0) SetNewNotice(type, static_cast<int>(count));
    };
    set(NewNoticeType::FriendAdd, me.FriendsInfo.AddNotices.size());
    set(NewNoticeType::BorrowNotice, me.BorrowHerosInfo.Notices.size());
    set(NewNoticeType::NewChat,
        std::ranges::count_if(me.ChatsInfo.ChatPlayers, [](const auto& player) { return player->IsNew; }));
}

void NewNoticeManager::Shutdown() {
    m_model.Rearm();
    m_counts.Clear();
}

// Sets an absolute count and is silent when it is the same. A kind that has no entry yet is
// announced even with 0.
void NewNoticeManager::SetNewNotice(NewNoticeType type, int count) {
    if (const int* const old = m_counts.Find(type); old && *old == count) return;
    m_counts.Set(type, count);
    OnChanged.Raise(type, count);
}

// Adds to the count, which stops at 0: 2 and -5 make 0. Unlike SetNewNotice it raises the signal
// even when the number stays the same.
void NewNoticeManager::AddNewNotice(NewNoticeType type, int number) {
    const int count = std::max(0, base::Sum(m_counts.Get(type), number));
    m_counts.Set(type, count);
    OnChanged.Raise(type, count);
}

void NewNoticeManager::UpdateNewNotice(const std::vector<Protocol::NewNoticeProto>& notices) {
    for (const Protocol::NewNoticeProto& notice : notices)
        Apply(notice);
    // Comes after all counts are in place and passes on the whole list, including notices that
    // Apply skipped.
    OnNoticeDataChanged.Raise(notices);
}

void NewNoticeManager::Apply(const Protocol::NewNoticeProto& notice) {
    const NewNoticeType type = KindOf(notice);
    if (type == NewNoticeType::Activity) return;  // of a chapter that has no dot
    const int* const old = m_counts.Find(type);
    if (old && !notice.IsChange && *old == notice.Count) return;
    // IsChange marks a difference, otherwise Count is the new total. With 3 stored, a 2 makes 5 as
    // a change and 2 as a total. A difference for a kind without an entry is taken as its total.
    const int count = old && notice.IsChange ? base::Sum(*old, notice.Count) : notice.Count;
    m_counts.Set(type, count);
    OnChanged.Raise(type, count);
}

void NewNoticeManager::RefreshHeroBreakthroughNotice() {
    if (!Me::Exists()) return;
    // One pool for all classes, so a hero used up for one class isn't counted for a later one. The
    // pointers are borrowed from the card list and last just for this call.
    Cards pool;
    for (const std::shared_ptr<Card>& card : Me::Instance()->CardList())
        pool.push_back(card.get());

    int count = 0;
    for (const Template::HeroClassTemplate* step : ConfigManager::Instance().GetHeroClassTemplates()) {
        // The two orders have separate costs but can share the pool: master and materials must be
        // of the same order, so neither call takes heroes from the other.
        count += CountAdvances(step->Id, step->BaseUpdateClassCosts, false, pool);
        count += CountAdvances(step->Id, step->UpdateClassCosts, true, pool);
    }
    SetNewNotice(NewNoticeType::CardBreakthrough, count);
}

void NewNoticeManager::RefreshItemsNotice() {
    // Without such an item in the pack the count stays as it is.
    if (const std::shared_ptr<PackItem> tickets = Me::Instance()->GetItem(GameDefines::DRAW_ITEM_ID)) {
        SetNewNotice(NewNoticeType::DarwRewardItem, tickets->Count);
    }
}

void NewNoticeManager::RefreshHandBookNotice() {
    int count = 0;
    for (const auto& [hero, isRewardTaken] : Me::Instance()->HandBookList())
        count += isRewardTaken ? 0 : 1;
    SetNewNotice(NewNoticeType::CardHandbook, count);
}

void NewNoticeManager::OnItemChanged(const PackItem& item) {
    switch (item.Id) {
        case GameDefines::MIND_CRYSTAL_ITEM_ID: {
            // The price is that of the next link: with 4 unlocked, the fifth. 250 crystals at a
            // price of 100 give 2. When there is no next one, the count isn't touched.
            const int32_t next = base::Sum(Me::Instance()->UnlockMindlinkCount, 1);
            const Template::MindlinkTemplate* const link =
                ConfigManager::Instance().FindMindLinkTemplate(next);
            if (link) SetNewNotice(NewNoticeType::MindlinkUnlock, Quotient(item.Count, link->MindCrystal));
            break;
        }
        case GameDefines::FRIEND_SHIP_ITEM_ID: {
            const Template::GlobalConfigTemplate* const global = ConfigManager::Global();
            // Without a configured price it is 0, which Quotient turns into a count of 0 instead
            // of dividing by it.
            const bool hasPrice = global && global->DrawFriendshipGroupItemPrice;
            const int32_t price = hasPrice ? global->DrawFriendshipGroupItemPrice->OneShootPrice : 0;
            SetNewNotice(NewNoticeType::CardDarwFriendShip, Quotient(item.Count, price));
            break;
        }
        case GameDefines::SUMMON_CRYSTAL_ITEM_ID:
            SetNewNotice(NewNoticeType::CardDarwNormal, item.Count);
            break;
        case GameDefines::SUMMON_PROFESSION_ITEM_ID:
            SetNewNotice(NewNoticeType::CardDarwProfession, item.Count);
            break;
        case GameDefines::DRAW_ITEM_ID:
            SetNewNotice(NewNoticeType::DarwRewardItem, item.Count);
            break;
        default:
            break;
    }
}

}  // namespace VelmorGames
