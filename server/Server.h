#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "codec/ProtoHelper.h"
#include "protocol/draws_tasks.h"
#include "protocol/profile.h"
#include "server/Game.h"

namespace VelmorGames::LocalServer {

class Link;
class PlayerFile;

struct ServerOptions {
    std::string m_shippedFolder = {};     // holds "Tables" and "Config.json"
    std::string m_playerFile = {};        // of the first one; empty: players are forgotten with the server
    std::string m_address = "127.0.0.1";  // where it listens; any other one opens it to the network
    int m_loginPort = 0;                  // 0: a free one
    int m_gamePort = 0;
    std::vector<std::string> m_backups = {"127.0.0.1"};  // further addresses of the game server
    // What the first player begins with: a name of their own to choose and the first evening before them,
    // or a good part of the way behind them. Those who come later begin with the first evening.
    enum class Start { FirstEvening, Advanced } m_start = Start::Advanced;
    std::optional<Holder> m_holder = {};  // puts the rules for minors in force
    Game::Clock m_clock = {};             // the machine's own unless given
    uint32_t m_seed = 0;                  // 0: another one each time
    bool m_hasThread = true;              // else it works in Work() alone
    std::function<void(const std::string&)> m_log = {};
};

// The login server and the game server, on a thread of its own, with one player for each account. The first
// player belongs to whoever logs in first, and an account to the device that it comes from first. The login
// server's port also answers a browser's GET: with the document that names the servers, this one alone.
//
//     Server server({.m_shippedFolder = folder});
//     server.Start();
//     Connect("127.0.0.1", server.LoginPort());
//
// All operations may be called from any thread. The wire cipher is the process's own: see ProtoHelper.
class Server {
public:
    explicit Server(ServerOptions options);
    ~Server();

    // Throws std::runtime_error when it can't listen or read its tables.
    void Start();
    // Keeps the players, or throws when that fails. A stopped server may be started again.
    void Stop();

    int LoginPort() const { return m_loginPort; }
    int GamePort() const { return m_gamePort; }

    // Without a thread of its own: answers all that has arrived and does what is due. Never waits.
    void Work();

    // --- For tests, which want things to go wrong.

    // Ends all connections at once.
    void DropConnections();
    // Answers and pushes wait in order until they are let go.
    void Hold();
    void Release();
    // The next answer to such a request is lost on its way; what it tells of has happened.
    void DropReplyTo(int32_t request);
    // What the next request of this kind gets, which then changes nothing.
    template <Codec::IsRecord Request, Codec::IsRecord Reply>
    void AnswerNext(const Reply& reply) {
        Prepare(Request::MESSAGE_ID, {&Reply::RECORD_TYPE, std::make_shared<Reply>(reply)});
    }
    // How often a message with this id has arrived.
    int CountRequests(int32_t id) const;

    // Sends a message that nobody asked for to the player who logged in last.
    template <Codec::IsRecord T>
    void Push(const T& message) {
        Do([&message](Game& game) { game.Push(message); });
    }
    // Works on that player between two messages, on the first one before any login; new properties are pushed
    // as after an answer.
    void Do(const std::function<void(Game&)>& work);

private:
    using Links = std::vector<std::unique_ptr<Link>>;
    // One player and what they know.
    struct Household {
        std::unique_ptr<Game> m_game;
        std::unique_ptr<PlayerFile> m_file;
        bool m_hasChanged = true;           // since it was saved last, perhaps
        std::string m_enteredSession;       // the last one to be told everything
        std::map<int32_t, int32_t> m_news;  // as the player knows them
        std::vector<int32_t> m_guides;      // the same
        std::map<int32_t, Protocol::TaskItemProto> m_tasks;
        int32_t m_linkLevel = 0;
    };

    void Prepare(int32_t request, Network::NetMessage reply);
    void Run();
    // One time through all connections, after at most `waitMs`. False when there was nothing to hear.
    bool Round(std::unique_lock<std::mutex>& lock, int waitMs);
    void Listen();
    void Accept(int listener, bool isGame);
    // False when the connection is to end.
    bool Serve(Link& link, bool hasInput);
    void OnLoginMessage(Link& link, const Network::NetMessage& message);
    void OnGameMessage(Link& link, const Network::NetMessage& message);
    std::string Application(const Link& link, const std::string& version) const;
    void EnterGame(Link& link, const std::string& session);
    void SendFullState(Link& link);
    std::string NewSession(const Link& link);
    // Adds one; where there is no file yet, its player begins.
    Household& Open(const std::string& file, ServerOptions::Start start);
    Household& HouseholdOf(int64_t account);
    void SavePlayers();
    void KeepAtOnce(Household& household);
    void WarnPlayers();
    void Tick(Household& household, bool isHeard);
    void WorkOnGame(Household& household, const std::function<void()>& work);
    void PushNews(Household& household);
    static void AddTaskNews(Household& household, std::vector<Protocol::NewNoticeProto>& notices);
    static void TellLinkedHeroes(Household& household, Link& player);
    Link* FindPlayerLink(const Household& household);
    int64_t Now() const;
    void Wake();
    void Log(const std::string& line);

    const ServerOptions m_options;
    std::atomic<int> m_loginPort = 0, m_gamePort = 0;
    int m_loginListener = -1, m_gameListener = -1, m_wake = -1;
    std::thread m_thread;
    std::atomic<bool> m_isStopping = false;

    // Everything below belongs to whoever holds the lock; the thread lets go of it while it waits.
    mutable std::mutex m_lock;
    std::unique_ptr<Tables> m_tables;
    std::vector<std::unique_ptr<Household>> m_households;  // the first player's is the first
    Household* m_present = nullptr;                        // whose player logged in last
    Links m_links;
    struct Session {
        int64_t m_account;
        std::string m_device, m_language;
    };
    std::map<std::string, Session> m_sessions;
    bool m_isHolding = false;
    std::set<int32_t> m_repliesToDrop;                  // by their requests
    std::map<int32_t, Network::NetMessage> m_prepared;  // by request
    std::map<int32_t, int> m_requests;
    int64_t m_lastTick = 0, m_nextSave = 0, m_nextWarning = 0;
    std::string m_trouble;  // why the players aren't kept, as it was last told
};

}  // namespace VelmorGames::LocalServer
