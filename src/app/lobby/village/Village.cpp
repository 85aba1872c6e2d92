/*
 * Builds the village's ground, keeps its camera and small movements going, and pins canvas objects
 * to points in it. VillageGround turns a text into a board model once and adds it to the world on
 * request. VillageView adjusts the camera, whose object's active flag also decides whether
 * fitting, hops and moving things go on. VillagePlace then projects its point through the main
 * camera, and VillageSign adds a name and an icon to that.
 */
#include "app/lobby/village/Village.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "framework/util/Collections.h"
#include "look/Pieces.h"
#include "platform/app/Application.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr float USUAL_RATIO = 1080.0f / 1920;  // width to height
constexpr float SECONDS_BETWEEN_HOPS = 5.7f, HOP_SECONDS = 0.22f, HOP_HEIGHT = 0.34f;
constexpr size_t ONE_IN = 3;  // hops leads somewhere
constexpr float LOOK_SECONDS = 1.6f;
constexpr float SECONDS_BETWEEN_THINGS = 3.7f;

}  // namespace

// --- VillageGround

void VillageGround::Describe(Description& d) {
    d.Field("rows", rows);
}

// Reads the rows from the back, so the nearest one becomes the board's first: "oo|.o" gives the
// cells of .o, then those of oo. The cells form one flat list and `columns` is overwritten by each
// row, so all rows must be equally long.
void VillageGround::OnCreated() {
    using Cell = look::BoardLook::Cell;
    look::BoardLook look{.rows = 0, .gap = 0.015f};
    std::string line;
    for (size_t end = rows.size(); end > 0;) {
        const size_t bar = rows.rfind('|', end - 1);
        const size_t begin = bar == std::string::npos ? 0 : bar + 1;
        for (size_t i = begin; i < end; ++i)
            look.cells.push_back(rows[i] == 'o' ? Cell::Lane : Cell::Field);
        look.columns = static_cast<int>(end - begin);
        ++look.rows;
        end = begin > 0 ? begin - 1 : 0;
    }
    m_board = look::Board(look);
}

void VillageGround::AddTo(platform::World& world) const {
    if (m_board) world.Add(*m_board, platform::Matrix4::From(Object()->Position()));
}

// --- VillageView

void VillageView::Describe(Description& d) {
    d.Link("camera", camera).Field("heroes", heroes).Field("things", things);
}

void VillageView::OnStarted() {
    // Must be read before the first fit writes to the camera. Later fits start from this angle
    // too, so repeating them in each frame doesn't add up.
    m_fieldOfView = camera->FieldOfView();
    FitToScreen();
    Every(this, SECONDS_BETWEEN_HOPS, [this] { HopNext(); }).EndWith(Disposer());
    Every(this, SECONDS_BETWEEN_THINGS, [this] { MoveNextThing(); }).EndWith(Disposer());
}

void VillageView::SetShown(bool isShown) {
    camera->Object()->SetActive(isShown);
}

void VillageView::SetHeroes(const std::vector<std::shared_ptr<Card>>& cards) {
    // One entry for each template, in the order of the cards: with three places, the cards A, A, B
    // fill two of them and hide the third.
    std::vector<const Template::HeroTemplateX*> kinds;
    for (const auto& card : cards) {
        if (std::ranges::count(kinds, card->Template()) == 0) kinds.push_back(card->Template());
    }
    for (size_t i = 0; i < heroes.size(); ++i) {
        const auto* const hero = i < kinds.size() ? kinds[i] : nullptr;
        heroes[i]->Object()->SetActive(hero != nullptr);
        if (hero && heroes[i]->ModelAddress() != hero->AssetPath)
            heroes[i]->SetModel(std::string(hero->AssetPath));
    }
}

void VillageView::OnUpdate() {
    if (camera->Object()->IsActive()) FitToScreen();
}

// On a narrower screen the village keeps its width, not its height.
void VillageView::FitToScreen() {
    const Int2 screen = Application::ScreenSize();
    const float ratio = static_cast<float>(screen.x) / static_cast<float>(std::max(screen.y, 1));
    constexpr float HALF_DEGREE = std::numbers::pi_v<float> / 360;
    // Widens the tangent of the half angle by what the screen lacks in width. At 1080 x 2400 the
    // ratio is 0.45, the factor 0.5625 / 0.45 = 1.25, and 40 degrees become about 48.9. Wider
    // screens keep factor 1.
    const float half = std::tan(m_fieldOfView * HALF_DEGREE) * std::max(USUAL_RATIO / ratio, 1.0f);
    camera->SetFieldOfView(std::atan(half) / HALF_DEGREE);
}

void VillageView::HopNext() {
    if (heroes.empty() || !camera->Object()->IsActive()) return;
    // The turn is used up even if its hero is hidden or in the air. Steps of three mix the order:
    // five heroes hop as 0, 3, 1, 4, 2.
    const size_t turn = m_nextToHop++;
    SceneObject* const hero = heroes[turn * 3 % heroes.size()]->Object();
    const Vec3 home = hero->LocalPosition();
    // A height other than 0 means a hop is under way, and `home` would be a point in mid-air.
    if (!hero->IsActive() || home.y != 0) return;
    if (turn % ONE_IN != 0) return Hop(*hero, home, {});
    const Vec3 aside = home.x == 0 ? Vec3{0, 0, -0.7f} : Vec3{home.x > 0 ? 0.5f : -0.5f, 0, -0.3f};
    // The way there, the look and the way back take 0.44 + 1.6 + 0.44 = 2.48 seconds, less than
    // the 5.7 between hops, so the hero is home before the next turn.
    Hop(*hero, home + aside, [this, hero = Ref<SceneObject>(hero), home] {
        After(this, LOOK_SECONDS, [hero, home] {
            if (hero) Hop(*hero, home, {});
        });
    });
}

void VillageView::MoveNextThing() {
    if (things.empty() || !camera->Object()->IsActive()) return;
    // With four things, one thing's turn comes round every 4 * 3.7 = 14.8 seconds, and it plays
    // back what it played before.
    platform::TweenPlayer& thing = *things[m_nextToMove++ % things.size()];
    thing.FullPosition() > 0 ? thing.PlayBackward() : thing.PlayForward();
}

// Rises to a point above the middle of the way, slowing down, then falls to `to`, speeding up.
// `then` may be empty; it runs on landing, unless the hero is gone at the top.
void VillageView::Hop(SceneObject& hero, const Vec3& to, std::function<void()> then) {
    const Vec3 top = (hero.LocalPosition() + to) / 2 + Vec3{0, HOP_HEIGHT, 0};
    Tween::To(&hero, TweenProperty::Position, top, HOP_SECONDS)
        .SetEase(platform::Ease::OutQuad)
        .OnFinished([hero = Ref<SceneObject>(&hero), to, then = std::move(then)] {
            if (!hero) return;
            Tween::To(hero.Get(), TweenProperty::Position, to, HOP_SECONDS)
                .SetEase(platform::Ease::InQuad)
                .OnFinished([then] {
                    if (then) then();
                });
        });
}

// --- VillagePlace

void VillagePlace::Describe(Description& d) {
    d.Field("place", place).Field("shift", shift);
}

void VillagePlace::OnLateUpdate() {
    const platform::Camera* const camera = platform::Camera::Main();
    if (!camera) return;
    const Vec3 point = camera->WorldToScreen(place);
    if (point == m_point) return;
    m_point = point;
    const platform::Canvas* const canvas = Object()->InParents<platform::Canvas>();
    // The shift is in canvas units but the point in pixels: at a scale of 1.5, a shift of 10
    // becomes 15.
    const Vec2 beside = shift * (canvas ? canvas->ScaleFactor() : 1);
    Object()->SetPosition({point.x + beside.x, point.y + beside.y, 0});
}

// --- VillageSign

void VillageSign::Describe(Description& d) {
    VillagePlace::Describe(d);
    d.Field("text", text).Field("icon", icon);
    VELMOR_LINKS(d, textName, imgIcon);
}

void VillageSign::OnCreated() {
    LabelTextX::SetTextKey(textName, text);
    imgIcon->SetIcon(icon);
}

}  // namespace VelmorGames
