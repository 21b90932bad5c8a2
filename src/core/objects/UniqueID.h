#pragma once

#include <QString>
#include <QUuid>

class TSvkObject;

// The GUID of a model object, as files write it: "{F81D4FAE-7DEC-11D0-A765-00A0C91E6BF6}".
class TUniqueID
{
public:
    TUniqueID() = default;
    explicit TUniqueID(const QUuid& Guid) : FGuid(Guid) {}

    static TUniqueID CreateNew() { return TUniqueID(QUuid::createUuid()); }
    // Parses a GUID with or without braces. Throws EUniqueID if it is malformed.
    static TUniqueID FromText(const QString& Text);

    QString AsText() const { return FGuid.toString(QUuid::WithBraces).toUpper(); }
    QString AsTextNoBraces() const { return FGuid.toString(QUuid::WithoutBraces).toUpper(); }
    bool IsEmpty() const { return FGuid.isNull(); }
    const QUuid& Guid() const { return FGuid; }

    friend bool operator==(const TUniqueID&, const TUniqueID&) = default;
    friend bool operator<(const TUniqueID& A, const TUniqueID& B) { return A.FGuid < B.FGuid; }
    friend size_t qHash(const TUniqueID& ID, size_t Seed = 0) { return ::qHash(ID.FGuid, Seed); }

private:
    QUuid FGuid;
};

// Maps IDs to the live objects that have one, so that a reference by ID never dangles. Thread-safe.
namespace TUniqueIDRegister {
void Add(TSvkObject& Object, const TUniqueID& ID);
void Delete(const TSvkObject& Object, const TUniqueID& ID);
// The first object registered under the ID, or null.
TSvkObject* Get(const TUniqueID& ID);
inline bool HasID(const TUniqueID& ID)
{
    return Get(ID) != nullptr;
}
} // namespace TUniqueIDRegister
