#pragma once

#include <string>

#include "platform/template/Description.h"

namespace VelmorGames {

// What of the shipped "Config.json" concerns the way into the game alone.
struct StartConfig {
    bool EnableTestLogin = false;  // with a bare account name at a server's address, for its developers
    std::string PatchKey;          // the public key of those who sign patches, in Base64

    static StartConfig Read();
    void Describe(platform::Description& d);
};

}  // namespace VelmorGames
