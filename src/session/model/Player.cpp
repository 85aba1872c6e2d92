/*
 * Fills players from server records and moves the arena's chapters on. A summary makes a new,
 * light player; the full record is merged into an existing one, equipment before cards. AddCard
 * and AddEquip go by local id, and of these two only AddCard raises a signal. Chapters and stages
 * come from the config, while their state lies in Progress: the unlocking methods write it there,
 * and OpenPvpNormalNextChapter asks it again before each step.
 */
#include "session/model/Player.h"

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "platform/log/Log.h"
#include "session/model/Me.h"

namespace VelmorGames {

using ChapterState = Template::ChapterTemplateX::State;
using StageState = Template::DuplicateTemplateX::State;

// Here and not in the header: else every file that asks for Me would compile them.
Player::Player() = default;
Player::~Player() = default;

std::shared_ptr<Player> Player::LoggedIn() {
    return Me::Present();
}

std::shared_ptr<Player> Player::FromProto(const Protocol::PlayerSummaryInfoProto& summary, bool isRobot) {
    const auto player = std::make_shared<Player>();
    player->ID = summary.PlayerId;
    player->RoleName = summary.Name;
    player->HeadIconId = summary.HeadIconId;
    player->CombatValue = summary.CombatValue;
    player->IsRobot = isRobot;
    player->MainDuplicateId = summary.MainDuplicateId;
    // Must come before SetLevel, which drops the level when there is no PlayerInfo.
    player->PlayerInfo = std::make_unique<VelmorGames::PlayerInfo>();
    player->SetLevel(summary.Level);
    return player;
}

void Player::FromProto(const Protocol::PlayerAllInfoProto& proto) {
    ID = proto.PlayerId;
    RoleName = proto.Name;
    HeadIconId = proto.HeadIconId;
    CombatValue = proto.CombatValue;
    Signature = proto.Signature;
    Gender = proto.Gender;
    Formation = proto.ShowFormation;
    // Either part may be missing; the list then stays as it was.
    if (proto.QuestInfo && proto.QuestInfo->Normal)
        CurrentDuplicates = proto.QuestInfo->Normal->CurDuplicateId;
    if (proto.PropertyBaseInfo) SetLevel(proto.PropertyBaseInfo->Level);

    // Cards look for their equipment in the list.
    if (proto.BagInfo) {
        // Nothing is emptied beforehand, so pieces that the record leaves out stay in the list.
        for (const Protocol::EquipmentItemProto& equip : proto.BagInfo->EquipmentItems)
            AddEquip(equip);
    }
    if (proto.HerosBagInfo) {
        BagMaxCount = proto.HerosBagInfo->MaxCount;
        TotalBagBuyCount = proto.HerosBagInfo->TotalBuyCount;
        // Null when no shared_ptr holds this player; shared_from_this would throw instead.
        const std::shared_ptr<Player> owner = weak_from_this().lock();
        for (const Protocol::PlayerHeroInfoProto& hero : proto.HerosBagInfo->HerosInfo)
            AddCard(Card::CreateFromHeroPropertyInfoProto(hero, owner));
    }
}

void Player::SetLevel(int32_t level) {
    if (PlayerInfo) PlayerInfo->SetLevel(level);
}

std::string Player::HeadIcon() const {
    const auto* const hero = ConfigManager::Instance().FindHeroTemplate(HeadIconId);
    return hero ? std::string(hero->Icon) : "";
}

void Player::AddCard(const std::shared_ptr<Card>& card) {
    if (!card) return;
    const std::shared_ptr<Card> old = m_cardList.Find(card->LocalId);
    if (old) old->UnEquipAll();
    m_cardList.Put(card);
    // Raised last, so that listeners find the new card in the list and the old one already without
    // its equipment.
    OnCardChanged.Raise(old, card);
}

void Player::AddEquip(const Protocol::EquipmentItemProto& proto) {
    const std::shared_ptr<Equip> equip = m_equipList.Find(proto.Index);
    if (!equip) {
        m_equipList.Put(std::make_shared<Equip>(proto));
        return;
    }
    // Changed in place, so whoever shares this piece sees the new figures as well.
    equip->Set(proto);
    if (equip->Count == 0) m_equipList.Remove(proto.Index);
}

// --- The arena's chapters.

void Player::UnlockPVPNormalDuplicate(int32_t duplicateId, std::string_view battleToken, int32_t passTime) {
    if (const auto* const stage = ConfigManager::Instance().FindDuplicateTemplateXById(duplicateId)) {
        StageProgress& progress = Progress.Of(*stage);
        // RefreshPVPNormalChapters counts a stage as finished only in this state; kUnLock is not
        // enough there.
        progress.SetState(StageState::kOpen, false);
        progress.star = 3;
        // An empty token, or a time of 0 or less, leaves what an earlier call stored.
        if (!battleToken.empty()) progress.BattleToken = battleToken;
        if (passTime > 0) progress.RecentlyPassTime = passTime;
    }
    // Logged for an unknown id as well, though nothing else happens then.
    platform::Log::Plain("定位战已经打过的关卡信息: " + std::to_string(duplicateId));
}

void Player::RefreshPVPNormalChapters() {
    for (const auto& [id, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        // Two stages at kOpen and a third at kUnLock leave the chapter as it is. all_of also holds
        // for an empty list, so an arena chapter without stages counts as finished.
        const bool isFinished = std::ranges::all_of(chapter->dictMission, [this](const auto& stage) {
            return Progress.Of(*stage.m_record).state == StageState::kOpen;
        });
        if (chapter->Type == ChapterType::ArenaLadder && isFinished)
            Progress.Of(*chapter).SetState(ChapterState::kUnLock);
    }
}

void Player::ChangePvpNormalChapterState(int32_t chapterId, ChapterState state) {
    // Sets the state as given, without a look at the stages; an unknown id changes nothing.
    if (const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(chapterId)) {
        Progress.Of(*chapter).SetState(state);
    }
}

// Say 1 leads to 2 and 2 to 3, and only 3 is unfinished. Called with 1, it unlocks 2, finds that
// finished too, unlocks 3 and stops there. Called with 3, it changes nothing.
void Player::OpenPvpNormalNextChapter(int32_t chapterId) {
    const ConfigManager& config = ConfigManager::Instance();
    // As many steps as there are chapters, should the tables lead in a circle.
    for (size_t steps = config.GetChapterTemplates().Size(); steps > 0 && isFinishChapter(chapterId);
         --steps) {
        const std::vector<int32_t> next = config.FinishGetNextChapters(chapterId);
        if (next.empty()) return;
        // Where several chapters follow, only the first is unlocked and followed further.
        chapterId = next.front();
        const auto* const chapter = config.FindChapterTemplateX(chapterId);
        Progress.Of(*chapter).SetState(ChapterState::kUnLock);
        // After a login chapters are locked again, but stages that were passed stay so.
        for (const auto& [id, stage] : chapter->dictMission) {
            StageProgress& progress = Progress.Of(*stage);
            // Putting a kOpen stage back to kUnLock would make RefreshPVPNormalChapters take its
            // chapter for unfinished.
            if (progress.state == StageState::kLock) progress.SetState(StageState::kUnLock, true);
        }
    }
}

bool Player::isFinishChapter(int32_t chapterId) const {
    return Progress.isFinishChapter(chapterId);
}

}  // namespace VelmorGames
