#pragma once

#include <functional>
#include <vector>

#include "framework/util/ItemColor.h"

namespace VelmorGames::Marble {

// A marble as the rules see it.
struct ChainBall {
    float processIndex = 0;  // its place on the path
    ItemColor _itemColor = ItemColor::Uncolored;
    ChainBall* Pre = nullptr;          // the neighbour behind, nearer to the gate
    ChainBall* Next = nullptr;         // the one ahead
    ChainBall* BallTowards = nullptr;  // whom it rolls to, to close a gap
    bool IsNextDelete = false;         // goes with the next elimination
    bool IsAbsorbed = false;           // on its way into the well

    ChainBall* Head();  // the rearmost of its chain
    ChainBall* Tail();  // the foremost
};

// All marbles on a path, as chains of such that touch. Moved frame by frame, without a picture: whoever shows
// the marbles owns them, and hears when one leaves.
class Chains {
public:
    struct Rules {
        bool fallback = true;      // the part ahead of a gap rolls back, else a marble from behind rolls on
        bool rollByTrust = true;   // only the rearmost chain is driven
        bool waitsForWell = true;  // a chain stands still while its rear marble is on its way into the well
    };
    // The rear marble of each chain, the rearmost chain first.
    const std::vector<ChainBall*>& Segments() const { return m_segment; }
    // Marbles that have just closed a gap; kept for a frame.
    const std::vector<ChainBall*>& Closed() const { return m_eliminateQueue; }

    // A tap: the marble goes, with up to `maxMatchCount` of its colour beside it, itself included. Those
    // behind it come first.
    static void Mark(ChainBall& ball, int maxMatchCount);
    // Takes out what is marked. Marbles of one colour that face a new gap begin to close it.
    void CheckEliminate(const Rules& rules, const std::function<void(ChainBall&)>& removed);
    // Moves those who close gaps.
    void CloseGaps(const Rules& rules, float seconds);
    // New marbles come in behind the rearmost one, and chains roll on.
    void CheckFirstSegmentAttack(const Rules& rules, float speed, float seconds,
                                 const std::function<ChainBall*()>& create);
    // Chains that touch become one.
    void CheckSnakeConnect();

    // All, the foremost chain first and each chain from its rear.
    template <class F>
    void ForEach(F&& visit) const {
        for (size_t i = m_segment.size(); i-- > 0;) {
            for (ChainBall* ball = m_segment[i]; ball; ball = ball->Next)
                visit(*ball);
        }
    }

private:
    void CheckFallBackBall(float seconds);
    void CheckFallForwardBall(float seconds);
    void EndMoves(std::vector<ChainBall*>& queue, bool (*hasArrived)(const ChainBall&));
    void CloseNewGap(const Rules& rules, size_t segment);
    static void StopMove(std::vector<ChainBall*>& queue, const ChainBall& gone);

    std::vector<ChainBall*> m_segment;
    std::vector<ChainBall*> m_fallbackQueue, m_fallForwardQuene, m_eliminateQueue;
};

}  // namespace VelmorGames::Marble
