#pragma once

#include <any>
#include <array>
#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeindex>
#include <utility>
#include <vector>

#include "framework/util/OrderedMap.h"

namespace VelmorGames {

// A registration's name. None and "" are different keys.
using RegistrationName = std::optional<std::string>;

// How the container may build a class: Constructor<A, B>{"first", "second"} stands for T(a, b) with
// a shared_ptr for each parameter, looked up by its type and then by its type and name. AllOf<A>
// stands for a vector of everything that ResolveAll<A> gives.
template <class T>
struct AllOf {};
template <class... Parameters>
struct Constructor {
    std::array<const char*, sizeof...(Parameters)> m_names;
};

namespace detail {
// What a parameter of a described constructor takes.
template <class P>
struct ArgumentOf {
    using Type = std::shared_ptr<P>;
};
template <class P>
struct ArgumentOf<AllOf<P>> {
    using Type = std::vector<std::shared_ptr<P>>;
};
}  // namespace detail

// What a described constructor is called with when only the class's name is known there: each argument is
// the shared_ptr that the parameter takes, or a vector of them for AllOf.
using ConstructorArguments = std::vector<std::any>;

// Where the game finds its controllers, view-model managers and view models by type and name.
// Everything is walked in the order in which it was first registered. GameKernel::Container() is
// the one that all share. Main thread only.
class GameContainer {
public:
    // The instance is found under exactly `T`, which may be a base of what it is.
    template <class T>
    void RegisterInstance(std::type_identity_t<std::shared_ptr<T>> instance, RegistrationName name = {}) {
        m_instances.Set({typeid(T), std::move(name)}, std::move(instance));
    }

    // From now on Resolve<Source> builds a new Target wherever no instance is registered.
    template <class Source, class Target>
    void Register(RegistrationName name = {}) {
        static_assert(std::is_base_of_v<Source, Target>);
        Mapping mapping;
        mapping.m_create = CreateAs<Source, Target>;
        mapping.m_throwAsSource = [](void* object) { throw static_cast<Source*>(object); };
        m_mappings.Set({typeid(Source), std::move(name)}, std::move(mapping));
    }

    // Null when nothing is registered under exactly this type and name. The arguments are for the object that
    // a mapping builds.
    template <class T>
    std::shared_ptr<T> Resolve(const RegistrationName& name = {}, bool requireInstance = false,
                               const ConstructorArguments& arguments = {}) {
        const Key key{typeid(T), name};
        if (const std::shared_ptr<void>* const instance = m_instances.Find(key)) {
            return std::static_pointer_cast<T>(*instance);
        }
        if (requireInstance) return nullptr;
        const Mapping* const mapping = m_mappings.Find(key);
        return mapping ? std::static_pointer_cast<T>(mapping->m_create(*this, arguments)) : nullptr;
    }

    // Instances registered under exactly `T`, then a new object for each mapping of `T` or of a class
    // derived from it; both only where they have a name that isn't empty.
    template <class T>
    std::vector<std::shared_ptr<T>> ResolveAll() {
        std::vector<std::shared_ptr<T>> all;
        for (const auto& [key, instance] : m_instances) {
            if (key.m_type == typeid(T) && key.HasName())
                all.push_back(std::static_pointer_cast<T>(instance));
        }
        for (const auto& [key, mapping] : m_mappings) {
            if (!key.HasName() || !Convert<T>(mapping, nullptr)) continue;
            const std::shared_ptr<void> made = mapping.m_create(*this, {});
            all.emplace_back(made, *Convert<T>(mapping, made.get()));
        }
        return all;
    }

    // Tells how T is built. Without this it is built by its default constructor.
    template <class T, class... Parameters>
    void Describe(Constructor<Parameters...> constructor) {
        std::vector<Maker>& makers = m_makers[typeid(T)];
        Maker maker;
        maker.m_parameterCount = sizeof...(Parameters);
        maker.m_create = [constructor](GameContainer& container, const ConstructorArguments& arguments) {
            return container.Build<T, Parameters...>(constructor, arguments,
                                                     std::index_sequence_for<Parameters...>());
        };
        maker.m_takes = Takes<Parameters...>;
        makers.push_back(std::move(maker));
    }

    // With arguments: by the constructor that takes them. Without: by the described constructor with
    // the most parameters, the first of several, filled from the container.
    template <class T, class... Args>
        requires(!std::same_as<std::remove_cvref_t<Args>, ConstructorArguments> && ...)
    std::shared_ptr<T> CreateInstance(Args&&... args) {
        if constexpr (sizeof...(Args) > 0) {
            return std::make_shared<T>(std::forward<Args>(args)...);
        } else {
            if (const std::vector<Maker>* const makers = m_makers.Find(std::type_index(typeid(T)))) {
                const Maker* widest = &makers->front();
                for (const Maker& maker : *makers) {
                    if (maker.m_parameterCount > widest->m_parameterCount) widest = &maker;
                }
                return std::static_pointer_cast<T>(widest->m_create(*this, {}));
            }
            if constexpr (std::is_default_constructible_v<T>) {
                return std::make_shared<T>();
            } else {
                throw std::logic_error("no constructor is described for this class");
            }
        }
    }
    // By the first described constructor that takes the arguments; throws when there is none.
    template <class T>
    std::shared_ptr<T> CreateInstance(const ConstructorArguments& arguments) {
        if (arguments.empty()) return CreateInstance<T>();
        if (const std::vector<Maker>* const makers = m_makers.Find(std::type_index(typeid(T)))) {
            for (const Maker& maker : *makers) {
                if (maker.m_takes(arguments))
                    return std::static_pointer_cast<T>(maker.m_create(*this, arguments));
            }
        }
        throw std::logic_error("no described constructor takes these arguments");
    }

    // Which class stands for `Base` where `For` asks for it.
    template <class For, class Base, class Concrete>
    void RegisterRelation() {
        m_relations.Set({typeid(For), typeid(Base)}, CreateAs<Base, Concrete>);
    }
    template <class For, class Base>
    std::shared_ptr<Base> ResolveRelation(const ConstructorArguments& arguments = {}) {
        return ResolveRelation<Base>(typeid(For), arguments);
    }
    // Null when nothing is registered for them.
    template <class Base>
    std::shared_ptr<Base> ResolveRelation(std::type_index typeFor,
                                          const ConstructorArguments& arguments = {}) {
        const Create* const create = m_relations.Find(std::pair(typeFor, std::type_index(typeid(Base))));
        return create ? std::static_pointer_cast<Base>((*create)(*this, arguments)) : nullptr;
    }

    // Objects get all they need from their constructors, so nothing is set afterwards.
    template <class T>
    void Inject(T& /*object*/) {}
    void InjectAll() {}

    void Clear() {
        m_instances.Clear();
        m_mappings.Clear();
        m_relations.Clear();
    }

private:
    using Create = std::function<std::shared_ptr<void>(GameContainer&, const ConstructorArguments&)>;
    struct Key {
        std::type_index m_type;
        RegistrationName m_name;
        bool HasName() const { return m_name && !m_name->empty(); }
        bool operator==(const Key&) const = default;
    };
    struct KeyHash {
        size_t operator()(const Key& key) const {
            return key.m_type.hash_code() ^ (key.m_name ? std::hash<std::string>()(*key.m_name) : 0);
        }
        size_t operator()(const std::pair<std::type_index, std::type_index>& key) const {
            return key.first.hash_code() ^ (key.second.hash_code() * 31);
        }
    };
    struct Mapping {
        Create m_create;
        void (*m_throwAsSource)(void* object);
    };
    struct Maker {
        size_t m_parameterCount = 0;
        Create m_create;
        bool (*m_takes)(const ConstructorArguments&) = nullptr;
    };

    // An Object, kept as the Base that it will be asked for as.
    template <class Base, class Object>
    static std::shared_ptr<void> CreateAs(GameContainer& container, const ConstructorArguments& arguments) {
        return std::shared_ptr<Base>(container.CreateInstance<Object>(arguments));
    }

    // The mapping's object, or null, as a T; nothing when its source class is no T. Only a catch clause
    // knows that at run time.
    template <class T>
    static std::optional<T*> Convert(const Mapping& mapping, void* object) {
        try {
            mapping.m_throwAsSource(object);
        } catch (T* converted) {
            return converted;
        } catch (...) {
        }
        return std::nullopt;
    }

    template <class P>
    using Argument = typename detail::ArgumentOf<P>::Type;
    // The arguments that were given, or else what the container has for each parameter.
    template <class T, class... Parameters, size_t... I>
    std::shared_ptr<void> Build(const Constructor<Parameters...>& constructor,
                                [[maybe_unused]] const ConstructorArguments& arguments,
                                std::index_sequence<I...>) {
        if (arguments.empty()) {
            return std::make_shared<T>(Find(constructor.m_names[I], std::type_identity<Parameters>())...);
        }
        return std::make_shared<T>(std::any_cast<Argument<Parameters>>(arguments[I])...);
    }
    template <class... Parameters>
    static bool Takes(const ConstructorArguments& arguments) {
        size_t i = 0;
        return arguments.size() == sizeof...(Parameters) &&
               (... && (arguments[i++].type() == typeid(Argument<Parameters>)));
    }
    template <class P>
    std::vector<std::shared_ptr<P>> Find(const char* /*name*/, std::type_identity<AllOf<P>>) {
        return ResolveAll<P>();
    }
    template <class P>
    std::shared_ptr<P> Find(const char* name, std::type_identity<P>) {
        const std::shared_ptr<P> byType = Resolve<P>();
        return byType ? byType : Resolve<P>(name);
    }

    OrderedMap<Key, std::shared_ptr<void>, KeyHash> m_instances;
    OrderedMap<Key, Mapping, KeyHash> m_mappings;
    OrderedMap<std::pair<std::type_index, std::type_index>, Create, KeyHash> m_relations;
    OrderedMap<std::type_index, std::vector<Maker>> m_makers;
};

}  // namespace VelmorGames
