#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/Tween.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Card;

// The cloth that the village stands on. In `rows`, the farthest first, an o is a piece of lane.
class VillageGround : public platform::Drawable {
    VELMOR_CLASS(VillageGround);

    void OnCreated() override;
    void AddTo(platform::World& world) const override;
    void Describe(Description& d) override;

private:
    std::string rows;
    std::shared_ptr<const platform::Model> m_board;
};

// Keeps the village alive: now and then one of the heroes hops, or goes a step aside for a look, and every few
// seconds one small thing moves, like a blind that is drawn and later opened again. Its lamp doesn't flicker: a
// light that changes is a new picture of all that it shines on, in each frame.
class VillageView : public Component {
    VELMOR_CLASS(VillageView);

    // The first ones stand at the lamp, as many as have a place there, and of each kind one.
    void SetHeroes(const std::vector<std::shared_ptr<Card>>& cards);
    // While it can't be seen nothing of it is drawn.
    void SetShown(bool isShown);

    void OnStarted() override;
    void OnUpdate() override;
    void Describe(Description& d) override;

private:
    void FitToScreen();
    void HopNext();
    void MoveNextThing();
    static void Hop(SceneObject& hero, const Vec3& to, std::function<void()> then);

    Link<platform::Camera> camera;
    std::vector<Link<platform::MeshRenderer>> heroes;
    float m_fieldOfView = 0;  // on a screen of the usual shape
    std::vector<Link<platform::TweenPlayer>> things;
    size_t m_nextToHop = 0, m_nextToMove = 0;
};

// Stays at its place of the village, whatever the screen's shape.
class VillagePlace : public Component {
    VELMOR_CLASS(VillagePlace);

    void OnLateUpdate() override;
    void Describe(Description& d) override;

private:
    Vec3 place;
    Vec2 shift;  // in the canvas's units
    Vec3 m_point;
};

// A house's name, below the house.
class VillageSign : public VillagePlace {
    VELMOR_CLASS(VillageSign);

    void OnCreated() override;
    void Describe(Description& d) override;

private:
    std::string text, icon;
    Link<platform::Label> textName;
    Link<platform::Image> imgIcon;
};

}  // namespace VelmorGames
