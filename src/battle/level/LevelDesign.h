#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "battle/actors/PropertyModifier.h"
#include "battle/level/LevelExtension.h"
#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/object/Ref.h"

// A level document in memory: field, what stands on it, the monsters' ways, and when they come. Documents are made
// by content/tools/levels.py; whatever isn't sound throws a LevelError, and nothing is read.
namespace VelmorGames {

using platform::Int2;

class LevelRule;
struct LevelTheme;
namespace LevelContents {
class SlotContent;
}

struct LevelError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// A named value: a number, a cell and a text.
struct LevelParameter {
    explicit LevelParameter(std::string parameter = {}) : name(std::move(parameter)) {}
    static LevelParameter Deserialize(pugi::xml_node element);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* elementName) const;
    int Int() const;
    void SetInt(int value) { Float = static_cast<float>(value); }
    bool Bool() const { return Float == 1; }
    void SetBool(bool value) { Float = value ? 1.0f : 0.0f; }

    std::string name;
    float Float = 0;
    Int2 Coordinate;
    std::string Text;
};

// What stands on a cell. Its name is that of a template of the level's theme.
struct SlotContentSetting {
    enum class Type { Chip = 0, Block = 1, Modifier = 2, Unknown = 3 };

    SlotContentSetting() = default;
    SlotContentSetting(std::string name, Type type) : Name(std::move(name)), ContentType(type) {}
    static SlotContentSetting Deserialize(pugi::xml_node element);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    // Made when it is missing.
    LevelParameter& operator[](std::string_view name);
    bool HasParameter(std::string_view name) const;
    // What a piece of the scene is in a document; Unknown for null.
    static Type GetContentType(const LevelContents::SlotContent* content);

    std::string Name;
    Type ContentType = Type::Unknown;
    std::vector<LevelParameter> parameters;
};

struct SlotSetting {
    using ContentType = SlotContentSetting::Type;

    SlotSetting() = default;
    explicit SlotSetting(Int2 position) : Position(position) {}
    SlotSetting(int x, int y) : Position{x, y} {}
    static SlotSetting Deserialize(pugi::xml_node element);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    // With the first chip and the first block alone, at the end of its contents.
    SlotSetting Clone() const;

    // The first content of its kind, or null. Setting one takes the others of its kind away.
    const SlotContentSetting* Chip() const { return First(ContentType::Chip); }
    const SlotContentSetting* Block() const { return First(ContentType::Block); }
    const SlotContentSetting* Modifier() const { return First(ContentType::Modifier); }
    void SetChip(std::optional<SlotContentSetting> content) {
        SetOnly(ContentType::Chip, std::move(content));
    }
    void SetBlock(std::optional<SlotContentSetting> content) {
        SetOnly(ContentType::Block, std::move(content));
    }
    void SetModifier(std::optional<SlotContentSetting> content) {
        SetOnly(ContentType::Modifier, std::move(content));
    }
    // Block, else modifier, else chip.
    const SlotContentSetting* Current() const;
    bool HasContent(std::string_view name) const { return GetSlotContent(name) != nullptr; }
    const SlotContentSetting* GetSlotContent(std::string_view name) const;

    bool IsActive = false;  // else the cell is a wall
    Int2 Position;
    std::vector<SlotContentSetting> Content;

private:
    const SlotContentSetting* First(ContentType type) const;
    void SetOnly(ContentType type, std::optional<SlotContentSetting> content);
};

// One thing on several cells.
struct BigObjectSetting {
    static BigObjectSetting Deserialize(pugi::xml_node element);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    Int2 Position;
    SlotContentSetting Content;
};

struct LanePointParameter {
    Int2 Position;
};

// The way that monsters walk.
struct LaneSetting {
    explicit LaneSetting(int id = 0) : LaneId(id) {}
    explicit LaneSetting(Int2 position) : Points{{position}} {}
    static LaneSetting Deserialize(pugi::xml_node element);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    // For the other half of an arena.
    LaneSetting Flip(int width, int height) const;
    Int2 StartPosition() const;  // (0, 0) without one

    int LaneId = 0;
    bool EnablePathfinding = false;  // its points can't be built upon
    platform::Colour LineColor{1, 1, 1, 1};
    int StartIndex = 0, EndIndex = 0;
    std::vector<LanePointParameter> Points;
    std::optional<SlotContentSetting> Content;
    int StartTime = 0;  // ms: its first wave's, once the grid knows it
    Int2 Position;
};

struct CommandSetting {
    static CommandSetting Deserialize(pugi::xml_node element);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    int Delay = 0;  // ms after the unit begins
    std::string CommandStr, CommandAttr;
};

// Some monsters of one kind, one after another.
struct WaveSetting {
    static WaveSetting Deserialize(pugi::xml_node element);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;

    int WaveId = 0;
    int LaneId = 0;
    int MonsterId = 0;
    int MonsterLevel = 0;
    int MonsterCount = 0;
    int StartTime = 0;      // ms
    int SpawnInterval = 0;  // ms
    bool SpawnManual = false;
    bool ShowWarning = false;
    int RewardCost = 0;
    int TreasureId = 0;         // above 0: treasures in place of monsters
    int TreasureAliveTime = 0;  // ms
    int SkillRange = 0;
    bool UseInternalProperty = false;  // the modifiers below are its numbers, not the monster level's
    std::vector<int> SkillIds;         // written, never read
    std::vector<PropertyModifier> PropertyModifiers;
    std::vector<CommandSetting> Commands;
};

// A rectangle of cells, all bounds included.
struct LevelArea {
    Int2 Position;
    Int2 Size{1, 1};

    int Left() const { return Position.x; }
    int Down() const { return Position.y; }
    int Right() const { return Position.x + Size.x - 1; }
    int Up() const { return Position.y + Size.y - 1; }
    int Width() const { return Size.x; }
    int Height() const { return Size.y; }
    bool IsItInclude(Int2 cell) const;
    bool IsItInclude(const LevelArea& area) const;
    bool IsItIntersect(const LevelArea& area) const;
    bool operator==(const LevelArea&) const = default;
    LevelArea GetClone() const { return *this; }
    std::string ToString() const;
    std::vector<Int2> GetPoints() const;
};

struct LevelDesign {
    static constexpr int MIN_SIZE = 4, MAX_SIZE = 12;  // of the design tool
    // What a document may ask for.
    static constexpr int MIN_FIELD = 2, MAX_FIELD = 64, MAX_MONSTERS = 2000;

    static std::shared_ptr<LevelDesign> Deserialize(pugi::xml_node root);
    static std::shared_ptr<LevelDesign> Parse(std::string_view document);
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    std::string ToText() const;
    // With records of its own.
    std::shared_ptr<LevelDesign> Clone() const;
    int Width() const { return FieldSize.x; }
    int Height() const { return FieldSize.y; }
    VelmorGames::LevelArea LevelArea() const { return {{0, 0}, FieldSize}; }
    // The first extension of this kind, or null.
    template <class T>
    T* FindExtension() const {
        for (const auto& extension : Extensions) {
            if (auto* const found = dynamic_cast<T*>(extension.get())) return found;
        }
        return nullptr;
    }

    // Linked while a level is laid out. Written by their names; a document that was read has none.
    std::shared_ptr<const LevelTheme> Theme;
    platform::Ref<LevelRule> Type;

    std::string ThemePath;
    int Number = 0;
    Int2 FieldSize{7, 11};
    std::string Path;
    int CostGrowSpeed = 0;  // ms for one
    int CostInitial = 0;
    int CostMax = 99;
    int MaxHero = 0;
    int CrystalLevel = 0;
    int DuplicateID = 0;
    std::string SceneName;
    bool IsBaked = false;
    int RecommendedLevel = 0;
    std::vector<LevelParameter> Parameters;
    std::vector<SlotSetting> SlotSettings;
    std::vector<BigObjectSetting> BigObjectSettings;
    std::vector<LaneSetting> LaneSettings;
    std::vector<WaveSetting> WaveSettings;
    std::vector<std::shared_ptr<LevelExtension>> Extensions;
};

}  // namespace VelmorGames
