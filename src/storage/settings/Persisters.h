#pragma once

#include "core/objects/SvkObject.h"
#include "storage/settings/HierarchicStorage.h"

#include <QStringList>

#include <functional>

class TSvkIntrinsicProperty;

// Problems found in a stored object. Each message is listed once, with all the objects that it concerns.
enum THPReadErrorSeverity : std::uint8_t { hresInfo, hresWarning, hresError };
struct THPReadError
{
    THPReadErrorSeverity Severity;
    QString Text;
    QStringList ObjectNames;
};
class THPReadErrorList : public std::vector<THPReadError>
{
public:
    void AddError(THPReadErrorSeverity Severity, const QString& Text, const QString& ObjectName);
    void SortByDecreasingSeverity();
};

// Stores and loads model objects in a hierarchic storage. A class without its own persister uses that of its
// nearest ancestor.
namespace THierarchicPersisters {
void PersistObject(const TSvkObject& Object, THierarchicStorage& Node);
// Without an error list, an unknown object type throws EHierarchicStorage.
void LoadObject(TSvkObject& Object, const THierarchicStorage& Node, THPReadErrorList* Errors = nullptr);

// The same with a file of its own, in which the object is called StorageName: by default its type name.
void PersistObject(const TSvkObject& Object, const QString& FileName, const QString& StorageName = {});
void LoadObject(TSvkObject& Object, const QString& FileName, const QString& StorageName = {},
                THPReadErrorList* Errors = nullptr);

// How one class is stored and loaded; other libraries register their own.
struct TPersister
{
    std::function<void(const TSvkObject&, THierarchicStorage&)> Persist;
    std::function<void(TSvkObject&, const THierarchicStorage&, THPReadErrorList*)> Load;
};
void RegisterPersister(const TClassInfo& Class, TPersister Persister);

void PersistIDAndName(const TSvkObject& Object, THierarchicStorage& Node);
void LoadIDAndName(TSvkObject& Object, const THierarchicStorage& Node);
} // namespace THierarchicPersisters
