#pragma once

#include <string>

#include "support/TestPlatform.h"

namespace VelmorGames {

// The camera of all tours. LOOK_DIR says where the pictures go, LOOK_SIZE=540x1200 is another window,
// LOOK_LANGUAGE=Chinese the other language.
class Shots {
public:
    // Before the game starts.
    Shots();
    // One picture, and a line on what a quick look misses: texts that are cut, tiny, outside the window or
    // behind something.
    void Take(const test::TestPlatform& platform, const std::string& name) const;

private:
    std::string m_dir;
};

}  // namespace VelmorGames
