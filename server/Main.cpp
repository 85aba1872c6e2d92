#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <fstream>
#include <iterator>
#include <map>
#include <string>

#include "codec/ProtoHelper.h"
#include "server/Server.h"

using namespace VelmorGames;
using namespace VelmorGames::LocalServer;

namespace {

constexpr const char* USAGE =
    "usage: velmor-server --shipped FOLDER [--player FILE] [--listen ADDRESS] [--login-port N] [--game-port "
    "N]\n"
    "                     [--start advanced|first-evening]\n";

void SetCipher(const std::string& shippedFolder) {
    std::ifstream file(shippedFolder + "/Config.json");
    const std::string config(std::istreambuf_iterator<char>(file), {});
    if (!Network::ProtoHelper::SetCipherFromConfig(config)) {
        throw std::runtime_error(shippedFolder + "/Config.json gives no wire key.");
    }
}

}  // namespace

int main(int argc, char** argv) {
    std::map<std::string, std::string> words = {{"--shipped", ""},         {"--player", ""},
                                                {"--listen", "127.0.0.1"}, {"--login-port", "0"},
                                                {"--game-port", "0"},      {"--start", "advanced"}};
    for (int i = 1; i < argc; i += 2) {
        const auto word = words.find(argv[i]);
        if (word == words.end() || i + 1 == argc) {
            std::fputs(USAGE, stderr);
            return 2;
        }
        word->second = argv[i + 1];
    }

    // Before any thread begins, so that only sigwait sees them.
    sigset_t ends;
    sigemptyset(&ends);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);

    try {
        SetCipher(words["--shipped"]);
        Server server({.m_shippedFolder = words["--shipped"],
                       .m_playerFile = words["--player"],
                       .m_address = words["--listen"],
                       .m_loginPort = std::atoi(words["--login-port"].c_str()),
                       .m_gamePort = std::atoi(words["--game-port"].c_str()),
                       .m_start = words["--start"] == "first-evening" ? ServerOptions::Start::FirstEvening
                                                                      : ServerOptions::Start::Advanced,
                       .m_log = [](const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); }});
        server.Start();
        std::printf("%s:%d\n", words["--listen"].c_str(), server.LoginPort());
        std::fflush(stdout);
        int signal = 0;
        sigwait(&ends, &signal);
        server.Stop();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "velmor-server: %s\n", error.what());
        return 1;
    }
}
