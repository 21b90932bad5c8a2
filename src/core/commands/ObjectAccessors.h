#pragma once

#include "core/commands/SvkCommand.h"
#include "core/properties/VarRec.h"

enum TObjectDetailLevel : std::uint8_t { odlShallow, odlFull, odlDebug };

// The commands of a class of objects and its subclasses. A subclass fills FCommands in its constructor.
class TBaseObjectAccessor
{
public:
    // ClassName is that of the accessor itself.
    TBaseObjectAccessor(const QString& ClassName, const TClassInfo& ObjectClass)
        : FClassName(ClassName), FObjectClass(ObjectClass)
    {
    }
    virtual ~TBaseObjectAccessor() = default;

    // The accessor's class name without a leading "T".
    QString GetTypeName() const { return FClassName.mid(FClassName.startsWith(u'T') ? 1 : 0); }
    // How well it serves a class: -1 for not at all, otherwise the lower the better.
    virtual int Supports(const TClassInfo& Class) const { return Class.DistanceTo(FObjectClass); }

    const TSvkCommandList& Commands() const { return FCommands; }
    // Also true for a name that several commands share.
    bool HasCommandByName(const QString& Name) const;
    virtual bool ShowCommandsAsGlobal() const { return true; }

    // The arguments of the command that recreates the object.
    virtual std::vector<TVarRec> SaveAsParameters(TSvkObject& Object, bool SaveSelfAsFirstParameter) const;
    virtual QString ObjectToText(const TSvkObject& Object, TObjectDetailLevel Detail, int Depth = 0) const;
    // A name that is unique while the object lives.
    virtual QString GetCommandsCompatibleObjectName(const TSvkObject& Object) const;

protected:
    static QString Indent(int Depth) { return QString(2 * qsizetype(Depth), u' '); }

    TSvkCommandList FCommands;

private:
    QString FClassName;
    const TClassInfo& FObjectClass;
};

// An object with its accessor, which may be null.
struct TObjectAccessorCoupling
{
    TSvkObject* Object = nullptr;
    const TBaseObjectAccessor* Accessor = nullptr;

    // Without an accessor it returns false and leaves Output unchanged.
    bool ExecuteCommand(const QString& CommandName, TCommandParameters Parameters, TCommandOutput& Output,
                        bool PredictionOnly = false) const;
};

// The registry of accessors. Main thread only.
namespace TObjectAccessors {
// Throws EObjectModel for a second accessor of the same type name.
const TBaseObjectAccessor& RegisterAccessor(std::unique_ptr<TBaseObjectAccessor> Accessor);
// Destroys the accessor.
void UnregisterAccessor(const TBaseObjectAccessor& Accessor);

// The one that supports the class best, the earliest of equals; null if none does.
const TBaseObjectAccessor* GetAccessorFor(const TClassInfo& Class);
TObjectAccessorCoupling GetAccessorCoupling(TSvkObject& Object);

// Writes a list of all accessors with their commands and patterns. Throws ETextFile on failure.
void SaveCommands(const QString& FileName);
} // namespace TObjectAccessors
