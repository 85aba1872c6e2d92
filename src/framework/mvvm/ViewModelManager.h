/*
 * Holds view models of one type and keeps them alive until they are removed. Through the
 * interface, a model is cast to T before the list is searched or changed. Code that knows T can
 * read the typed list directly.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <typeinfo>
#include <vector>

#include "framework/mvvm/ViewModel.h"

namespace VelmorGames {

class IViewModelManager {
public:
    virtual ~IViewModelManager() = default;
    // Both throw std::bad_cast for a view model of another type.
    virtual void Add(const std::shared_ptr<ViewModel>& viewModel) = 0;
    virtual void Remove(const std::shared_ptr<ViewModel>& viewModel) = 0;
    virtual std::vector<std::shared_ptr<ViewModel>> All() const = 0;
};

// The living view models of one type, each once, in the order in which they came.
template <class T>
class ViewModelManager : public IViewModelManager {
public:
    const std::vector<std::shared_ptr<T>>& ViewModels() const { return m_viewModels; }

    void Add(const std::shared_ptr<ViewModel>& viewModel) override {
        const std::shared_ptr<T> typed = Cast(viewModel);
        // Compares pointers, not identifiers: two models with the same identifier both stay.
        if (std::find(m_viewModels.begin(), m_viewModels.end(), typed) == m_viewModels.end()) {
            m_viewModels.push_back(typed);
        }
    }
    void Remove(const std::shared_ptr<ViewModel>& viewModel) override {
        const auto it = std::find(m_viewModels.begin(), m_viewModels.end(), Cast(viewModel));
        if (it != m_viewModels.end()) m_viewModels.erase(it);
    }
    // A copy, so a caller may remove models while walking it; ViewModels() gives the list itself.
    std::vector<std::shared_ptr<ViewModel>> All() const override {
        return {m_viewModels.begin(), m_viewModels.end()};
    }

private:
    static std::shared_ptr<T> Cast(const std::shared_ptr<ViewModel>& viewModel) {
        std::shared_ptr<T> typed = std::dynamic_pointer_cast<T>(viewModel);
        // Null isn't a wrong type and comes back as null; only an existing object that is no T
        // throws.
        if (viewModel && !typed) throw std::bad_cast();
        return typed;
    }

    std::vector<std::shared_ptr<T>> m_viewModels;
};

}  // namespace VelmorGames
