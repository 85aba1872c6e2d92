#include <gmock/gmock.h>

#include "look/RegisterLook.h"

// The platform's tests draw and play what the game does.
int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    look::RegisterLook();
    return RUN_ALL_TESTS();
}
