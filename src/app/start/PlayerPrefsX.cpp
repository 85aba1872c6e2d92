/*
 * Keeps the chosen and the last realm as plain numbers in the platform's store, and the servers
 * with a role as one encoded text. Reading goes from that text through Base64 and XML to records;
 * writing goes the other way and replaces the whole text. Nothing is cached: each query decodes
 * the list again, and a change to one record reads, edits and rewrites the full list.
 */
#include "app/start/PlayerPrefsX.h"

#include <algorithm>
#include <charconv>

#include "codec/Base64.h"
#include "platform/data/XmlElement.h"
#include "platform/store/Store.h"

// The list is stored as Base64 of a document, which zero bytes may follow:
//
//     <?xml version="1.0"?>
//     <ArrayOfServerRecord …>
//       <ServerRecord><ReamlId>1</ReamlId><RoleName>Ada</RoleName>…</ServerRecord>
//     </ArrayOfServerRecord>
namespace VelmorGames {
namespace {

using platform::Store;
using platform::XmlElement;

// A missing element, or text that doesn't begin with a number, leaves the 0 in place, since
// from_chars writes nothing when it fails. "12" gives 12, and so does "12a", because the rest
// isn't looked at.
int NumberIn(const XmlElement& record, const char* field) {
    const XmlElement* const element = record.First(field);
    int number = 0;
    if (element)
        std::from_chars(element->Text().data(), element->Text().data() + element->Text().size(), number);
    return number;
}

std::string TextIn(const XmlElement& record, const char* field) {
    const XmlElement* const element = record.First(field);
    return element ? element->Text() : "";
}

// An empty text gets no element at all. TextIn turns the missing element back into an empty text,
// so a record reads back as it was written.
void AddText(XmlElement& record, const char* field, const std::string& text) {
    if (!text.empty()) record.Add(field).SetText(text);
}

std::vector<ServerRecord> ReadRecords(const std::string& stored) {
    const Codec::Bytes bytes = Codec::FromBase64(stored);
    // The text ends at the first zero byte, so that padding never reaches the XML parser. Without
    // one, find returns the end and all bytes are parsed.
    const XmlElement list = XmlElement::Parse(std::string(bytes.begin(), std::ranges::find(bytes, 0)));
    std::vector<ServerRecord> records;
    for (const XmlElement* const record : list.Children("ServerRecord")) {
        records.push_back({.ReamlId = NumberIn(*record, "ReamlId"),
                           .RoleName = TextIn(*record, "RoleName"),
                           .LastLoginTime = TextIn(*record, "LastLoginTime"),
                           .IconHeroid = NumberIn(*record, "IconHeroid"),
                           .Level = NumberIn(*record, "Level")});
    }
    return records;
}

}  // namespace

void PlayerPrefsX::SetDefaultRealmId(int realmId) {
    Store::SetInt(PREFS_DEFAULT_SERVER, realmId);
    Store::Save();
}

int PlayerPrefsX::GetDefaultRealmId() {
    return Store::GetInt(PREFS_DEFAULT_SERVER);
}

void PlayerPrefsX::ChooseRealm(int realmId) {
    // Set before the default realm because SetDefaultRealmId ends with a Save, which then covers
    // both values.
    Store::SetInt(PREFS_CHOSEN_SERVER, realmId);
    SetDefaultRealmId(realmId);
}

int PlayerPrefsX::GetChosenRealmId() {
    return Store::GetInt(PREFS_CHOSEN_SERVER);
}

void PlayerPrefsX::ForgetChoice() {
    Store::Delete(PREFS_CHOSEN_SERVER);
}

std::vector<ServerRecord> PlayerPrefsX::GetServerRecords() {
    const std::string stored = Store::GetText(PREFS_MY_SERVERS);
    if (stored.empty()) return {};
    try {
        return ReadRecords(stored);
    } catch (const Codec::CodecError&) {
    } catch (const platform::FormatError&) {
    }
    return {};
}

bool PlayerPrefsX::HasRoleAt(int realmId) {
    return std::ranges::any_of(GetServerRecords(), [realmId](const ServerRecord& record) {
        // A record with an empty name doesn't count as a role, even when its realm matches.
        return record.ReamlId == realmId && !record.RoleName.empty();
    });
}
void PlayerPrefsX::SaveServerRecords(const std::vector<ServerRecord>& records) {
    XmlElement list("ArrayOfServerRecord");
    list.SetAttribute("xmlns:xsi", "http://www.w3.org/2001/XMLSchema-instance");
    list.SetAttribute("xmlns:xsd", "http://www.w3.org/2001/XMLSchema");
    for (const ServerRecord& record : records) {
        XmlElement& element = list.Add("ServerRecord");
        element.Add("ReamlId").SetText(std::to_string(record.ReamlId));
        AddText(element, "RoleName", record.RoleName);
        AddText(element, "LastLoginTime", record.LastLoginTime);
        element.Add("IconHeroid").SetText(std::to_string(record.IconHeroid));
        element.Add("Level").SetText(std::to_string(record.Level));
    }
    const std::string document = "<?xml version=\"1.0\"?>\n" + list.Write();
    Store::SetText(PREFS_MY_SERVERS,
                   Codec::ToBase64({reinterpret_cast<const uint8_t*>(document.data()), document.size()}));
    Store::Save();
}

// The level is that of the role itself, not the one beside it in LoginData. The order is kept, so
// for a realm that occurs twice AddOrUpdate later replaces the record that came first here.
void PlayerPrefsX::AddServerRecords(const std::vector<LoginData>& roles) {
    std::vector<ServerRecord> records;
    for (const LoginData& role : roles) {
        records.push_back({.ReamlId = role.serverid,
                           .RoleName = role.role_info.role_name,
                           .LastLoginTime = role.last_logintime,
                           .IconHeroid = role.role_info.icon_heroid,
                           .Level = role.role_info.role_level});
    }
    SaveServerRecords(records);
}

void PlayerPrefsX::AddOrUpdate(const ServerRecord& record) {
    // A decoded copy: what happens to it counts only once SaveServerRecords has written it back.
    std::vector<ServerRecord> records = GetServerRecords();
    const auto known = std::ranges::find(records, record.ReamlId, &ServerRecord::ReamlId);
    if (known == records.end()) {
        records.push_back(record);
    } else {
        *known = record;
    }
    SaveServerRecords(records);
}

void PlayerPrefsX::DeleteServerRecords() {
    Store::Delete(PREFS_MY_SERVERS);
    Store::Save();
}

}  // namespace VelmorGames
