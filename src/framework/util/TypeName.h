#pragma once

#include <string_view>
#include <type_traits>

// The name by which a class is found at run time. Declared once, as the first line of the class:
//
//     class UIShopController : public Controller {
//         VELMOR_CLASS(UIShopController);
//
// TypeName<UIShopController>() then gives "UIShopController", and so does ClassName() on any
// object of that class. What follows the line is public.
#define VELMOR_CLASS(Name)                       \
public:                                          \
    using DeclaredClass = Name;                  \
    virtual std::string_view ClassName() const { \
        return CLASS_NAME;                       \
    }                                            \
    static constexpr std::string_view CLASS_NAME = #Name

namespace VelmorGames {

template <class T>
constexpr std::string_view TypeName() {
    static_assert(std::is_same_v<typename T::DeclaredClass, T>, "the class lacks its own VELMOR_CLASS line");
    return T::CLASS_NAME;
}

}  // namespace VelmorGames
