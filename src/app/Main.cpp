#include "app/Game.h"
#include "look/RegisterLook.h"
#include "platform/app/Program.h"

int main(int argc, char** argv) {
    const std::optional<platform::ProgramOptions> options = platform::ProgramOptions::Parse(argc, argv, {{"--level", "NUMBER"}});
    if (!options) return 2;
    look::RegisterLook();
    const int result = platform::RunProgram("Velmor", *options, [&] { VelmorGames::StartGame(options->Own("--level")); });
    VelmorGames::EndGame();
    return result;
}
