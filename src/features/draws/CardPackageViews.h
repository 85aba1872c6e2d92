#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "features/draws/CardPackage.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class SummonView;
class UIUpdateTimerUTC;

// The package that was chosen, with its two buttons, and its bag on the table, which acts with each call.
class UICardPackageAdvertisementView : public SampleView<UICardpackageViewModel> {
    VELMOR_CLASS(UICardPackageAdvertisementView);

    void OneDrawClick();
    void TenDrawClick();
    void RefreshClick();
    void InfoClick();

    void OnPlayAnim(SummonStep step);
    // The screen has got its place among the others.
    void Resorting();
    void Describe(Description& d) override;
    void Refresh() override;
    void OnLateUpdate() override;

protected:
    void Bind() override;

private:
    void ShowCost(bool isTen, platform::Image* icon, platform::Label* label) const;
    void ShowProfessions(int pair) const;
    void LoadSummon(int type);
    void PlaceSummon(SceneObject* original, int type);

    Link<platform::Image> imgOneDrawMaterial, imgTenDrawMaterial;
    Link<platform::Label> textOneDrawCost, textTenDrawCost;
    Link<UIUpdateTimerUTC> timer;          // optional
    Link<SceneObject> objProfessionState;  // of a package with two professions
    Link<platform::Image> imgTopProfessionState, imgBottomProfessionState;
    Link<SceneObject> objBoxRoot;  // in which the bag stands
    Link<SceneObject> objBg3;      // hides the table while heroes come
    Link<UiRect> anchoredRect, m_rect;
    Link<SummonView> summonView;
    int m_loading = 0;  // the type of the bag that is on its way
};

// What is in a bag: the odds, and for one with two professions who they are today and who comes next.
class UICardpackageView : public SampleView<UICardpackageViewModel>, public IPointerClick {
    VELMOR_CLASS(UICardpackageView);

    void OnHideClick() { Object()->SetActive(false); }
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void SetData(const Template::CardPackageTemplate& row);

    Link<platform::Label> txtCurentProfession, txtNextProfession;  // optional
    Link<platform::Label> txtOrdinary, txtRare, txtElite;
    Link<UIUpdateTimerUTC> timer;                         // optional
    std::vector<Link<SceneObject>> objProfessionActives;  // one for each pair; may be fewer
};

// Passes drags over a package on.
class UICardpackageDragView : public Component, public IBeginDrag, public IDrag, public IEndDrag {
    VELMOR_CLASS(UICardpackageDragView);

    std::function<void(const PointerEvent&)> delOnBeginDrag, delOnDrag, delOnEndDrag;

    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent&) override {}
    void OnEndDrag(const PointerEvent& event) override;
    void Describe(Description& d) override { d.Field("dragSpeed", dragSpeed); }

private:
    float dragSpeed = 5;
};

}  // namespace VelmorGames
