#pragma once

#include <QStringList>

#include <functional>
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

class EInvalidHandlerException : public std::invalid_argument
{
    using std::invalid_argument::invalid_argument;
};

class ESubscriberNotRegisteredException : public std::invalid_argument
{
    using std::invalid_argument::invalid_argument;
};

// Keeps one handler subscribed to its event until the link is destroyed. The subscriber holds it as a member.
// It may outlive the event.
class TEventLink
{
public:
    TEventLink() = default;
    TEventLink(TEventLink&&) = default;
    TEventLink& operator=(TEventLink&&) = default;

    void Unlink() { FHandler.reset(); }

private:
    template <typename... Args> friend class TMulticastEvent;
    friend class TMulticastEventManager;
    explicit TEventLink(std::shared_ptr<const void> Handler) : FHandler(std::move(Handler)) {}

    std::shared_ptr<const void> FHandler;
};

// Holds the links of subscribers that subscribe methods and keep no TEventLink themselves. Main thread only.
class TMulticastEventManager
{
public:
    // Throws std::invalid_argument for a subscriber that is registered already.
    static void Register(const void* Subscriber);
    // Removes all handlers of the subscriber. Throws ESubscriberNotRegisteredException for an unknown one.
    static void Unregister(const void* Subscriber);
    // Adds a line for each subscriber that is still registered, and returns whether there was one.
    static bool DetectImproperUsage(QStringList& Messages);

private:
    template <typename... Args> friend class TMulticastEvent;
    static void LinkHandler(const void* Subscriber, TEventLink Link);
    static void UnlinkHandler(const void* Subscriber, const void* Handler);
};

// An event that any number of handlers can listen to: TMulticastEvent<int> calls them with an int.
//   FStepChanged = Project.OnStepChanged.AddHandler([this](int Step) { ShowStep(Step); });
// Main thread only.
template <typename... Args> class TMulticastEvent
{
public:
    using THandler = std::function<void(Args...)>;

    TMulticastEvent() = default;
    TMulticastEvent(const TMulticastEvent&) = delete;
    TMulticastEvent& operator=(const TMulticastEvent&) = delete;

    // The handler is called for as long as the returned link exists.
    [[nodiscard]] TEventLink AddHandler(THandler Handler)
    {
        if (!Handler)
            throw EInvalidHandlerException("The handler is nil.");
        std::erase_if(FHandlers, [](const auto& Link) { return Link.expired(); });
        auto Shared = std::make_shared<const THandler>(std::move(Handler));
        FHandlers.push_back(Shared);
        return TEventLink(std::move(Shared));
    }

    // The method is called until it is removed or the subscriber is unregistered from the
    // TMulticastEventManager. Throws ESubscriberNotRegisteredException if it is not registered.
    template <typename T, typename R>
    void AddHandler(std::type_identity_t<T>* Subscriber, R (T::*Method)(Args...))
    {
        TMulticastEventManager::LinkHandler(Subscriber, AddHandler(TMethodCall<T, R>(Subscriber, Method)));
    }

    // Undoes one such AddHandler. Throws EInvalidHandlerException if there is none to undo.
    template <typename T, typename R>
    void RemoveHandler(std::type_identity_t<T>* Subscriber, R (T::*Method)(Args...))
    {
        const TMethodCall<T, R> Wanted(Subscriber, Method);
        for (const auto& Link : FHandlers)
            if (const auto Handler = Link.lock())
                if (const auto* Call = Handler->template target<TMethodCall<T, R>>(); Call && *Call == Wanted)
                    return TMulticastEventManager::UnlinkHandler(Subscriber, Handler.get());
        TMulticastEventManager::UnlinkHandler(Subscriber, nullptr);
    }

    // Calls the handlers in the order in which they were added. A handler may add or unlink handlers, or
    // destroy the event; handlers unlinked or added during the call are not called.
    void Notify(Args... Arguments) const
    {
        const auto Handlers = FHandlers;
        for (const auto& Link : Handlers)
            if (const auto Handler = Link.lock())
                (*Handler)(Arguments...);
    }

private:
    template <typename T, typename R> struct TMethodCall
    {
        TMethodCall(T* TheSubscriber, R (T::*TheMethod)(Args...))
            : Subscriber(TheSubscriber), Method(TheMethod)
        {
            if (!Subscriber || !Method)
                throw EInvalidHandlerException("The handler is nil.");
        }
        void operator()(Args... Arguments) const { (Subscriber->*Method)(Arguments...); }
        bool operator==(const TMethodCall&) const = default;

        T* Subscriber;
        R (T::*Method)(Args...);
    };

    std::vector<std::weak_ptr<const THandler>> FHandlers;
};
