#include "battle/actors/ActorCommands.h"

#include <charconv>
#include <optional>

namespace VelmorGames {

namespace {
struct CommandName {
    std::string_view m_name;
    CommandType m_type;
};
constexpr CommandName COMMAND_NAMES[] = {
    {"Unknow", CommandType::Unknow},         {"UseAbility", CommandType::UseAbility},
    {"StandBy", CommandType::StandBy},       {"ReverseBack", CommandType::ReverseBack},
    {"Teleport", CommandType::Teleport},     {"Summon", CommandType::Summon},
    {"Repatrol", CommandType::Repatrol},     {"MoveTo", CommandType::MoveTo},
    {"PutOn", CommandType::PutOn},           {"PutOff", CommandType::PutOff},
};

template <class T>
std::optional<T> ParseWhole(std::string_view text) {
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return std::nullopt;
    return value;
}

CommandType ParseType(std::string_view text) {
    for (const CommandName& row : COMMAND_NAMES) {
        if (row.m_name == text) return row.m_type;
    }
    return static_cast<CommandType>(ParseWhole<int32_t>(text).value_or(0));
}
}  // namespace

ActorCommandPtr ActorCommand::Create(std::string_view command, std::string_view attr) {
    if (ParseType(command) != CommandType::StandBy) return nullptr;
    auto standBy = std::make_shared<ActorStandByCommand>();
    return standBy->TryParseAttr(attr) ? standBy : nullptr;
}

bool ActorStandByCommand::TryParseAttr(std::string_view attr) {
    const auto duration = ParseWhole<uint32_t>(attr);
    if (duration) Duration = *duration;
    return duration.has_value();
}

std::shared_ptr<ActorUseAbilityCommand> ActorUseAbilityCommand::Clone() const {
    auto copy = std::make_shared<ActorUseAbilityCommand>(*this);
    copy->PlayerId = 0;
    copy->FrameCount = 0;
    copy->ActorId = 0;
    return copy;
}

}  // namespace VelmorGames
