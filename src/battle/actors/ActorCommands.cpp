/*
 * Turns a wave's command text into a command object. ParseType looks for the name first and then
 * reads a number, and Create goes on only with StandBy, whose TryParseAttr must read the time:
 * "StandBy" with "1500" gives a Duration of 1500. Clone serves ability orders that already exist.
 */
#include "battle/actors/ActorCommands.h"

#include "battle/ParseNumber.h"

namespace VelmorGames {

namespace {
struct CommandName {
    std::string_view m_name;
    CommandType m_type;
};
constexpr CommandName COMMAND_NAMES[] = {
    {"Unknow", CommandType::Unknow},     {"UseAbility", CommandType::UseAbility},
    {"StandBy", CommandType::StandBy},   {"ReverseBack", CommandType::ReverseBack},
    {"Teleport", CommandType::Teleport}, {"Summon", CommandType::Summon},
    {"Repatrol", CommandType::Repatrol}, {"MoveTo", CommandType::MoveTo},
    {"PutOn", CommandType::PutOn},       {"PutOff", CommandType::PutOff},
};

CommandType ParseType(std::string_view text) {
    for (const CommandName& row : COMMAND_NAMES) {
        if (row.m_name == text) return row.m_type;
    }
    int32_t value = 0;
    // The number is cast without a range check, so the result may match no row of the table.
    return ParseNumber(text, value) ? static_cast<CommandType>(value) : CommandType::Unknow;
}
}  // namespace

ActorCommandPtr ActorCommand::Create(std::string_view command, std::string_view attr) {
    if (ParseType(command) != CommandType::StandBy) return nullptr;
    auto standBy = std::make_shared<ActorStandByCommand>();
    return standBy->TryParseAttr(attr) ? standBy : nullptr;
}

bool ActorStandByCommand::TryParseAttr(std::string_view attr) {
    return ParseNumber(attr, Duration);
}

std::shared_ptr<ActorUseAbilityCommand> ActorUseAbilityCommand::Clone() const {
    auto copy = std::make_shared<ActorUseAbilityCommand>(*this);
    // Sender, frame and actor belong to one giving of the order; ability, target and position
    // stay.
    copy->PlayerId = 0;
    copy->FrameCount = 0;
    copy->ActorId = 0;
    return copy;
}

}  // namespace VelmorGames
