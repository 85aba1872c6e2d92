#pragma once

#include <functional>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace platform {
class Graphic;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// The bar above lists of heroes that shows those of one profession. Entry 0 is all of them. Lists filter with
// CardFilter of CardKinds.h.
class UIFilterControl : public Component {
    VELMOR_CLASS(UIFilterControl);

    std::function<void(bool isFaction, int id)> FilterCallback;

    // For the template's buttons.
    void FilterProfession(int id);
    // Shows the choice alone. False when it was that already.
    bool SetFilterProfession(int id);

    void Describe(Description& d) override;
    void OnStarted() override;

private:
    struct FilterItem {
        Link<platform::Image> imgDi;   // behind the chosen one
        Link<platform::Graphic> item;  // the button's face
        void Describe(Description& d);
    };
    void ShowSelection() const;

    std::vector<FilterItem> professionFilterList;
    Link<SceneObject> objProfessionBar;            // optional
    Link<platform::Label> textConstProfessionAll;  // optional
    bool m_isFilterProfession = true;
    int m_curSelectId = 0;
};

}  // namespace VelmorGames
