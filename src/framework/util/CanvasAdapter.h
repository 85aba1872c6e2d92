#pragma once

#include "framework/PlatformNames.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// Fits the root rectangle of a canvas to the screen when it starts: as wide as the design, and on tall
// screens as high as is safe. Stands somewhere below the canvas and its scaler.
class CanvasAdapter : public Component {
    VELMOR_CLASS(CanvasAdapter);

    // Height by width; 0 before the start and without a scaler.
    float GetSafeRatio() const { return m_safeRatio; }
    float GetSafeHeight() const { return m_safeRatio * GameDefines::SCREEN_WIDTH; }

    void OnStarted() override;
    void Describe(Description& d) override {
        d.Field("isFixed", m_isFixed).Field("heightWidthRatio", m_heightWidthRatio);
    }

private:
    DebugLogger m_logger{"CanvasAdapter"};
    bool m_isFixed = true;  // else very tall screens get more than `m_heightWidthRatio`
    float m_heightWidthRatio = 2;
    float m_safeRatio = 0;
};

}  // namespace VelmorGames
