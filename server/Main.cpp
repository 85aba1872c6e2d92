// The server's program.
//
//     velmor-server [--player FILE] [--listen ADDRESS] [--login-port N] [--game-port N]
//                   [--start first-evening|advanced] [--holder AGE,MINUTES,SPENT] [--run PROGRAM WORDS...]
//
// Without --player it forgets everybody when it ends. --holder puts the rules for minors in force, for somebody of
// that age who has played and spent so much already.
//
// It ends when it is told to, or with the program that it runs. That one finds it through VELMOR_SERVER.

#include <fcntl.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <stdexcept>
#include <string>

#include "codec/ProtoHelper.h"
#include "server/Server.h"

using namespace VelmorGames;
using namespace VelmorGames::LocalServer;

namespace {

// The build puts it beside the program.
std::string ShippedFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "shipped";
}

void SetCipher(const std::string& shippedFolder) {
    std::ifstream file(shippedFolder + "/Config.json");
    const std::string config(std::istreambuf_iterator<char>(file), {});
    if (!Network::ProtoHelper::SetCipherFromConfig(config)) {
        throw std::runtime_error(shippedFolder + "/Config.json gives no wire key.");
    }
}

// Each running server has a player to itself: "player", or "player-2" while that one is in use.
// The claim lasts as long as the process.
std::string ClaimPlayer(const std::string& path) {
    if (path.empty()) return path;
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    std::error_code problem;           // then the lock can't be made either
    const mode_t usual = umask(0077);  // nobody else looks into what it makes
    if (!folder.empty()) std::filesystem::create_directories(folder, problem);
    umask(usual);
    for (int number = 1; number <= 100; ++number) {
        const std::string own = number == 1 ? path : path + "-" + std::to_string(number);
        const int lock = open((own + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (lock < 0) throw std::runtime_error("can't write below " + folder.string());
        if (flock(lock, LOCK_EX | LOCK_NB) == 0) return own;
        close(lock);
    }
    throw std::runtime_error("all players are in use");
}

ServerOptions::Start ReadStart(const std::string& text) {
    if (text == "advanced") return ServerOptions::Start::Advanced;
    if (text == "first-evening") return ServerOptions::Start::FirstEvening;
    throw std::runtime_error("--start is \"advanced\" or \"first-evening\", not \"" + text + "\"");
}

// "12,80,150"
std::optional<Holder> ReadHolder(const std::string& text) {
    if (text.empty()) return std::nullopt;
    Holder holder;
    if (std::sscanf(text.c_str(), "%d,%d,%d", &holder.m_age, &holder.m_minutes, &holder.m_spent) < 1)
        throw std::runtime_error("\"" + text + "\" tells no age");
    return holder;
}

pid_t RunProgram(char** words) {
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);
    pid_t process = 0;
    const int error = posix_spawnp(&process, words[0], nullptr, &attributes, words, environ);
    posix_spawnattr_destroy(&attributes);
    if (error != 0) throw std::runtime_error(std::string("can't start ") + words[0]);
    return process;
}

// Until somebody ends the server, or its program has ended; then with that one's exit code.
int WaitForTheEnd(const sigset_t& signals, pid_t program) {
    for (;;) {
        int signal = 0;
        sigwait(&signals, &signal);
        if (signal != SIGCHLD) {
            if (!program) return 0;
            kill(program, SIGTERM);
            continue;
        }
        int status = 0;
        if (waitpid(program, &status, WNOHANG) == program) {
            return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
        }
    }
}

}  // namespace

int main(int argc, char** argv) {
    std::map<std::string, std::string> words = {
        {"--player", ""},     {"--listen", "127.0.0.1"},    {"--login-port", "0"},
        {"--game-port", "0"}, {"--start", "first-evening"}, {"--holder", ""}};
    char** program = nullptr;
    for (int i = 1; i < argc && !program; i += 2) {
        const auto word = words.find(argv[i]);
        if (i + 1 == argc || (word == words.end() && std::string(argv[i]) != "--run")) {
            std::fprintf(stderr, "velmor-server: what is meant by \"%s\"?\noptions:", argv[i]);
            for (const auto& [known, value] : words)
                std::fprintf(stderr, " %s", known.c_str());
            std::fprintf(stderr, " --run\n");
            return 2;
        }
        if (word == words.end()) {
            program = argv + i + 1;
        } else {
            word->second = argv[i + 1];
        }
    }

    // Before any thread begins, so that only sigwait sees them.
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGINT, SIGTERM, SIGCHLD})
        sigaddset(&signals, signal);
    // Unless it has been begun to outlive its terminal.
    if (std::signal(SIGHUP, SIG_DFL) == SIG_IGN) {
        std::signal(SIGHUP, SIG_IGN);
    } else {
        sigaddset(&signals, SIGHUP);
    }
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    std::signal(SIGPIPE, [](int) {});  // its lines may go where nobody reads any more

    try {
        const std::string shipped = ShippedFolder();
        SetCipher(shipped);
        const std::string player = ClaimPlayer(words["--player"]);
        Server server({.m_shippedFolder = shipped,
                       .m_playerFile = player,
                       .m_address = words["--listen"],
                       .m_loginPort = std::atoi(words["--login-port"].c_str()),
                       .m_gamePort = std::atoi(words["--game-port"].c_str()),
                       .m_start = ReadStart(words["--start"]),
                       .m_holder = ReadHolder(words["--holder"]),
                       .m_log = [](const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); }});
        server.Start();
        const std::string address =
            "http://" + words["--listen"] + ":" + std::to_string(server.LoginPort()) + "/";
        std::printf("The server listens at %s\n", address.c_str());
        if (!player.empty()) std::printf("The player is kept in %s\n", player.c_str());
        std::fflush(stdout);
        setenv("VELMOR_SERVER", address.c_str(), 1);
        const int result = WaitForTheEnd(signals, program ? RunProgram(program) : 0);
        server.Stop();
        return result;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "velmor-server: %s\n", error.what());
        return 1;
    }
}
