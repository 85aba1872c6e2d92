/*
 * Reads the start-up settings from the configuration built into the program. A missing file leaves
 * the defaults without a word, and a malformed one adds a warning, so the start never stops here.
 */
#include "app/start/StartConfig.h"

#include "framework/services/DebugLogger.h"
#include "framework/services/GameSettings.h"
#include "platform/content/Content.h"
#include "platform/data/Records.h"

namespace VelmorGames {

void StartConfig::Describe(platform::Description& d) {
    d.Field("EnableTestLogin", EnableTestLogin).Field("PatchKey", PatchKey);
}

StartConfig StartConfig::Read() {
    StartConfig config;
    try {
        const std::optional<std::string> file = platform::Content::BuiltIn(GameSettings::LOCAL_CONFIG_FILE);
        if (file) platform::FromJson(*file, config);
    } catch (const platform::FormatError& error) {
        DebugLogger("StartConfig").Warning(error.what());
    }
    return config;
}

}  // namespace VelmorGames
