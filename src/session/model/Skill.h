#pragma once

#include "session/model/Item.h"
#include "tables/skills.h"

namespace VelmorGames {

class Card;

// A hero's skill.
class Skill : public Item {
public:
    enum class State { kNone = 0, kLock = 1, kUnLock = 2, kUnlocked = 3 };

    // `isUnlock`: just unlocked, so that the screen can make something of it. For an unknown id only Id is
    // set.
    Skill(int32_t id, int32_t level, bool isUnlock);
    // At level 1. Null for an unknown id.
    static std::shared_ptr<Skill> CreateFromTemplate(int32_t configId);

    // Where it belongs on the card; 0 without a record.
    int32_t Slot() const { return m_template ? m_template->AbilityIndex : 0; }
    int32_t Level() const { return m_level; }
    void SetLevel(int32_t level);
    void SetState(State value) { state = value; }

    // Null for an unknown skill.
    const Template::SkillTemplate* Template() const { return m_template; }
    // Of this level and of the next. A level without a row leaves the one from before.
    const Template::SkillLevelTemplate* LevelTemplate() const { return m_levelTemplate; }
    const Template::SkillLevelTemplate* NextLevelTemplate() const { return m_nextLevelTemplate; }

    State state = State::kNone;
    std::weak_ptr<Card> Owner;

private:
    const Template::SkillTemplate* m_template = nullptr;
    const Template::SkillLevelTemplate* m_levelTemplate = nullptr;
    const Template::SkillLevelTemplate* m_nextLevelTemplate = nullptr;
    int32_t m_level = 0;
};

}  // namespace VelmorGames
