#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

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
    explicit TEventLink(std::shared_ptr<const void> Handler) : FHandler(std::move(Handler)) {}

    std::shared_ptr<const void> FHandler;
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
            throw std::invalid_argument("The handler is nil.");
        std::erase_if(FHandlers, [](const auto& Link) { return Link.expired(); });
        auto Shared = std::make_shared<const THandler>(std::move(Handler));
        FHandlers.push_back(Shared);
        return TEventLink(std::move(Shared));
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
    std::vector<std::weak_ptr<const THandler>> FHandlers;
};
