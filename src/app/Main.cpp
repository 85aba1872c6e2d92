#include "app/Game.h"
#include "platform/app/Program.h"

int main(int argc, char** argv) {
    const std::optional<platform::ProgramOptions> options = platform::ProgramOptions::Parse(argc, argv);
    if (!options) return 2;
    const int result = platform::RunProgram("Velmor", *options, VelmorGames::StartGame);
    VelmorGames::EndGame();
    return result;
}
