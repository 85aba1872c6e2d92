/*
 * Gives each test a platform whose clock, store, network, sdk and sound are replaced by objects
 * the test can reach, and whose data lies in a new temporary folder. Time stands still until Step
 * or Run moves it.
 */
#pragma once

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <memory>
#include <string>

#include "platform/app/Application.h"
#include "platform/app/Platform.h"
#include "platform/object/Scenes.h"
#include "platform/store/Store.h"
#include "support/Devices.h"

// The platform between scripted devices, frames moved by hand, and folders of its own.
class Outside : public testing::Test {
protected:
    void SetUp() override {
        // mkdtemp replaces the six X's in place and creates the folder, so the string can't be
        // const, and its final name is known only afterwards.
        std::string folder = testing::TempDir() + "outside.XXXXXX";
        ASSERT_NE(mkdtemp(folder.data()), nullptr);
        m_folder = folder;
        platform::Application::Device().m_dataFolder = folder + "/data";
        platform::Application::Device().m_shippedFolder = folder + "/shipped";
        std::filesystem::create_directories(folder + "/shipped");
        Start();
    }
    void TearDown() override {
        // The platform stops before its folders are removed.
        platform::Platform::Stop();
        std::filesystem::remove_all(m_folder);
    }

    // The devices belong to the fixture, not to the platform, so after a Stop a test may call this
    // again and find the same stored files and the same time.
    void Start() {
        platform::Platform::Start({.m_clock = m_clock,
                                   .m_random = nullptr,
                                   .m_store = m_files,
                                   .m_http = m_http,
                                   .m_sdk = m_sdk,
                                   .m_notifications = nullptr,
                                   .m_audio = m_audio});
        platform::Scenes::Create("Test");
    }
    void Ship(const std::string& name, const std::string& text) const {
        const std::filesystem::path path = m_folder + "/shipped/" + name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary) << text;
    }
    void Step(int ms = 20) {
        // The clock moves first, so the frame already sees the new time.
        m_clock->Advance(platform::TimeSpan::FromMs(ms));
        platform::Platform::RunFrame();
    }
    void Run(int frames) {
        for (int i = 0; i < frames; ++i)
            Step();
    }

    std::string m_folder;
    std::shared_ptr<platform::ManualClock> m_clock = std::make_shared<platform::ManualClock>();
    std::shared_ptr<platform::MemoryStoreFile> m_files = std::make_shared<platform::MemoryStoreFile>();
    std::shared_ptr<test::ScriptedHttp> m_http = std::make_shared<test::ScriptedHttp>();
    std::shared_ptr<test::ScriptedSdk> m_sdk = std::make_shared<test::ScriptedSdk>();
    std::shared_ptr<test::ScriptedAudio> m_audio = std::make_shared<test::ScriptedAudio>();
    test::LogBook m_log;
};
