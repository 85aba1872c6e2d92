#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/object/SceneObject.h"
#include "platform/template/Description.h"

// What the game loads, by address. An address is a key of the catalogue, as written or with the
// extension of the wanted type: Content::Load<SceneObject>("UI/UIStage") finds "UI/UIStage.xml".
// It is looked up and never made into a path.
namespace platform {

// A shipped or downloaded file as it stands.
class TextAsset {
public:
    TextAsset(std::string name, std::string bytes) : m_name(std::move(name)), m_bytes(std::move(bytes)) {}
    const std::string& Name() const { return m_name; }  // last part of the address, without extension
    const std::string& Text() const { return m_bytes; }
    const std::string& Bytes() const { return m_bytes; }

private:
    std::string m_name, m_bytes;
};

namespace detail {
// Plain described records load from JSON files, read only.
template <class T>
concept DataRecord = HasDescribe<T> && !std::is_base_of_v<Trackable, T>;
}  // namespace detail

template <class T>
using AssetPointer = std::shared_ptr<std::conditional_t<detail::DataRecord<T>, const T, T>>;

// How assets of one type come about.
struct AssetKind {
    struct Source {
        std::string m_address;
        std::string m_name;  // last part of the address, without extension
        std::string m_bytes;
    };
    std::string m_name;
    std::vector<std::string> m_extensions;  // with their dots, tried in this order
    // Throws for damaged bytes.
    std::function<std::shared_ptr<void>(const Source&)> m_make;
    // For an address that leads nowhere; may be missing or give null.
    std::function<std::shared_ptr<void>(const std::string& address)> m_standIn;
};

namespace detail {

struct LoadState {
    bool m_isDone = false, m_hasSucceeded = false, m_isReleased = false;
    float m_progress = 0;
    std::vector<std::shared_ptr<void>> m_assets;
    std::vector<std::pair<Owner, std::function<void()>>> m_listeners;
};

void FillRecord(const AssetKind::Source& source, const Description& record);

// A type is known by the address of its kind.
template <class T>
AssetKind& KindOf() {
    static AssetKind kind = [] {
        AssetKind data;
        if constexpr (DataRecord<T>) {
            data.m_name = "data";
            data.m_extensions = {".json"};
            data.m_make = [](const AssetKind::Source& source) {
                const std::shared_ptr<T> record = std::make_shared<T>();
                FillRecord(source, Description::OfRecord(*record));
                return std::static_pointer_cast<void>(record);
            };
        }
        return data;
    }();
    return kind;
}

std::shared_ptr<LoadState> StartLoad(const AssetKind& kind, std::string address);
std::shared_ptr<LoadState> StartLoadAll(const AssetKind& kind, std::string key,
                                        std::function<void(const std::shared_ptr<void>&)> each);
std::shared_ptr<void> FindLoaded(const AssetKind& kind, const std::string& address);
void Listen(const std::shared_ptr<LoadState>& load, const Owner& owner, std::function<void()> listener);

}  // namespace detail

// A load under way or done, done in a later frame than it was started in. Copies share one hold.
// Dropping them gives it back as well; what is shown or kept elsewhere stays.
class AnyLoad {
public:
    bool IsValid() const { return m_state && !m_state->m_isReleased; }
    bool IsDone() const { return !m_state || m_state->m_isDone; }
    bool Succeeded() const { return IsValid() && m_state->m_hasSucceeded; }
    float Progress() const { return m_state ? m_state->m_progress : 0; }
    // A second time is ignored. Whoever still waits for the load isn't called any more.
    void Release();

protected:
    AnyLoad() = default;
    explicit AnyLoad(std::shared_ptr<detail::LoadState> state) : m_state(std::move(state)) {}
    std::shared_ptr<detail::LoadState> m_state;
};

template <class T>
class LoadHandle : public AnyLoad {
public:
    LoadHandle() = default;
    explicit LoadHandle(std::shared_ptr<detail::LoadState> state) : AnyLoad(std::move(state)) {}

    // Empty while loading, after a failure and after Release.
    AssetPointer<T> Result() const {
        if (!m_state || m_state->m_assets.empty()) return nullptr;
        return std::static_pointer_cast<typename AssetPointer<T>::element_type>(m_state->m_assets.front());
    }
    // Calls `f(load)` when done, in a later frame, after a failure too; not when the owner is gone.
    template <class F>
    void Then(const Owner& owner, F f) const {
        detail::Listen(m_state, owner, [weak = std::weak_ptr(m_state), f = std::move(f)]() mutable {
            LoadHandle load(weak.lock());
            f(load);
        });
    }
};

template <class T>
class LoadAllHandle : public AnyLoad {
public:
    LoadAllHandle() = default;
    explicit LoadAllHandle(std::shared_ptr<detail::LoadState> state) : AnyLoad(std::move(state)) {}

    std::vector<AssetPointer<T>> Results() const {
        std::vector<AssetPointer<T>> all;
        if (!m_state) return all;
        for (const std::shared_ptr<void>& asset : m_state->m_assets) {
            all.push_back(std::static_pointer_cast<typename AssetPointer<T>::element_type>(asset));
        }
        return all;
    }
    template <class F>
    void Then(const Owner& owner, F f) const {
        detail::Listen(m_state, owner, [weak = std::weak_ptr(m_state), f = std::move(f)]() mutable {
            LoadAllHandle load(weak.lock());
            f(load);
        });
    }
};

// A copy of a template, made as soon as that is loaded.
class CloneHandle : public AnyLoad {
public:
    CloneHandle() = default;
    CloneHandle(std::shared_ptr<detail::LoadState> state, std::shared_ptr<Ref<SceneObject>> clone)
        : AnyLoad(std::move(state)), m_clone(std::move(clone)) {}

    SceneObject* Result() const { return m_clone ? m_clone->Get() : nullptr; }
    template <class F>
    void Then(const Owner& owner, F f) const {
        detail::Listen(m_state, owner,
                       [weak = std::weak_ptr(m_state), clone = m_clone, f = std::move(f)]() mutable {
                           CloneHandle load(weak.lock(), clone);
                           f(load);
                       });
    }

private:
    std::shared_ptr<Ref<SceneObject>> m_clone;
};

// One step of a content update. Awaitable in a routine.
class ContentOperation {
public:
    // The error of a download that arrived and can't be kept: mostly there is no room.
    static constexpr const char* NOT_STORED = "A download can't be stored";

    struct State {
        bool m_isDone = false;
        std::string m_error;  // empty: all is well
        float m_progress = 0;
        int64_t m_size = 0;
        std::vector<std::string> m_catalogues;
    };
    ContentOperation() : m_state(std::make_shared<State>()) {}

    bool IsDone() const { return m_state->m_isDone; }
    bool Succeeded() const { return m_state->m_isDone && m_state->m_error.empty(); }
    const std::string& Error() const { return m_state->m_error; }
    float Progress() const { return m_state->m_progress; }
    int64_t Size() const { return m_state->m_size; }  // of DownloadSize: bytes
    const std::vector<std::string>& Catalogues() const {
        return m_state->m_catalogues;
    }  // of CheckForUpdates

    const std::shared_ptr<State>& GetState() const { return m_state; }

private:
    std::shared_ptr<State> m_state;
};

class Content {
public:
    template <class T>
    static LoadHandle<T> Load(std::string address) {
        return LoadHandle<T>(detail::StartLoad(detail::KindOf<T>(), std::move(address)));
    }
    // All assets under a label or one address, in catalogue order; `each` is called with every one
    // as it arrives. A key that nothing carries succeeds with none.
    template <class T>
    static LoadAllHandle<T> LoadAll(std::string key,
                                    std::function<void(const AssetPointer<T>&)> each = nullptr) {
        std::function<void(const std::shared_ptr<void>&)> call;
        if (each) {
            call = [each = std::move(each)](const std::shared_ptr<void>& asset) {
                each(std::static_pointer_cast<typename AssetPointer<T>::element_type>(asset));
            };
        }
        return LoadAllHandle<T>(detail::StartLoadAll(detail::KindOf<T>(), std::move(key), std::move(call)));
    }
    // When the parent goes meanwhile, nothing is made and nobody is called.
    static CloneHandle CloneAsync(std::string address, SceneObject* parent);
    static void ReleaseClone(SceneObject* clone);

    // At once: a text shipped with the program, or none.
    static std::optional<std::string> BuiltIn(std::string_view path);
    // The same of what is in force, for content that is made of other content.
    static std::optional<std::string> ReadNow(const std::string& address, const char* extension);
    // What has been loaded and is still there, else null. For pictures that are shown again and again.
    template <class T>
    static AssetPointer<T> Find(const std::string& address) {
        return std::static_pointer_cast<typename AssetPointer<T>::element_type>(
            detail::FindLoaded(detail::KindOf<T>(), address));
    }
    // Loaded assets are kept for the next load; this drops all that nobody else holds.
    static void Trim();

    // --- Kinds and stand-ins, declared with each start of the platform.
    template <class T>
    static void Define(AssetKind kind) {
        detail::KindOf<T>() = std::move(kind);
    }
    // For addresses that begin with `prefix`; the newest declaration that gives something is used.
    template <class T>
    static void StandIn(std::string prefix,
                        std::function<std::shared_ptr<T>(const std::string& address)> make) {
        AddStandIn(detail::KindOf<T>(), std::move(prefix),
                   [make = std::move(make)](const std::string& address) {
                       return std::shared_ptr<void>(make(address));
                   });
    }

    // --- Updates. None of them changes what is in force but UpdateCatalogues.
    static void SetUpdateAddress(std::string url);  // the folder in which the newest "catalogue.json" lies
    static ContentOperation Initialise();
    static ContentOperation CheckForUpdates();
    static std::vector<std::string> Keys();  // of the catalogue in force and of a newer one that was found
    static ContentOperation DownloadSize(const std::vector<std::string>& keys);
    static ContentOperation Download(const std::vector<std::string>& keys);
    static ContentOperation UpdateCatalogues(const std::vector<std::string>& catalogues);
    static ContentOperation ClearCache();

private:
    static void AddStandIn(const AssetKind& kind, std::string prefix,
                           std::function<std::shared_ptr<void>(const std::string&)> make);
};

// A loaded template, copied under a parent.
inline SceneObject* Clone(const std::shared_ptr<SceneObject>& original, SceneObject* parent) {
    return Clone(original.get(), parent);
}

// Loads that fail, wait or bring other content than is there, for tests.
class ContentScript {
public:
    static void Add(std::string address, std::string bytes, std::vector<std::string> labels = {});
    static void Fail(std::string address);
    static void Hold(std::string address);  // stays loading until Let
    static void Let(std::string address);
};

}  // namespace platform
