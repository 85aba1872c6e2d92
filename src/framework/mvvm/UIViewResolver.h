/*
 * Starts loading the template that shows a view model or carries a given name, behind an interface
 * so that another way of finding templates can replace the lookup by name.
 */
#pragma once

#include <string>
#include <string_view>

#include "framework/mvvm/ViewModel.h"
#include "platform/content/Content.h"

namespace VelmorGames {

class IViewResolver {
public:
    virtual ~IViewResolver() = default;
    virtual LoadHandle<SceneObject> FindView(const ViewModel& model) = 0;
    virtual LoadHandle<SceneObject> FindView(std::string_view viewName) = 0;
};

// The view of a UIShopViewModel is the template "UI/UIShop".
class UIViewResolver : public IViewResolver {
public:
    LoadHandle<SceneObject> FindView(const ViewModel& model) override;
    LoadHandle<SceneObject> FindView(std::string_view viewName) override;
};

}  // namespace VelmorGames
