/*
 * Ties a hero's skill to its configuration rows. The constructor finds the skill's own row and
 * then lets SetLevel pick the rows of the level and of the one after it, so a later level change
 * takes the same path.
 */
#include "session/model/Skill.h"

#include <limits>

#include "config/ConfigManager.h"

namespace VelmorGames {

Skill::Skill(int32_t id, int32_t level, bool isUnlock) {
    Id = id;
    m_template = ConfigManager::Instance().FindSkillTemplate(id);
    if (!m_template) return;
    ConfigId = m_template->Id;
    // Level 0 outranks `isUnlock`: level 0 with `isUnlock` true still gives kLock.
    if (level == 0) {
        state = State::kLock;
    } else {
        state = isUnlock ? State::kUnLock : State::kUnlocked;
    }
    SetLevel(level);
}

std::shared_ptr<Skill> Skill::CreateFromTemplate(int32_t configId) {
    if (!ConfigManager::Instance().FindSkillTemplate(configId)) return nullptr;
    return std::make_shared<Skill>(configId, 1, false);
}

void Skill::SetLevel(int32_t level) {
    const ConfigManager& config = ConfigManager::Instance();
    m_level = level;
    // The old row stays when none is found. Going from 4 to a last level 5 finds no row 6, so the
    // next-level row remains that of level 5.
    if (const auto* const row = config.FindSkillLevelTemplate(Id, level)) m_levelTemplate = row;
    // `level + 1` below would overflow here, which is undefined for signed integers.
    if (level == std::numeric_limits<int32_t>::max()) return;  // out of another player's record
    if (const auto* const row = config.FindSkillLevelTemplate(Id, level + 1)) m_nextLevelTemplate = row;
}

}  // namespace VelmorGames
