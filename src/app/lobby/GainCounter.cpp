/*
 * Shows a number and lets gains arrive with a delay. Show only records a gain; OnUpdate then waits
 * for popups to close, sends the coins and counts from m_from to m_value. The two are equal when
 * nothing is under way. m_seconds is the clock for all of it: negative while waiting, zero when
 * the coins start.
 */
#include "app/lobby/GainCounter.h"

#include <cmath>
#include <numbers>

#include "platform/motion/Tween.h"
#include "platform/object/UiRect.h"
#include "platform/time/Time.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/FlyTo.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr int COINS = 6;
// A reward's popup opens a moment after the gain is known.
constexpr float UNTIL_POPUPS = 0.4f, BETWEEN_COINS = 0.05f, COUNTING = 0.5f;

}  // namespace

void GainCounter::Describe(Description& d) {
    VELMOR_LINKS(d, label, goal);
    d.Template("coin", coin).Field("isShort", isShort);
}

void GainCounter::Show(int64_t value) {
    const bool isGain = m_value >= 0 && value > m_value;
    if (value == m_value) return;
    // The first value and any decrease are written at once, which also cancels a count that is
    // running.
    if (!isGain) {
        m_from = m_value = value;
        return Write(value);
    }
    // A gain during a count only moves the target; the clock runs on, and no new coins fly.
    if (m_from == m_value) m_seconds = -UNTIL_POPUPS;
    m_value = value;
}

void GainCounter::OnUpdate() {
    if (m_from == m_value) return;
    // A popup holds the clock only before the coins start. After that the count runs to its end.
    if (m_seconds < 0 && HasPopup()) return;
    const bool isAboutToFly = m_seconds < 0;
    m_seconds += platform::Time::UnscaledDelta().Seconds();
    if (isAboutToFly && m_seconds >= 0) SendCoins();
    // Counting begins when the first coin has had its flight time. A quarter of a second later
    // counted is 0.5, so 100 to 200 shows 150.
    const float counted = (m_seconds - FLIGHT_SECONDS) / COUNTING;
    if (counted <= 0) return;
    if (counted < 1)
        return Write(m_from + static_cast<int64_t>(static_cast<double>(m_value - m_from) * counted));
    m_from = m_value;
    Write(m_value);
    platform::Tween::To(Object(), platform::TweenProperty::Scale, Vec3{1.12f, 1.12f, 1}, 0.1f)
        .SetLoops(2, platform::LoopKind::BackAndForth);
}

void GainCounter::Write(int64_t value) {
    isShort ? LabelTextX::SetShortNumber(label, value) : LabelTextX::SetNumber(label, value);
}

// From the middle of the screen, where the reward was shown.
void GainCounter::SendCoins() {
    constexpr float SPREAD = 130;  // canvas units
    const platform::Canvas* const canvas = Object()->InParents<platform::Canvas>();
    // Without a canvas no coins fly, but the number still counts up.
    if (!canvas) return;
    for (int i = 0; i < COINS; ++i) {
        SceneObject* const flying = platform::Clone(coin.Get(), Object()->Parent());
        flying->SetActive(true);
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / COINS;
        flying->SetPosition(canvas->Object()->ToWorld({std::cos(turn) * SPREAD, std::sin(turn) * SPREAD, 0}));
        // The coins leave one after another, the last after 0.25 seconds. Coin or goal may be
        // destroyed by then, hence the references that are checked.
        platform::After(this, static_cast<float>(i) * BETWEEN_COINS,
                        [flying = Ref<SceneObject>(flying), goal = Ref<SceneObject>(goal.Get())] {
                            if (flying && goal) FlyTo(flying.Get(), goal.Get());
                        });
    }
}

}  // namespace VelmorGames
