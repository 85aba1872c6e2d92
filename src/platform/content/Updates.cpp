/*
 * Keeps the catalogue of content in force and replaces it with a newer one from the update server.
 * CheckForUpdates finds the newer catalogue, Download fetches the files it needs, and
 * UpdateCatalogues puts it in force once every file is there; each step works on what the one
 * before left in s_newer or on disk. Downloads are stored under their hash, beside the text of the
 * catalogue that names them. The public operations run in a later frame and report through a
 * shared state.
 */
#include "platform/content/Updates.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <set>
#include <stdexcept>

#include "platform/app/Application.h"
#include "platform/app/LaterFrame.h"
#include "platform/content/Content.h"
#include "platform/content/ShippedFiles.h"
#include "platform/data/FormatError.h"
#include "platform/http/Http.h"
#include "platform/log/Log.h"
#include "platform/store/PrivateFile.h"

namespace platform {
namespace {

constexpr const char* CATALOGUE_NAME = "catalogue.json";
constexpr float CATALOGUE_PATIENCE = 10;  // seconds: nobody can play before it is there
// For one file, not for a whole download: 536870912 bytes.
constexpr int64_t MAX_ASSET_BYTES = int64_t{512} * 1024 * 1024;

std::optional<Catalogue> s_inForce;
// Compared with the server's reply to see whether anything is new. Empty while only the shipped
// files are in force.
std::string s_storedText;  // of the downloaded catalogue in force
std::string s_updateAddress;

// The text is kept beside the parsed form because it is stored as it came and compared byte for
// byte at the next check.
struct Newer {
    std::string m_text;
    Catalogue m_catalogue;
};
std::optional<Newer> s_newer;  // found, not in force yet
Disposer s_requests;

std::string DownloadFolder() {
    return Application::DataFolder() + "/downloads";
}
std::string PathOfDownload(const Catalogue::Entry& entry) {
    // Named by content, not by key: keys with the same content share one file, and a new version
    // doesn't overwrite the one still in use.
    return DownloadFolder() + "/" + entry.m_sha256;
}

// Disks forget: a file that is damaged or can't be read any more is fetched again.
bool Holds(const std::string& path, const Catalogue::Entry& entry) {
    std::error_code error;
    // file_size gives the largest uintmax_t on failure, which a size of -1 would equal after the
    // cast, so the error is asked for as well.
    const bool isSameSize =
        std::filesystem::file_size(path, error) == static_cast<uintmax_t>(entry.m_size) && !error;
    try {
        // The size is compared first, so a file of the wrong length is refused without being read
        // and hashed.
        return isSameSize && Sha256Hex(detail::ReadWholeFile(path)) == entry.m_sha256;
    } catch (const std::runtime_error&) {
        return false;
    }
}

// Is what the entry asks for on this machine already? Gives its path.
std::string FindFile(const std::string& key, const Catalogue::Entry& entry) {
    // The download comes first, then the shipped file of the same key, which serves when its
    // content is just what the entry asks for. An empty path means that neither does.
    const std::string download = PathOfDownload(entry);
    if (Holds(download, entry)) return download;
    const detail::ShippedFile* const shipped = detail::FindShippedFile(key);
    return shipped && Holds(shipped->m_path, entry) ? shipped->m_path : "";
}

// The shipped files, with the newer catalogue's in their place or beside them. Nothing when one is missing.
std::optional<Catalogue> PutTogether(const Catalogue* newer) {
    Catalogue whole;
    whole.AddShippedFiles();
    if (!newer) return whole;
    // Reads and hashes the file of every entry until one is missing, so this takes time with much
    // content.
    for (const auto& [key, entry] : newer->Entries()) {
        Catalogue::Entry found = entry;
        found.m_path = FindFile(key, entry);
        if (found.m_path.empty()) return std::nullopt;
        whole.Add(key, std::move(found));
    }
    return whole;
}

// Leaves s_inForce filled when it returns: without a stored catalogue, or with one that can't be
// used, the shipped files alone are taken, and for them PutTogether gives a value.
void ReadStoredCatalogue() {
    s_storedText.clear();
    const std::string path = DownloadFolder() + "/" + CATALOGUE_NAME;
    const std::optional<std::string> text =
        Application::DataFolder().empty() ? std::nullopt : ReadPrivateFile(path);
    if (text) {
        try {
            const Catalogue stored = Catalogue::Parse(*text);
            s_inForce = PutTogether(&stored);
            if (s_inForce) s_storedText = *text;
        } catch (const FormatError&) {
            s_inForce.reset();
        }
        if (!s_inForce) SetFileAside(path, "The downloaded content is incomplete");
    }
    if (!s_inForce) s_inForce = PutTogether(nullptr);
}

using State = std::shared_ptr<ContentOperation::State>;

// Ends an operation, whether well or badly: an empty error means success, and progress goes to 1
// in both cases. m_isDone is set last, when the other two are final.
void Finish(const State& state, std::string error = {}) {
    state->m_error = std::move(error);
    state->m_progress = 1;
    state->m_isDone = true;
}

// The caller has the operation in hand before its work begins. The task holds the state itself, so
// the operation may be dropped meanwhile. Work that returns without Finish, as a download does,
// must see to it that a callback calls it.
ContentOperation Later(std::function<void(const State&)> work) {
    const ContentOperation operation;
    detail::PostToLaterFrame(Owner::Program(), [state = operation.GetState(), work = std::move(work)] {
        try {
            work(state);
        } catch (...) {
            Finish(state, DescribeCurrentException());
        }
    });
    return operation;
}

std::string ErrorText(const std::exception_ptr& error) {
    // An exception_ptr can be looked into only by throwing it again. It must not be null.
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        return e.what();
    } catch (...) {
        return "unknown error";
    }
}

// The address of a file on the update server; its name's parts are escaped each by itself.
std::string AddressOf(std::string_view file) {
    std::string address = s_updateAddress;
    while (!file.empty()) {
        // "UI/Main/A.xml" adds "/UI", "/Main" and "/A.xml" in three rounds. In the last one find
        // gives npos, which is cut to the size so that the whole rest is taken.
        const size_t slash = std::min(file.find('/'), file.size());
        address += "/" + EscapeUrl(file.substr(0, slash));
        file.remove_prefix(std::min(slash + 1, file.size()));
    }
    return address;
}

// What must be fetched for these keys. It is empty when no newer catalogue was found, and keys
// which that catalogue doesn't name are passed over.
std::vector<std::pair<std::string, Catalogue::Entry>> MissingFiles(const std::vector<std::string>& keys) {
    std::vector<std::pair<std::string, Catalogue::Entry>> missing;
    if (!s_newer) return missing;
    const std::set<std::string> wanted(keys.begin(), keys.end());
    std::set<std::string> seen;
    for (const auto& [key, entry] : s_newer->m_catalogue.Entries()) {
        // The cheap test comes first, as FindFile may hash whole files.
        if (!wanted.contains(key) || !FindFile(key, entry).empty()) continue;
        // Two keys with the same hash are fetched and counted once: 300 bytes, not 600.
        if (seen.insert(entry.m_sha256).second) missing.emplace_back(key, entry);
    }
    return missing;
}

// One file after the other; what has arrived stays, so that a second try goes on from there.
struct Downloads {
    State m_state;
    std::vector<std::pair<std::string, Catalogue::Entry>> m_files;
    size_t m_next = 0;
    // In bytes: m_done counts the files already stored, m_total the whole list.
    int64_t m_done = 0, m_total = 0;
};

// Fetches the file at m_next and calls itself again from the reply until the list is through. The
// callbacks share the Downloads object and so keep it alive between files. An empty list finishes
// at once.
void DownloadNext(const std::shared_ptr<Downloads>& downloads) {
    if (downloads->m_next == downloads->m_files.size()) return Finish(downloads->m_state);
    const Catalogue::Entry& entry = downloads->m_files[downloads->m_next].second;
    const auto report = [downloads, size = entry.m_size](float share) {
        // With 300 of 1000 bytes stored and half of a 200-byte file here, this gives 400 bytes, a
        // progress of 0.4.
        const double bytes = static_cast<double>(downloads->m_done) + static_cast<double>(size) * share;
        // The total is 0 when the files are all empty, and nothing may be divided by it.
        if (downloads->m_total > 0) {
            downloads->m_state->m_progress =
                static_cast<float>(bytes / static_cast<double>(downloads->m_total));
        }
    };
    Http::Get(AddressOf(entry.m_file), report)
        .Subscribe(
            [downloads, entry](const HttpReply& reply) {
                // Checked before anything is written, so that bytes which don't match stay out of
                // the file named by the hash.
                const bool isRight = static_cast<int64_t>(reply.m_body.size()) == entry.m_size &&
                                     Sha256Hex(reply.m_body) == entry.m_sha256;
                if (!isRight) return Finish(downloads->m_state, "A download is damaged: " + entry.m_file);
                if (!MakePrivateFolder(DownloadFolder()) ||
                    !WritePrivateFile(PathOfDownload(entry), reply.m_body)) {
                    return Finish(downloads->m_state, ContentOperation::NOT_STORED);
                }
                downloads->m_done += entry.m_size;
                ++downloads->m_next;
                DownloadNext(downloads);
            },
            [downloads](const std::exception_ptr& error) { Finish(downloads->m_state, ErrorText(error)); })
        .EndWith(s_requests);
}

// Files that no catalogue in force names any more.
void RemoveOldDownloads() {
    // The catalogue lies in the same folder as the files and has to survive the sweep.
    std::set<std::string> used{CATALOGUE_NAME};
    for (const auto& [key, entry] : s_inForce->Entries()) {
        if (!entry.m_sha256.empty()) used.insert(entry.m_sha256);
    }
    std::error_code error;
    // Collected first and removed afterwards, because it is unspecified whether a directory
    // iterator notices changes made during its walk.
    std::vector<std::filesystem::path> old;
    for (const auto& file : std::filesystem::directory_iterator(DownloadFolder(), error)) {
        if (!used.contains(file.path().filename().string())) old.push_back(file.path());
    }
    for (const std::filesystem::path& path : old) {
        std::filesystem::remove(path, error);
    }
}

}  // namespace

namespace detail {

// Reads the stored catalogue at the first call and after each reset. The reference holds only
// until the catalogue is replaced or reset, as by UpdateCatalogues, ClearCache or StopUpdates.
const Catalogue& CatalogueInForce() {
    if (!s_inForce) ReadStoredCatalogue();
    return *s_inForce;
}

void StartUpdates() {
    // StopUpdates disposed of it, so it must be armed again before new requests are tied to it.
    // The update address is left alone here and may be set before the start.
    s_requests.Rearm();
    s_inForce.reset();
    s_newer.reset();
}

void StopUpdates() {
    s_requests.Dispose();
    s_updateAddress.clear();
    s_inForce.reset();
    s_newer.reset();
}

}  // namespace detail

void Content::SetUpdateAddress(std::string url) {
    // AddressOf puts a slash before each part, so the address must not end with one.
    while (url.ends_with('/')) {
        url.pop_back();
    }
    s_updateAddress = std::move(url);
}

ContentOperation Content::Initialise() {
    return Later([](const State& state) {
        // Called for its effect: the reading and hashing is done now instead of at the first use.
        detail::CatalogueInForce();
        Finish(state);
    });
}

ContentOperation Content::CheckForUpdates() {
    return Later([](const State& state) {
        s_newer.reset();
        if (s_updateAddress.empty()) return Finish(state);  // nobody offers any
        Http::Get(AddressOf(CATALOGUE_NAME))
            .Timeout(CATALOGUE_PATIENCE)
            .Subscribe(
                [state](const HttpReply& reply) {
                    // Makes sure that s_storedText has been read before it is compared.
                    detail::CatalogueInForce();
                    if (reply.m_body == s_storedText) return Finish(state);
                    try {
                        // Parse comes before the assignment, so a refused catalogue leaves s_newer
                        // empty.
                        s_newer = Newer{reply.m_body, Catalogue::Parse(reply.m_body)};
                    } catch (const FormatError& e) {
                        return Finish(state, e.what());
                    }
                    // A list that isn't empty tells the caller that there is something to update;
                    // without news it stays as it was.
                    state->m_catalogues = {CATALOGUE_NAME};
                    Finish(state);
                },
                [state](const std::exception_ptr& error) { Finish(state, ErrorText(error)); })
            .EndWith(s_requests);
    });
}

std::vector<std::string> Content::Keys() {
    // The set joins both catalogues, drops keys that stand in both and gives them sorted.
    std::set<std::string> keys;
    for (const auto& [key, entry] : detail::CatalogueInForce().Entries()) {
        keys.insert(key);
    }
    if (s_newer) {
        for (const auto& [key, entry] : s_newer->m_catalogue.Entries()) {
            keys.insert(key);
        }
    }
    return {keys.begin(), keys.end()};
}

ContentOperation Content::DownloadSize(const std::vector<std::string>& keys) {
    return Later([keys](const State& state) {
        for (const auto& [key, entry] : MissingFiles(keys)) {
            state->m_size += entry.m_size;
        }
        Finish(state);
    });
}

ContentOperation Content::Download(const std::vector<std::string>& keys) {
    return Later([keys](const State& state) {
        const auto downloads = std::make_shared<Downloads>(Downloads{state, MissingFiles(keys)});
        for (const auto& [key, entry] : downloads->m_files) {
            // The whole list is checked before the first request, so one file that is too large
            // stops the download before it begins.
            if (entry.m_size > MAX_ASSET_BYTES)
                return Finish(state, "A download is too large: " + entry.m_file);
            downloads->m_total += entry.m_size;
        }
        DownloadNext(downloads);
    });
}

ContentOperation Content::UpdateCatalogues(const std::vector<std::string>& catalogues) {
    return Later([catalogues](const State& state) {
        if (catalogues.empty() || !s_newer) return Finish(state);
        // Looks for every file again, on disk and by its hash, before anything is changed. If this
        // or the storing below fails, the old catalogue stays in force and s_newer is kept for
        // another try.
        std::optional<Catalogue> whole = PutTogether(&s_newer->m_catalogue);
        if (!whole) return Finish(state, "The new content has not been downloaded");
        const std::string path = DownloadFolder() + "/" + CATALOGUE_NAME;
        if (!MakePrivateFolder(DownloadFolder()) || !WritePrivateFile(path, s_newer->m_text)) {
            return Finish(state, "The new catalogue can't be stored");
        }
        s_inForce = std::move(whole);
        s_storedText = s_newer->m_text;
        s_newer.reset();
        detail::ForgetLoadedContent();
        // Must follow the change of s_inForce, whose entries decide which files stay.
        RemoveOldDownloads();
        Finish(state);
    });
}

ContentOperation Content::ClearCache() {
    return Later([](const State& state) {
        std::error_code error;
        // With an empty data folder the path would be "/downloads", at the root of the disk.
        if (!Application::DataFolder().empty()) std::filesystem::remove_all(DownloadFolder(), error);
        s_newer.reset();
        // The next use reads the catalogue anew, and with the downloads gone it finds the shipped
        // files.
        s_inForce.reset();
        detail::ForgetLoadedContent();
        Finish(state, error ? error.message() : "");
    });
}

}  // namespace platform
