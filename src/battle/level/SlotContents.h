#pragma once

#include <map>
#include <vector>

#include "framework/util/ILiveContent.h"
#include "framework/util/Side.h"
#include "framework/util/TypeName.h"
#include "platform/math/Colour.h"
#include "platform/template/Description.h"

namespace VelmorGames {

struct SlotSetting;

// Nobody gets through where a piece with it stands.
class IWall : public Component {
    VELMOR_CLASS(IWall);
};

// A scene may carry one, and its level's document names it.
class LevelRule : public Component {
    VELMOR_CLASS(LevelRule);
};

// What the pieces are that a level's theme has for its cells: components of their templates. The field asks the
// templates; what stands on it are copies.
namespace LevelContents {

// One cell of the grid on which levels are laid out. Battles have no such objects.
class Slot : public Component {
    VELMOR_CLASS(Slot);

    int x() const { return m_position.x; }
    int y() const { return m_position.y; }
    // Throws std::out_of_range where it has no neighbour.
    Slot* operator[](Side side) const { return m_neighbor.at(side).Get(); }

    Int2 m_position;
    std::map<Side, Ref<Slot>> m_neighbor;
};

class SlotContent : public Marble::ILiveContent {
    VELMOR_CLASS(SlotContent);
    virtual void Setup(Slot* /*slot*/) {}
    void Describe(Description& d) override { d.Field("shortName", shortName); }

    std::string shortName;
};

class Chip : public SlotContent {
    VELMOR_CLASS(Chip);

protected:
    Chip() = default;  // each game has its own
};

class Block : public SlotContent {
    VELMOR_CLASS(Block);
    virtual bool CanItContainChip() const = 0;
};
class Barrier : public Block {
    VELMOR_CLASS(Barrier);
    // Nobody has said yet: throws std::logic_error.
    bool CanItContainChip() const override;
};
// Whatever else fills its cell.
class FullBlock : public Block {
public:
    bool CanItContainChip() const override { return false; }
};
class Blank : public FullBlock {
    VELMOR_CLASS(Blank);
};
class Decoration : public FullBlock {
    VELMOR_CLASS(Decoration);
};
class Teleport : public FullBlock {
    VELMOR_CLASS(Teleport);
};

class Lane : public SlotContent {
    VELMOR_CLASS(Lane);
};

class SlotModifier : public SlotContent {
    VELMOR_CLASS(SlotModifier);
};
class Obstacle : public SlotModifier {
    VELMOR_CLASS(Obstacle);
};
class Simple : public SlotModifier {
    VELMOR_CLASS(Simple);
    static bool IsTagVisible(const SlotSetting& slot);
};

// One thing on several cells.
class IBigObject {
public:
    virtual ~IBigObject() = default;
    virtual const std::vector<Link<Slot>>& GetSlots() const = 0;
    virtual void BigSetup(Slot* slot) = 0;
    // Its cells, seen from the one that it is put on.
    virtual std::vector<Int2> Shape() const = 0;
    virtual Colour GetEditorColor() const = 0;
};
struct BigObjectHelper {
    static std::vector<Int2> DefaultShape() { return {{0, 0}, {1, 0}, {0, 1}, {1, 1}}; }
    // Throws std::invalid_argument for a large object that leaves out the cell it is put on.
    static void Setup(Slot* slot, const std::vector<Link<Slot>>& slots, const SlotContent& content);
};
class BigBlock : public FullBlock, public IBigObject {
public:
    const std::vector<Link<Slot>>& GetSlots() const override { return slots; }
    void BigSetup(Slot* slot) override;
    void Describe(Description& d) override;

private:
    std::vector<Link<Slot>> slots;
};
class BigBox : public BigBlock {
    VELMOR_CLASS(BigBox);
    std::vector<Int2> Shape() const override { return shapes; }
    Colour GetEditorColor() const override { return editorColor; }
    void Describe(Description& d) override;

private:
    Colour editorColor;
    std::vector<Int2> shapes;
};
class Crystal : public BigBlock {
    VELMOR_CLASS(Crystal);
    std::vector<Int2> Shape() const override { return BigObjectHelper::DefaultShape(); }
    Colour GetEditorColor() const override { return {}; }
};

}  // namespace LevelContents
}  // namespace VelmorGames
