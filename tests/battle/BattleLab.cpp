/*
 * Runs a single-player battle without a picture, either on a field drawn as text or on a shipped
 * stage. Both constructors end in Open, which prepares the player, the grid and the spawners but
 * leaves the battle pending, so heroes can be recruited first; Begin then fills the waves and
 * starts it. Placing, sending or running begins the battle when needed, and time moves only in
 * RunUntil. Each actor passes through Listen, which gives it a unique name and, if wanted, writes
 * its events into the story.
 */
#include "battle/BattleLab.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "battle/RegisterBattle.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorTools.h"
#include "codec/Codec.h"
#include "config/ConfigManager.h"
#include "config/GeneratorUtility.h"
#include "session/model/Card.h"

namespace VelmorGames {

namespace {
// A file that can't be opened yields an empty string, not an error, so a wrong path shows up only
// where the bytes are read.
std::string ReadShipped(const std::string& path) {
    std::ifstream file(std::string(VELMOR_SHIPPED "/") + path, std::ios::binary);
    std::stringstream bytes;
    bytes << file.rdbuf();
    return bytes.str();
}

// Rows of cells from the far side: '.' ground, 'o' platform, '#' rock, '>' a lane's beginning, 'x' its end. Lanes run
// along rows, numbered from 1 as they are read.
std::shared_ptr<LevelDesign> ReadField(std::string_view field) {
    // Starts with one empty row so that back() is valid for the first character.
    std::vector<std::string> rows(1);
    for (const char c : field) {
        if (c == '\n') {
            rows.emplace_back();
        } else if (c != ' ') {
            rows.back() += c;
        }
    }
    // Drops blank lines, such as the one at the start of a raw string literal. Spaces were skipped
    // above, so a field may be indented in the source.
    std::erase(rows, "");
    auto design = std::make_shared<LevelDesign>();
    design->ThemePath = "Levels/Themes/teal";
    // The first row sets the width, so there must be at least one row. A shorter row makes at()
    // throw further down; in a longer one the extra cells are ignored.
    design->FieldSize = {static_cast<int>(rows[0].size()), static_cast<int>(rows.size())};
    for (int row = 0; row < design->Height(); ++row) {
        // Rows are read from the far side but y counts from the near one: of three rows, the first
        // gets y = 2 and the last y = 0.
        const int y = design->Height() - 1 - row;
        Int2 begin{-1, y}, end{-1, y};
        for (int x = 0; x < design->Width(); ++x) {
            const char c = rows[static_cast<size_t>(row)].at(static_cast<size_t>(x));
            if (c == '>') begin.x = x;
            if (c == 'x') end.x = x;
            // Ground and lane marks need no slot; only platforms and rocks differ from the theme's
            // plain cells.
            if (c != 'o' && c != '#') continue;
            SlotSetting& slot = design->SlotSettings.emplace_back(x, y);
            slot.IsActive = c == 'o';
            if (c == 'o') slot.Content.emplace_back("Platform", SlotContentSetting::Type::Modifier);
        }
        // A row needs both marks to become a lane. One without them uses up no number, since the
        // id comes from the count of lanes so far.
        if (begin.x < 0 || end.x < 0) continue;
        LaneSetting& lane =
            design->LaneSettings.emplace_back(static_cast<int>(design->LaneSettings.size()) + 1);
        lane.Points = {{begin}, {end}};
    }
    return design;
}
}  // namespace

void LoadShippedTables() {
    // Runs once in the process, and later labs share the tables. After a failed load each further
    // call throws again.
    static const bool s_isLoaded = [] {
        ConfigManager::Renew();
        ConfigManager& config = ConfigManager::Instance();
        config.BeginLoad();
        for (const auto& file : std::filesystem::directory_iterator(VELMOR_SHIPPED "/Tables")) {
            const std::string name = file.path().filename().string();
            // The table's name is the file name without its extension, while reading needs the
            // full one.
            config.LoadAsset(file.path().stem().string(), Codec::AsBytes(ReadShipped("Tables/" + name)));
        }
        return config.EndLoad(true);
    }();
    if (!s_isLoaded) throw std::runtime_error("the tables don't load");
}

BattleLab::BattleLab(std::string_view field, const Options& options) : m_design(ReadField(field)) {
    // The cost begins at its maximum, so a test can put heroes on at once up to that sum.
    m_design->CostInitial = m_design->CostMax = options.m_cost;
    m_design->CostGrowSpeed = 1000;
    m_design->CrystalLevel = options.m_crystal;
    // Nobody comes by himself, and the battle isn't won by that.
    WaveSetting& later = m_design->WaveSettings.emplace_back();
    later.LaneId = 1;
    // IdOf reads the table files itself, so it can be used here before Open has loaded the
    // configuration.
    later.MonsterId = IdOf("Snicker");
    later.MonsterLevel = later.MonsterCount = 1;
    later.StartTime = 100'000'000;
    Open(options);
}
BattleLab::BattleLab(int stage, const Options& options) {
    m_design = LevelBuilder::Load("Levels/" + std::to_string(stage));
    Open(options);
}
BattleLab::~BattleLab() {
    // Before the game stops, so that events fired while it stops no longer reach the callbacks,
    // which hold this lab.
    m_listeners.Dispose();
    m_player.OnGameStop(m_time, 0);
    m_player.OnDeactivate();
}

void BattleLab::Open(const Options& options) {
    // The tables come first because the stage template is looked up in them a few lines below.
    LoadShippedTables();
    RegisterBattle();
    m_options = options;
    m_settings = std::make_shared<PVESettings>();
    m_settings->DuplicateId = m_design->DuplicateID;
    m_settings->Template = ConfigManager::Instance().FindDuplicateTemplate(m_design->DuplicateID);
    m_settings->BattleMode = BattleMode::PVENormal;
    // A record in the options turns the lab into a replay; without one it is an ordinary battle.
    m_settings->IsAutoFight = !options.m_record.empty();
    m_settings->ReportData = options.m_record;
    m_player.SetSettings(m_settings);
    // Handed over before OnActivate, so that the seed is in place when the player is activated.
    m_player.SetNextSeed(options.m_seed);
    m_player.OnActivate();

    ZoneManager& zones = *m_player.GetZoneManager();
    // The grid is built before the spawners are made and registered.
    LevelBuilder::BuildGrid(zones, *m_design, *LevelTheme::Load(m_design->ThemePath));
    LevelBuilder::CopyCosts(*m_design, *m_settings);
    for (const SpawnType type : {SpawnType::Hero, SpawnType::Monster}) {
        Spawner* const spawner = m_player.SpawnSpawner(static_cast<int>(type), static_cast<int>(type));
        if (!spawner) throw std::runtime_error("no spawner");
        spawner->SetSpawnType(type);
        spawner->RegisterToPlayer(m_player);
    }
    // Monsters are made by the spawner, not by the lab, so this is where they get their names.
    // Heroes are listened to in Recruit.
    m_player.GetMonsterSpawner()
        ->OnRecive<SpawnActorEvent>([this](SpawnActorEvent& event) { Listen(event.Spawned); })
        .EndWith(m_listeners);
}

// --- Who takes part

namespace {
template <class T>
BattleLab::Names NamesIn(const char* table) {
    BattleLab::Names names;
    const std::string bytes = ReadShipped(std::string("Tables/") + table + ".bytes");
    // Decodes the file directly, without ConfigManager, so names are known even when no lab has
    // been made yet.
    const auto rows = ConfigGenerator::GeneratorUtility::Load<T>(Codec::AsBytes(bytes));
    for (const T& row : *rows) {
        names.emplace_back(row.Id, row.Aka);
    }
    return names;
}
}  // namespace
const BattleLab::Names& BattleLab::Heroes() {
    static const Names s_names = NamesIn<Template::HeroTemplate>("HerosConfig");
    return s_names;
}
const BattleLab::Names& BattleLab::Monsters() {
    static const Names s_names = NamesIn<Template::MonsterTemplate>("MonstersConfig");
    return s_names;
}

int BattleLab::RecommendedLevel(int stage) {
    // This is a static method with no lab at hand, so a platform is made for the length of the
    // load.
    const test::TestPlatform platform;
    return LevelBuilder::Load("Levels/" + std::to_string(stage))->RecommendedLevel;
}
int BattleLab::IdOf(std::string_view name) {
    // Heroes are searched before monsters, so a name found in both lists means the hero.
    for (const auto& rows : {Heroes(), Monsters()}) {
        for (const auto& [id, aka] : rows) {
            if (aka == name) return id;
        }
    }
    throw std::invalid_argument("nobody is called " + std::string(name));
}
Hero* BattleLab::Recruit(std::string_view name) {
    return Recruit(IdOf(name));
}
Hero* BattleLab::Recruit(int configId) {
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(configId);
    if (!card) return nullptr;
    card->SetLevelAndRefreshSkills(m_options.m_heroLevel);
    card->RefreshPropertyData();
    Hero* const hero = m_player.GetHeroSpawner()->SpawnHero(card, ActorRace::Red, {});
    if (!hero) return nullptr;
    // Comes before the steps below, so that what happens in them is already told under the right
    // name.
    Listen(hero);
    // Before the start there is nothing more to do. A hero who joins later has missed it, so he is
    // registered and led through ready and begin by hand.
    if (m_player.GetBattleState() == BattleState::Pending) return hero;
    m_player.RegisterActor(hero);
    hero->OnPlayReady();
    hero->OnPlayBegin();
    return hero;
}
Hero* BattleLab::Place(std::string_view name, Int2 cell) {
    // Looks among those already present first, so a second call with a name moves on with the same
    // hero. A numbered name such as "Bruna 2" works only if she is there; otherwise IdOf throws.
    Hero* hero = dynamic_cast<Hero*>(Find(name));
    if (!hero) hero = Recruit(name);
    return hero && Place(hero, cell) ? hero : nullptr;
}
bool BattleLab::Place(Hero* hero, Int2 cell) {
    Begin();
    ZoneManager& zones = *m_player.GetZoneManager();
    // Uses the area the cell has, whatever the hero's profession, so a test may put a shooter on
    // the ground.
    const AreaType area = zones.UnitAt(cell).areaType;
    if (zones.Fits(cell, {1, 1}, area) != FitStatus::Fits) return false;
    if (!m_player.PutOn(hero, cell, area)) return false;
    hero->SetPosition(zones.ZoneToWorld(cell));
    hero->SyncPosition();
    // One frame, so that the placement has taken effect when the caller looks.
    Run(0.02f);
    return true;
}
Creep* BattleLab::Send(std::string_view name, int level, int lane) {
    return Send(IdOf(name), level, lane);
}
Creep* BattleLab::Send(int configId, int level, int lane) {
    Begin();
    WaveSetting wave;
    wave.LaneId = lane;
    wave.MonsterId = configId;
    wave.MonsterLevel = level;
    wave.MonsterCount = 1;
    m_player.GetMonsterSpawner()->InsertCreep(CreepUnit::Create(wave, 0));
    // The spawner needs a frame to bring the monster out. The newest entry of its list is then
    // returned, or null if the list is empty.
    Run(0.02f);
    const auto& sent = m_player.GetMonsterSpawner()->GetSpawnedList();
    return sent.empty() ? nullptr : dynamic_cast<Creep*>(m_player.FindActor(sent.back()));
}

// --- Time

void BattleLab::Begin() {
    // Makes further calls harmless, which lets Place and Send call this each time.
    if (m_player.GetBattleState() != BattleState::Pending) return;
    m_monsters = LevelBuilder::FillWaves(m_player, *m_design, *m_settings);
    m_player.OnGameStart(m_time, 0);
    // OnGameStart has to leave Pending: RunUntil calls Begin while that state lasts, and the two
    // would call each other without end.
    RunUntil([this] { return m_player.GetBattleState() == BattleState::Playing; }, 10);
}
void BattleLab::Run(float seconds) {
    RunUntil([] { return false; }, seconds);
}
bool BattleLab::RunUntil(const std::function<bool()>& condition, float seconds) {
    constexpr int STEP = 20;
    if (m_player.GetBattleState() == BattleState::Pending) Begin();
    // Rounded to whole milliseconds, then cut into frames: 1 second is 50 of them, 0.02 is one.
    // The condition is asked after each frame, never before the first.
    for (int left = static_cast<int>(seconds * 1000 + 0.5f); left > 0; left -= STEP) {
        m_time += STEP;
        m_player.OnFixedUpdate(m_time, STEP);
        m_player.OnGamePlaying(m_time, STEP);
        // The remainder hits 0 exactly because 20 divides 1000. If the callback places a hero, a
        // nested run moves the time on, say from 1000 to 1020, so the callback isn't entered
        // again; that frame isn't taken off the time left here.
        if (OnSecond && m_time % 1000 == 0) OnSecond();
        if (condition()) return true;
    }
    return false;
}

void BattleLab::DeployEverybody() {
    ZoneManager& zones = *m_player.GetZoneManager();
    for (Hero* hero : m_player.GetHeroList()) {
        // Asked anew for each hero, since each placement can change the answer.
        if (!m_player.IsPutable()) return;
        if (hero->IsInCombat() || hero->IsActorDied()) continue;
        const int profession = hero->GetActorProfession();
        const AreaType area = profession >= 3 && profession <= 5 ? AreaType::Placement : AreaType::Terrian;
        // A lambda so that one return leaves both loops. It settles on the first cell that fits,
        // nearest rows first, even if the placement there is refused.
        const auto place = [&] {
            for (int y = 0; y < zones.numberOfColumns; ++y) {
                for (int x = 0; x < zones.numberOfRows; ++x) {
                    if (zones.Fits({x, y}, {1, 1}, area) == FitStatus::Fits) return Place(hero, {x, y});
                }
            }
            return false;
        };
        place();
    }
}
void BattleLab::CastWhatIsReady() {
    for (Hero* hero : m_player.GetHeroList()) {
        if (!hero->IsInCombat()) continue;
        if (const ActorCommandPtr command = OrderActiveAbility(*hero)) m_player.OnRecvCmd(command);
    }
}
bool BattleLab::PlayToTheEnd(float seconds) {
    const auto isDecided = [this] { return m_player.BattleResult() != BattleResult::Unknown; };
    // Each round plays a second before anybody is placed. Frames run by Place come on top, so the
    // battle may last somewhat longer than asked. True means decided, not won.
    for (float left = seconds; left > 0; left -= 1) {
        if (RunUntil(isDecided, 1)) return true;
        DeployEverybody();
        CastWhatIsReady();
    }
    return false;
}

// --- What happened

void BattleLab::Tell(const std::string& line) {
    if (!m_options.m_isStoryOn) return;
    char time[16];
    std::snprintf(time, sizeof time, "%.2f ", m_player.GameTime() / 1000.0);
    m_story += time + line + "\n";
}
std::string BattleLab::NameOf(const Actor* actor) const {
    if (!actor) return "nobody";
    // An actor that never went through Listen still gets his plain name.
    const auto it = m_names.find(actor->GetActorId());
    return it == m_names.end() ? std::string(actor->GetAka()) : it->second;
}
Actor* BattleLab::Find(std::string_view name) {
    for (const auto& [id, known] : m_names) {
        // Names outlive their actors, so an id whose actor is gone gives null and the search goes
        // on.
        Actor* const actor = known == name ? m_player.FindActor(id) : nullptr;
        if (actor) return actor;
    }
    return nullptr;
}
// A second one of its kind is "Snicker 2".
void BattleLab::Listen(Actor* actor) {
    const std::string name(actor->GetAka());
    int number = 1;
    // With "Snicker" and "Snicker 2" known, both count and the next is "Snicker 3". The space
    // keeps a longer name with the same beginning from counting. As names are kept, a number isn't
    // given twice.
    for (const auto& [id, known] : m_names)
        number += known == name || known.starts_with(name + " ");
    m_names[actor->GetActorId()] = number == 1 ? name : name + " " + std::to_string(number);
    // Only the story is optional; the name was stored first because Find needs it either way.
    if (!m_options.m_isStoryOn) return;

    actor->OnRecive<ActorPutOnEvent>([this](auto& event) { Tell(NameOf(event.Sender) + " comes"); })
        .EndWith(m_listeners);
    actor->OnRecive<ActorPutDownEvent>([this](auto& event) { Tell(NameOf(event.Sender) + " leaves"); })
        .EndWith(m_listeners);
    actor
        ->OnRecive<ActorPostBeHurtEvent>([this](auto& event) {
            const bool isMiss = event.Damage->DamageResult == DamageResult::Miss;
            Tell(NameOf(event.Source) + (isMiss ? " misses " : " hits ") + NameOf(event.Sender) + " " +
                 std::to_string(static_cast<int>(event.Damage->Value)));
        })
        .EndWith(m_listeners);
    actor
        ->OnRecive<ActorPreBeHealEvent>([this](auto& event) {
            Tell(NameOf(event.Source) + " heals " + NameOf(event.Sender) + " " +
                 std::to_string(static_cast<int>(event.Heal->FinalValue())));
        })
        .EndWith(m_listeners);
    // The name is copied when listening begins, as this callback takes only the status and the
    // caster from the event.
    actor
        ->OnRecive<ActorPreAddStatusEvent>([this, self = NameOf(actor)](auto& event) {
            Tell(self + " gets " + std::to_string(event.Status->GetConfigId()) + " from " +
                 NameOf(event.Caster));
        })
        .EndWith(m_listeners);
    // A cast is recognised by energy falling to 0 right after being full: 100 of 100 sets the
    // flag, the following 0 tells it and clears it. A 0 reached from below full is no cast, and an
    // actor without maximum energy is never full. The flag is shared because it has to last
    // between events.
    const auto wasFull = std::make_shared<bool>(false);
    actor
        ->OnRecive<ActorPropertyEpChangedEvent>([this, wasFull](auto& event) {
            if (event.CurValue == 0 && *wasFull) Tell(NameOf(event.Sender) + " casts");
            *wasFull = event.MaxEP > 0 && event.CurValue >= event.MaxEP;
        })
        .EndWith(m_listeners);
    actor
        ->OnRecive<ActorDiedEvent>(
            [this](auto& event) { Tell(NameOf(event.Sender) + " dies by " + NameOf(event.Killer)); })
        .EndWith(m_listeners);
    actor->OnRecive<ActorRevivedEvent>([this](auto& event) { Tell(NameOf(event.Sender) + " is back"); })
        .EndWith(m_listeners);
    actor
        ->OnRecive<ActorArrivalTerminalEvent>([this](auto& event) {
            Tell(NameOf(event.Sender) + " takes " + std::to_string(event.Hurt) + " off the crystal");
        })
        .EndWith(m_listeners);
}

uint32_t BattleLab::Checksum() const {
    // A 32-bit FNV-1a hash: each byte is mixed in by xor and then multiplied, so the order of
    // actors and values counts too.
    uint32_t sum = 2166136261u;
    const auto add = [&](auto value) {
        // Takes the raw bytes, so floats must agree to the last bit. Pass single numbers only, as
        // padding in a struct would bring in stray bytes.
        unsigned char bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        for (const unsigned char byte : bytes)
            sum = (sum ^ byte) * 16777619u;
    };
    // The const is cast away only to reach the actor list; the loop just reads from it.
    for (Actor* actor : const_cast<PVEPlayer&>(m_player).GetActorManager()->GetUpdateList()) {
        add(actor->GetActorId());
        const ActorProperty* const numbers = actor->GetActorProperty();
        // An actor without properties adds his id alone.
        if (!numbers) continue;
        const Vec3 place = actor->GetPosition();
        add(place.x);
        add(place.y);
        add(place.z);
        add(numbers->GetFinalHp());
        add(numbers->GetFinalEP());
    }
    return sum;
}

}  // namespace VelmorGames
