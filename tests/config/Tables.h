/*
 * Builds config tables in memory and loads them into the registry, so a test names only the rows
 * and fields it needs. TableOf encodes each row and joins them into the bytes that Load hands to
 * LoadAsset. The registry is shared by all tests, so RegistryTest renews it on both ends and no
 * row outlives its test.
 */
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <string>

#include "codec/Codec.h"
#include "config/ConfigManager.h"

namespace VelmorGames {

// A table's asset out of its rows.
template <class T>
Codec::Bytes TableOf(std::initializer_list<T> rows) {
    Codec::Bytes asset;
    for (const T& row : rows) {
        const Codec::Bytes bytes = Codec::Encode(row);
        asset.push_back(0x0A);
        size_t length = bytes.size();
        // Seven bits at a time, lowest first, the top bit set while more follow: 300 becomes 0xAC
        // 0x02.
        for (; length >= 0x80; length >>= 7)
            asset.push_back(static_cast<uint8_t>(length | 0x80));
        asset.push_back(static_cast<uint8_t>(length));
        asset.insert(asset.end(), bytes.begin(), bytes.end());
    }
    return asset;
}

// An empty registry, and tables to put into it.
//
//     Load<ItemTemplate>("ItemsConfig", {{.Id = 1}, {.Id = 2}});
class RegistryTest : public testing::Test {
protected:
    RegistryTest() {
        ConfigManager::Renew();
        Config().BeginLoad();
    }
    ~RegistryTest() override { ConfigManager::Renew(); }

    static ConfigManager& Config() { return ConfigManager::Instance(); }
    template <class T>
    static void Load(const char* asset, std::initializer_list<T> rows) {
        Config().LoadAsset(asset, TableOf(rows));
    }
};

}  // namespace VelmorGames
