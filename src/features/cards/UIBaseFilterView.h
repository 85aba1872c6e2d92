#pragma once

#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/template/Description.h"

namespace platform {
class Graphic;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// A view with a list of heroes above which the bar below stands.
class ICardFilterHost {
public:
    virtual ~ICardFilterHost() = default;
    // Lists the heroes of that element or profession; 0 is all of them.
    virtual void RefreshLoopScrollView(bool isFilterFaction, int filterID) = 0;
};

// The bar above lists of heroes: those of one element, or of one profession. One row shows at a time. It
// finds the view that it stands in by itself.
class UIBaseFilterView : public ViewComponent {
    VELMOR_CLASS(UIBaseFilterView);

    struct FilterItem {
        Link<platform::Image> imgDi;    // behind the chosen one
        Link<platform::Graphic> item;   // the button's face
        Colour m_preColor{0, 0, 0, 0};  // of the face before it was tinted

        void SetItemColor(const Colour& colour);
        void ResetItemColor();
        void Describe(Description& d);
    };

    // --- For the template's buttons. 0 is all.
    void FilterFaction(int factionID);
    void FilterProfession(int professionID);
    // The other row, which begins with all.
    void SwitchFilterMode();

    // Only the bar: for views whose list has started anew.
    void ShowAll();

    void Bind(IViewBase& view) override;
    void Describe(Description& d) override;

private:
    void Filter(bool isFaction, int id) const;
    void ShowRow() const;

    std::vector<FilterItem> factionFilterList, professionFilterList;  // by id
    Link<SceneObject> objFactionBar, objProfessionBar;
    Link<platform::Label> textConstFaction, textConstPorfession, textConstFactionAll, textConstProfessionAll;
    bool m_isFilterProfession = false;
    ICardFilterHost* m_host = nullptr;  // the view above, which lives longer
};

}  // namespace VelmorGames
