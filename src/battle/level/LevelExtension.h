#pragma once

#include <functional>
#include <memory>
#include <string>

namespace pugi {
class xml_node;
}

namespace VelmorGames {

// What a level brings along: props that the player can place, and buffs for everybody. A plain one has no kind.
struct LevelExtension {
    LevelExtension() : LevelExtension("扩展") {}
    virtual ~LevelExtension() = default;
    // By the class that the element names; throws LevelError for an unknown one.
    static std::shared_ptr<LevelExtension> CteateAndDeserialize(pugi::xml_node element);
    virtual pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    virtual void Deserialize(pugi::xml_node element);
    virtual std::shared_ptr<LevelExtension> Clone() const { return std::make_shared<LevelExtension>(*this); }
    virtual std::string ToString() const { return Name; }
    // Another one for each that lives.
    size_t GetInstanceID() const { return std::hash<const LevelExtension*>()(this); }

    std::string Name;  // of the kind
    int Cost = 0;
    int Cooltime = 0;
    int Max = 0;           // how often in one battle
    bool IsDelay = false;  // comes when its story is told

protected:
    explicit LevelExtension(const char* name) : Name(name) {}
    virtual const char* ClassOfDocument() const { return "VelmorGames.TowerDefense.LevelExtension"; }
};

struct LevelExtensionBox : LevelExtension {
    LevelExtensionBox() : LevelExtension("箱子") {}
    std::shared_ptr<LevelExtension> Clone() const override {
        return std::make_shared<LevelExtensionBox>(*this);
    }

protected:
    const char* ClassOfDocument() const override { return "VelmorGames.TowerDefense.LevelExtensionBox"; }
};

struct LevelExtensionBuff : LevelExtension {
    LevelExtensionBuff() : LevelExtension("光环") {}
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const override;
    void Deserialize(pugi::xml_node element) override;
    std::shared_ptr<LevelExtension> Clone() const override {
        return std::make_shared<LevelExtensionBuff>(*this);
    }
    std::string ToString() const override;

    int BuffType = 0;
    int UseTarget = 0;
    int PersistTime = 0;  // ms
    int Param1 = 0, Param2 = 0;

protected:
    const char* ClassOfDocument() const override { return "VelmorGames.TowerDefense.LevelExtensionBuff"; }
};

struct LevelExtensionTrap : LevelExtension {
    LevelExtensionTrap() : LevelExtension("陷阱") {}
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const override;
    void Deserialize(pugi::xml_node element) override;
    std::shared_ptr<LevelExtension> Clone() const override {
        return std::make_shared<LevelExtensionTrap>(*this);
    }

    int Id = 0;  // a row of the trap table; below 1 what follows counts
    int EffectHolding = 0, EffectExplode = 0, PersistTime = 0, CheckInterval = 0, ImpactRange = 0;
    int Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0, AttackType = 0;

protected:
    const char* ClassOfDocument() const override { return "VelmorGames.TowerDefense.LevelExtensionTrap"; }
};

}  // namespace VelmorGames
