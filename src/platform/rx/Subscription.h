#pragma once

#include <cstddef>
#include <utility>
#include <vector>

namespace platform {

// Counted on the main thread only, which makes it cheaper than std::shared_ptr. Listeners come and go all the
// time, with every cell of a list that is bound anew: their memory is kept for the next ones.
class Counted {
public:
    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

    Counted() = default;
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;
    virtual ~Counted() = default;

private:
    template <class>
    friend class CountedPtr;
    int m_users = 0;
};

template <class T>
class CountedPtr {
public:
    CountedPtr() = default;
    CountedPtr(T* target) : m_target(target) {
        if (m_target) ++m_target->Counted::m_users;
    }
    CountedPtr(const CountedPtr& other) : CountedPtr(other.m_target) {}
    CountedPtr(CountedPtr&& other) noexcept : m_target(std::exchange(other.m_target, nullptr)) {}
    template <class U>
    CountedPtr(const CountedPtr<U>& other) : CountedPtr(other.Get()) {}
    CountedPtr& operator=(CountedPtr other) noexcept {
        std::swap(m_target, other.m_target);
        return *this;
    }
    ~CountedPtr() {
        if (m_target && --m_target->Counted::m_users == 0) delete m_target;
    }

    T* Get() const { return m_target; }
    T* operator->() const { return m_target; }
    T& operator*() const { return *m_target; }
    explicit operator bool() const { return m_target != nullptr; }
    // Nobody else has it.
    bool IsOnly() const { return m_target && m_target->Counted::m_users == 1; }

private:
    T* m_target = nullptr;
};

class Disposer;

// Something that can be ended: a listener, a timer, a running request. Copies name the
// same one. Dropping a Subscription ends nothing: call End, or give it to an owner.
class Subscription {
public:
    class Node : public Counted {
    public:
        virtual void End() = 0;
        virtual bool IsEnded() const = 0;
    };

    Subscription() = default;
    explicit Subscription(CountedPtr<Node> node) : m_node(std::move(node)) {}

    // Ending twice is harmless.
    void End() {
        if (const CountedPtr<Node> node = std::exchange(m_node, {})) node->End();
    }
    void EndWith(Disposer& owner) const;
    // Says that a listener may hear its source to the end, since it holds nothing that goes before.
    void ForGood() const {}
    bool IsEnded() const { return !m_node || m_node->IsEnded(); }

private:
    CountedPtr<Node> m_node;
};

// Ends what it was given, in order, when it is disposed or destroyed. Every component
// has one.
class Disposer {
public:
    Disposer() = default;
    Disposer(const Disposer&) = delete;
    Disposer& operator=(const Disposer&) = delete;
    ~Disposer() { Dispose(); }

    // Ended at once when this is disposed already.
    void Add(Subscription subscription);
    void Dispose();
    bool IsDisposed() const { return m_isDisposed; }
    // Ends what is there and takes new subscriptions again.
    void Rearm();

private:
    std::vector<Subscription> EndAll();

    std::vector<Subscription> m_subscriptions;
    size_t m_nextSweep = 16;
    bool m_isDisposed = false;
};

}  // namespace platform
