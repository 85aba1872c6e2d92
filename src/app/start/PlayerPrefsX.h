#pragma once

#include <string>
#include <vector>

#include "app/start/LoginInfo.h"

namespace VelmorGames {

// A server on which the account has a role.
struct ServerRecord {
    int ReamlId = 0;
    std::string RoleName = {};
    std::string LastLoginTime = {};  // compares as text: "2021-03-01 09:00:00"
    int IconHeroid = 0;
    int Level = 0;
    bool operator==(const ServerRecord&) const = default;
};

// The last server and the servers with a role, kept between runs. Each change is stored at once.
struct PlayerPrefsX {
    static constexpr const char* PREFS_DEFAULT_SERVER = "PrefsLastServer";
    static constexpr const char* PREFS_CHOSEN_SERVER = "PrefsChosenServer";
    static constexpr const char* PREFS_MY_SERVERS = "PrefsMyServerList";

    static void SetDefaultRealmId(int realmId);
    static int GetDefaultRealmId();  // 0: none yet
    // The last one from now on, even for an account that was elsewhere last: until it has arrived there.
    static void ChooseRealm(int realmId);
    static int GetChosenRealmId();  // 0: no choice is pending
    static void ForgetChoice();

    // Empty when what is stored can't be read.
    static std::vector<ServerRecord> GetServerRecords();
    // Who has a hero on a full server is let in.
    static bool HasRoleAt(int realmId);
    static void SaveServerRecords(const std::vector<ServerRecord>& records);
    // The platform SDK's list takes the place of the stored one.
    static void AddServerRecords(const std::vector<LoginData>& roles);
    // Replaces the realm's first record, or comes last.
    static void AddOrUpdate(const ServerRecord& record);
    static void DeleteServerRecords();
};

}  // namespace VelmorGames
