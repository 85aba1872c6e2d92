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
        LetGo();
        m_model = view.ViewModelObject();
        if (!Model()) return;
        // With what the view itself has subscribed to: also when it closes and is kept.
        view.ViewModelObject()->Bindings(view.ViewObject()->Id()).Add(Subscription(new Parting(this)));
        Bind();
    }

protected:
    // With each new model. Whatever Bindings() has ends with it.
    virtual void Bind() = 0;
    platform::Disposer& Bindings() { return m_bindings; }

private:
    class Parting : public Subscription::Node {
    public:
        explicit Parting(ViewComponentOf* part) : m_part(part) {}
        void End() override {
            if (m_part) m_part->LetGo();
            m_part = nullptr;
        }
        bool IsEnded() const override { return !m_part; }

    private:
        Ref<ViewComponentOf> m_part;
    };
    void LetGo() {
        m_bindings.Rearm();
        m_model.reset();
    }

    std::weak_ptr<ViewModel> m_model;
    platform::Disposer m_bindings;
};

}  // namespace VelmorGames
