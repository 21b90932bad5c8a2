/*
 * Keeps the links of registered subscribers in one map, keyed by the subscriber's address.
 * Register has to come before LinkHandler; Unregister erases the entry, which destroys its links
 * and so ends the subscriptions.
 */
#include "core/MulticastEvent.h"

#include <algorithm>
#include <map>

namespace {
std::map<const void*, std::vector<TEventLink>>& Subscribers()
{
    // Created on first use, so that constructors of static objects can register too.
    static std::map<const void*, std::vector<TEventLink>> Links;
    return Links;
}
} // namespace

void TMulticastEventManager::Register(const void* Subscriber)
{
    // If the key exists, try_emplace leaves its links as they are.
    if (!Subscribers().try_emplace(Subscriber).second)
        throw std::invalid_argument("The subscriber is already registered.");
}

void TMulticastEventManager::Unregister(const void* Subscriber)
{
    if (Subscribers().erase(Subscriber) == 0)
        throw ESubscriberNotRegisteredException("The subscriber has not been registered.");
}

bool TMulticastEventManager::DetectImproperUsage(QStringList& Messages)
{
    // Adds the same text once per subscriber, after the messages already there.
    Messages +=
        QStringList(std::ssize(Subscribers()), "[TMulticastEvent] Unregister not called for subscriber");
    return !Subscribers().empty();
}

void TMulticastEventManager::LinkHandler(const void* Subscriber, TEventLink Link)
{
    const auto Found = Subscribers().find(Subscriber);
    // The throw destroys Link, which unsubscribes the handler just added.
    if (Found == Subscribers().end())
        throw ESubscriberNotRegisteredException(
            "The subscriber must be registered before using its handler.");
    Found->second.push_back(std::move(Link));
}

void TMulticastEventManager::UnlinkHandler(const void* Subscriber, const void* Handler)
{
    const auto Found = Subscribers().find(Subscriber);
    if (Found == Subscribers().end())
        throw EInvalidHandlerException("The subscriber has not been registered.");
    // RemoveHandler passes null if it found no match; no stored link has a null handler, so that
    // ends in the exception below.
    if (std::erase_if(Found->second,
                      [=](const TEventLink& Link) { return Link.FHandler.get() == Handler; }) == 0)
        throw EInvalidHandlerException(
            "The handler has already been removed, or has never been attached to this event.");
}
