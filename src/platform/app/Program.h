#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/math/Vec.h"

namespace platform {

// What the command line of the game and its tools understands.
//
//   --size 540x960      of the window, or of the picture when headless
//   --headless          no window, no sound
//   --seconds 5         ends by itself
//   --screenshot FILE   keeps the last frame as a PNG
//   --verbose           shows the log, which otherwise only goes to its file
struct ProgramOptions {
    Int2 m_size{540, 960};
    bool m_isSizeGiven = false;  // otherwise a window fits its screen
    bool m_isHeadless = false;
    float m_seconds = 0;  // 0: until the player leaves
    std::string m_screenshot;
    bool m_isVerbose = false;

    // Options of the program's own, each with a value: its name, and what the value is.
    using OwnOptions = std::vector<std::pair<std::string, std::string>>;
    // Empty when it wasn't given.
    std::string Own(const std::string& name) const;

    // Nothing, with the reason and the options on standard error, for any other words.
    static std::optional<ProgramOptions> Parse(int argc, const char* const* argv, const OwnOptions& own = {});

private:
    std::map<std::string, std::string> m_own;
};

// Starts the platform with the real devices, calls `start`, and runs frames until somebody quits.
// Returns the program's exit code; a headless run during which an exception was logged has failed.
int RunProgram(const std::string& title, const ProgramOptions& options, const std::function<void()>& start);

}  // namespace platform
