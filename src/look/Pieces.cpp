/*
 * Builds the game's 3D models in code: hero tiles, monster stones, scenery, boards and chapter
 * maps. The makers fill a Piece with meshes, shadows, glows and pictures, in axes where z points
 * to the player, and Piece::Take hands over one Model in world axes. FindModel turns an address
 * into a cached model: MakeFromTable looks it up in models.txt and picks a tile, a stone, a mark
 * or an entry of NamedPieces. HeroTile and MonsterStone share models of equal looks through
 * Shared, while Board and ChapterLand build anew at each call. MakeChapter goes back through
 * FindModel for its rocks and trees.
 */
#include "look/Pieces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <unordered_map>

#include "look/ArtTable.h"
#include "look/IconTexture.h"
#include "look/Icons.h"
#include "look/MeshBuilder.h"
#include "platform/log/Log.h"

// Everything here is measured as in MeshBuilder: z points to the player.
namespace look {

namespace {

constexpr Colour Hex(unsigned rgb, float alpha = 1) {
    return Colour::Hex(rgb, alpha);
}
constexpr Colour BONE = Hex(0xF3E6CB), EMBER = Hex(0xFF4A1A), LIT = Hex(0xF39A3C), TIMBER = Hex(0x6E4A36);
constexpr float LEAN = 24;  // degrees that tiles and stones lean back
constexpr float GROUND = 0.012f;

// In a product of these matrices the rightmost works first: Move(0, 0.05f, 0) * TurnX(-90) turns a
// shape about its own origin and then lifts it. Swapped, the lift would be turned as well, so the
// order matters throughout the makers below.
Matrix4 Move(float x, float y, float z) {
    return Matrix4::From({x, y, z});
}
Matrix4 Turn(const Vec3& axis, float degrees) {
    return Matrix4::From({}, Quaternion::AboutAxis(axis, degrees));
}
Matrix4 TurnX(float degrees) {
    return Turn({1, 0, 0}, degrees);
}
Matrix4 TurnY(float degrees) {
    return Turn({0, 1, 0}, degrees);
}
Matrix4 TurnZ(float degrees) {
    return Turn({0, 0, 1}, degrees);
}
// Stretches within the plane of a picture; z keeps its 1, as a flat thing has no depth to scale.
Matrix4 Size(float x, float y) {
    return Matrix4::From({}, {}, {x, y, 1});
}
Colour Mix(Colour a, Colour b, float t) {
    return Colour::Lerp(a, b, t);
}

// Collects one piece and turns it round into the world.
class Piece {
public:
    // Two meshes, because Take marks one of them as ground and the other not. Shapes go in with
    // builder axes, and a mesh that stays empty adds no solid.
    MeshBuilder solid, ground;

    // The blob lies at GROUND however high the piece itself is, so a hovering stone still darkens
    // the floor beneath it.
    void Shadow(float x, float z, float rx, float rz, float strength = 0.55f) {
        m_model.shadows.push_back({ToWorldAxes(Vec3{x, GROUND, z}), {rx, rz}, strength, 0});
    }
    // What an upright thing of that width and height throws: away from the light, and a darker spot at its
    // foot.
    void Cast(float x, float z, float width, float height, float strength = 0.5f) {
        // For a hero tile, Cast(0, 0.29, 0.55, 0.8) puts this wide blob at x 0.187, z 0.162 with
        // radii 0.52 and 0.50 and strength 0.45; the second lies at x 0.044, z 0.33, smaller and
        // stronger with 0.55. The smaller z of the first one leads away from the player.
        Shadow(x + width * 0.34f, z - height * 0.16f, width * 0.95f, height * 0.62f, strength * 0.9f);
        Shadow(x + width * 0.08f, z + 0.04f, width * 0.86f, height * 0.36f, strength * 1.1f);
    }
    // The strength goes in as the alpha of the colour; the size counts alike both ways.
    void Light(const Vec3& at, float size, Colour colour, float strength) {
        m_model.glows.push_back({ToWorldAxes(at), {size, size}, colour.WithAlpha(strength)});
    }
    void Picture(const Matrix4& place, float half, std::shared_ptr<Texture> texture, float glow = 0,
                 bool isGround = false, float alpha = 1) {
        // Size stands rightmost, so the picture is scaled in its own plane before it is placed.
        // The turn into world axes comes last, over the whole product.
        m_model.decals.push_back(
            {std::move(texture), ToWorldAxes(place * Size(half, half)), {1, 1, 1, alpha}, glow, isGround});
    }
    // Another model as a part of this one.
    void Place(std::string_view address, const Vec3& at, float size, Colour tint) {
        // The other model is in world axes already, so only the point where it stands is turned
        // here; turning the whole matrix would turn its meshes a second time.
        const Matrix4 place = Matrix4::From(ToWorldAxes(at), {}, {size, size, size});
        // FindModel falls back to a tile for an address it doesn't know, so there is a model to
        // read from here.
        const std::shared_ptr<const Model> other = FindModel(address);
        // Solids and shadows come along, glows and pictures don't. That is enough for the rock and
        // the blossom trees that MakeChapter places, which have neither. The given tint takes the
        // place of the solid's own, and the solid counts as not ground.
        for (const Solid& solid : other->solids)
            m_model.solids.push_back({solid.mesh, place * solid.place, tint, 0, false});
        for (const BlobShadow& shadow : other->shadows) {
            m_model.shadows.push_back({place.Point(shadow.centre), shadow.radius * size, shadow.strength, 0});
        }
    }
    // Ends the work on a Piece: the model is moved out, so nothing may be added or taken
    // afterwards. The top is given in builder axes like everything else.
    Model Take(const Vec3& top, bool facesViewer = false) {
        // MeshBuilder hands out meshes that are turned into the world already, which is why they
        // get no place of their own here, unlike shadows, glows and pictures.
        if (!ground.IsEmpty()) m_model.solids.push_back({ground.Take(), {}, {}, 0, true});
        if (!solid.IsEmpty()) m_model.solids.push_back({solid.Take(), {}, {}, 0, false});
        m_model.top = ToWorldAxes(top);
        m_model.facesViewer = facesViewer;
        return std::move(m_model);
    }

private:
    Model m_model;
};

// Reads the first point at once, so the outline must not be empty. Starting from that point and
// not from 0 gives the right answer for outlines that lie wholly below 0.
float Highest(const Outline& outline) {
    float high = outline[0].at.y;
    for (const OutlinePoint& o : outline)
        high = std::max(high, o.at.y);
    return high;
}
// Makers lift an outline by minus this value. Its lowest point then sits at height 0, and a
// following TurnX tilts the shape about its foot. Needs at least one point, like Highest.
float Lowest(const Outline& outline) {
    float low = outline[0].at.y;
    for (const OutlinePoint& o : outline)
        low = std::min(low, o.at.y);
    return low;
}

// ---- heroes: the profession is the outline of the tile

Outline TileOutline(Profession profession) {
    // Corners run anticlockwise from the lower left, as Outline wants them. One radius serves for
    // all corners; a longer list needs one for each, in the same order, as with the five of the
    // Sniper.
    switch (profession) {
        case Profession::Tank:
            return RoundedOutline({{-0.5f, -0.42f}, {0.5f, -0.42f}, {0.5f, 0.4f}, {-0.5f, 0.4f}}, {0.13f});
        case Profession::Guard:
            // The upper radii of 0.4 nearly use up the half width of 0.42, so the two corners join
            // into an arch. Ten steps instead of the usual six keep that long curve smooth.
            return RoundedOutline({{-0.42f, -0.5f}, {0.42f, -0.5f}, {0.42f, 0.5f}, {-0.42f, 0.5f}},
                                  {0.1f, 0.1f, 0.4f, 0.4f}, 10);
        case Profession::Sniper:
            return RoundedOutline(
                {{-0.36f, -0.52f}, {0.36f, -0.52f}, {0.36f, 0.36f}, {0, 0.66f}, {-0.36f, 0.36f}},
                {0.09f, 0.09f, 0.1f, 0.09f, 0.1f});
        case Profession::Support:
            return CircleOutline(0.48f, 44);
        case Profession::Blade:
            return RoundedOutline({{-0.41f, -0.5f},
                                   {0.41f, -0.5f},
                                   {0.41f, 0.24f},
                                   {0.17f, 0.5f},
                                   {-0.17f, 0.5f},
                                   {-0.41f, 0.24f}},
                                  {0.07f});
        // Professions without a case of their own get the plain upright tile, among them
        // Firepower, which MakeFromTable falls back to.
        default:
            return RoundedOutline({{-0.41f, -0.5f}, {0.41f, -0.5f}, {0.41f, 0.5f}, {-0.41f, 0.5f}}, {0.11f});
    }
}

// The foot is set at z 0.34 and the tile leans back from there. A Tank is 0.4 + 0.42 = 0.82 high,
// and 0.82 * sin(24°) is about 0.33, so its upper edge ends roughly over the middle of the cell. A
// change of LEAN or of the heights asks for another look at that 0.34.
Model MakeTile(const TileLook& look) {
    constexpr float depth = 0.34f;
    Piece piece;
    const Outline outline = TileOutline(look.profession);
    // Leaning back, it takes the room behind its foot: so the foot stands before the middle of the cell.
    const Matrix4 place = Move(0, 0.05f, 0.34f) * TurnX(-LEAN) * Move(0, -Lowest(outline), depth * 0.1f);
    piece.Cast(0, 0.29f, 0.55f, 0.8f);
    piece.solid.Prism(place, outline, depth, 0.045f, {{0.62f, BONE}, {0.38f, ColoursOf(look.quality).top}},
                      {0.13f, 0.55f}, 0, std::array<Colour, 2>{Hex(0xF8EED8), Hex(0xEAD8B4)});
    // The Sniper's tile ends in a peak at 0.66, but its straight sides stop at 0.36. The sign
    // moves down a little to sit in the broad part, and both it and the round Support tile get a
    // smaller sign that stays within the outline.
    const float lower = look.profession == Profession::Sniper ? -0.06f : 0;
    const float half = look.profession == Profession::Support  ? 0.37f
                       : look.profession == Profession::Sniper ? 0.36f
                                                               : 0.4f;
    // Half the depth is the front face; the extra 0.004 keeps the picture from lying in the same
    // plane as the face, where the two would flicker.
    piece.Picture(place * Move(0, lower, depth / 2 + 0.004f), half,
                  IconTexture(look.icon, {.colours = ColoursOf(look.element), .isCarved = true}));
    // The upper edge is passed through the same matrix as the tile, so the top follows lift and
    // lean.
    return piece.Take(place.Point({0, Highest(outline), 0}), true);
}

// ---- monsters: black stones with a glowing sign

Outline StoneOutline(StoneShape shape, float size) {
    // A regular polygon on a circle. The corner angles grow with i, which gives the anticlockwise
    // order an Outline needs. Both radius and rounding are scaled by size, so a bigger stone keeps
    // its proportions.
    const auto ring = [&](int corners, float turn, float radius, float round) {
        std::vector<Vec2> points;
        for (int i = 0; i < corners; ++i) {
            const float a =
                (static_cast<float>(i) * 360 / static_cast<float>(corners) + turn) * 3.14159265f / 180;
            points.push_back(Vec2{std::cos(a), std::sin(a)} * (radius * size));
        }
        return RoundedOutline(points, {round * size});
    };
    switch (shape) {
        case StoneShape::Round:
            return CircleOutline(0.44f * size, 40);
        case StoneShape::Egg:
            return CircleOutline(0.5f * size, 40, {0.82f, 1.05f});
        case StoneShape::Hexagon:
            // Turned by 30 degrees, the corners lie at 30, 90, 150 and so on, so the hexagon
            // stands on a point.
            return ring(6, 30, 0.52f, 0.08f);
        case StoneShape::Triangle:
            // The triangle points down: its one lower corner is at -0.52, and that is where the
            // stone's foot will be.
            return RoundedOutline(
                {Vec2{-0.5f, 0.38f} * size, Vec2{0, -0.52f} * size, Vec2{0.5f, 0.38f} * size},
                {0.15f * size});
        case StoneShape::Boss:
            break;
    }
    // The boss leaves the switch and lands here. With 22.5 degrees of turn, corners lie at 67.5
    // and 112.5 degrees, so the octagon has a flat edge above and below.
    return ring(8, 22.5f, 0.54f, 0.07f);
}

// One colouring for the glowing signs of stones, gate and trap. They are placed with a glow of 1,
// so they shine without light from elsewhere.
std::shared_ptr<Texture> EmberTexture(std::string_view icon) {
    return IconTexture(icon, {.colours = {Hex(0xFFD27A), Hex(0xFF5A2A)}, .glow = Hex(0xFF5014, 0.55f)});
}

Model MakeStone(const StoneLook& look) {
    const bool isBoss = look.shape == StoneShape::Boss;
    // Depth, bevel, rim and sign all follow from size, so a stone can be made larger by this one
    // number. For a boss the depth is 0.22 * 1.34, about 0.295.
    const float size = isBoss ? 1.34f : 0.87f, depth = 0.22f * size;
    Piece piece;
    const Outline outline = StoneOutline(look.shape, size);
    // First the outline is lifted onto its lowest point, then it leans back about that foot, and
    // last it moves forward and up by the hover.
    const Matrix4 place = Move(0, look.hover + 0.05f, 0.3f) * TurnX(-LEAN) * Move(0, -Lowest(outline), 0);
    // A hovering stone has no foot on the floor, so it gets one plain blob below it instead of the
    // thrown shadow and the dark spot of Cast.
    if (look.hover > 0) {
        piece.Shadow(0, 0.3f, 0.3f * size, 0.2f * size, 0.5f);
    } else {
        piece.Cast(0, 0.25f, size * 0.55f, size * 0.7f, 0.6f);
    }
    // The rim is the same outline made 1.14 times as large, thinner and set a little back, so it
    // shows as a border around the dark stone. A boss has it whatever hasRim says.
    if (look.hasRim || isBoss) {
        piece.solid.Prism(place * Move(0, 0, -0.05f * size), StoneOutline(look.shape, size * 1.14f),
                          depth * 0.8f, 0.04f * size, {{1, Hex(0xB8462A)}}, {0, 1});
    }
    // A bevel of 0.48 of the depth leaves hardly any straight side, which makes a pebble of the
    // prism.
    piece.solid.Prism(place, outline, depth, depth * 0.48f, {{1, Hex(0x33333F)}}, {0, 1.1f}, 0.05f * size);
    // The front bulges by 0.05 * size, so the sign must stand 0.055 * size before the flat face to
    // clear it. For a common stone that is 0.144 against 0.139 at the highest point of the dome.
    // Change the two numbers together.
    piece.Picture(place * Move(0, 0, depth / 2 + 0.055f * size), (isBoss ? 0.34f : 0.31f) * size,
                  EmberTexture(look.icon), 1);
    piece.Light(place.Point({0, 0, depth / 2 + 0.1f}), 0.5f * size, EMBER, 0.22f);
    return piece.Take(place.Point({0, Highest(outline), 0}), true);
}

// ---- scenery

void Ball(Piece& piece, float x, float y, float z, float radius, float lift, int sides, Colour colour) {
    // Eight points on a half circle from -90 to 90 degrees, turned about the y axis. The lift
    // counts in radii: with radius 0.3 and lift 0.75 the middle lies 0.225 above y and the ball
    // sinks 0.075 below it. With lift 0 the point y is the middle.
    std::vector<MeshBuilder::Turned> profile;
    for (int i = 0; i <= 7; ++i) {
        const float a = (static_cast<float>(i) / 7 - 0.5f) * 3.14159265f;
        profile.push_back({std::cos(a) * radius, (std::sin(a) + lift) * radius, {}});
    }
    piece.solid.Lathe(Move(x, y, z), profile, sides, colour, {0, 0.25f}, MeshBuilder::Smooth::Everywhere);
}

// The profile of the foot starts and ends at radius 0, which closes it below and above. The
// crystal begins at 0.3, inside the foot that reaches 0.36, so its lower tip stays hidden.
Model MakeCrystal() {
    Piece piece;
    piece.Shadow(0.1f, 0, 0.8f, 0.6f, 0.5f);
    piece.solid.Lathe({},
                      {{0, 0, {}},
                       {0.5f, 0, {}},
                       {0.52f, 0.04f, {}},
                       {0.48f, 0.12f, {}},
                       {0.33f, 0.16f, {}},
                       {0.29f, 0.26f, {}},
                       {0.35f, 0.33f, {}},
                       {0.3f, 0.36f, {}},
                       {0, 0.36f, {}}},
                      40, Hex(0xC48A36), {0, 1.1f});
    // Six sides and six facet colours give each side a colour of its own, and without smoothing
    // the edges between them stay sharp.
    piece.solid.Lathe(
        TurnY(20), {{0, 0.3f, {}}, {0.27f, 0.66f, {}}, {0.3f, 1.12f, {}}, {0.16f, 1.46f, {}}, {0, 1.72f, {}}},
        6, Hex(0xFFC15A), {0.36f, 0.9f}, MeshBuilder::Smooth::Nowhere,
        {Hex(0xFFC98A), Hex(0xF08E2C), Hex(0xD9701A), Hex(0xFFDDB0), Hex(0xF2A046), Hex(0xF9B768)});
    // A wide faint glow and a small one within it make the light fall off from the middle.
    piece.Light({0, 0.95f, 0}, 1.9f, Hex(0xFF8426), 0.42f);
    piece.Light({0, 1.15f, 0}, 0.7f, Hex(0xFFC07A), 0.26f);
    return piece.Take({0, 1.8f, 0});
}

Model MakeGate() {
    // Parts overlap so that no gap shows: the posts end at 1.02 while the beam starts at 0.95, and
    // the dark panel of half width 0.36 reaches behind the posts, whose inner sides are at 0.33.
    constexpr Colour stone = Hex(0x4A4C5C);
    Piece piece;
    piece.Shadow(0.1f, 0.1f, 0.8f, 0.4f, 0.5f);
    for (const float side : {-1.0f, 1.0f})
        piece.solid.Box(Move(side * 0.46f, 0.5f, 0), {0.13f, 0.52f, 0.16f}, 0.06f, stone, {0, 0.5f});
    piece.solid.Box(Move(0, 1.08f, 0), {0.66f, 0.13f, 0.19f}, 0.06f, Mix(stone, {}, 0.08f), {0, 0.5f});
    piece.solid.Box(Move(0, 0.5f, -0.1f), {0.36f, 0.5f, 0.03f}, 0.02f, Hex(0x20131A));
    piece.Light({0, 0.45f, 0.1f}, 0.62f, EMBER, 0.55f);
    // The front of the beam is at 0.19, so 0.2 puts the eyes just before it.
    piece.Picture(Move(0, 1.08f, 0.2f), 0.12f, EmberTexture("evil-eyes"), 1);
    return piece.Take({0, 1.3f, 0});
}

Model MakeTree() {
    constexpr Colour leaves = Hex(0x2F6B4C);
    Piece piece;
    piece.Cast(0, 0, 0.5f, 0.8f);
    // The trunk is left open above, at 0.25. The lower cone begins at 0.2 and covers the hole.
    piece.solid.Lathe({}, {{0, 0, {}}, {0.09f, 0, {}}, {0.08f, 0.25f, {}}}, 12, Hex(0x7A4E33));
    piece.solid.Lathe({}, {{0, 0.2f, {}}, {0.36f, 0.2f, {}}, {0.38f, 0.25f, {}}, {0.2f, 0.56f, {}}}, 28,
                      leaves, {0, 0.25f});
    // Starts at 0.48, below the open upper end of the lower cone at 0.56, and is wider there than
    // that end's 0.2, so it hides it.
    piece.solid.Lathe({},
                      {{0, 0.48f, {}}, {0.28f, 0.5f, {}}, {0.29f, 0.54f, {}}, {0.03f, 1, {}}, {0, 1.02f, {}}},
                      28, Mix(leaves, Hex(0x7FB07A), 0.18f), {0, 0.25f});
    return piece.Take({0, 1.1f, 0});
}

Model MakeBush() {
    Piece piece;
    piece.Cast(0, 0, 0.5f, 0.4f);
    for (const auto& [x, z, radius] :
         {std::array{0.0f, 0.0f, 0.3f}, {0.24f, 0.08f, 0.2f}, {-0.2f, 0.12f, 0.18f}}) {
        // With a lift of 0.75 the balls sink a quarter of their radius into the ground and look
        // rooted.
        Ball(piece, x, 0, z, radius, 0.75f, 16, Hex(0x3E7F58));
    }
    return piece.Take({0, 0.6f, 0});
}

Model MakeBlossom(Colour flowers) {
    Piece piece;
    piece.Cast(0, 0, 0.5f, 0.7f);
    // The open end of the trunk at 0.5 lies within the biggest ball, which reaches down to 0.46.
    piece.solid.Lathe({}, {{0, 0, {}}, {0.1f, 0, {}}, {0.07f, 0.5f, {}}}, 10, Hex(0x6B4636));
    for (const auto& [x, y, z, radius] : {std::array{0.0f, 0.8f, 0.0f, 0.34f},
                                          {0.24f, 0.62f, 0.1f, 0.24f},
                                          {-0.24f, 0.64f, 0.08f, 0.25f},
                                          {0.04f, 0.62f, 0.2f, 0.24f}}) {
        Ball(piece, x, y, z, radius, 0, 14, flowers);
    }
    return piece.Take({0, 1.2f, 0});
}

Model MakeRock() {
    constexpr Colour stone = Hex(0x8B8478);
    Piece piece;
    piece.Cast(0, 0, 0.5f, 0.4f);
    piece.solid.Box(Move(0, 0.18f, 0) * TurnY(28.6f) * TurnZ(6.9f), {0.3f, 0.22f, 0.24f}, 0.12f, stone);
    piece.solid.Box(Move(0.3f, 0.1f, 0.14f) * TurnY(11.5f), {0.15f, 0.12f, 0.14f}, 0.08f,
                    Mix(stone, {}, 0.1f));
    return piece.Take({0, 0.5f, 0});
}

// A little house for a flame, on a foot of stone.
Model MakeLantern() {
    constexpr Colour stone = Hex(0x6E5F66);
    Piece piece;
    piece.Cast(0, 0, 0.5f, 0.7f);
    // From the foot to the roof each part starts a little below the end of the one before: the
    // post at 0.06 in a foot that ends at 0.11, the lit box at 0.47 on a plate that ends at 0.48.
    // Moving one height opens a gap unless its neighbours follow.
    piece.solid.Box(Move(0, 0.05f, 0), {0.24f, 0.06f, 0.24f}, 0.03f, stone, {0, 0.2f});
    piece.solid.Box(Move(0, 0.24f, 0), {0.09f, 0.18f, 0.09f}, 0.03f, stone, {0, 0.2f});
    piece.solid.Box(Move(0, 0.44f, 0), {0.25f, 0.04f, 0.25f}, 0.02f, stone, {0, 0.2f});
    piece.solid.Box(Move(0, 0.64f, 0), {0.19f, 0.17f, 0.19f}, 0.02f, LIT, {0.9f, 0.25f});
    for (const float x : {-0.19f, 0.0f, 0.19f})
        piece.solid.Box(Move(x, 0.64f, 0.19f), {0.02f, 0.17f, 0.02f}, 0.01f, TIMBER);
    const Outline roof = RoundedOutline({{-0.36f, 0}, {0.36f, 0}, {0, 0.26f}}, {0.03f});
    piece.solid.Prism(Move(0, 0.8f, 0), roof, 0.6f, 0.03f, {{1, Hex(0x9C4238)}}, {0, 0.35f});
    piece.Light({0, 0.64f, 0.3f}, 0.95f, Hex(0xFF9A3A), 0.5f);
    return piece.Take({0, 1.1f, 0});
}

// The defaults are the two-windowed house; the entries in NamedPieces name just what differs.
struct HouseLook {
    float halfWidth = 0.7f;
    Colour roof = Hex(0xB5523A);
    bool hasChimney = false;
    // Two gives a pair of windows beside the door; another number gives a single one on the right.
    int windows = 2;
};

Model MakeHouse(const HouseLook& look) {
    // Half the depth and the height of the walls. With half the width in a, the other sizes are
    // derived from these, so roof, door and windows follow when they change.
    constexpr float b = 0.55f, h = 0.62f;
    const float a = look.halfWidth;
    Piece piece;
    piece.Cast(0.1f, 0, a * 1.7f, b * 2.2f);
    piece.solid.Box(Move(0, h * 0.5f, 0), {a, h * 0.5f, b}, 0.05f, Hex(0xEBDCBC), {0, 0.3f});
    piece.solid.Box(Move(0, 0.05f, 0), {a + 0.06f, 0.06f, b + 0.06f}, 0.03f, TIMBER);
    // The roof's cross-section, drawn as seen from the side: its x runs along the depth of the
    // house and sticks out by 0.14 before and behind the walls.
    const Outline gable = RoundedOutline({{-(b + 0.14f), 0}, {b + 0.14f, 0}, {0, b * 0.98f + 0.1f}}, {0.05f});
    // TurnY(90) lets the thickness of the prism run along the width of the house. The added 0.3
    // makes the roof stand out by 0.15 at either end, and the 0.02 taken from the height sinks it
    // into the walls.
    piece.solid.Prism(Move(0, h - 0.02f, 0) * TurnY(90), gable, a * 2 + 0.3f, 0.04f, {{1, look.roof}},
                      {0, 0.35f});
    piece.solid.Box(Move(0, 0.2f, b), {0.15f, 0.22f, 0.014f}, 0.01f, TIMBER);
    piece.solid.Box(Move(0, 0.18f, b + 0.012f), {0.11f, 0.18f, 0.012f}, 0.01f, Hex(0x4F7F86));
    const std::vector<float> windows = look.windows == 2 ? std::vector{-0.42f, 0.42f} : std::vector{0.38f};
    for (const float at : windows) {
        // The window places are meant for a half width of 0.7 and shrink with the house. For 0.6
        // the single window moves from 0.38 to 0.326; its left edge at 0.196 still clears the door
        // frame, which ends at 0.15.
        const float x = at * a / 0.7f;
        piece.solid.Box(Move(x, 0.34f, b), {0.13f, 0.13f, 0.014f}, 0.01f, TIMBER);
        // The pane's front ends at b + 0.017 and the frame's at b + 0.014, so the lit pane shows
        // before the timber and doesn't share a plane with it.
        piece.solid.Box(Move(x, 0.34f, b + 0.005f), {0.095f, 0.095f, 0.012f}, 0.01f, LIT, {0.75f, 0.25f});
        piece.Light({x, 0.34f, b + 0.1f}, 0.34f, Hex(0xFFB04A), 0.35f);
    }
    if (look.hasChimney) {
        // The lower end, at about 0.75, is buried in the roof, so the chimney needs no cut to fit
        // the slope.
        piece.solid.Box(Move(-a * 0.45f, h + b * 0.85f, -b * 0.2f), {0.12f, 0.34f, 0.12f}, 0.03f,
                        Hex(0x8A5A44));
        // The chimney reaches 0.34 above its middle, so 0.5 puts the glow 0.16 over its mouth.
        piece.Light({-a * 0.45f, h + b * 0.85f + 0.5f, -b * 0.2f}, 0.4f, Hex(0xFF7A34), 0.5f);
    }
    return piece.Take({0, h + b + 0.2f, 0});
}

Model MakeStall() {
    Piece piece;
    piece.Cast(0.1f, 0, 1.2f, 1.2f);
    for (const float x : {-0.62f, 0.62f}) {
        // The second number is half the height of the post and also the height of its middle, so
        // the posts stand on 0. Those at the front are shorter.
        for (const auto& [z, half] : {std::array{-0.4f, 0.5f}, {0.4f, 0.44f}})
            piece.solid.Box(Move(x, half, z), {0.045f, half, 0.045f}, 0.02f, Hex(0x8A5A3E));
    }
    piece.solid.Box(Move(0, 0.2f, 0.3f), {0.68f, 0.2f, 0.16f}, 0.04f, Hex(0xA8714A), {0, 0.3f});
    piece.solid.Box(Move(0, 0.42f, 0.3f), {0.72f, 0.035f, 0.2f}, 0.02f, Hex(0xD9A66E), {0, 0.3f});
    for (int i = 0; i < 6; ++i) {
        // Six slabs of width 0.276 with middles from -0.69 to 0.69 touch edge to edge. The turn
        // about x brings their front edge down. MakeFringe repeats these numbers and both colours,
        // so change them there as well.
        piece.solid.Box(Move(-0.69f + 0.276f * static_cast<float>(i), 1.1f, 0.02f) * TurnX(24),
                        {0.138f, 0.045f, 0.68f}, 0.03f, i % 2 ? Hex(0xE8DCC2) : Hex(0xC9503C), {0, 0.3f});
    }
    constexpr Colour fruit[] = {Hex(0xE6A93A), Hex(0x5FA86A), Hex(0xD7553F), Hex(0x6FA9D8)};
    for (int i = 0; i < 4; ++i) {
        // The fruits stand at 0.45, a hair inside the board whose top is at 0.455. The loop runs
        // over the four colours above, so their number and its limit belong together.
        piece.solid.Lathe(
            Move(-0.45f + 0.3f * static_cast<float>(i), 0.45f, 0.3f),
            {{0, 0, {}}, {0.09f, 0, {}}, {0.11f, 0.07f, {}}, {0.08f, 0.14f, {}}, {0, 0.16f, {}}}, 12,
            fruit[i], {0, 0.8f});
    }
    piece.Light({0, 0.5f, 0.5f}, 0.55f, Hex(0xFF9A3A), 0.16f);
    return piece.Take({0, 1.6f, 0});
}

// ---- small things of the village that move, held by their upper edge

// Drawn before a window when somebody goes to bed.
Model MakeBlind() {
    Piece piece;
    // The box reaches from 0 down to -0.2, so the origin is its upper edge. Its half width of 0.1
    // just covers a house's pane of 0.095 and stays inside the frame of 0.13.
    piece.solid.Box(Move(0, -0.1f, 0), {0.1f, 0.1f, 0.012f}, 0.006f, Hex(0x3A3F4E), {0, 0.3f});
    return piece.Take({});
}

// The fringe of the stall's awning, in its stripes.
Model MakeFringe() {
    // Large radii below and tiny ones above make a flap with a round hem. Its width of 0.272
    // leaves a thin slit to the next one at a spacing of 0.276.
    const Outline flap =
        RoundedOutline({{-0.136f, -0.07f}, {0.136f, -0.07f}, {0.136f, 0.03f}, {-0.136f, 0.03f}},
                       {0.07f, 0.07f, 0.01f, 0.01f});
    Piece piece;
    for (int i = 0; i < 6; ++i) {
        piece.solid.Prism(Move(-0.69f + 0.276f * static_cast<float>(i), 0, 0), flap, 0.03f, 0.01f,
                          {{1, i % 2 ? Hex(0xE8DCC2) : Hex(0xC9503C)}}, {0, 0.3f});
    }
    return piece.Take({});
}

Model MakeInnSign() {
    Piece piece;
    piece.solid.Box(Move(0, -0.05f, 0), {0.012f, 0.06f, 0.012f}, 0.004f, Hex(0xD9A24A));
    // The board hangs from -0.1 to -0.4 and the little holder reaches down to -0.11 into it, with
    // the origin near the holder's upper end. Whoever swings the sign can turn it about 0.
    piece.solid.Box(Move(0, -0.25f, 0), {0.16f, 0.15f, 0.02f}, 0.03f, Hex(0xA8714A), {0, 0.3f});
    piece.Picture(Move(0, -0.25f, 0.024f), 0.12f, IconTexture("beer-stein", {.colours = {LIT, LIT}}), 0.3f);
    return piece.Take({});
}

Model MakeTower() {
    Piece piece;
    piece.Cast(0.15f, 0, 1, 1);
    piece.solid.Lathe({},
                      {{0, 0, {}},
                       {0.5f, 0, {}},
                       {0.52f, 0.08f, {}},
                       {0.42f, 0.16f, {}},
                       {0.36f, 1.5f, {}},
                       {0.46f, 1.62f, {}},
                       {0.46f, 1.82f, {}},
                       {0, 1.82f, {}}},
                      32, Hex(0xE4D4B2), {0, 0.3f});
    // The roof begins at 1.8, just inside the body that ends at 1.82, and is wider than it, so the
    // eaves stand out.
    piece.solid.Lathe(
        {}, {{0, 1.8f, {}}, {0.56f, 1.82f, {}}, {0.57f, 1.87f, {}}, {0.04f, 2.6f, {}}, {0, 2.62f, {}}}, 32,
        Hex(0x3F6E86), {0, 0.35f});
    for (const auto& [turn, height] : {std::array{0.0f, 0.9f}, {28.6f, 1.3f}}) {
        // The window is first moved out to the wall and then turned about the tower's axis, so it
        // faces outwards at whatever angle. The wall narrows from 0.387 at height 0.9 to 0.369 at
        // 1.3; a window from 0.365 to 0.405 deep shows at both.
        const Matrix4 window = TurnY(turn) * Move(0, height, 0.385f);
        piece.solid.Box(window, {0.08f, 0.13f, 0.02f}, 0.01f, LIT, {0.75f, 0.25f});
        // Placed in the window's own frame, so the glow hangs before the pane after the turn too.
        piece.Light(window.Point({0, 0, 0.1f}), 0.3f, Hex(0xFFB04A), 0.4f);
    }
    piece.solid.Lathe(Move(0, 2.6f, 0), {{0, 0, {}}, {0.02f, 0, {}}, {0.02f, 0.35f, {}}, {0, 0.36f, {}}}, 8,
                      Hex(0xD9A24A));
    piece.solid.Box(Move(0.17f, 2.86f, 0), {0.16f, 0.08f, 0.01f}, 0.01f, Hex(0xD7553F));
    return piece.Take({0, 3, 0});
}

Model MakeNoticeboard() {
    Piece piece;
    piece.Cast(0.1f, 0, 0.9f, 0.5f);
    for (const float x : {-0.42f, 0.42f})
        piece.solid.Box(Move(x, 0.4f, 0), {0.05f, 0.42f, 0.05f}, 0.02f, Hex(0x7A4E33));
    piece.solid.Box(Move(0, 0.62f, 0.02f), {0.52f, 0.28f, 0.04f}, 0.03f, Hex(0xA8714A), {0, 0.3f});
    for (const auto& [x, y, turn] :
         {std::array{-0.28f, 0.66f, 5.7f}, {0.02f, 0.6f, -4.6f}, {0.3f, 0.67f, 2.9f}}) {
        // TurnZ comes first and tilts each note about its own middle. The front of the board is at
        // 0.06, and there the notes begin.
        piece.solid.Box(Move(x, y, 0.07f) * TurnZ(turn), {0.11f, 0.14f, 0.01f}, 0.01f, Hex(0xF6ECD4));
    }
    return piece.Take({0, 1.1f, 0});
}

Model MakeCrate() {
    Piece piece;
    piece.Cast(0, 0, 0.5f, 0.6f);
    piece.solid.Box(Move(0, 0.32f, 0), {0.34f, 0.32f, 0.34f}, 0.05f, Hex(0xA8714A), {0, 0.3f});
    for (const float y : {0.08f, 0.56f})
        piece.solid.Box(Move(0, y, 0), {0.38f, 0.06f, 0.38f}, 0.03f, TIMBER, {0, 0.3f});
    return piece.Take({0, 0.8f, 0});
}

// Where a hero stands on a screen: turned wood with a brass rim, covered with felt. Its top is at height 0.
Model MakeStand() {
    constexpr Colour brass = Hex(0xC48A36), wood = Hex(0x7C4C34);
    Piece piece;
    // The stand goes into the ground mesh, not the solid one, so Take marks the whole of it as
    // ground.
    piece.ground.Lathe({},
                       {{0, -0.26f, {}},
                        {0.8f, -0.26f, {}},
                        {0.83f, -0.22f, {}},
                        {0.8f, -0.16f, {}},
                        {0.72f, -0.12f, {}},
                        {0.71f, -0.08f, {}}},
                       64, wood, {0, 0.5f});
    piece.ground.Lathe(
        {}, {{0.68f, -0.09f, {}}, {0.75f, -0.07f, {}}, {0.76f, -0.03f, {}}, {0.73f, 0, {}}, {0.68f, 0, {}}},
        64, brass, {0, 0.9f});
    // A disc made by a profile that runs inwards at one height. It lies 0.004 below the brass, so
    // the rim stands out around the felt.
    piece.ground.Lathe({}, {{0.68f, -0.004f, {}}, {0, -0.004f, {}}}, 64, Hex(0x2F7286), {0, 0.1f});
    piece.Light({0, 0.5f, -0.7f}, 1.05f, Hex(0xFF9A3A), 0.3f);
    return piece.Take({0, 0, 0});
}

// A felt bag full of heroes' tiles, drawn shut with a cord; its sign tells who is in it.
struct BagLook {
    // The first colour is for the outside; the dark one is for the inside of the open mouth. The
    // sign is an icon's name.
    Colour felt, dark;
    std::string_view sign;
};
constexpr BagLook HEROES_BAG{Hex(0xB04A50), Hex(0x4A1A24), "tied-scroll"};
constexpr BagLook FRIENDS_BAG{Hex(0x5E8F52), Hex(0x243D24), "hearts"};
constexpr BagLook PROFESSIONS_BAG{Hex(0x5A6FB8), Hex(0x222C58), "wax-seal"};
Model MakeBag(const BagLook& look) {
    constexpr Colour cord = Hex(0xE8B25A);
    Piece piece;
    piece.Cast(0, 0, 0.74f, 0.8f, 0.6f);
    // Round from point to point, as felt falls.
    constexpr Vec2 FALL[] = {{0.3f, 0},      {0.5f, 0.01f}, {0.66f, 0.17f}, {0.69f, 0.4f},  {0.6f, 0.66f},
                             {0.45f, 0.85f}, {0.4f, 0.94f}, {0.45f, 1.04f}, {0.55f, 1.15f}, {0.5f, 1.16f}};
    // The profile starts on the axis at height 0, which closes the bottom of the bag.
    std::vector<MeshBuilder::Turned> profile = {{0, 0, {}}};
    // Draws a Catmull-Rom curve through the points, five steps for each stretch from FALL[i] to
    // FALL[i + 1]. The first and last points only steer the direction, so ten points give seven
    // stretches and 35 places. At least four points are needed.
    for (size_t i = 1; i + 2 < std::size(FALL); ++i) {
        for (int step = 0; step < 5; ++step) {
            const float t = static_cast<float>(step) / 5;
            const Vec2 a = FALL[i - 1], b = FALL[i], c = FALL[i + 1], d = FALL[i + 2];
            // At t = 0 this is b itself, and towards t = 1 it nears c. On the first stretch with t
            // = 0.4, the points (0.3, 0), (0.5, 0.01), (0.66, 0.17) and (0.69, 0.4) give about
            // (0.573, 0.060).
            const Vec2 at = (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) +
                             (b * 3 - a - c * 3 + d) * (t * t * t)) *
                            0.5f;
            profile.push_back({at.x, at.y, {}});
        }
    }
    // The steps stop at t = 0.8, so the end of the last stretch, (0.55, 1.15), is added by hand.
    // From there the profile turns over the rim and down inside to 0.96, in the dark colour, which
    // closes the mouth.
    profile.insert(profile.end(),
                   {{0.55f, 1.15f, {}}, {0.51f, 1.165f, {}}, {0.4f, 1, look.dark}, {0, 0.96f, look.dark}});
    piece.solid.Lathe({}, profile, 56, look.felt, {0.04f, 0.12f}, MeshBuilder::Smooth::Everywhere);
    // The cord sits where the neck is narrowest, about 0.4 at height 0.94. Its profile is open
    // towards the axis, and the felt hides that side.
    piece.solid.Lathe(
        Move(0, 0.93f, 0),
        {{0.4f, -0.045f, {}}, {0.455f, -0.03f, {}}, {0.47f, 0, {}}, {0.455f, 0.03f, {}}, {0.4f, 0.045f, {}}},
        40, cord, {0.05f, 0.7f}, MeshBuilder::Smooth::Everywhere);
    Ball(piece, 0, 0.93f, 0.46f, 0.07f, 0, 20, cord);
    for (const float side : {-1.0f, 1.0f}) {
        // TurnZ splays the two ends of the cord apart, mirrored by side; then TurnX tilts them
        // along the bulge of the bag.
        piece.solid.Box(Move(side * 0.07f, 0.82f, 0.5f) * TurnX(-30) * TurnZ(side * 26),
                        {0.024f, 0.12f, 0.024f}, 0.02f, cord, {0.05f, 0.6f});
        Ball(piece, side * 0.13f, 0.7f, 0.57f, 0.05f, 0, 16, cord);
    }
    // Some look out already.
    constexpr struct {
        float x, y, z, lean, turn;
        Quality quality;
        Element element;
        std::string_view icon;
    } TILES[] = {{-0.23f, 1.2f, -0.04f, 20, 10, Quality::Blue, Element::Machine, "owl"},
                 {0.22f, 1.26f, -0.1f, -16, -12, Quality::Purple, Element::OldGods, "raven"},
                 {0, 1.17f, 0.14f, 3, 2, Quality::Gold, Element::YoungGods, "griffin-symbol"}};
    for (const auto& t : TILES) {
        // Lean and tilt are applied about the tile's own middle before it is put in the mouth. The
        // lower parts lie inside the bag, so nothing has to hold them up.
        const Matrix4 place = Move(t.x, t.y, t.z) * TurnY(t.turn) * TurnZ(t.lean) * TurnX(-14);
        piece.solid.Prism(
            place,
            RoundedOutline({{-0.19f, -0.25f}, {0.19f, -0.25f}, {0.19f, 0.25f}, {-0.19f, 0.25f}}, {0.05f}),
            0.13f, 0.02f, {{0.6f, BONE}, {0.4f, ColoursOf(t.quality).top}}, {0.13f, 0.55f});
        // Half the thickness of 0.13 is 0.065; 0.068 puts the sign just before the face.
        piece.Picture(place * Move(0, 0.04f, 0.068f), 0.15f,
                      IconTexture(t.icon, {.colours = ColoursOf(t.element), .isCarved = true}));
    }
    piece.Picture(Move(0, 0.42f, 0.7f) * TurnX(-6), 0.25f,
                  IconTexture(look.sign, {.colours = {Hex(0xFFE6A6), Hex(0xE8A848)}}), 0.2f);
    return piece.Take({0, 1.4f, 0});
}

// An open chest, full to the brim.
Model MakeChest() {
    constexpr Colour wood = Hex(0x9A5C3A), brass = Hex(0xE0A24A), gold = Hex(0xFFC64F);
    constexpr float half = 0.52f, deep = 0.34f, high = 0.5f;
    Piece piece;
    piece.Cast(0, 0, 0.7f, 0.7f, 0.6f);
    piece.solid.Box(Move(0, high / 2, 0), {half, high / 2, deep}, 0.05f, wood, {0, 0.35f});
    for (const float x : {-0.34f, 0.34f})
        piece.solid.Box(Move(x, high / 2, 0), {0.06f, high / 2 + 0.015f, deep + 0.02f}, 0.03f, brass,
                        {0, 0.8f});
    piece.solid.Box(Move(0, high - 0.1f, deep + 0.01f), {0.09f, 0.11f, 0.035f}, 0.03f, brass, {0, 0.8f});

    // The lid is half a barrel; it leans back on its hinge.
    std::vector<Vec2> barrel;
    // Thirteen points of a half circle from right to left over the top, flattened to 0.85 of its
    // height. The order is anticlockwise, and the straight way from the last point to the first is
    // the underside of the lid.
    for (int i = 0; i <= 12; ++i) {
        const float a = static_cast<float>(i) / 12 * 3.14159265f;
        barrel.push_back({std::cos(a) * deep, std::sin(a) * deep * 0.85f});
    }
    // Makes the lid and, slightly larger, the two brass bands around it, so that they open at the
    // same angle.
    const auto lid = [&](float x, float y, float size, float width, Colour colour, float gloss) {
        std::vector<Vec2> outline;
        for (const Vec2 at : barrel)
            outline.push_back(at * size);
        // Read from the right: TurnY(90) lays the barrel along the width, the move by deep brings
        // its back edge to the origin, TurnX(-82) swings it open about that edge, and the last
        // move sets the hinge on the upper back edge of the chest. In another order the lid would
        // turn about its middle.
        piece.solid.Prism(Move(0, high, -deep) * TurnX(-82) * Move(x, y, deep) * TurnY(90),
                          RoundedOutline(outline, {0.01f}, 2), width, 0.02f, {{1, colour}}, {0, gloss});
    };
    lid(0, 0, 1, half * 2, wood, 0.35f);
    for (const float x : {-0.34f, 0.34f})
        lid(x, 0.02f, 1.05f, 0.12f, brass, 0.8f);

    // Coins in a heap; some lie askew.
    piece.solid.Box(Move(0, high - 0.01f, 0), {half - 0.06f, 0.05f, deep - 0.06f}, 0.04f, gold, {0.1f, 0.8f});
    for (int i = 0; i < 26; ++i) {
        // A spiral: 2.4 radians, about 137.5 degrees, from coin to coin, with the root of the
        // number as distance, spreads them evenly without rows. The last coin has n = 25 and out =
        // 0.35, so x stays within 0.41 and z within 0.25, inside the chest.
        const float n = static_cast<float>(i), turn = n * 2.4f, out = 0.07f * std::sqrt(n);
        const float x = std::cos(turn) * out * 1.15f, z = std::sin(turn) * out * 0.7f;
        // The height falls with the distance: 0.17 above the brim in the middle and about 0.04 for
        // the outermost coin. At -90 degrees a coin would lie flat; the sine lets the tilt range
        // from -100 to -20. No chance is involved, so the heap looks the same each time.
        const Matrix4 place = Move(x, high + 0.17f - out * 0.36f, z) * TurnX(-60 + 40 * std::sin(n * 1.7f)) *
                              TurnY(30 * std::cos(n * 2.3f));
        piece.solid.Prism(place, CircleOutline(0.09f, 20), 0.035f, 0.012f,
                          {{1, i % 4 ? Hex(0xF0AE3A) : gold}}, {0.06f, 1});
    }
    piece.Light({0, high + 0.2f, 0.1f}, 1, Hex(0xFFB347), 0.25f);
    return piece.Take({0, 1, 0});
}

Model MakeTrap() {
    Piece piece;
    piece.Shadow(0.05f, 0, 0.5f, 0.45f, 0.4f);
    // Lays a shape down, so that its front faces up. The thickness of 0.1 then reaches from 0 to
    // 0.1, and in this frame z 0.054 is just above the upper face.
    const Matrix4 flat = Move(0, 0.05f, 0) * TurnX(-90);
    piece.solid.Prism(flat, CircleOutline(0.38f, 36), 0.1f, 0.04f, {{1, Hex(0x4A4E63)}}, {0, 0.8f});
    piece.Picture(flat * Move(0, 0, 0.054f), 0.27f, EmberTexture("fire-bowl"), 1);
    piece.Light({0, 0.2f, 0}, 0.5f, EMBER, 0.2f);
    return piece.Take({0, 0.4f, 0});
}

// A function makes the piece when it is asked for, so the list itself costs no meshes.
struct NamedPiece {
    std::string_view m_name;
    std::function<Model()> m_make;
};
// Built once, at the first call. The names are what the lines of models.txt refer to, so renaming
// one here sends the addresses that use it to the fallback tile.
const std::vector<NamedPiece>& NamedPieces() {
    static const std::vector<NamedPiece> pieces = {
        {"crystal", MakeCrystal},
        {"gate", MakeGate},
        {"tree", MakeTree},
        {"bush", MakeBush},
        {"blossom", [] { return MakeBlossom(Hex(0xF8EBE4)); }},
        {"cherry", [] { return MakeBlossom(Hex(0xF2B3C4)); }},
        {"rock", MakeRock},
        {"lantern", MakeLantern},
        {"house", [] { return MakeHouse({.hasChimney = true}); }},
        {"inn", [] { return MakeHouse({.roof = Hex(0x5E7F3E)}); }},
        {"post", [] { return MakeHouse({.halfWidth = 0.6f, .roof = Hex(0x6A5596), .windows = 1}); }},
        {"stall", MakeStall},
        {"tower", MakeTower},
        {"noticeboard", MakeNoticeboard},
        {"blind", MakeBlind},
        {"fringe", MakeFringe},
        {"inn_sign", MakeInnSign},
        {"crate", MakeCrate},
        {"trap", MakeTrap},
        {"stand", MakeStand},
        {"chest", MakeChest},
        {"bag", [] { return MakeBag(HEROES_BAG); }},
        {"bag_friends", [] { return MakeBag(FRIENDS_BAG); }},
        {"bag_professions", [] { return MakeBag(PROFESSIONS_BAG); }},
    };
    return pieces;
}

// ---- shared models

template <class Look>
std::shared_ptr<const Model> Shared(const Look& look, Model (*make)(const Look&)) {
    // One list for each type of look, and make is not part of the key. A second maker for the same
    // type would get models of the first, so keep one maker to a type. The list grows for as long
    // as the program runs and holds its models.
    static std::vector<std::pair<Look, std::shared_ptr<const Model>>> known;
    for (const auto& [present, model] : known) {
        // Searches from front to back by ==. A field that changes the model must therefore take
        // part in the look's comparison, or unlike looks share one model.
        if (present == look) return model;
    }
    known.emplace_back(look, std::make_shared<const Model>(make(look)));
    return known.back().second;
}

Model MakeBoard(const BoardLook& look) {
    using Cell = BoardLook::Cell;
    using Arrow = BoardLook::Arrow;
    constexpr Colour rim = Hex(0x85533A), under = Hex(0x35231F);
    Piece piece;
    MeshBuilder& ground = piece.ground;
    // Cells are 1 wide. Columns are centred on x 0: with five of them, halfWidth is 2.5 and column
    // 0 lies at -2. Rows start at z 0 and lead away from the player.
    const float halfWidth = static_cast<float>(look.columns) / 2,
                halfDepth = static_cast<float>(look.rows) / 2;
    // The z halfway between the first and the last row: for four rows, 0 to -3, it is -1.5. Rim
    // and underside are centred on it.
    const float middle = -(static_cast<float>(look.rows) - 1) / 2;
    const Colour second{look.cloth.r * 0.9f, look.cloth.g * 0.9f, look.cloth.b * 0.9f};
    const auto arrow =
        IconTexture("play-button", {.colours = {Hex(0x8A5A30), Hex(0x8A5A30)}, .margin = 0.1f});
    for (int row = 0; row < look.rows; ++row) {
        for (int column = 0; column < look.columns; ++column) {
            const size_t i = size_t(row) * size_t(look.columns) + size_t(column);
            // Cells are stored row by row: in a board of five columns, row 2 and column 3 is
            // number 13. The list may be shorter than the board; what lies beyond its end is a
            // field, and below likewise has no arrow.
            const Cell cell = i < look.cells.size() ? look.cells[i] : Cell::Field;
            const float x = static_cast<float>(column) - halfWidth + 0.5f, z = -static_cast<float>(row);
            const bool isEven = (row + column) % 2 == 0;
            if (cell == Cell::Field) {
                // The gap is shared by neighbours, half to either side, so the distance between
                // fields equals look.gap.
                const float half = (1 - look.gap) / 2;
                ground.Box(Move(x, -0.08f, z), {half, 0.09f, half}, 0.07f, isEven ? look.cloth : second,
                           {0, 0.08f});
            } else if (cell == Cell::Lane) {
                // The top is at -0.07, lower than the fields at 0.01, so lanes look sunk. Without
                // a gap the cells join into one path.
                ground.Box(Move(x, -0.16f, z), {0.5f, 0.09f, 0.5f}, 0.02f,
                           isEven ? Hex(0xCDA26E) : Hex(0xC39763), {0, 0.2f});
            } else if (cell == Cell::Ground) {
                const float shade = isEven ? 0.62f : 0.56f;
                ground.Box(Move(x, -0.17f, z), {0.5f, 0.09f, 0.5f}, 0.02f,
                           {look.cloth.r * shade, look.cloth.g * shade, look.cloth.b * shade});
            }
            const Arrow way = i < look.arrows.size() ? look.arrows[i] : Arrow::None;
            if (way == Arrow::None) continue;
            // The icon points right, so that needs no turn. The angle is applied in the picture's
            // plane before it is laid flat, where upwards becomes away from the player: 90 degrees
            // is thus Far, and what remains is towards him.
            const float turn = way == Arrow::Right  ? 0.0f
                               : way == Arrow::Far  ? 90.0f
                               : way == Arrow::Left ? 180.0f
                                                    : -90.0f;
            // The height of -0.062 is just above a lane's top at -0.07. A field's top at 0.01
            // would cover the arrow.
            piece.Picture(Move(x, -0.062f, z) * TurnX(-90) * TurnZ(turn), 0.19f, arrow, 0, true, 0.9f);
        }
    }
    // From the top down: what is hidden already costs next to nothing.
    for (const float side : {-1.0f, 1.0f}) {
        ground.Box(Move(side * (halfWidth + 0.2f), -0.04f, middle), {0.15f, 0.3f, halfDepth + 0.4f}, 0.09f,
                   rim, {0, 0.5f});
        ground.Box(Move(0, -0.04f, middle + side * (halfDepth + 0.25f)), {halfWidth + 0.35f, 0.3f, 0.2f},
                   0.09f, rim, {0, 0.5f});
    }
    // Its top at -0.1 is below the cells of all three kinds, so this dark slab is what shows in
    // the gaps between fields.
    ground.Box(Move(0, -0.3f, middle), {halfWidth + 0.28f, 0.2f, halfDepth + 0.28f}, 0.12f, under);
    ground.Ground({-30, -40}, {30, 20}, -0.5f, Hex(0x1B2C38));
    return piece.Take({});
}

// ---- the chapter map

// The lane's turns, over and over: column from the middle, and rows from the first stage.
constexpr Int2 STAGE_TURNS[] = {{0, 0},  {-2, 0}, {-2, 2}, {0, 2}, {2, 2}, {2, 4}, {0, 4},
                                {-2, 5}, {-2, 7}, {0, 7},  {2, 7}, {2, 9}, {0, 9}};
// The list has thirteen turns but a round counts twelve: the last, {0, 9}, is the start of the
// next round, nine rows on. Extending the round means changing the list and both numbers.
constexpr int TURN_COUNT = 12, ROWS_A_ROUND = 9;

// Stage 14 is turn 2, {-2, 2}, in the second round, so it lies at {-2, 2 + 1 * 9} = {-2, 11}. The
// division drops the rest before the multiplication, and that order must stay. A negative stage
// would index before the list.
Int2 StageCell(int stage) {
    const Int2 turn = STAGE_TURNS[stage % TURN_COUNT];
    return {turn.x, turn.y + stage / TURN_COUNT * ROWS_A_ROUND};
}

// The same for the same cell, always.
float Chance(int a, int b) {
    // A sine stretched so far that its fraction jumps from cell to cell, giving numbers between 0
    // and 1. Changing a constant rearranges the water, heights and trees of every chapter.
    const float s = std::sin(static_cast<float>(a) * 127.1f + static_cast<float>(b) * 311.7f) * 43758.5453f;
    return s - std::floor(s);
}

Model MakeChapter(const ChapterLook& look) {
    // Used as a set: a cell is lane if its key is present, and the value is not read.
    std::map<std::pair<int, int>, bool> lane;
    for (int stage = 0; stage < look.stages; ++stage) {
        Int2 at = StageCell(stage);
        // The last stage has no next one, so its end is its own cell and the walk below doesn't
        // start.
        const Int2 end = stage + 1 < look.stages ? StageCell(stage + 1) : at;
        lane[{at.x, at.y}] = true;
        while (!(at == end)) {
            // Across first, then on.
            if (at.x != end.x) {
                at.x += end.x > at.x ? 1 : -1;
            } else {
                at.y += end.y > at.y ? 1 : -1;
            }
            lane[{at.x, at.y}] = true;
        }
    }
    const auto isLane = [&](int x, int z) { return lane.contains({x, z}); };
    constexpr int ROWS_IN_SIGHT = 14;  // which short chapters fill as well
    // Land goes on for six rows past the last stage. Thirteen stages end in row 9, which gives 15;
    // ten end in row 7, and the minimum of 14 takes over. The inner max keeps a chapter without
    // stages from asking for stage -1.
    const int lastRow = std::max(StageCell(std::max(0, look.stages - 1)).y + 6, ROWS_IN_SIGHT);
    const int reached = StageCell(look.current).y;
    const Colour second{look.cloth.r * 0.92f, look.cloth.g * 0.92f, look.cloth.b * 0.92f};
    const Colour side{look.cloth.r * 0.87f, look.cloth.g * 0.87f, look.cloth.b * 0.87f};

    Piece piece;
    for (int row = -3; row <= lastRow; ++row) {
        // Land ahead of the current stage fades: none up to one row beyond it, a quarter at three
        // rows, and a half from five rows on. Rows behind stay bright, as the clamp cuts off what
        // is negative.
        const float dark = Clamp01((static_cast<float>(row - reached) - 1) / 4) * 0.5f;
        const auto dim = [&](Colour c) { return Mix(c, Hex(0x1A2233), dark); };
        for (int column = -5; column <= 5; ++column) {
            const float x = static_cast<float>(column), z = -static_cast<float>(row);
            // Rows and columns can be negative. The remainder of an odd sum is then -1, which
            // still differs from 0, so the chequered pattern holds.
            const bool isEven = (row + column) % 2 == 0;
            if (isLane(column, row)) {
                piece.ground.Box(Move(x, -0.3f, z), {0.5f, 0.28f, 0.5f}, 0.02f,
                                 dim(isEven ? Hex(0xC99C68) : Hex(0xD3A873)), {0, 0.2f});
                continue;
            }
            const bool isEdge = std::abs(column) > 3;
            // Cells beside the lane stay low and dry, so that neither water nor a high block
            // touches the path.
            const bool isNear = isLane(column + 1, row) || isLane(column - 1, row) ||
                                isLane(column, row + 1) || isLane(column, row - 1);
            // One number decides all about a cell inside the edges: below 0.22 it is water, above
            // 0.5 something may stand on it, and above 0.6 the block is high. At 0.7 and away from
            // the lane, the block is 0.36 high and carries a blossom tree of size 0.62 + 0.21 =
            // 0.83.
            const float chance = Chance(column + 3, 12 - row);
            if (!isEdge && !isNear && chance < 0.22f) {
                piece.ground.Box(Move(x, -0.42f, z), {0.5f, 0.28f, 0.5f}, 0.02f, dim(Hex(0x3D8FB8)),
                                 {0, 1.2f});
                continue;
            }
            // The outer two columns on either side form a bank between 0.5 and 1 high. The shift
            // gives two rows in a row the same height, and as it rounds down, pairs stay pairs for
            // rows beyond 12, where a division by 2 would lump three together.
            const float height = isEdge          ? 0.5f + 0.5f * Chance(column + 12, (12 - row) >> 1)
                                 : isNear        ? 0.06f
                                 : chance > 0.6f ? 0.36f
                                                 : 0.06f;
            // Half the block's height is 0.6 and its middle lies 0.6 below height, so the top
            // comes out at height, where the scenery is placed.
            piece.ground.Box(Move(x, height - 0.6f, z), {0.492f, 0.6f, 0.492f}, 0.06f, dim(side), {0, 0.08f},
                             dim(isEven ? second : look.cloth));
            // Nothing stands right before the lane, where it would hide it.
            if (chance <= 0.5f || isLane(column, row + 1)) continue;
            const float size = chance > 0.56f ? 0.62f + 0.3f * chance : 0.5f;
            // A bit above 0.5 gives a small rock; over 0.56 the trees begin, and the stretch from
            // 0.65 to 0.8 is in the paler blossom.
            const char* const thing = chance <= 0.56f                    ? "Scenery/rock"
                                      : chance > 0.65f && chance <= 0.8f ? "Scenery/blossom"
                                                                         : "Scenery/cherry";
            // The models come from the cache in FindModel and are shared, so the row's dimming
            // goes in as a tint and not into their colours.
            piece.Place(thing, {x, height, z}, size, dim({}));
        }
    }
    piece.ground.Ground({-40, -50 - static_cast<float>(lastRow)}, {40, 20}, -0.9f, Hex(0x141F2A));
    return piece.Take({});
}

// Names in addresses may have underscores where icon names have dashes. If nothing comes close, a
// plain circle stands in, so the result is a usable name in either case.
std::string IconFor(std::string name) {
    std::replace(name.begin(), name.end(), '_', '-');
    const auto icon = ClosestIcon(name);
    return icon ? std::string(IconName(*icon)) : "plain-circle";
}

// Sets the flag while the model is still its own, since it can't be changed once it is shared as
// const.
std::shared_ptr<const Model> AsScenery(Model model) {
    model.isScenery = true;
    return std::make_shared<const Model>(std::move(model));
}

// What lies flat on a cell: the squares of those that are free and of the one that is chosen, and an arrow to the right.
std::shared_ptr<const Model> MakeMark(std::string_view name) {
    // Names other than arrow and target get the faint square of a free cell, so a misspelt one
    // shows up as that.
    const bool isArrow = name == "arrow";
    const auto texture = isArrow ? IconTexture("play-button", {.colours = {Hex(0xFFC46A), Hex(0xFFC46A)}})
                         : name == "target"
                             ? SquareTexture(Hex(0xF09632, 0.85f), Hex(0xFFD890), 0.0625f, 0.14f)
                             : SquareTexture({0, 0, 0, 0}, Hex(0xBEF0F0, 0.4f), 0.035f, 0.133f);
    const float half = isArrow ? 0.2f : 0.46f;
    const auto model = std::make_shared<Model>();
    model->decals.push_back(
        {texture, ToWorldAxes(Move(0, 0.01f, 0) * TurnX(-90) * Size(half, half)), {}, 1, true});
    return model;
}

std::shared_ptr<const Model> MakeFromTable(std::string_view address) {
    // The part after the last slash. Without a slash, rfind gives npos and adding 1 wraps to 0, so
    // the whole address is the name.
    const std::string name(address.substr(address.rfind('/') + 1));
    if (const ArtLine* const line = FindArtLine("models.txt", address)) {
        const std::string& kind = line->Word(0);
        // Word 0 of the line is the kind, so word(0) here is the first one after it.
        const auto word = [&](size_t i) { return line->Word(i + 1); };
        // A star stands for the address's own name, so a line need not repeat it.
        const std::string first = word(0) == "*" ? name : word(0);
        if (kind == "hero") {
            // Words that name no known element, quality or profession fall back one by one, and
            // the rest of the line still counts.
            return HeroTile({IconFor(first), FindElement(word(1)).value_or(Element::Neutral),
                             FindQuality(word(2)).value_or(Quality::White),
                             FindProfession(word(3)).value_or(Profession::Firepower)});
        }
        if (kind == "mark") return MakeMark(first);
        if (kind == "boss") return MonsterStone({IconFor(first), StoneShape::Boss, 0, true});
        if (kind == "monster") {
            const StoneShape shape = word(1) == "egg"        ? StoneShape::Egg
                                     : word(1) == "hexagon"  ? StoneShape::Hexagon
                                     : word(1) == "triangle" ? StoneShape::Triangle
                                                             : StoneShape::Round;
            // An empty word means that the stone doesn't hover. Otherwise it has to begin with a
            // number, as stof throws on other text.
            return MonsterStone({IconFor(first), shape, word(2).empty() ? 0 : std::stof(word(2)), false});
        }
        // For the remaining kinds the kind itself is not looked at; the first word must be a name
        // in the list. If it isn't, control falls through to the tile below.
        for (const NamedPiece& piece : NamedPieces()) {
            if (piece.m_name != first) continue;
            // Pieces under Moving/ are not marked as scenery. FindModel has cut off a leading
            // Models/ by now, so the test sees the folder at the start.
            return address.starts_with("Moving/") ? std::make_shared<const Model>(piece.m_make())
                                                  : AsScenery(piece.m_make());
        }
    }
    if (Log::IsFirst("model " + std::string(address)))
        Log::Warning("models: a tile stands for " + std::string(address));
    // Reached when the table has no line for the address or names no known piece. The tile shows
    // the icon closest to the name, so that callers get a model and not null.
    return HeroTile({IconFor(name)});
}

}  // namespace

std::shared_ptr<const Model> HeroTile(const TileLook& look) {
    return Shared(look, MakeTile);
}
std::shared_ptr<const Model> MonsterStone(const StoneLook& look) {
    return Shared(look, MakeStone);
}
// Nothing is kept here, so equal looks are built twice. A caller that needs the board again should
// hold on to the pointer.
std::shared_ptr<const Model> Board(const BoardLook& look) {
    return AsScenery(MakeBoard(look));
}

std::shared_ptr<const Model> ChapterLand(const ChapterLook& look) {
    return AsScenery(MakeChapter(look));
}
// Given in world axes, where rows count upwards in z; MakeChapter uses -row because its axes point
// the other way. Both take the cell from StageCell, which keeps markers and lane together.
Vec3 StagePlace(int stage) {
    const Int2 cell = StageCell(stage);
    return {static_cast<float>(cell.x), 0, static_cast<float>(cell.y)};
}

std::shared_ptr<const Model> FindModel(std::string_view address) {
    // Keeps every model it has made, fallback tiles included, so later changes to the table don't
    // reach an address already asked for. There is no lock, so calls must not overlap between
    // threads.
    static std::unordered_map<std::string, std::shared_ptr<const Model>> known;
    if (address.starts_with("Models/")) address.remove_prefix(7);
    // The ending is cut only if no slash follows the dot: Models/Scenery/rock.x becomes
    // Scenery/rock, while a dot in a folder's name stays. Spellings with and without prefix or
    // ending thus share one entry.
    const size_t dot = address.rfind('.');
    if (dot != std::string_view::npos && address.find('/', dot) == std::string_view::npos)
        address = address.substr(0, dot);
    // A new key starts as a null pointer, which tells that the model has still to be made.
    std::shared_ptr<const Model>& model = known[std::string(address)];
    if (!model) model = MakeFromTable(address);
    return model;
}

}  // namespace look
