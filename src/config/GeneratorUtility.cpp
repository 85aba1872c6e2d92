/*
 * Decodes table rows into records and initialises them, queuing the steps that must wait until
 * InvokeDelayInitAction runs them.
 */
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
    // With no list left, queuing in Read throws at value() until a restart.
    DelayInitAction.reset();
}

void GeneratorUtility::Read(const RowType& type, void* first, std::span<const Codec::ByteView> rows) {
    const auto record = [&](size_t i) { return static_cast<char*>(first) + i * type.m_size; };
    for (size_t i = 0; i < rows.size(); ++i)
        Codec::DecodeInto(*type.m_record, type.m_fields(record(i)), rows[i]);
    // Every row is decoded before the first m_init runs.
    for (size_t i = 0; i < rows.size(); ++i)
        type.m_init(record(i));
    for (size_t i = 0; i < rows.size(); ++i) {
        // The queue holds bare pointers, so records must stay put until it has run.
        if (IDelayInit* const waiting = type.m_delayInit(record(i)))
            GeneratorConfig::DelayInitAction.value().push_back([waiting] { waiting->DelayInit(); });
    }
}

}  // namespace VelmorGames::ConfigGenerator
