#pragma once

#include <memory>

#include "framework/mvvm/ViewBase.h"

namespace VelmorGames {

// Base of the parts that follow the view's model themselves, such as the tabs of a shop. T is that model's
// class or a base of it.
//
//     class ShopGoodsTab : public ViewComponentOf<UIShopViewModel> {
//         VELMOR_CLASS(ShopGoodsTab);
//         void Bind() override { Model()->Goods.Reset.Subscribe([this] { Fill(); }).EndWith(Bindings()); }
//     };
template <class T>
class ViewComponentOf : public ViewComponent {
public:
    // Null while nothing is bound, when the view shows something else, and once the model is gone.
    T* Model() const { return dynamic_cast<T*>(m_model.lock().get()); }

    void Bind(IViewBase& view) final {
        m_bindings.Rearm();
        m_model = view.ViewModelObject();
        if (Model()) Bind();
    }

protected:
    // With each new model. Whatever Bindings() had for the former one has ended.
    virtual void Bind() = 0;
    platform::Disposer& Bindings() { return m_bindings; }

private:
    std::weak_ptr<ViewModel> m_model;
    platform::Disposer m_bindings;
};

}  // namespace VelmorGames
