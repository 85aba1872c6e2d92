#include "platform/content/Content.h"

#include <algorithm>
#include <map>
#include <set>

#include "platform/app/Frame.h"
#include "platform/app/LaterFrame.h"
#include "platform/content/Catalogue.h"
#include "platform/content/Kinds.h"
#include "platform/content/ShippedFiles.h"
#include "platform/content/Updates.h"
#include "platform/data/Records.h"
#include "platform/log/Log.h"
#include "platform/rx/Signal.h"
#include "platform/time/Time.h"

namespace platform {
namespace {

using detail::LoadState;
using Asset = std::shared_ptr<void>;

// A load that waits for its turn: one address, or all keys of a label.
struct Job {
    // The job waits for a later frame than this one, which leaves the caller time to attach
    // listeners.
    int64_t m_askedIn;  // frame
    const AssetKind* m_kind;
    // Shared with the handles. The job's own share keeps the load going when the caller drops its
    // handle at once, as CloneAsync does.
    std::shared_ptr<LoadState> m_state;
    std::vector<std::string> m_addresses;
    std::function<void(const Asset&)> m_each;
    size_t m_next = 0;
    bool m_hasFailed = false;
};

struct PatternStandIn {
    const AssetKind* m_kind;
    std::string m_prefix;
    std::function<Asset(const std::string&)> m_make;
};

// Assets are few while nothing is wrong; past this many, those that nobody holds go by themselves.
constexpr size_t MAX_KEPT = 600;
// What loads may take from one frame, once they have taken anything at all. A clock that is moved by
// hand stands still within a frame, so there all is loaded at once.
constexpr TimeSpan FRAME_SHARE = TimeSpan::FromMs(8);

// Looks an address up without a copy of it.
struct AssetOrder {
    using is_transparent = void;
    using Key = std::pair<const AssetKind*, std::string_view>;
    template <class A, class B>
    bool operator()(const A& a, const B& b) const {
        return Key(a.first, a.second) < Key(b.first, b.second);
    }
};

std::vector<Job> s_jobs;
// Keyed by the address as asked for, not by the file found: "UI/UIStage" and "UI/UIStage.xml" are
// kept as two assets though one file serves both.
std::map<std::pair<const AssetKind*, std::string>, Asset, AssetOrder> s_kept;
std::vector<PatternStandIn> s_standIns;

struct ScriptedFile {
    std::string m_bytes;
    std::vector<std::string> m_labels;
};
std::map<std::string, ScriptedFile, std::less<>> s_scripted;
// Compared with the address as the load names it: failing "UI/A.xml" doesn't touch a load of
// "UI/A".
std::set<std::string, std::less<>> s_failing, s_held;

// "UI/UIStage.xml" gives "UIStage", and "a.b.xml" gives "a.b". Without a dot the whole last part
// is taken.
std::string BaseName(std::string_view address) {
    const size_t slash = address.rfind('/');
    if (slash != std::string_view::npos) address.remove_prefix(slash + 1);
    return std::string(address.substr(0, address.rfind('.')));
}

// The bytes behind a key; nothing when there is no such key.
std::optional<std::string> ReadKey(const std::string& key) {
    // Scripted files hide those of the catalogue under the same key.
    const auto scripted = s_scripted.find(key);
    if (scripted != s_scripted.end()) return scripted->second.m_bytes;
    const Catalogue::Entry* const entry = detail::CatalogueInForce().Find(key);
    return entry ? std::optional(detail::ReadWholeFile(entry->m_path)) : std::nullopt;
}

bool IsRefused(std::string_view address) {
    // Two dots are refused wherever they stand, so a name such as "a..b" is no address either.
    return address.empty() || address.front() == '/' || address.find("..") != std::string_view::npos ||
           address.find('\\') != std::string_view::npos || address.find(':') != std::string_view::npos;
}

Asset MakeStandIn(const AssetKind& kind, const std::string& address) {
    for (auto it = s_standIns.rbegin(); it != s_standIns.rend(); ++it) {
        if (it->m_kind != &kind || !address.starts_with(it->m_prefix)) continue;
        if (const Asset asset = it->m_make(address)) return asset;
    }
    return kind.m_standIn ? kind.m_standIn(address) : nullptr;
}

Asset MakeAsset(const AssetKind& kind, const std::string& address) {
    std::vector<std::string> keys{address};
    for (const std::string& extension : kind.m_extensions) {
        keys.push_back(address + extension);
    }
    for (const std::string& key : keys) {
        const std::optional<std::string> bytes = kind.m_make ? ReadKey(key) : std::nullopt;
        if (bytes) return kind.m_make({key, BaseName(key), *bytes});
    }
    const Asset standIn = MakeStandIn(kind, address);
    if (!standIn) {
        if (Log::IsFirst("missing " + kind.m_name + address)) Log::Warning("No content for " + address);
    } else if (Log::IsFirst("stand-in " + kind.m_name + address)) {
        Log::Plain("A stand-in is shown for " + address);
    }
    return standIn;
}

// Null when it can't be had.
Asset FindAsset(const AssetKind& kind, const std::string& address) {
    // Asked before the kept assets, so that Fail also works on an address that was loaded earlier.
    if (s_failing.contains(address)) return nullptr;
    if (IsRefused(address)) {
        Log::Error("This is no content address: \"" + address + "\"");
        return nullptr;
    }
    const auto known = s_kept.find(AssetOrder::Key(&kind, address));
    if (known != s_kept.end()) return known->second;
    // Trimming comes before the new asset is made, so it can't sweep that away. The limit is soft:
    // assets held elsewhere stay, and the map may grow past it.
    if (s_kept.size() >= MAX_KEPT) Content::Trim();
    try {
        Asset asset = MakeAsset(kind, address);
        if (asset) s_kept.emplace(std::pair(&kind, address), asset);
        return asset;
    } catch (...) {
        // Nothing is kept for this address, so the next load tries it again.
        Log::Error("Content " + address + " is damaged. " + DescribeCurrentException());
        return nullptr;
    }
}

void CallListeners(const std::shared_ptr<LoadState>& load) {
    // Taken out of the load first, since a listener may call Release, which clears the load's own
    // list while this loop runs.
    const auto listeners = std::exchange(load->m_listeners, {});
    for (const auto& [owner, call] : listeners) {
        if (owner.IsGone() || load->m_isReleased) continue;
        try {
            call();
        } catch (...) {
            detail::LogCallbackException("finished load");
        }
    }
}

void FinishLoad(const std::shared_ptr<LoadState>& load, bool hasSucceeded) {
    // Set before the listeners run: they must see a finished load, and a Then from inside one is
    // posted instead of joining the list.
    load->m_isDone = true;
    load->m_hasSucceeded = hasSucceeded;
    load->m_progress = 1;
    CallListeners(load);
}

// True when the job is through.
bool Advance(Job& job) {
    LoadState& load = *job.m_state;
    if (load.m_isReleased) return true;
    if (job.m_next < job.m_addresses.size()) {
        const std::string& address = job.m_addresses[job.m_next++];
        const Asset asset = FindAsset(*job.m_kind, address);
        // One miss makes the whole load fail, yet the remaining addresses are still loaded and
        // handed to m_each.
        job.m_hasFailed = job.m_hasFailed || !asset;
        if (asset) load.m_assets.push_back(asset);
        // Failed addresses count too: with four of them the progress goes 0.25, 0.5, 0.75, 1.
        load.m_progress = static_cast<float>(job.m_next) / static_cast<float>(job.m_addresses.size());
        if (asset && job.m_each) {
            try {
                job.m_each(asset);
            } catch (...) {
                detail::LogCallbackException("loaded asset");
            }
        }
    }
    // The flag is read again because m_each may have released the load; then the job ends without
    // calling listeners. A job without addresses gets here at once and succeeds.
    if (job.m_next < job.m_addresses.size() && !load.m_isReleased) return false;
    if (!load.m_isReleased) FinishLoad(job.m_state, !job.m_hasFailed);
    return true;
}

bool IsHeld(const Job& job) {
    return job.m_next < job.m_addresses.size() && s_held.contains(job.m_addresses[job.m_next]);
}

void RunJobs() {
    const TimeSpan start = Time::Real();
    std::vector<Job> jobs = std::exchange(s_jobs, {});  // callbacks add new ones
    std::vector<Job> left;
    for (Job& job : jobs) {
        bool isDone = false;
        // The time is checked between addresses, so one slow asset can overrun the share. With
        // assets of 5 ms, a second one starts at 5 and none at 10. A held job merely stays in the
        // queue, and those behind it still get their turn.
        while (!isDone && job.m_askedIn < Time::Frame() && !IsHeld(job) &&
               Time::Real() - start <= FRAME_SHARE) {
            isDone = Advance(job);
        }
        if (!isDone) left.push_back(std::move(job));
    }
    // Unfinished jobs go ahead of those that callbacks added meanwhile, which keeps the queue in
    // the order of asking.
    left.insert(left.end(), std::move_iterator(s_jobs.begin()), std::move_iterator(s_jobs.end()));
    s_jobs = std::move(left);
}

bool HasExtension(const AssetKind& kind, std::string_view key) {
    return kind.m_extensions.empty() ||
           std::any_of(kind.m_extensions.begin(), kind.m_extensions.end(),
                       [&](const std::string& extension) { return key.ends_with(extension); });
}

}  // namespace

namespace detail {

std::shared_ptr<LoadState> StartLoad(const AssetKind& kind, std::string address) {
    const auto state = std::make_shared<LoadState>();
    s_jobs.push_back({Time::Frame(), &kind, state, {std::move(address)}, nullptr});
    return state;
}

std::shared_ptr<LoadState> StartLoadAll(const AssetKind& kind, std::string key,
                                        std::function<void(const std::shared_ptr<void>&)> each) {
    const auto state = std::make_shared<LoadState>();
    // A set, because a key may be both in the catalogue and scripted; it is loaded once, and in
    // key order.
    std::set<std::string> keys;
    for (const std::string& found : CatalogueInForce().KeysOf(key)) {
        keys.insert(found);
    }
    for (const auto& [found, file] : s_scripted) {
        if (found == key || std::count(file.m_labels.begin(), file.m_labels.end(), key) > 0)
            keys.insert(found);
    }
    Job job{Time::Frame(), &kind, state, {}, std::move(each)};
    // A label may cover files of several kinds, so only those with a fitting extension are taken.
    // A key that was named itself is taken whatever its extension. The list is fixed here, before
    // the job's first turn.
    std::copy_if(keys.begin(), keys.end(), std::back_inserter(job.m_addresses),
                 [&](const std::string& found) { return found == key || HasExtension(kind, found); });
    s_jobs.push_back(std::move(job));
    return state;
}

std::shared_ptr<void> FindLoaded(const AssetKind& kind, const std::string& address) {
    const auto known = s_kept.find(AssetOrder::Key(&kind, address));
    // Failing and held addresses count as not loaded, to agree with what a load would do now.
    const bool isThere = known != s_kept.end() && !s_failing.contains(address) && !s_held.contains(address);
    return isThere ? known->second : nullptr;
}

void Listen(const std::shared_ptr<LoadState>& load, const Owner& owner, std::function<void()> listener) {
    if (!load || load->m_isReleased) return;
    if (!load->m_isDone) {
        load->m_listeners.emplace_back(owner, std::move(listener));
        return;
    }
    // Even a finished load answers in a later frame, so the code after Then runs first. The load
    // may be released in between, hence the second check. The closure keeps the load alive, since
    // the listeners made by Then hold it only weakly.
    PostToLaterFrame(owner, [load, listener = std::move(listener)] {
        if (!load->m_isReleased) listener();
    });
}

void FillRecord(const AssetKind::Source& source, const Description& record) {
    ReadRecord(JsonValue::Parse(source.m_bytes), record);
}

void StartContent() {
    Frame::AddStep(Phase::Posted, RunJobs);
    RegisterContentKinds();
    StartUpdates();
}

void StopContent() {
    s_standIns.clear();
    // Queued loads end here without a call to their listeners.
    s_jobs.clear();
    s_kept.clear();
    s_scripted.clear();
    s_failing.clear();
    s_held.clear();
    StopUpdates();
}

void ForgetLoadedContent() {
    // Unlike Trim, this drops held assets too. Their holders keep the old ones, while the next
    // load makes new ones.
    s_kept.clear();
}

}  // namespace detail

void AnyLoad::Release() {
    if (!IsValid()) return;
    // Copies of the handle share this state. A job still in the queue sees the flag on its turn
    // and ends without calling anyone.
    m_state->m_isReleased = true;
    m_state->m_assets.clear();
    m_state->m_listeners.clear();
}

CloneHandle Content::CloneAsync(std::string address, SceneObject* parent) {
    const auto state = std::make_shared<LoadState>();
    const auto clone = std::make_shared<Ref<SceneObject>>();
    // Remembered apart, because inside the callback an empty reference could mean either a parent
    // that has gone or none given; only the first cancels the copy.
    const bool hasParent = parent != nullptr;
    Load<SceneObject>(std::move(address))
        .Then(Owner::Program(),
              [state, clone, hasParent, parent = Ref<SceneObject>(parent)](LoadHandle<SceneObject>& load) {
                  if (state->m_isReleased) return;
                  if (hasParent && !parent) {
                      state->m_isReleased = state->m_isDone = true;
                      state->m_listeners.clear();
                      return;
                  }
                  // The copy is stored before FinishLoad, whose listeners read it through their
                  // handle.
                  if (load.Succeeded()) *clone = platform::Clone(load.Result(), parent.Get());
                  FinishLoad(state, load.Succeeded());
              });
    return CloneHandle(state, clone);
}

void Content::ReleaseClone(SceneObject* clone) {
    if (clone && !clone->IsDestroyed()) clone->Destroy();
}

std::optional<std::string> Content::BuiltIn(std::string_view path) {
    // Each extension is tried in scripted and then in shipped files before the next one: for
    // "menu", a shipped "menu.xml" wins over a scripted "menu.json". The catalogue in force isn't
    // asked, so downloads don't show here.
    for (const char* const extension : {"", ".xml", ".json", ".txt", ".csv", ".bytes"}) {
        const std::string name = std::string(path) + extension;
        const auto scripted = s_scripted.find(name);
        if (scripted != s_scripted.end()) return scripted->second.m_bytes;
        if (const detail::ShippedFile* const file = detail::FindShippedFile(name)) {
            return detail::ReadWholeFile(file->m_path);
        }
    }
    return std::nullopt;
}

std::optional<std::string> Content::ReadNow(const std::string& address, const char* extension) {
    if (IsRefused(address)) return std::nullopt;
    // Goes straight to the bytes: failing and held addresses have no effect, and nothing is kept.
    std::optional<std::string> text = ReadKey(address);
    return text ? text : ReadKey(address + extension);
}

void Content::Trim() {
    // Assets may hold others, as sprites do their texture: again until nothing more goes.
    while (std::erase_if(s_kept, [](const auto& kept) { return kept.second.use_count() == 1; }) > 0) {
    }
}

void Content::AddStandIn(const AssetKind& kind, std::string prefix,
                         std::function<std::shared_ptr<void>(const std::string&)> make) {
    s_standIns.push_back({&kind, std::move(prefix), std::move(make)});
}

void ContentScript::Add(std::string address, std::string bytes, std::vector<std::string> labels) {
    // All kept assets go, not just this address, since others may have been made from the old
    // bytes or kept under the address without its extension.
    s_kept.clear();
    s_failing.erase(address);
    s_scripted.insert_or_assign(std::move(address), ScriptedFile{std::move(bytes), std::move(labels)});
}

void ContentScript::Fail(std::string address) {
    // Stays in force until Add brings bytes for the same address or the content is stopped.
    s_failing.insert(std::move(address));
}

void ContentScript::Hold(std::string address) {
    s_held.insert(std::move(address));
}

void ContentScript::Let(std::string address) {
    // The waiting job isn't run from here; it goes on when RunJobs next comes to it.
    s_held.erase(address);
}

}  // namespace platform
