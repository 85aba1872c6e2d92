#pragma once

#include <cstdint>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// A number in the lobby's header. What the player has gained arrives: once no popup lies over the header,
// coins fly there and the number counts up. What he spends is gone at once.
class GainCounter : public Component {
    VELMOR_CLASS(GainCounter);

    void Show(int64_t value);

    void OnUpdate() override;
    void Describe(Description& d) override;

private:
    void Write(int64_t value);
    void SendCoins();

    Link<platform::Label> label;
    Link<SceneObject> goal;  // where the coins go
    Link<SceneObject> coin;
    bool isShort = false;  // "307K"

    int64_t m_value = -1, m_from = -1;  // -1: not shown yet
    float m_seconds = 0;                // since the gain began to arrive
};

}  // namespace VelmorGames
