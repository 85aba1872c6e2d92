#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/util/OrderedMap.h"
#include "platform/rx/Signal.h"
#include "protocol/account.h"
#include "session/model/Artifact.h"
#include "session/model/Card.h"
#include "session/model/Equip.h"
#include "session/model/MateGroupInfo.h"
#include "session/model/ModelBase.h"
#include "session/model/OwnedList.h"
#include "session/model/PVE.h"
#include "session/model/PackItem.h"
#include "session/model/PlayerInfo.h"

namespace VelmorGames {

// One player. The one who plays is Me and has everything; others have name, level and looks.
class Player : public ModelBase, public std::enable_shared_from_this<Player> {
public:
    // Who is logged in; null for nobody. Unlike Me::Instance it makes none.
    static std::shared_ptr<Player> LoggedIn();

    Player();
    virtual ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    static std::shared_ptr<Player> FromProto(const Protocol::PlayerSummaryInfoProto& summary, bool isRobot);
    // The player's part of the full state.
    virtual void FromProto(const Protocol::PlayerAllInfoProto& proto);

    int32_t Level() const { return PlayerInfo ? PlayerInfo->Level() : 0; }
    void SetLevel(int32_t level);
    // Address of the picture; empty when there is none.
    std::string HeadIcon() const;

    // Takes the place of a card of the same local id, which first takes off all that it wears.
    void AddCard(const std::shared_ptr<Card>& card);
    // Also changes a piece that is there. One of which none are left leaves the list; who wears it keeps it on.
    void AddEquip(const Protocol::EquipmentItemProto& proto);

    // --- The arena's chapters of single stages.
    void UnlockPVPNormalDuplicate(int32_t duplicateId, std::string_view battleToken, int32_t passTime);
    void RefreshPVPNormalChapters();
    void ChangePvpNormalChapterState(int32_t chapterId, Template::ChapterTemplateX::State state);
    // Opens what follows a finished chapter, as far as the first that isn't finished.
    void OpenPvpNormalNextChapter(int32_t chapterId);
    bool isFinishChapter(int32_t chapterId) const;

    std::shared_ptr<Equip> GetEquipByLocalId(int32_t localId) const { return m_equipList.Find(localId); }
    std::shared_ptr<Artifact> GetArtifactByLocalId(int32_t localId) const {
        return m_ArtifactList.Find(localId);
    }

    const OwnedList<Card>& CardList() const { return m_cardList; }
    const OwnedList<Equip>& EquipList() const { return m_equipList; }
    const OwnedList<Artifact>& ArtifactList() const { return m_ArtifactList; }
    const OrderedMap<int32_t, std::shared_ptr<PackItem>>& PackList() const { return m_itemDict; }
    // Every hero ever owned; true when its reward has been taken.
    const OrderedMap<int32_t, bool>& HandBookList() const { return m_handBookDict; }

    // Old and new; null for a new card, and for one that went.
    platform::Signal<const std::shared_ptr<Card>&, const std::shared_ptr<Card>&> OnCardChanged;
    // And by how much.
    platform::Signal<const std::shared_ptr<PackItem>&, int32_t> OnItemChanged;

    std::unique_ptr<VelmorGames::PlayerInfo> PlayerInfo;  // null only for a player made by hand
    VelmorGames::PVP PVP;
    CampaignProgress Progress;                 // in stages and chapters of all modes
    VelmorGames::MateGroupInfo MateGroupInfo;  // bonds between heroes

    std::string ID;
    std::string RoleName;
    int32_t HeadIconId = 0;  // of the hero whose picture it is
    bool IsRobot = false;
    int32_t CombatValue = 0;
    int32_t MainDuplicateId = 0;  // the furthest stages
    int32_t TowerDuplicateId = 0;
    int32_t curMaxMissionId = PVE::FIRST_STAGE;  // where everybody begins
    std::string Signature;
    Protocol::GenderEnum Gender{};
    std::vector<int32_t> Formation;        // shown to others; local ids
    std::vector<int32_t> DefendFormation;  // of the arena; local ids
    std::vector<int32_t> CurrentDuplicates;
    int32_t BagMaxCount = 0;  // heroes
    int32_t TotalBagBuyCount = 0;
    std::vector<int32_t> HandbookDisplayOrder;  // the handbook screen's own

protected:
    OwnedList<Card> m_cardList;
    OwnedList<Equip> m_equipList;
    OwnedList<Artifact> m_ArtifactList;
    OrderedMap<int32_t, std::shared_ptr<PackItem>> m_itemDict;
    OrderedMap<int32_t, bool> m_handBookDict;
};

}  // namespace VelmorGames
