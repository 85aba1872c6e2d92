#pragma once

#include <cstdint>
#include <string>

namespace VelmorGames {

// How far a step of the start-up has come.
struct LoadingProgressEvent {
    enum class LoadingType {
        None = 0,
        Asset = 1,
        Scene = 2,
        VersionChecking = 3,
        VersionCalculate = 4,
        VersionUpdate = 5,
        Unzip = 6,
        Config = 7,
    };
    LoadingType Type = LoadingType::None;
    std::string Message{};
    float Progress = 0;  // 0 to 1
    int32_t ContentLength = 0;
    int32_t DownloadedSize = 0;
};

// The tables are in, or some of them can't be had.
struct ConfigLoadedEvent {
    std::string Message{};
    bool HasError = false;
};

}  // namespace VelmorGames
