#include "config/GeneratorUtility.h"

namespace VelmorGames::ConfigGenerator {

std::optional<std::vector<std::function<void()>>> GeneratorConfig::DelayInitAction{std::in_place};

void GeneratorConfig::ReStarInvokeDelayInitAction() {
    DelayInitAction.emplace();
}

void GeneratorConfig::InvokeDelayInitAction() {
    if (!DelayInitAction) return;
    for (const std::function<void()>& delayInit : *DelayInitAction)
        delayInit();
    DelayInitAction.reset();
}

}  // namespace VelmorGames::ConfigGenerator
