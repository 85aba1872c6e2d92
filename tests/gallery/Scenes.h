#pragma once

#include <string>
#include <string_view>

#include "platform/app/Program.h"
#include "platform/render/UiPainter.h"
#include "platform/render/World.h"

namespace platform {
class SceneObject;
}

// The pictures of docs/look, made with our own painter and renderer, to be held against them.
namespace gallery {

// Everything is laid out in 1080 x 1920 units with y down, as designers measure it.
class Sheet {
public:
    explicit Sheet(platform::UiPainter& paint) : m_paint(paint) {}
    platform::Rect At(float left, float top, float width, float height) const {
        return {left, 1920 - top - height, width, height};
    }
    platform::UiPainter& Paint() const { return m_paint; }

    void Part(platform::Rect rect, std::string_view style, std::string_view text = {}, float size = 0,
              platform::LookState state = {}) const;
    void Words(float left, float top, std::string_view text, std::string_view style, float size = 0) const;
    void Icon(platform::Rect rect, std::string_view name, platform::Colour colour) const;

private:
    platform::UiPainter& m_paint;
};

// What addresses look like that nobody has drawn yet, and all styles.
void PaintArt(const Sheet& sheet);
void PaintStyles(const Sheet& sheet);
void PaintCards(const Sheet& sheet);
// Writes all sounds and music into a folder, and lists how long and how loud they are. 0.
int WriteSounds(const std::string& folder);
void PaintLobby(const Sheet& sheet, const platform::World& world);
void PaintBattle(const Sheet& sheet, const platform::World& world);
void BuildVillage(platform::World& world);
void BuildBattle(platform::World& world);

// Pages of living widgets: "widgets" and "list".
bool IsPage(std::string_view name);
void BuildWidgets(platform::SceneObject* canvas);
// Those of the game itself, with its tables: "tiles", "heroes", and "template:UI/UIStore".
void StartGamePage(const std::string& name, platform::SceneObject* canvas);
// A hero on the stand, round portraits and effects: "stage".
void BuildStage(platform::SceneObject* canvas);
// Over a page of the game's: "popup.confirm" and others, see PopupPage.cpp.
void ShowPopupPage(std::string_view name);
// Any template of the game, before there is code for it; a picture may stand behind it.
void ShowTemplate(const std::string& address, const std::string& behind, platform::SceneObject* canvas);
int RunPage(const std::string& name, const platform::ProgramOptions& options);

}  // namespace gallery
