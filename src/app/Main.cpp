/*
 * Reads the command line, runs the platform's program with the game as its start, and clears the
 * game away afterwards.
 */
#include <algorithm>
#include <cstdio>

#include "app/Game.h"
#include "look/RegisterLook.h"
#include "platform/app/Program.h"

int main(int argc, char** argv) {
    const std::optional<platform::ProgramOptions> options =
        platform::ProgramOptions::Parse(argc, argv, {{"--level", "NUMBER"}, {"--scene", "NAME"}});
    if (!options) return 2;
    const std::string scene = options->Own("--scene");
    // Only extra scenes may be named; anything else ends with code 2 before the platform starts.
    if (!scene.empty() &&
        std::ranges::find(VelmorGames::ExtraScenes(), scene) == VelmorGames::ExtraScenes().end()) {
        std::fprintf(stderr, "There is no scene \"%s\" to begin with.\n", scene.c_str());
        return 2;
    }
    look::RegisterLook();
    const int result = platform::RunProgram("Velmor", *options,
                                            [&] { VelmorGames::StartGame(options->Own("--level"), scene); });
    VelmorGames::EndGame();
    return result;
}
