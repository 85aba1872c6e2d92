/*
 * Measures how much of a whole picture's cost is saved when little of it changes. GameScreen holds
 * a 3D world, a list of cards and a clock's list apart, so that each measurement rebuilds just the
 * part it changes. ChangeClock and MovePiece go through DrawWhatChanged, which compares before it
 * draws; DrawWholePicture moves the camera and draws without comparing, and is the reference of
 * both.
 */
#include <string>

#include "bench/platform/Ratios.h"
#include "look/Cards.h"
#include "look/Pieces.h"
#include "platform/render/Renderer.h"
#include "platform/text/TextLayout.h"

namespace {

using namespace platform;
using namespace look;

constexpr Int2 SIZE{1080, 1920};

// A board with heroes, cards below it, and a clock.
class GameScreen {
public:
    GameScreen() {
        m_world.camera = {
            .eye = {0, 18.6f, -12.6f}, .turn = Quaternion::Look({0, -18.6f, 17.2f}), .fieldOfView = 32.6f};
        UiPainter paint(m_cards);
        constexpr const char* icons[] = {"lion", "owl", "swan", "turtle"};
        for (int i = 0; i < 12; ++i) {
            // Four in a row: card 5 has column 1 and row 1, and so stands at 284, 360.
            const Rect card{30 + static_cast<float>(i % 4) * 254, 30 + static_cast<float>(i / 4) * 330, 238,
                            319};
            PaintCard(paint, card,
                      {.quality = Quality::Blue, .icon = icons[i % 4], .name = "Hero", .level = "12"});
        }
        MovePiece();
        Tick();
        for (int i = 0; i < 3; ++i)
            DrawWhatChanged();
    }
    void Tick() {
        m_clock.Clear();
        UiPainter paint(m_clock);
        // The minutes run from 10 to 59, so that the text keeps its length and changes at each
        // tick.
        const TextLayout text("12:" + std::to_string(10 + ++m_time % 50), TextStyle{.size = 40}, {200, 60});
        paint.Text(text, {800, 1880});
    }
    void MovePiece() {
        m_world.Clear();
        m_world.Add(*m_board, {});
        for (int i = 0; i < 8; ++i) {
            // Only piece 0 moves, by a twentieth a call from 0 to 0.95 and then from 0 again; the
            // other seven stay put.
            const float step = i == 0 ? static_cast<float>(++m_time % 20) / 20 : 0;
            m_world.Add(*m_hero, Matrix4::From({static_cast<float>(i % 4) * 2 - 3 + step, 0,
                                                static_cast<float>(i / 4) * 4 + 2}));
        }
    }
    // Swings between 0 and 0.1, so no two pictures in a row share a camera.
    void MoveCamera() { m_world.camera.eye.x = static_cast<float>(++m_time % 2) / 10; }
    void DrawWhatChanged() {
        Renderer& renderer = Renderer::Get();
        // The same lists are drawn twice, first to be compared and then for the screen.
        renderer.BeginComparing(SIZE, palette::NIGHT);
        DrawAll();
        renderer.EndComparing();
        DrawWhole();
    }
    void DrawWhole() {
        Renderer& renderer = Renderer::Get();
        renderer.Begin(SIZE, palette::NIGHT);
        DrawAll();
        renderer.End();
        renderer.ReadScreen({0, 0, 1, 1});  // waits until all is drawn
    }

private:
    void DrawAll() {
        Renderer& renderer = Renderer::Get();
        renderer.Draw(m_world);
        renderer.Draw(m_cards);
        renderer.Draw(m_clock);
    }

    // Declared before the world that is given them, so that they are destroyed after it.
    const std::shared_ptr<const Model> m_board = Board({}), m_hero = HeroTile({});
    World m_world;
    UiDrawList m_cards, m_clock;
    int m_time = 0;
};

void ChangeClock(benchmark::State& state) {
    GameScreen screen;
    for (auto _ : state) {
        screen.Tick();
        screen.DrawWhatChanged();
    }
}

void MovePiece(benchmark::State& state) {
    GameScreen screen;
    for (auto _ : state) {
        screen.MovePiece();
        screen.DrawWhatChanged();
    }
}

// What a picture costs of which nothing is there yet: a camera that moves makes every one such.
void DrawWholePicture(benchmark::State& state) {
    GameScreen screen;
    for (auto _ : state) {
        screen.MoveCamera();
        screen.DrawWhole();
    }
}

}  // namespace

void AddPictureRatios() {
    bench::AddRatio("platform.clock_against_whole_picture", 0.05, ChangeClock, DrawWholePicture);
    bench::AddRatio("platform.piece_against_whole_picture", 0.25, MovePiece, DrawWholePicture);
}
