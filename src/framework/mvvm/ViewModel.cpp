/*
 * Keeps a view model's subscriptions in lists by owner, so that one view can let go without
 * disturbing the others, and ends them all on Dispose. A view that binds calls BindInternal first,
 * then fills the list under its own id. Saving and loading as JSON go through the virtual Write
 * and Read, which lets derived classes add their own values.
 */
#include "framework/mvvm/ViewModel.h"

#include <stdexcept>

#include "framework/kernel/GameKernel.h"
#include "framework/mvvm/JsonStream.h"

namespace VelmorGames {

Controller& ViewModel::Controller() const {
    throw std::logic_error(
        "You should not be accessing controllers from the viewmodel.  It also obsolete in 1.6");
}

void ViewModel::BindInternal() {
    // The flag is set before the hook runs, so a nested call returns at once. Unbind leaves it
    // set.
    if (std::exchange(m_isBound, true)) return;
    Bind();
}

platform::Disposer& ViewModel::Bindings(int owner) {
    std::unique_ptr<platform::Disposer>& list = m_bindings[owner];
    if (!list) list = std::make_unique<platform::Disposer>();
    return *list;
}

Subscription ViewModel::AddBinding(Subscription subscription) {
    Bindings().Add(subscription);
    return subscription;
}

void ViewModel::EndBindings(int owner) {
    // Taken out of the map first: an ending subscription that calls Bindings(owner) gets a new
    // list, not the one being disposed.
    const auto list = m_bindings.extract(owner);
    if (!list.empty()) list.mapped()->Dispose();
}

void ViewModel::Unbind() {
    // What a subscription's end subscribes anew belongs to the next binding.
    const auto ending = std::exchange(m_bindings, {});
    for (const auto& [owner, list] : ending)
        list->Dispose();
}

void ViewModel::Dispose() {
    // The last reference may be among the subscriptions.
    const std::shared_ptr<ViewModel> self = weak_from_this().lock();
    Unbind();
    if (Aggregator) Aggregator->Publish(ViewModelDestroyedEvent{this});
    if (Disposer) Disposer(*this);
}

Subscription ViewModel::Subscribe(std::function<void(const IObservableProperty*)> onChange) {
    return PropertyChanged.Subscribe(
        [onChange = std::move(onChange)](const IPropertySender& sender, std::string_view) {
            onChange(dynamic_cast<const IObservableProperty*>(&sender));
        });
}

const std::vector<ViewModelPropertyInfo>& ViewModel::Properties() {
    // The optional tells "filled" from "empty", so a model without properties is also asked only
    // once.
    if (!m_modelProperties) FillProperties(m_modelProperties.emplace());
    return *m_modelProperties;
}

IObservableProperty* ViewModel::FindProperty(std::string_view name) {
    for (const ViewModelPropertyInfo& info : Properties()) {
        // The first match wins if two properties share a name.
        if (info.Property->PropertyName() == name) return info.Property;
    }
    return nullptr;
}

void ViewModel::Read(ISerializerStream& stream) {
    SetIdentifier(stream.DeserializeString("Identifier"));
}

void ViewModel::Write(ISerializerStream& stream) const {
    stream.SerializeString("Identifier", m_identifier);
}

std::string ViewModel::SerializeToJSON() const {
    JsonStream stream;
    stream.DeepSerialize = true;
    Write(stream);
    return stream.Save();
}

void ViewModel::DeserializeFromJSON(std::string_view json) {
    JsonStream stream;
    stream.Load(json);
    Read(stream);
}

}  // namespace VelmorGames
