#pragma once

#include <functional>
#include <optional>
#include <type_traits>
#include <vector>

#include "codec/Codec.h"

// Table assets to records. A load pass opens the queue of delayed initialisers, loads
// every asset, and runs the queue once all tables are in. Main thread only.
namespace VelmorGames::ConfigGenerator {

// For records that need other tables before they are complete.
class IDelayInit {
public:
    virtual ~IDelayInit() = default;
    virtual void DelayInit() = 0;
};

struct GeneratorConfig {
    // Nothing while it is closed. Each callback is bound to one loaded record.
    static std::optional<std::vector<std::function<void()>>> DelayInitAction;

    // Opens a new queue; what an earlier pass left in the old one never runs.
    static void ReStarInvokeDelayInitAction();
    // Runs the queue in order and closes it. A failure ends the run and leaves the queue as it was.
    static void InvokeDelayInitAction();
};

// What the loader has to know of a table record, or of a class derived from one: a single piece of code then
// reads all of them.
struct RowType {
    const Codec::RecordType* m_record;
    size_t m_size;                 // with the derived class' own members
    void* (*m_fields)(void* row);  // what the schema knows of it
    void (*m_init)(void* row);
    IDelayInit* (*m_delayInit)(void* row);  // null where there is nothing to wait for
};

// T is a table record or a class derived from one, whose own members are left as constructed.
// Damaged bytes throw Codec::CodecError, and then nothing of that table is queued.
class GeneratorUtility {
public:
    // The records in the asset's order; nothing when there are no bytes at all. Queued
    // initialisers point to the records, so move the vector but never copy or grow it.
    template <class T>
    static std::optional<std::vector<T>> Load(std::optional<Codec::ByteView> bytes) {
        if (!bytes) return std::nullopt;
        const std::vector<Codec::ByteView> rows = Codec::SplitRows(*bytes);
        std::vector<T> records(rows.size());
        Read(ROW_TYPE<T>, records.data(), rows);
        return records;
    }

    // For the asset that is one bare record.
    template <class T>
    static std::unique_ptr<T> LoadSingle(Codec::ByteView bytes) {
        auto record = std::make_unique<T>();
        Read(ROW_TYPE<T>, record.get(), {&bytes, 1});
        return record;
    }

    // What every record gets before anybody sees it.
    template <class T>
    static void InitObj(T& record) {
        record.Init();
    }

    template <class T>
    static constexpr RowType ROW_TYPE = {
        &T::RECORD_TYPE,
        sizeof(T),
        [](void* row) -> void* { return static_cast<typename T::SchemaRecord*>(static_cast<T*>(row)); },
        [](void* row) { InitObj(*static_cast<T*>(row)); },
        [](void* row) -> IDelayInit* {
            if constexpr (std::is_base_of_v<IDelayInit, T>) return static_cast<T*>(row);
            return nullptr;
        },
    };
    // Fills as many new records as there are rows, which lie behind each other from `first` on.
    static void Read(const RowType& type, void* first, std::span<const Codec::ByteView> rows);
};

}  // namespace VelmorGames::ConfigGenerator
