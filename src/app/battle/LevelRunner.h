#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "battle/actors/PropertyModifier.h"
#include "framework/kernel/GameComponent.h"
#include "framework/services/DebugLogger.h"
#include "platform/template/Description.h"
#include "session/interfaces/SceneFlow.h"

namespace VelmorGames {

class Me;
struct LevelDesign;

// Plays one level without login, lobby or server: ./play --level 510103. Wherever the player would go afterwards, the
// level begins anew. What it doesn't find on the command line it takes from the settings, under the keys below.
class LevelRunner : public GameComponent, public SceneFlow {
    VELMOR_CLASS(LevelRunner);

    static constexpr const char* TEST_LEVEL = "TestLevel";
    static constexpr const char* TEST_CARDS = "TestCards";  // JSON: {"CardDatas": [...]}
    static constexpr const char* TEST_RECORD_DIR = "TestRecordDir";
    static constexpr const char* TEST_RECORD_NAME = "TestRecordName";

    struct CardData {
        int Id = 0;
        int Level = 1;
        int Quality = 0;             // at least
        bool SycnSkillLevel = true;  // skills as a hero of this level has them; else by the numbers
        std::vector<int> SkillsLevel;
        bool SyncEquip = false;
        std::vector<int> EquipsQuality, EquipsStar;  // by slot; quality 0 for none
        int RelicId = 0, RelicStar = 0;
        void Describe(Description& d);
    };

    void SetLevel(std::string level) { m_level = std::move(level); }
    void AddCard(int id, int level);
    // What this hero's numbers are changed by; null for nothing.
    const std::vector<PropertyModifier>* GetPropertyModifiers(int cardId) const;

    // --- Where the game would go
    void OpenEntry() override;
    void OpenLobby(const std::string& screen) override;

    void OnCreated() override;

private:
    void StartLevel();
    void StartStage(const LevelDesign& design, const std::string& path);
    void StartArena(const LevelDesign& design, const std::string& path);
    template <class Settings>
    static std::shared_ptr<Settings> MakeSettings(const LevelDesign& design, const std::string& path);
    void BuildPlayer(int level);
    void GiveCard(Me& me, const CardData& data) const;
    static std::vector<uint8_t> ReadReport();

    const DebugLogger m_logger{"LevelRunner"};
    std::string m_level;
    std::vector<CardData> m_card;
    std::map<int, std::vector<PropertyModifier>> m_propertyModifiers;  // by hero
    int m_fights = 0;                                                  // each with its own luck
};

}  // namespace VelmorGames
