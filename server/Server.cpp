/*
 * Serves the login port and the game port from one poll loop, which runs in a thread of its own or
 * whenever Work is called. A login message yields a session token, kept in m_sessions; the game
 * connection brings it back, and EnterGame ties that link to the household of the account, which
 * holds one player's game and file. Each Round reads and answers the links, lets the games of
 * those present go on, pushes what has changed and saves about once a second. Shared state is
 * guarded by m_lock, which Round gives up only while it polls. Start has to come before Work and
 * Do.
 */
#include "server/Server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <nlohmann/json.hpp>
#include <random>
#include <sstream>
#include <stdexcept>

#include "protocol/account.h"
#include "protocol/heroes.h"
#include "protocol/login.h"
#include "protocol/profile.h"
#include "server/Answers.h"
#include "server/Link.h"
#include "server/NewPlayer.h"
#include "server/News.h"
#include "server/PlayerFile.h"
#include "server/Records.h"
#include "server/answers/Guides.h"
#include "server/answers/MindLink.h"
#include "server/answers/Tasks.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// Also how long a poll may wait while nobody is logged in.
constexpr int SAVE_INTERVAL_MS = 1000;
// How long a poll waits while somebody is logged in, so that what is due in a game comes in time.
// Without a thread it spaces the rounds in which nothing is heard.
constexpr int TICK_MS = 200;
constexpr int REALM = 10001;
// Login and game links together. Only links without a session are dropped to keep to it.
constexpr size_t MAX_LINKS = 64;
constexpr size_t MOST_PLAYERS = 100;      // each takes room on the disk
constexpr int64_t LOGIN_TIME_MS = 10000;  // then those who haven't logged in have to go

int64_t MachineTime() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

// For what lasts some seconds: nobody sets it back.
int64_t SteadyTime() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

// Reads errno, so nothing that could change it may come between the failed call and this one.
[[noreturn]] void Fail(const std::string& what) {
    throw std::runtime_error(what + ": " + std::strerror(errno));
}

int OpenListener(const std::string& address, int port) {
    // Port 0 is allowed: the system then picks a free one, and Listen reads back which.
    if (port < 0 || port > 65535) throw std::runtime_error("not a port: " + std::to_string(port));
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(uint16_t(port));
    if (inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1) {
        throw std::runtime_error("not a numeric address: " + address);
    }
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int on = 1;
    // Lets a restarted server take the port again while old connections to it are still running
    // out.
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    if (listener < 0 || bind(listener, reinterpret_cast<sockaddr*>(&place), sizeof place) != 0 ||
        listen(listener, SOMAXCONN) != 0) {
        // close may overwrite errno, which Fail still has to report.
        const int error = errno;
        if (listener >= 0) close(listener);
        errno = error;
        Fail("can't listen at " + address + ":" + std::to_string(port));
    }
    return listener;
}

// The port in the result is in network order, so callers turn it round with ntohs.
sockaddr_in OwnPlace(int descriptor) {
    sockaddr_in place{};
    socklen_t size = sizeof place;
    getsockname(descriptor, reinterpret_cast<sockaddr*>(&place), &size);
    return place;
}

// Where this client has reached the server: one that listens everywhere has no address of its own.
std::string AddressFor(const Link& link) {
    char address[INET_ADDRSTRLEN] = "";
    const sockaddr_in place = OwnPlace(link.Descriptor());
    inet_ntop(AF_INET, &place.sin_addr, address, sizeof address);
    return address;
}

constexpr std::string_view LOOPBACK = "127.";

std::string Join(const std::vector<std::string>& texts) {
    std::string joined;
    for (const std::string& text : texts)
        joined += (joined.empty() ? "" : ",") + text;
    return joined;
}

// The -1 makes a second call harmless, and for m_wake it is also the sign that the server isn't
// running.
void CloseDescriptor(int& descriptor) {
    if (descriptor >= 0) close(descriptor);
    descriptor = -1;
}

// The platform's number of the account, which stands in a record of its own; of a bare name one that is made
// of it. Below 0 is nobody's.
int64_t AccountIn(const std::string& token) {
    // The stream operator reads one JSON value and stops, so the parts behind the account don't
    // disturb it. What can't be parsed, isn't an object or has a gss_uid of another type goes on
    // to the hash below.
    std::istringstream text(token);
    try {
        nlohmann::json account;
        text >> account;
        if (account.is_object()) return account.value("gss_uid", int64_t{0});
    } catch (const nlohmann::json::exception&) {
    }
    // The 32-bit FNV-1a hash of the text before the first bar. The same name gives the same
    // account each time, and an unsigned number widened to 64 bits can't fall below 0.
    uint32_t number = 2166136261;
    for (const char letter : token.substr(0, token.find('|')))
        number = (number ^ uint8_t(letter)) * 16777619;
    return number;
}

// The last part of a login tells of the device and its game.
std::string DetailIn(const std::string& token, const char* name) {
    // Parsing is told not to throw. What isn't a JSON object has no members to find, so broken
    // details give an empty text like missing ones.
    const auto details = nlohmann::json::parse(token.substr(token.rfind("||") + 2), nullptr, false);
    const auto detail = details.find(name);
    return detail != details.end() && detail->is_string() ? detail->get<std::string>() : "";
}

std::string NotKept(const std::exception& error) {
    return std::string("The player can't be kept: ") + error.what();
}

}  // namespace

Server::Server(ServerOptions options) : m_options(std::move(options)) {}

Server::~Server() {
    // SavePlayers at the end of Stop can throw, and an exception that left the destructor would
    // end the whole program.
    try {
        Stop();
    } catch (const std::exception& error) {
        Log(NotKept(error));
    }
}

// --- Starting and stopping

void Server::Start() {
    // Listen sets m_wake last, so a descriptor there means that the server is fully up. After a
    // Start that failed on the way it is still -1, and Start can be tried again.
    if (m_wake >= 0) return;
    m_tables = std::make_unique<Tables>(m_options.m_shippedFolder + "/Tables");
    // The household opened next has to be the first in the list, because HouseholdOf gives that
    // one to the first account that comes.
    m_households.clear();
    m_present = &Open(m_options.m_playerFile, m_options.m_start);
    Listen();
    m_isStopping = false;
    if (m_options.m_hasThread) m_thread = std::thread(&Server::Run, this);
}

// Opens both ports or neither: if the second fails, the first is closed again before the error
// goes on.
void Server::Listen() {
    m_loginListener = OpenListener(m_options.m_address, m_options.m_loginPort);
    try {
        m_gameListener = OpenListener(m_options.m_address, m_options.m_gamePort);
    } catch (...) {
        CloseDescriptor(m_loginListener);
        throw;
    }
    // With port 0 in the options only the system knows the real numbers, and clients are sent
    // m_gamePort in their session.
    m_loginPort = ntohs(OwnPlace(m_loginListener).sin_port);
    m_gamePort = ntohs(OwnPlace(m_gameListener).sin_port);
    m_wake = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
}

void Server::Stop() {
    if (m_wake < 0) return;
    // Set before Wake, so that the thread finds it when its poll returns. The thread must have
    // ended before links and descriptors go, since it uses them.
    m_isStopping = true;
    Wake();
    if (m_thread.joinable()) m_thread.join();
    m_links.clear();
    m_sessions.clear();
    CloseDescriptor(m_loginListener);
    CloseDescriptor(m_gameListener);
    CloseDescriptor(m_wake);
    // Comes last, so that an error in writing leaves nothing open. The links are gone by now, so
    // each household that has changed since its last visit is written once more.
    SavePlayers();
}

int64_t Server::Now() const {
    return m_options.m_clock ? m_options.m_clock() : MachineTime();
}

// The household joins the list only when its player has been read or begun, so an error on the way
// leaves the list as it was. The list holds pointers, which keeps the returned reference valid
// while it grows.
Server::Household& Server::Open(const std::string& file, ServerOptions::Start start) {
    auto household = std::make_unique<Household>();
    // A fixed seed is moved on by the number of households: with seed 7 the first game gets 7 and
    // the second 8, the same in each run. Seed 0 means a random one.
    household->m_game = std::make_unique<Game>(
        *m_tables, m_options.m_clock ? m_options.m_clock : MachineTime,
        m_options.m_seed ? m_options.m_seed + uint32_t(m_households.size()) : std::random_device()());
    household->m_game->m_holder = m_options.m_holder;
    household->m_file = std::make_unique<PlayerFile>(file);
    if (std::optional<PlayerState> player =
            household->m_file->Read([this](const std::string& line) { Log(line); })) {
        household->m_game->Adopt(std::move(*player));
    } else {
        BeginPlayer(*household->m_game, start);
    }
    return *m_households.emplace_back(std::move(household));
}

Server::Household& Server::HouseholdOf(int64_t account) {
    // An account that has a player gets that one. Failing that, the first household goes to it if
    // it has no account yet, and otherwise a new one is opened.
    for (const auto& household : m_households) {
        if (household->m_game->m_player.m_account == account) return *household;
    }
    int64_t& first = m_households.front()->m_game->m_player.m_account;
    if (first == 0) {
        first = account;
        return *m_households.front();
    }
    // The exception reaches Serve, which ends only the connection that asked.
    if (m_households.size() == MOST_PLAYERS) throw std::runtime_error("there is no room for another player");
    const std::string& file = m_options.m_playerFile;
    // The account's number is added to the file's name: "player" becomes "player.42" for account
    // 42. So the same player is found again after a restart. Without a file name the new one has
    // none either.
    Household& household =
        Open(file.empty() ? "" : file + "." + std::to_string(account), ServerOptions::Start::FirstEvening);
    household.m_game->m_player.m_account = account;
    return household;
}

void Server::SavePlayers() {
    // If Write throws, m_hasChanged keeps its value and the next save tries that household again.
    for (const auto& household : m_households) {
        const bool isHere = FindPlayerLink(*household) != nullptr;
        // Once more after the last visit; then nothing changes any more.
        if (isHere || household->m_hasChanged) household->m_file->Write(household->m_game->m_player);
        household->m_hasChanged = isHere;
    }
}

void Server::KeepAtOnce(Household& household) {
    // An error must not get out to Serve, which would end the connection over it. With m_nextSave
    // at 0 the save at the end of the round is due at once, and that one logs the trouble and
    // warns.
    try {
        household.m_file->Write(household.m_game->m_player);
    } catch (const std::exception&) {
        m_nextSave = 0;  // which fails as well, and says so
    }
}

// Makes m_wake readable, so a poll that is waiting returns at once.
void Server::Wake() {
    const uint64_t one = 1;
    [[maybe_unused]] const ssize_t written = write(m_wake, &one, sizeof one);
}

void Server::Log(const std::string& line) {
    if (m_options.m_log) m_options.m_log(line);
}

// --- The thread

void Server::Run() {
    // Held through the whole loop except in the poll, where other threads get their turn.
    std::unique_lock lock(m_lock);
    while (!m_isStopping) {
        const bool isSomebodyHere =
            std::ranges::any_of(m_links, [](const auto& link) { return !link->m_session.empty(); });
        Round(lock, isSomebodyHere ? TICK_MS : SAVE_INTERVAL_MS);
    }
}

void Server::Work() {
    // For a server without a thread: goes round until nothing more is heard and never waits. It
    // does nothing while the server is stopped or has a thread.
    std::unique_lock lock(m_lock);
    if (m_wake < 0 || m_thread.joinable()) return;
    while (Round(lock, 0)) {
    }
}

bool Server::Round(std::unique_lock<std::mutex>& lock, int waitMs) {
    // Three entries stand before those of the links, so link i is found at polled[i + 3].
    std::vector<pollfd> polled = {
        {m_wake, POLLIN, 0}, {m_loginListener, POLLIN, 0}, {m_gameListener, POLLIN, 0}};
    for (const auto& link : m_links) {
        // Room to send is asked for only when something waits to be sent; otherwise poll would
        // return at once each time. Held answers aren't asked for either.
        const bool sends = link->HasOutput() && !(m_isHolding && link->GetRole() == Link::Role::Game);
        polled.push_back({link->Descriptor(), short(POLLIN | (sends ? POLLOUT : 0)), 0});
    }
    lock.unlock();
    const bool isHeard = poll(polled.data(), polled.size(), waitMs) > 0;
    lock.lock();
    // Without a thread it is asked in each frame.
    if (!isHeard && waitMs == 0 && Now() >= m_lastTick && Now() < m_lastTick + TICK_MS) return false;
    // Without a thread, a round that hears nothing gets here once in TICK_MS. After a tick at 1000
    // a call at 1100 has already returned, while one at 1200 goes on. So does one at 900, when the
    // clock has been set back.
    m_lastTick = Now();

    uint64_t woken;
    // Takes the wake-up back, or the next poll would return at once. The descriptor doesn't block,
    // so the loop ends when it is empty.
    while (read(m_wake, &woken, sizeof woken) > 0) {
    }
    // Links come and go in this thread only, so these are still the ones polled.
    const int64_t longAgo = SteadyTime() - LOGIN_TIME_MS;
    // Links that end are only reset here and erased after the loop, which keeps the numbering in
    // step with polled. FindPlayerLink has to allow for these empty places. Links without news are
    // served too, because they may have output waiting.
    for (size_t i = 0; i < m_links.size(); ++i) {
        // Login links never get a session, so they too end after LOGIN_TIME_MS.
        const bool isStranger = m_links[i]->m_session.empty() && m_links[i]->m_openedAt < longAgo;
        if (isStranger || !Serve(*m_links[i], polled[i + 3].revents != 0)) m_links[i].reset();
    }
    std::erase(m_links, nullptr);
    // New links are accepted after the loop, since they have no entry in polled.
    if (polled[1].revents) Accept(m_loginListener, false);
    if (polled[2].revents) Accept(m_gameListener, true);

    for (const auto& household : m_households) {
        if (!FindPlayerLink(*household)) continue;
        // There is no request to work on, but this lets the game tick and tells the player what
        // that has changed.
        WorkOnGame(*household, [] {});
        PushNews(*household);
    }

    if (const int64_t now = SteadyTime(); now >= m_nextSave) {
        m_nextSave = now + SAVE_INTERVAL_MS;
        // The old trouble is remembered, so a failure that lasts is logged once and not each
        // second. A save that succeeds clears it, and the next failure is logged again.
        const std::string known = std::exchange(m_trouble, "");
        try {
            SavePlayers();
        } catch (const std::exception& error) {
            m_trouble = NotKept(error);
        }
        if (!m_trouble.empty() && m_trouble != known) Log(m_trouble);
        if (!m_trouble.empty() && now >= m_nextWarning) WarnPlayers();
    }
    return isHeard;
}

// Until saving works again: they could go on for hours and lose it all.
void Server::WarnPlayers() {
    constexpr int64_t BETWEEN_WARNINGS_MS = 30'000;
    for (const auto& link : m_links) {
        // Links that haven't entered a game have no session to find and aren't warned. The time of
        // the next warning moves on only when somebody was told, so with nobody there it stays
        // due.
        const auto session = m_sessions.find(link->m_session);
        if (session == m_sessions.end()) continue;
        const char* const text = session->second.m_language == "Chinese"
                                     ? "现在的进度无法保存。磁盘是不是满了？"
                                     : "What you do now can't be kept. Is the disk full?";
        link->Send(S2CBulletinNtf{.Infos = {{.Content = text, .BeginTime = Now(), .Count = 1}}});
        m_nextWarning = SteadyTime() + BETWEEN_WARNINGS_MS;
    }
}

void Server::Accept(int listener, bool isGame) {
    // The listener doesn't block, so this takes all who are waiting and ends when accept4 finds no
    // more.
    for (int client; (client = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        const int on = 1;
        // Small messages go out at once and don't wait to be gathered into larger packets.
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        m_links.push_back(std::make_unique<Link>(client, isGame ? Link::Role::Game : Link::Role::Login));
        m_links.back()->m_openedAt = SteadyTime();
        if (m_links.size() <= MAX_LINKS) continue;
        // New links go to the back, so the first without a session is the one longest in the list.
        // That can be the one just accepted, if all others are logged in.
        const auto stranger =
            std::ranges::find_if(m_links, [](const auto& link) { return link->m_session.empty(); });
        if (stranger != m_links.end()) m_links.erase(stranger);
    }
}

bool Server::Serve(Link& link, bool hasInput) {
    // A closed connection is noted but acted on only below, so requests that arrived before the
    // end are still worked on.
    const bool isOpen = !hasInput || link.Read();
    try {
        if (link.GetRole() == Link::Role::Login) {
            // The login port takes both plain HTTP requests and the game's own messages.
            const std::string address = link.TakeHttpRequest();
            const size_t version = address.find("version=");
            if (!address.empty()) {
                link.SendHttp(
                    Application(link, version == std::string::npos ? "" : address.substr(version + 8)));
            }
        }
        while (const Network::NetMessage message = link.Next()) {
            // A link that has been pushed out by another gets no more requests answered.
            if (link.m_isLeaving) break;
            ++m_requests[message.m_type->m_messageId];
            if (link.GetRole() == Link::Role::Login) {
                OnLoginMessage(link, message);
            } else {
                OnGameMessage(link, message);
            }
        }
    } catch (const std::exception& error) {
        // A fault in one request costs only this connection; the others go on.
        Log(std::string("A connection was ended: ") + error.what());
        return false;
    }
    if (!isOpen) return false;
    // The answers stay queued in the link and go out in the first round after Release.
    if (m_isHolding && link.GetRole() == Link::Role::Game) return true;
    // A link that is leaving stays until its last output, such as the notice of the kick, has been
    // sent.
    return link.Write() && (link.HasOutput() || !link.m_isLeaving);
}

// --- The login server

// Whatever version asks is the newest one.
std::string Server::Application(const Link& link, const std::string& version) const {
    // The address is the one this client has used itself, so it can reach the game port by it too.
    // The time zone goes out in hours: 7,200,000 ms are told as 2.
    const nlohmann::ordered_json server = {
        {"realmId", REALM},
        {"realmName", "local"},
        {"realmAlias", "Home"},
        {"id", 1},
        {"ip", AddressFor(link)},
        {"port", m_loginPort.load()},
        {"status", 1},
        {"timeZone", ZoneOffset(Now()) / 3600000},
    };
    // The version comes from the client and may hold broken UTF-8. The error handler replaces such
    // bytes, where the default would throw.
    return nlohmann::ordered_json{
        {"statusCode", 200},
        {"data",
         {{"log", true}, {"lastVersion", version}, {"servers", nlohmann::ordered_json::array({server})}}}}
        .dump(2, ' ', false, nlohmann::ordered_json::error_handler_t::replace);
}

// address|port||secret|year-month-day-hour-minute||||backup,backup
std::string Server::NewSession(const Link& link) {
    std::random_device random;
    // Four numbers of eight hex digits, filled up with zeros, make 32 letters, and one more place
    // ends the text.
    char secret[33];
    std::snprintf(secret, sizeof secret, "%08x%08x%08x%08x", random(), random(), random(), random());
    // Now counts milliseconds, time_t seconds. The date is written in UTC, whatever the machine's
    // zone is.
    const std::time_t now = Now() / 1000;
    std::tm date{};
    gmtime_r(&now, &date);
    char time[32];
    std::strftime(time, sizeof time, "%Y-%m-%d-%H-%M", &date);
    // To somebody from the network this machine's own name for itself means another one.
    const std::string address = AddressFor(link);
    std::vector<std::string> backups = m_options.m_backups;
    if (!address.starts_with(LOOPBACK)) {
        std::erase_if(backups, [](const std::string& backup) { return backup.starts_with(LOOPBACK); });
    }
    return address + "|" + std::to_string(m_gamePort) + "||" + secret + "|" + time + "||||" + Join(backups);
}

void Server::OnLoginMessage(Link& link, const Network::NetMessage& message) {
    const auto* const request = message.As<LoginByAuthTokenReq>();
    if (!request) throw std::runtime_error("not a login");
    // "1|account's token|device|realm||details"
    using Result = LoginByAuthTokenResult;
    const auto refuse = [&link](Result why) { link.Send(LoginByAuthTokenAck{.Result = int32_t(why)}); };
    // The form above has five bars, and fewer mean that a part is missing. The test also makes
    // sure that there are two letters to cut off below.
    if (!request->AuthToken.starts_with("1|") || std::ranges::count(request->AuthToken, '|') < 5)
        return refuse(Result::GAMESERVER_AUTHLOGIN_RESULT_UNKNOWN);
    const int64_t account = AccountIn(request->AuthToken.substr(2));
    if (account < 0) return refuse(Result::GAMESERVER_AUTHLOGIN_RESULT_NOTLOGINABLE);
    const LoginByAuthTokenAck reply{.SessionToken = NewSession(link)};
    // Kept under the whole token before the client hears of it. Sessions stay until Stop, so a
    // client can come back with the same one.
    m_sessions[reply.SessionToken] = {account, DetailIn(request->AuthToken, "device_id_sdk"),
                                      DetailIn(request->AuthToken, "language")};
    link.Send(reply);
}

// --- The game server

void Server::OnGameMessage(Link& link, const Network::NetMessage& message) {
    // The only message a link may send before it has a session. With any other, the exception
    // makes Serve end the link.
    if (const auto* const login = message.As<LoginBySessionTokenReq>()) {
        EnterGame(link, login->SessionToken);
        return;
    }
    if (link.m_session.empty()) throw std::runtime_error("a request before the login");
    Household& household = HouseholdOf(link.m_account);
    Game& game = *household.m_game;
    // EnterGame sends a player without a name no state, so the request that brings the name is
    // followed by it below.
    const bool hadName = !game.m_player.m_name.empty();
    Network::NetMessage reply;
    // A prepared reply is taken out as it is used, so it serves one request, and the game itself
    // doesn't see that request.
    if (const auto prepared = m_prepared.extract(message.m_type->m_messageId)) {
        reply = prepared.mapped();
    } else {
        WorkOnGame(household, [&] { reply = AnswerTo(game, message); });
        KeepAtOnce(
            household);  // whatever the game has heard of is there again, also when the server is killed
    }
    if (!reply) throw std::runtime_error("no request: " + std::string(message.m_type->m_name));
    // The client learns the open guides by this answer, so PushNews needn't tell them again.
    if (const auto* const guides = reply.As<S2CGuideComplateAck>()) household.m_guides = guides->GuideIds;
    // Erasing it means that one reply is lost. The request has still been worked on and saved by
    // then.
    const bool isLost = m_repliesToDrop.erase(message.m_type->m_messageId) > 0;
    if (!isLost) link.Send(*reply.m_type, reply.m_record.get());
    if (!hadName && !game.m_player.m_name.empty()) SendFullState(link);
    // Setting the counts to -1 makes them differ in PushNews, so they are told again even if
    // unchanged. Clearing the list instead would look like a first visit to AddTaskNews.
    if (const Answer* const answer = FindAnswer(message.m_type->m_messageId); answer && answer->m_collects) {
        for (auto& [kind, count] : household.m_news)
            count = -1;
    }
    PushNews(household);
}

void Server::EnterGame(Link& link, const std::string& session) {
    LoginBySessionTokenAck reply{.SessionToken = session};
    const auto refuse = [&] {
        reply.Result = int32_t(LoginBySessionTokenResult::GAMESERVER_SESSIONLOGIN_RESULT_VERIFYFAIL);
        link.Send(reply);
    };
    const auto known = m_sessions.find(session);
    if (known == m_sessions.end()) return refuse();
    Household& household = HouseholdOf(known->second.m_account);
    std::string& device = household.m_game->m_player.m_device;
    // A player belongs to the first device that is named for it; sessions from another one are
    // refused.
    if (device.empty()) device = known->second.m_device;
    if (device != known->second.m_device) return refuse();
    if (Link* const other = FindPlayerLink(household); other && other != &link) {
        // The same session again is only a reconnect whose old connection isn't known to be dead yet.
        if (other->m_session != session) other->Send(S2CKickNtf{.Type = S2CKickNtf::TypeEnum::LoginConflict});
        // The old link may still send what it has queued but is no longer the player's. Its
        // session has to be empty before the new link gets one, or FindPlayerLink could return the
        // old link.
        other->m_isLeaving = true;
        other->m_openedAt = SteadyTime();  // a stranger now, with time to hear of it
        other->m_session.clear();
    }
    link.m_session = session;
    link.m_account = known->second.m_account;
    household.m_game->m_language = known->second.m_language;
    // Do works on whoever entered last.
    m_present = &household;
    link.Send(reply);
    if (household.m_game->m_player.m_name.empty()) {
        link.Send(S2CRegNewUserNtf());
    } else {
        SendFullState(link);
    }
}

void Server::SendFullState(Link& link) {
    Household& household = HouseholdOf(link.m_account);
    Game& game = *household.m_game;
    // What happens now is part of the state.
    game.m_push = [](const Codec::RecordType&, const void*) {};
    // Ticks before the state is taken, with pushing turned off, so the client doesn't hear of
    // changes ahead of the state they are part of.
    Tick(household, false);
    link.Send(FullState(game));
    game.m_enteredAt = game.Now();
    // True if the last entry into this household was with the same session: a reconnect of a game
    // that is still running, not a new login.
    const bool isAgain = std::exchange(household.m_enteredSession, link.m_session) == link.m_session;
    game.m_hasReturned = isAgain;
    SendEntryNotices(game, isAgain, [&link](const Codec::RecordType& type, const void* message) {
        link.Send(type, message);
    });
    link.Send(S2CEnterGameLoginCompletedNtf());
    // With no news known, PushNews tells all counts, and AddTaskNews takes it for the first time.
    // The guides are set without a notice, as FullState has just told them.
    household.m_news.clear();
    household.m_guides = OpenGuides(game);
    PushNews(household);
}

// Null while the player is away. EnterGame takes the session from an older link, so an account has
// one match here.
Link* Server::FindPlayerLink(const Household& household) {
    const int64_t account = household.m_game->m_player.m_account;
    const auto place = std::ranges::find_if(m_links, [account](const auto& link) {
        return link && !link->m_session.empty() && link->m_account == account;
    });
    return place == m_links.end() ? nullptr : place->get();
}

// Runs a piece of work between two looks at the player's state and pushes the differences. All
// changes to a game that the client should hear of go through here: requests, the ticks of a round
// and Do.
void Server::WorkOnGame(Household& household, const std::function<void()>& work) {
    household.m_hasChanged = true;
    Game& game = *household.m_game;
    Link* const player = FindPlayerLink(household);
    game.m_push = [player](const Codec::RecordType& type, const void* message) {
        if (player) player->Send(type, message);
    };
    const PlayerPropertyInfoProto before = PropertyRecord(game);
    // Comes before the copy below, so that a step noted here doesn't count as a change made by the
    // work.
    KeepMateSteps(game);
    const std::vector<MateGroupItemProto> mates = game.m_player.m_mateGroups;
    const std::vector<MateGroupItemProto> places = mates.empty() ? mates : MatePlaces(game);
    Tick(household, player != nullptr);
    work();
    // Whoever puts a hero into a group hears of that by the answer.
    if (!mates.empty() && mates == game.m_player.m_mateGroups) {
        std::vector<MateGroupItemProto> now = MatePlaces(game);
        std::erase_if(now, [&places](const auto& place) { return std::ranges::count(places, place) > 0; });
        if (!now.empty()) game.Push(S2CMateGroupInfoNtf{.Items = now});
    }
    // One notice with the whole record, however many of its values have changed in between.
    if (const PlayerPropertyInfoProto now = PropertyRecord(game); !(now == before)) {
        game.Push(S2CPlayerPropertyInfoChangeNtf{.Property = now});
    }
}

// A fault in what is due by itself ends neither a visit nor the server.
void Server::Tick(Household& household, bool isHeard) {
    try {
        household.m_game->Tick(isHeard);
    } catch (const std::exception& error) {
        Log(std::string("Something that was due went wrong: ") + error.what());
    }
}

// Comes behind the answer that changed them.
void Server::PushNews(Household& household) {
    // Compares with what the client was last told and sends only the difference. Without a link or
    // a name nothing is sent and nothing is noted as told.
    Link* const player = FindPlayerLink(household);
    if (!player || household.m_game->m_player.m_name.empty()) return;
    std::map<int32_t, int32_t> news = CountNews(*household.m_game);
    S2CNewNoticeNtf notice;
    for (const auto& [kind, count] : news) {
        const auto known = household.m_news.find(kind);
        if (known != household.m_news.end() && known->second == count) continue;
        NewNoticeProto& one = notice.Notice.emplace_back();
        // Kinds from FIRST_EVENT_NEWS on stand for events: FIRST_EVENT_NEWS + 12 is told as an
        // Activity with chapter 12.
        one.Type =
            kind < FIRST_EVENT_NEWS ? NewNoticeProto::TypeEnum(kind) : NewNoticeProto::TypeEnum::Activity;
        one.ActivityChapterId = kind < FIRST_EVENT_NEWS ? 0 : kind - FIRST_EVENT_NEWS;
        one.Count = count;
    }
    // Has to come before m_news is replaced, because an empty m_news is how it knows the first
    // time.
    AddTaskNews(household, notice.Notice);
    household.m_news = std::move(news);
    if (!notice.Notice.empty()) player->Send(notice);
    const std::vector<int32_t> guides = OpenGuides(*household.m_game);
    if (std::exchange(household.m_guides, guides) != guides)
        player->Send(S2CGuideComplateNtf{.GuideIds = guides});
    TellLinkedHeroes(household, *player);
}

// They follow the level of those who lift them, whatever has become of these.
void Server::TellLinkedHeroes(Household& household, Link& player) {
    Game& game = *household.m_game;
    // Without links the level counts as 0, so the first link made afterwards is seen as a change.
    // At an unchanged level nothing is sent.
    const int32_t level = game.m_player.m_links.empty() ? 0 : LinkLevel(game);
    if (std::exchange(household.m_linkLevel, level) == level) return;
    for (const auto& link : game.m_player.m_links) {
        if (const Hero* const hero = game.FindHero(link.HeroIndex))
            player.Send(S2CHeroInfoChangeNtf{.HeroInfo = HeroRecord(game, *hero)});
    }
}

// How far the player has come with a task travels with its kind's number. The first time only the numbers are
// told: the game asks for its lists.
void Server::AddTaskNews(Household& household, std::vector<NewNoticeProto>& notices) {
    using Kind = NewNoticeProto::TypeEnum;
    using TaskType = C2STaskListReq::TaskType;
    // On the first time the tasks are noted but not told, so that later calls have something to
    // compare with.
    const bool isFirst = household.m_news.empty();
    std::map<int32_t, TaskItemProto> tasks;
    for (const auto& [kind, type] :
         {std::pair(Kind::Task, TaskType::Main), {Kind::TaskGuide, TaskType::Guide}}) {
        for (const TaskItemProto& task : TasksUnderWay(*household.m_game, int32_t(type))) {
            const auto known = household.m_tasks.find(task.Id);
            // A task is told when it is new or differs in any way from the one noted last.
            if (!isFirst && (known == household.m_tasks.end() || !(known->second == task))) {
                notices.push_back({.Type = kind,
                                   .Count = CountFinishedTasks(*household.m_game, int32_t(type)),
                                   .Data = Codec::Encode(task)});
            }
            tasks.emplace(task.Id, task);
        }
    }
    // Replaced as a whole, so tasks that are no longer under way drop out.
    household.m_tasks = std::move(tasks);
}

// --- For tests

void Server::DropConnections() {
    // Only shuts the connections down: the descriptors still belong to the links, and the next
    // round finds them ended and removes them.
    const std::lock_guard lock(m_lock);
    for (const auto& link : m_links)
        shutdown(link->Descriptor(), SHUT_RDWR);
}

void Server::Hold() {
    const std::lock_guard lock(m_lock);
    m_isHolding = true;
}

void Server::Release() {
    const std::lock_guard lock(m_lock);
    m_isHolding = false;
    // Held answers shouldn't wait for the poll to time out.
    Wake();
}

void Server::DropReplyTo(int32_t request) {
    const std::lock_guard lock(m_lock);
    m_repliesToDrop.insert(request);
}

void Server::Prepare(int32_t request, Network::NetMessage reply) {
    const std::lock_guard lock(m_lock);
    // A second reply for the same request takes the place of one that hasn't been used yet.
    m_prepared[request] = std::move(reply);
}

// Counts what came in on both ports, including requests that failed or whose reply was dropped.
int Server::CountRequests(int32_t id) const {
    const std::lock_guard lock(m_lock);
    const auto place = m_requests.find(id);
    return place == m_requests.end() ? 0 : place->second;
}

void Server::Do(const std::function<void(Game&)>& work) {
    // Held while the work runs, and it can't be taken twice, so the work must not call a method of
    // the server that locks as well. Wake then lets the thread send what was pushed.
    const std::lock_guard lock(m_lock);
    WorkOnGame(*m_present, [&] { work(*m_present->m_game); });
    Wake();
}

}  // namespace VelmorGames::LocalServer
