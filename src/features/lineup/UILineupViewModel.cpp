/*
 * Keeps who sits where before a battle and decides who may sit down. InitData finds the cards,
 * sizes the seats and prepares conditions and buffs; SetLineup comes after it, since it cuts the
 * stored lineup to those seats. Seats holds positions with null for an empty one, LineupCards the
 * same cards in the order they sat down; Place and Remove change both together and recount the
 * buffs. Taps, fillings and loaded teams end with Changed, which renews the locks on the tiles and
 * tells the listeners. GetFilterCards builds those tiles and isn't part of InitData.
 */
#include "features/lineup/UILineupViewModel.h"

#include <algorithm>

#include "battle/flow/LevelBuilder.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/mvvm/JsonStream.h"
#include "framework/util/PlayerPrefsUtility.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

// Types of conditions, as the tables number them.
enum Condition { FACTION = 11, PROFESSION = 21, PROFESSION_AT_LEAST = 22, QUALITY = 31, HERO = 42 };

constexpr int SEATS = 8;
constexpr int FIRST_HERO = 100000;  // smaller numbers are traps and barriers

bool IsBorrowed(const Card& card) {
    return !card.FriendPlayerId.empty();
}
// Also when the borrowed ones have other numbers.
bool IsSameCard(const Card& x, const Card& y) {
    // A borrowed card is found again by hero and lender. An own card of the same hero can't match
    // it, as its FriendPlayerId is empty.
    if (!IsBorrowed(x)) return x.LocalId == y.LocalId;
    return x.ConfigId == y.ConfigId && x.FriendPlayerId == y.FriendPlayerId;
}
template <class Rows>
std::vector<ConditionInfo> ConditionsOf(const Rows& rows) {
    std::vector<ConditionInfo> conditions;
    for (const auto& row : rows)
        conditions.push_back({row.Type, row.Id, row.Num});
    return conditions;
}
// Among equal beginners, who is missed first.
int GreenProfession(int profession) {
    // The place in ORDER counts: profession 1 gives 0, 4 gives 1, 2 gives 3. An unlisted one gives
    // -1 and so sorts before them.
    constexpr std::array ORDER{1, 4, 3, 2, 5, 6};
    const auto it = std::ranges::find(ORDER, profession);
    return it == ORDER.end() ? -1 : static_cast<int>(it - ORDER.begin());
}
bool IsBetter(const UILineupViewModel::CardPtr& x, const UILineupViewModel::CardPtr& y) {
    if (x->ELevel() != y->ELevel()) return x->ELevel() > y->ELevel();
    const int xClass = x->Template()->DefaultClass, yClass = y->Template()->DefaultClass;
    if (xClass != yClass) return xClass > yClass;
    // Profession decides just between cards of class 1. Otherwise the two count as equal and the
    // stable sort keeps the order of Cards.
    return xClass == 1 && GreenProfession(x->Profession()) < GreenProfession(y->Profession());
}

}  // namespace

// --- The stage

const Template::DuplicateTemplateX* UILineupViewModel::DuplicateTemplate() const {
    return ConfigManager::Instance().FindDuplicateTemplateXById(DuplicateId);
}
bool UILineupViewModel::IsTeachStage() const {
    const auto* const stage = DuplicateTemplate();
    return stage && stage->Type == MissionTypeEnum::Teach;
}
bool UILineupViewModel::IsResourceStage() const {
    const auto* const stage = DuplicateTemplate();
    return stage && stage->Type == MissionTypeEnum::Resource;
}
int UILineupViewModel::ChapterId() const {
    const auto* const stage = DuplicateTemplate();
    return stage ? stage->Chapter : 0;
}
int UILineupViewModel::CandidateHero() const {
    const auto* const stage = DuplicateTemplate();
    return IsArena() || IsPvpDefendSetting || !stage ? SEATS : stage->CandidateHero;
}

void UILineupViewModel::Read(ISerializerStream& stream) {
    UIScreenViewModel::Read(stream);
    DuplicateId = stream.DeserializeInt("DuplicateId");
    // The member BattleMode hides the type of that name, hence the qualified one. Seats aren't
    // written to the stream, so InitData and SetLineup have to build them again.
    BattleMode = static_cast<VelmorGames::BattleMode>(stream.DeserializeInt("BattleMode"));
}
void UILineupViewModel::Write(ISerializerStream& stream) const {
    UIScreenViewModel::Write(stream);
    stream.SerializeInt("DuplicateId", DuplicateId);
    stream.SerializeInt("BattleMode", static_cast<int>(BattleMode));
}

// --- Beginning

void UILineupViewModel::InitData() {
    const ConfigManager& config = ConfigManager::Instance();
    // Comes first, because the stage and its chapter are looked up by DuplicateId further down.
    if (IsPvpDefendSetting) DuplicateId = 0;
    if (BattleMode == VelmorGames::BattleMode::PVPNormal || IsPvpDefendSetting) IsAutoFight = false;

    FindCards();
    DebuffHeroConditions.clear();
    if (BattleMode == VelmorGames::BattleMode::PVEMaze) {
        if (const auto* const debuff = config.FindMazeDebuffTemplate(MazeDebuffId)) {
            DebuffHeroConditions = ConditionsOf(debuff->HeroConditions);
        }
    }
    PvpTeamBuffs.clear();
    if (IsArena() || IsPvpDefendSetting) {
        for (const auto* const buff : config.GetPvpTeamBuffTemplates()) {
            PvpTeamBuffs.push_back(std::make_shared<UIArenaTeamBuffItemViewModel>(*buff));
        }
    }
    EmptySeats();
    if (IsTeachStage()) SetTeachLineup();
    Changed();

    ActivatedRedBuffs.clear();
    if (!IsArena()) return;
    if (PvpEnemyDefendCards.empty()) {
        for (const int32_t hero : PvpEnemyDefendHeroes) {
            if (CardPtr card = Card::CreateFromTemplate(hero)) PvpEnemyDefendCards.push_back(std::move(card));
        }
    }
    for (const CardPtr& card : PvpEnemyDefendCards) {
        if (card) CalculateTeamBuff(*card, false);
    }
}

bool UILineupViewModel::MayBorrow(int chapterType) const {
    return chapterType == ChapterType::Campaign || chapterType == ChapterType::Maze;
}
void UILineupViewModel::FindCards() {
    Cards = Me::Instance()->GetDescendCardListByLevel();
    const auto* const chapter = ConfigManager::Instance().GetChapterTemplate(ChapterId());
    if (IsTeachStage() || !chapter || !MayBorrow(chapter->Type)) return;
    // A copy, so sorting leaves the player's own list alone. The borrowed go in front by falling
    // quality, ahead of the own cards by level, which is also the order in which GetFreeCard
    // looks.
    std::vector<CardPtr> borrowed = Me::Instance()->BorrowHerosInfo.BorrowHeroList;
    std::ranges::stable_sort(borrowed, std::greater(), [](const CardPtr& card) { return card->Quality(); });
    Cards.insert(Cards.begin(), borrowed.begin(), borrowed.end());
}

// Whoever is taught something fights with given heroes.
void UILineupViewModel::SetTeachLineup() {
    const ConfigManager& config = ConfigManager::Instance();
    const auto* const training = config.FindTrainningDuplicateTemplate(DuplicateId);
    if (!training) return;
    for (size_t seat = 0; seat < std::min(Seats.size(), training->CombatHeros.size()); ++seat) {
        const auto* const record = config.FindTrainningHeroTemplate(training->CombatHeros[seat].Id);
        // A skipped record leaves its seat empty and the others keep theirs: of 100005, 2001 and
        // 100007 the first and third sit in seats 0 and 2, while LineupCards holds two.
        if (!record || record->CombatHero < FIRST_HERO) continue;
        CardPtr card = Card::CreateFromTemplate(record->CombatHero);
        if (!card) continue;
        // The given heroes share this LocalId, so searches by LocalId can't tell them apart and
        // Remove would clear them all at once. RenewCards and OnSetFormation return early on such
        // a stage.
        card->LocalId = -1;
        Seats[seat] = card;
        LineupCards.push_back(std::move(card));
    }
}

// --- Sitting down

void UILineupViewModel::EmptySeats() {
    LineupCards.clear();
    ActivatedBlueBuffs.clear();
    Seats.assign(static_cast<size_t>(std::max(CandidateHero(), 0)), nullptr);
}
void UILineupViewModel::Place(const CardPtr& card, int seat) {
    // Callers see to it that the card isn't null and that the seat exists and is empty; nothing is
    // checked here.
    Seats[static_cast<size_t>(seat)] = card;
    LineupCards.push_back(card);
    CalculateTeamBuff(*card, true);
}
void UILineupViewModel::Remove(const CardPtr& card) {
    const auto isIt = [&card](const CardPtr& other) { return other && other->LocalId == card->LocalId; };
    std::ranges::replace_if(Seats, isIt, nullptr);
    std::erase_if(LineupCards, isIt);
    // Recounts after the card is gone from LineupCards, and still needs the card for its
    // profession.
    CalculateTeamBuff(*card, true);
}
void UILineupViewModel::Changed() {
    // One card more or less can lock or free others, so every tile is checked, and before the
    // listeners hear of it.
    for (const Tile& tile : CardCollection)
        CheckLock(*tile);
    OnLineupChanged.Raise();
}

void UILineupViewModel::RenewCards() {
    if (IsTeachStage()) return;
    FindCards();
    // Runs over a copy, since Remove and the replacing change LineupCards meanwhile. A card found
    // again takes over the seat of its old self; one that is gone leaves the seat empty.
    for (const CardPtr& old : std::vector(LineupCards)) {
        const auto it =
            std::ranges::find_if(Cards, [&old](const CardPtr& card) { return IsSameCard(*old, *card); });
        if (it == Cards.end()) {
            Remove(old);
        } else {
            std::ranges::replace(Seats, old, *it);
            std::ranges::replace(LineupCards, old, *it);
        }
    }
    GetFilterCards();
    Changed();
}
bool UILineupViewModel::RenewBorrowed() {
    if (std::ranges::none_of(LineupCards, [](const CardPtr& card) { return IsBorrowed(*card); })) return true;
    const size_t fighters = LineupCards.size();
    RenewCards();
    // RenewCards swaps or removes but adds nobody, so an equal count means that all are still
    // there. Five fighters with a borrowed one withdrawn come back as four, which gives false.
    return LineupCards.size() == fighters;
}

void UILineupViewModel::OnItemClicked(const CardPtr& card) {
    if (!card || IsFixed()) return;
    if (IsInLineup(*card)) {
        Remove(card);
    } else {
        const int seat = GetEnemySlotIndex();
        if (IsSameTemplate(*card) || seat >= static_cast<int>(Seats.size())) return;
        Place(card, seat);
    }
    FormationChanged = true;
    Changed();
}
void UILineupViewModel::SelectedOnClick(int seat) {
    if (seat < 0 || seat >= static_cast<int>(Seats.size())) return;
    // A copy of the pointer: Remove sets the seat to null and still uses its card afterwards,
    // which a reference into Seats wouldn't survive.
    if (const CardPtr card = Seats[static_cast<size_t>(seat)]) OnItemClicked(card);
}

void UILineupViewModel::OnSetFormation(const std::vector<CardPtr>& cards) {
    if (IsTeachStage()) return;
    EmptySeats();
    for (size_t seat = 0; seat < std::min(Seats.size(), cards.size()); ++seat) {
        const CardPtr& card = cards[seat];
        // Each keeps the seat of its place in the team, so a null or refused card leaves a gap:
        // from A, null, C the seats 0 and 2 are taken. CanSelect sees those placed before, so a
        // hero listed twice sits once.
        if (card && CanSelect(*card)) Place(card, static_cast<int>(seat));
    }
    FormationChanged = false;
    Changed();
}
void UILineupViewModel::SetAutoFightLineup(const std::vector<int32_t>& formation) {
    EmptySeats();
    for (const int32_t id : formation) {
        // Here gaps close, as the seat is the number already seated: ids 11, 11, 12 put 11 in seat
        // 0 and 12 in seat 1.
        const int seat = static_cast<int>(LineupCards.size());
        if (seat >= static_cast<int>(Seats.size())) break;
        const CardPtr card = Me::Instance()->GetCardByLocalId(id);
        if (card && !IsInLineup(*card)) Place(card, seat);
    }
    Changed();
}

void UILineupViewModel::OnAutoFill() {
    if (IsFixed()) return;
    EmptySeats();
    std::vector<CardPtr> cards = Cards;
    std::ranges::stable_sort(cards, IsBetter);
    for (const CardPtr& card : cards) {
        const int seat = GetEnemySlotIndex();
        if (seat >= static_cast<int>(Seats.size())) break;
        // Asked anew for each card, because a placing can use up a limit. A refused card leaves
        // the seat for the next.
        if (CanSelect(*card)) Place(card, seat);
    }
    FormationChanged = true;
    Changed();
}
void UILineupViewModel::AutoFill() {
    if (IsFixed()) return;
    while (!IsFull()) {
        const CardPtr card = GetFreeCard();
        if (!card) break;
        // Each pass seats one card or ends the loop. Cards come in the order of the list, not by
        // IsBetter.
        Place(card, GetEnemySlotIndex());
    }
    FormationChanged = true;
    Changed();
}

// --- Who may

CardLimitStatus UILineupViewModel::CheckLimit(const Card& card) const {
    return CheckLimit(DuplicateTemplate(), LineupCards, card, DebuffHeroConditions);
}
CardLimitStatus UILineupViewModel::CheckLimit(const Template::DuplicateTemplateX* stage,
                                              const std::vector<CardPtr>& cards, const Card& card,
                                              const std::vector<ConditionInfo>& debuffConditions) {
    // Borrowing has its own rules before the common ones: on Normal, Boss and Pounce stages one
    // use in MainUsedCount ends it, in the maze a LocalId listed in MazeBorrowHeroesIndex is
    // refused, and on other stages a borrowed card can't come at all.
    if (IsBorrowed(card)) {
        const BorrowHerosInfo& borrowed = Me::Instance()->BorrowHerosInfo;
        const int type = stage ? stage->Type : 0;
        if (type == MissionTypeEnum::Normal || type == MissionTypeEnum::Boss ||
            type == MissionTypeEnum::Pounce) {
            if (borrowed.MainUsedCount >= 1) return CardLimitStatus::BorrowMainLimit;
        } else if (type == MissionTypeEnum::Maze) {
            if (std::ranges::count(borrowed.MazeBorrowHeroesIndex, card.LocalId))
                return CardLimitStatus::BorrowMazeLimit;
        } else {
            return CardLimitStatus::Other;
        }
    }
    return CheckConditions(stage, cards, card, debuffConditions);
}
CardLimitStatus UILineupViewModel::CheckConditions(const Template::DuplicateTemplateX* stage,
                                                   const std::vector<CardPtr>& cards, const Card& card,
                                                   const std::vector<ConditionInfo>& debuffConditions) {
    if (!card.Template()) return CardLimitStatus::Other;
    std::vector<ConditionInfo> conditions = debuffConditions;
    if (stage) {
        const std::vector<ConditionInfo> own = ConditionsOf(stage->HeroConditions);
        conditions.insert(conditions.end(), own.begin(), own.end());
    }
    for (const ConditionInfo& condition : conditions) {
        const auto matches = [&condition](const Card& hero) {
            switch (condition.Type) {
                case FACTION:
                    return hero.Template()->Elemental == condition.Id;
                case PROFESSION:
                    return hero.Profession() == condition.Id;
                case QUALITY:
                    return hero.Quality() >= condition.Id;
                default:
                    return false;
            }
        };
        // A hero named by HERO is barred outright, whatever Num says.
        if (condition.Type == HERO && card.ConfigId == condition.Id) return CardLimitStatus::DuplicateLimit;
        // `cards` mustn't hold the card itself, or it would count against its own limit. For
        // FACTION with Id 3 and Num 2, a third card of faction 3 is refused while other factions
        // pass; Num 0 refuses the first already.
        if (matches(card) && std::ranges::count_if(cards, [&](const CardPtr& other) {
                                 return matches(*other);
                             }) >= condition.Num)
            return CardLimitStatus::DuplicateLimit;
    }
    return CardLimitStatus::Normal;
}

bool UILineupViewModel::IsInLineup(const Card& card) const {
    return std::ranges::any_of(LineupCards,
                               [&](const CardPtr& other) { return other->LocalId == card.LocalId; });
}
bool UILineupViewModel::IsSameTemplate(const Card& card) const {
    return std::ranges::any_of(LineupCards, [&](const CardPtr& other) {
        return other->ConfigId == card.ConfigId && other->LocalId != card.LocalId;
    });
}
bool UILineupViewModel::CheckBorrowCardLimit(const Card& card) const {
    return IsBorrowed(card) && std::ranges::any_of(LineupCards, [&](const CardPtr& other) {
               return IsBorrowed(*other) && other->LocalId != card.LocalId;
           });
}
bool UILineupViewModel::CanSelect(const Card& card) const {
    // IsInLineup goes first, so CheckLimit isn't asked about a card that it would count itself.
    return !IsInLineup(card) && !IsSameTemplate(card) && CheckLimit(card) == CardLimitStatus::Normal &&
           !CheckBorrowCardLimit(card);
}
int UILineupViewModel::GetEnemySlotIndex() const {
    // Gives Seats.size() when no seat is empty, so it can't be used as an index untested.
    return static_cast<int>(std::ranges::find(Seats, nullptr) - Seats.begin());
}
UILineupViewModel::CardPtr UILineupViewModel::GetFreeCard() const {
    const auto it =
        std::ranges::find_if(Cards, [this](const CardPtr& card) { return card && CanSelect(*card); });
    return it == Cards.end() ? nullptr : *it;
}

// --- The list

void UILineupViewModel::GetFilterCards() {
    std::vector<Tile> tiles;
    for (const CardPtr& card : Cards) {
        if (!card || !card->Template()) continue;
        // FilterID is a faction or a profession, as IsFilterFaction says. Below 1 it lets
        // everybody through as a profession, but as a faction it still has to match.
        const bool passes = IsFilterFaction ? card->Template()->Elemental == FilterID
                                            : FilterID < 1 || card->Profession() == FilterID;
        if (!passes) continue;
        CheckLock(*tiles.emplace_back(std::make_shared<UICardItemViewModel>(card)));
    }
    CardCollection.Clear();
    CardCollection.AddRange(tiles);
}
// Whoever sits there can always be taken away again.
void UILineupViewModel::CheckLock(UICardItemViewModel& tile) const {
    const Card& card = *tile.Card;
    const bool isPlaced = IsInLineup(card);
    tile.LimitStatus = isPlaced ? CardLimitStatus::Normal : CheckLimit(card);
    tile.IsSelectedProperty.Set(isPlaced);
    tile.IsLimitProperty.Set(tile.LimitStatus != CardLimitStatus::Normal);
    // Limits come from the rules of stage, debuff and borrowing, locks from those seated: the same
    // hero or another borrowed card.
    tile.IsLockProperty.Set(!isPlaced && (IsSameTemplate(card) || CheckBorrowCardLimit(card)));
}
std::vector<BattleRestrict> UILineupViewModel::Restricts() const {
    if (BattleMode == VelmorGames::BattleMode::PVESurvival) return {};
    if (BattleMode == VelmorGames::BattleMode::PVEMaze) {
        const auto* const debuff = ConfigManager::Instance().FindMazeDebuffTemplate(MazeDebuffId);
        return debuff ? RestrictsOf(*debuff) : std::vector<BattleRestrict>();
    }
    const auto* const stage = DuplicateTemplate();
    return stage ? RestrictsOf(*stage) : std::vector<BattleRestrict>();
}
bool UILineupViewModel::CheckCostUp(const Card& card) const {
    if (!card.Template()) return false;
    constexpr int NO_LIMIT = 1'000'000;
    const int cost = card.Template()->Cost;
    return std::ranges::any_of(Restricts(), [&](const BattleRestrict& restrict) {
        // Tries each restriction alone: a cost of 10 raised to 12 by one of them answers true,
        // while 10 from each answers false.
        return LevelBuilder::RaisedCost(cost, card.Profession(), restrict, NO_LIMIT) > cost;
    });
}

// --- The saved lineup

std::string UILineupViewModel::StoreKey() const {
    // Players on one device keep separate lineups. SaveLineup and OnClearPlayerPrefs use the key
    // last given to SetLineup.
    return Me::Instance()->ID + m_saveKey;
}
void UILineupViewModel::SetLineup(const std::string& key) {
    m_saveKey = key;
    const Me& me = *Me::Instance();
    std::vector<int32_t> ids = PlayerPrefsUtility::LoadList<int32_t>(StoreKey());
    if (ids.empty()) {
        for (const int32_t hero : ConfigManager::Global()->PlayerDefaultHeroFormats) {
            if (const CardPtr card = me.GetCardByTemplateId(hero)) ids.push_back(card->LocalId);
        }
    }
    // Cut before checking: with 8 ids for 5 seats the last three aren't tried, even if one of the
    // first five drops out.
    if (ids.size() > Seats.size()) ids.resize(Seats.size());
    std::vector<CardPtr> cards;
    for (const int32_t id : ids) {
        const CardPtr card = me.GetCardByLocalId(id);
        // Checked against an empty lineup, which weeds out whoever couldn't come even alone, so
        // that those behind move up. OnSetFormation then checks them against each other.
        if (card &&
            CheckLimit(DuplicateTemplate(), {}, *card, DebuffHeroConditions) == CardLimitStatus::Normal)
            cards.push_back(card);
    }
    OnSetFormation(cards);
}
void UILineupViewModel::SaveLineup() const {
    if (IsFixed()) return;
    std::vector<int32_t> ids;
    for (const CardPtr& card : LineupCards)
        ids.push_back(card->LocalId);
    PlayerPrefsUtility::SaveList(StoreKey(), ids);
    platform::Store::Save();
}
void UILineupViewModel::OnClearPlayerPrefs() const {
    platform::Store::Delete(StoreKey());
}

// --- Team buffs

void UILineupViewModel::CalculateTeamBuff(const Card& card, bool isBlue) {
    const std::vector<CardPtr>& side = isBlue ? LineupCards : PvpEnemyDefendCards;
    std::vector<int>& activated = isBlue ? ActivatedBlueBuffs : ActivatedRedBuffs;
    for (const auto& buff : PvpTeamBuffs) {
        const auto& conditions = buff->Template->HeroConditions;
        // The card that came or went can't change a buff that asks for enough of another
        // profession, so that buff keeps its state.
        const bool isForOthers = std::ranges::any_of(conditions, [&card](const auto& condition) {
            return condition.Type == PROFESSION_AT_LEAST && condition.Id != card.Profession();
        });
        if (isForOthers) continue;
        bool isActive = false, stops = false;
        for (const auto& condition : conditions) {
            const auto count = std::ranges::count_if(side, [&condition](const CardPtr& other) {
                return other && other->Profession() == condition.Id;
            });
            if (condition.Type == PROFESSION) {
                // PROFESSION is a ceiling here: with Num 2 the buff holds for 0 to 2 of them and
                // ends with the third.
                isActive = count <= condition.Num;
                if (!isActive) stops = condition.Id == card.Profession();
            } else if (condition.Type == PROFESSION_AT_LEAST && count >= condition.Num) {
                // A floor: with Num 3 the third of the profession brings the buff, and when one
                // leaves, the count of 2 takes it away.
                isActive = stops = true;
            }
        }
        // Taken out before it is put back, so a recount neither doubles an id nor leaves an
        // outdated one.
        std::erase(activated, buff->Id);
        if (isActive) activated.push_back(buff->Id);
        // On the enemy's side the first buff that stops ends the walk: with floors of 4 and 2 in
        // this order, four fighters of the profession bring the first alone. The player's side
        // goes through all.
        if (!isBlue && stops) break;
    }
}

}  // namespace VelmorGames
