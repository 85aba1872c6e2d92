#pragma once

#include <utility>
#include <vector>

#include "features/draws/CardPackage.h"
#include "platform/template/Description.h"
#include "ui/effects/SetSortingLayer.h"

namespace platform {
class ClipPlayer;
}

namespace VelmorGames {

// The bag of heroes on the draw screen's table. Its clips are named after what it does.
class SummonView : public Component {
    VELMOR_CLASS(SummonView);

    // That which was made last comes back into sight, or leaves it while something else needs the place.
    static void Show();
    static void Hide();

    void Play(SummonStep step);
    // It breathes on the table.
    void Idle();
    void Open();   // its opening, up to where the tiles come out
    void Open2();  // the first one
    void Open3();  // each of the others
    void Stop();   // stands open, and nothing more comes
    void Fail();   // shakes its head, and waits again
    void Finish();

    // In front of the canvas on which it stands.
    void Resorting();

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnStarted() override { Idle(); }
    void OnUpdate() override;

private:
    void Act(const char* clip);
    void Burst(SceneObject* parent, float delay);

    static Ref<SummonView> m_instance;

    Link<platform::ClipPlayer> animator;
    Link<SceneObject> effectRoot, idleEffectPrefab, objModel;
    Link<SceneObject> oepnEffectPrefab;  // optional
    SortingLayerAndOrder sorting;
    std::vector<std::pair<Ref<Marble::SetSortingLayer>, int>> m_orders;  // as they were set up
    bool m_isFailing = false;
};

}  // namespace VelmorGames
