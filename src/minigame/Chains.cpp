#include "minigame/Chains.h"

#include <algorithm>
#include <utility>

// Places grow from the gate to the well:
//
//     gate  (r)(r)(b)      (g)(g)(b)        (r)(b)  well
//           segment 0      segment 1        segment 2
namespace VelmorGames::Marble {
namespace {

constexpr float CLOSING_SPEED = 16;  // places a second
constexpr float ROUNDING = 0.001f;   // places; marbles this close touch

void Connect(ChainBall& behind, ChainBall& ahead) {
    behind.Next = &ahead;
    ahead.Pre = &behind;
}

// Those ahead of the first one are pushed; who is farther away stays.
void UpdateBallAndBallDistance(ChainBall& first) {
    for (ChainBall* ball = &first; ball->Next; ball = ball->Next)
        ball->Next->processIndex = std::max(ball->Next->processIndex, ball->processIndex + 1);
}
// They follow it at once, to wherever it goes.
void UpdateBallConnectDistance1(ChainBall& first) {
    for (ChainBall* ball = &first; ball->Next; ball = ball->Next)
        ball->Next->processIndex = ball->processIndex + 1;
}
// The same for those behind it, as far as they have its colour.
void UpdateBallConnectDistance2(ChainBall& first) {
    for (ChainBall* ball = &first; ball->Pre && ball->Pre->_itemColor == ball->_itemColor; ball = ball->Pre)
        ball->Pre->processIndex = ball->processIndex - 1;
}

}  // namespace

ChainBall* ChainBall::Head() {
    ChainBall* ball = this;
    while (ball->Pre)
        ball = ball->Pre;
    return ball;
}
ChainBall* ChainBall::Tail() {
    ChainBall* ball = this;
    while (ball->Next)
        ball = ball->Next;
    return ball;
}

void Chains::Mark(ChainBall& ball, int maxMatchCount) {
    int count = 1;
    for (ChainBall* ChainBall::* const side : {&ChainBall::Pre, &ChainBall::Next}) {
        for (ChainBall* other = ball.*side; other && count < maxMatchCount; other = other->*side, ++count) {
            if (other->_itemColor != ball._itemColor) break;
            other->IsNextDelete = true;
        }
    }
    ball.IsNextDelete = true;
}

// --- Marbles go

void Chains::CheckEliminate(const Rules& rules, const std::function<void(ChainBall&)>& removed) {
    m_eliminateQueue.clear();
    std::vector<ChainBall*> parts, gone;
    std::vector<size_t> newGaps;  // parts with one behind them
    bool hasNewGap = false;
    for (ChainBall* const rear : m_segment) {
        bool begins = true;
        for (ChainBall *ball = rear, *next = nullptr; ball; ball = next) {
            next = ball->Next;
            if (ball->IsNextDelete) {
                gone.push_back(ball);
                if (ball->Pre) ball->Pre->Next = nullptr;
                if (next) next->Pre = nullptr;
                ball->Pre = ball->Next = nullptr;
                begins = hasNewGap = true;
            } else if (begins) {
                if (hasNewGap) newGaps.push_back(parts.size());
                parts.push_back(ball);
                begins = hasNewGap = false;
            }
        }
    }
    if (gone.empty()) return;
    m_segment = std::move(parts);
    for (ChainBall* const ball : gone) {
        ball->IsNextDelete = false;
        StopMove(m_fallbackQueue, *ball);
        StopMove(m_fallForwardQuene, *ball);
    }
    for (size_t i = newGaps.size(); i-- > 0;)
        CloseNewGap(rules, newGaps[i]);
    for (ChainBall* const ball : gone)
        removed(*ball);
}

// A move ends when either of the two leaves the path.
void Chains::StopMove(std::vector<ChainBall*>& queue, const ChainBall& gone) {
    std::erase_if(queue, [&](ChainBall* ball) {
        if (ball != &gone && ball->BallTowards != &gone) return false;
        ball->BallTowards = nullptr;
        return true;
    });
}

void Chains::CloseNewGap(const Rules& rules, size_t segment) {
    if (segment == 0) return;
    ChainBall& behind = *m_segment[segment - 1]->Tail();
    ChainBall& ahead = *m_segment[segment];
    if (behind._itemColor != ahead._itemColor) return;
    if (rules.fallback) {
        if (!std::exchange(ahead.BallTowards, &behind)) m_fallbackQueue.push_back(&ahead);
        return;
    }
    // The marble that rolls on is a chain of its own between the two parts.
    if (behind.Pre) {
        behind.Pre->Next = nullptr;
        behind.Pre = nullptr;
        m_segment.insert(m_segment.begin() + static_cast<std::ptrdiff_t>(segment), &behind);
    }
    if (!std::exchange(behind.BallTowards, &ahead)) m_fallForwardQuene.push_back(&behind);
}

// --- Gaps close

void Chains::CloseGaps(const Rules& rules, float seconds) {
    // Who plays by the other rule from now on leaves its gaps open.
    std::vector<ChainBall*>& old = rules.fallback ? m_fallForwardQuene : m_fallbackQueue;
    for (ChainBall* const ball : old)
        ball->BallTowards = nullptr;
    old.clear();
    rules.fallback ? CheckFallBackBall(seconds) : CheckFallForwardBall(seconds);
}

void Chains::CheckFallBackBall(float seconds) {
    for (size_t i = m_fallbackQueue.size(); i-- > 0;) {
        ChainBall& ball = *m_fallbackQueue[i];
        if (ball.Pre) continue;  // the chain behind has come up to it already
        ball.processIndex =
            std::max(ball.processIndex - CLOSING_SPEED * seconds, ball.BallTowards->processIndex + 1);
        UpdateBallConnectDistance1(ball);
    }
    EndMoves(m_fallbackQueue, [](const ChainBall& ball) {
        return ball.Pre || ball.processIndex <= ball.BallTowards->processIndex + 1;
    });
}

void Chains::CheckFallForwardBall(float seconds) {
    for (size_t i = m_fallForwardQuene.size(); i-- > 0;) {
        ChainBall& ball = *m_fallForwardQuene[i];
        if (ball.Next) continue;
        // It takes along those of its colour; who is behind them stays, as a chain of its own.
        ChainBall* last = &ball;
        while (last->Pre && last->Pre->_itemColor == ball._itemColor)
            last = last->Pre;
        if (last->Pre) {
            const auto rear = std::ranges::find(m_segment, ball.Head());
            last->Pre->Next = nullptr;
            last->Pre = nullptr;
            m_segment.insert(rear + 1, last);
        }
        ball.processIndex =
            std::min(ball.processIndex + CLOSING_SPEED * seconds, ball.BallTowards->processIndex - 1);
        UpdateBallConnectDistance2(ball);
    }
    EndMoves(m_fallForwardQuene, [](const ChainBall& ball) {
        return ball.Next || ball.processIndex >= ball.BallTowards->processIndex - 1;
    });
}

// After all have moved, since a marble may roll to one that rolls itself.
void Chains::EndMoves(std::vector<ChainBall*>& queue, bool (*hasArrived)(const ChainBall&)) {
    std::erase_if(queue, [&](ChainBall* ball) {
        if (!hasArrived(*ball)) return false;
        ball->BallTowards = nullptr;
        m_eliminateQueue.push_back(ball);
        return true;
    });
}

// --- Chains roll

void Chains::CheckFirstSegmentAttack(const Rules& rules, float speed, float seconds,
                                     const std::function<ChainBall*()>& create) {
    if (m_segment.empty()) {
        m_segment.push_back(create());
        return;
    }
    if (ChainBall& rear = *m_segment[0]; rear.processIndex >= 1) {
        ChainBall& ball = *create();
        ball.processIndex = rear.processIndex - 1;
        Connect(ball, rear);
        m_segment[0] = &ball;
    }
    const size_t driven = rules.rollByTrust ? 1 : m_segment.size();
    for (size_t i = 0; i < driven; ++i) {
        ChainBall& rear = *m_segment[i];
        if (!rules.rollByTrust && rules.waitsForWell && rear.IsAbsorbed) continue;
        rear.processIndex += speed * seconds;
        UpdateBallAndBallDistance(rear);
    }
}

void Chains::CheckSnakeConnect() {
    for (size_t i = m_segment.size(); i-- > 1;) {
        ChainBall& ahead = *m_segment[i];
        ChainBall& behind = *m_segment[i - 1]->Tail();
        if (ahead.processIndex > behind.processIndex + 1 + ROUNDING) continue;
        ahead.processIndex = behind.processIndex + 1;
        UpdateBallAndBallDistance(ahead);
        Connect(behind, ahead);
        m_segment.erase(m_segment.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

}  // namespace VelmorGames::Marble
