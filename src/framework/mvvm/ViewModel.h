#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/mvvm/Serializable.h"
#include "framework/mvvm/ViewModelProperties.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

class Controller;

// State and actions of one screen, popup or list cell, without any object of the scene. Derived
// classes hold `…Property` (Property<T>) and `…Cmd` (Command<T>) members; views subscribe to them.
// Made by a controller, held by shared_ptr, disposed by the view that shows it.
class ViewModel : public std::enable_shared_from_this<ViewModel>,
                  public IUFSerializable,
                  public IPropertySender {
    VELMOR_CLASS(ViewModel);

    ViewModel() = default;  // announces nothing
    explicit ViewModel(MessageBroker& aggregator) : Aggregator(&aggregator) {}
    ViewModel(const ViewModel&) = delete;
    ViewModel& operator=(const ViewModel&) = delete;
    ~ViewModel() override = default;

    // A GUID when a controller made it.
    const std::string& Identifier() const override { return m_identifier; }
    virtual void SetIdentifier(std::string identifier) { m_identifier = std::move(identifier); }

    // Throws: a view model knows nothing of who serves it. The setter is there for the same callers.
    VelmorGames::Controller& Controller() const;
    void SetController(VelmorGames::Controller* /*controller*/) {}

    // Runs the Bind hook, once in the view model's life; the first view that is bound sees to it.
    void BindInternal();

    // The subscriptions that end with Unbind: those of a view by its id, the view model's own under OWN.
    static constexpr int OWN = -1;
    platform::Disposer& Bindings(int owner = OWN);
    Subscription AddBinding(Subscription subscription);
    void EndBindings(int owner);

    virtual void Unbind();
    // Ends the subscriptions, announces the end and hands the view model back to its controller.
    void Dispose();

    // Named values that outlive the view model while its scene is away. Overrides call the base first.
    void Read(ISerializerStream& stream) override;
    void Write(ISerializerStream& stream) const override;
    std::string SerializeToJSON() const;
    // Throws FormatError for text that is no JSON.
    void DeserializeFromJSON(std::string_view json);

    // Tells those who follow the view model as a whole which property changed.
    Signal<const IPropertySender&, std::string_view> PropertyChanged;
    virtual void OnPropertyChanged(std::string_view propertyName) { OnPropertyChanged(*this, propertyName); }
    virtual void OnPropertyChanged(const IPropertySender& sender, std::string_view propertyName) {
        PropertyChanged.Raise(sender, propertyName);
    }
    // The property that changed, or null when the view model itself says so.
    Subscription Subscribe(std::function<void(const IObservableProperty*)> onChange);

    // What FillProperties names; asked for once.
    const std::vector<ViewModelPropertyInfo>& Properties();
    // Null for an unknown name.
    IObservableProperty* FindProperty(std::string_view name);

    MessageBroker* Aggregator = nullptr;
    int References = 0;  // how often a view has bound it
    std::function<void(ViewModel&)> Disposer;

protected:
    virtual void Bind() {}
    virtual void FillProperties(std::vector<ViewModelPropertyInfo>& /*list*/) {}
    // Controllers wire commands in Initialize; nothing calls this.
    virtual void WireCommands(VelmorGames::Controller& /*controller*/) {}

private:
    std::string m_identifier;
    std::optional<std::vector<ViewModelPropertyInfo>> m_modelProperties;
    std::map<int, std::unique_ptr<platform::Disposer>> m_bindings;
    bool m_isBound = false;
};

struct ViewModelCreatedEvent {
    std::shared_ptr<VelmorGames::ViewModel> ViewModel;
};
struct ViewModelDestroyedEvent {
    VelmorGames::ViewModel* ViewModel = nullptr;
};

// Ties a subscription to the view model and returns it.
inline Subscription DisposeWith(const Subscription& subscription, ViewModel& viewModel) {
    return viewModel.AddBinding(subscription);
}

}  // namespace VelmorGames
