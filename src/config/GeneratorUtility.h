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
        for (size_t i = 0; i < rows.size(); ++i)
            Codec::DecodeInto(records[i], rows[i]);
        for (T& record : records)
            InitObj(record);
        for (T& record : records)
            QueueDelayInit(record);
        return records;
    }

    // For the asset that is one bare record.
    template <class T>
    static std::unique_ptr<T> LoadSingle(Codec::ByteView bytes) {
        auto record = std::make_unique<T>();
        Codec::DecodeInto(*record, bytes);
        InitObj(*record);
        QueueDelayInit(*record);
        return record;
    }

    // What every record gets before anybody sees it.
    template <class T>
    static void InitObj(T& record) {
        record.Init();
    }

private:
    template <class T>
    static void QueueDelayInit(T& record) {
        if constexpr (std::is_base_of_v<IDelayInit, T>) {
            GeneratorConfig::DelayInitAction.value().push_back([&record] { record.DelayInit(); });
        }
    }
};

}  // namespace VelmorGames::ConfigGenerator
