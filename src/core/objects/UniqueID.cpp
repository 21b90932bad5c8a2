#include "core/objects/UniqueID.h"

#include "core/objects/CoreErrors.h"
#include "core/text/FormatText.h"

#include <array>
#include <map>
#include <mutex>
#include <shared_mutex>

TUniqueID TUniqueID::FromText(const QString& Text)
{
    const QUuid Guid = QUuid::fromString(Text.contains(u'{') ? Text : u'{' + Text + u'}');
    const bool SaysEmpty = Text.contains(QUuid().toString(QUuid::WithoutBraces));
    if (Guid.isNull() && !SaysEmpty)
        throw EUniqueID(FormatText(u"\"%s\" is no GUID", Text));
    return TUniqueID(Guid);
}

namespace {
// Stripes keep threads that ask at the same time from waiting for each other.
struct TStripe
{
    std::shared_mutex Lock;
    std::multimap<TUniqueID, TSvkObject*> Objects;
};

TStripe& StripeOf(const TUniqueID& ID)
{
    // Never destroyed: objects with static lifetime deregister at the very end.
    static auto& Stripes = *new std::array<TStripe, 64>;
    return Stripes[ID.Guid().data1 % Stripes.size()];
}
} // namespace

void TUniqueIDRegister::Add(TSvkObject& Object, const TUniqueID& ID)
{
    TStripe& Stripe = StripeOf(ID);
    const std::unique_lock Lock(Stripe.Lock);
    Stripe.Objects.emplace(ID, &Object);
}

void TUniqueIDRegister::Delete(const TSvkObject& Object, const TUniqueID& ID)
{
    TStripe& Stripe = StripeOf(ID);
    const std::unique_lock Lock(Stripe.Lock);
    const auto [First, Last] = Stripe.Objects.equal_range(ID);
    const auto Own = std::find_if(First, Last, [&](const auto& Entry) { return Entry.second == &Object; });
    if (Own != Last)
        Stripe.Objects.erase(Own);
}

TSvkObject* TUniqueIDRegister::Get(const TUniqueID& ID)
{
    TStripe& Stripe = StripeOf(ID);
    const std::shared_lock Lock(Stripe.Lock);
    const auto First = Stripe.Objects.lower_bound(ID);
    return First != Stripe.Objects.end() && First->first == ID ? First->second : nullptr;
}
