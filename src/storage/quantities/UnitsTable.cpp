/*
 * Looks up the factor and offset of a named unit, first in the ini file that the caller names and
 * then in a table built into the program as a resource. A file that cannot be opened, lacks the
 * unit or gives it an unusable number falls through to the built-in table. CreateUnitsFile copies
 * that same table to the path that UnitsFileName picks.
 */
#include "storage/quantities/UnitsTable.h"

#include "platform/HeldFiles.h"
#include "platform/IniFile.h"
#include "platform/SaveFile.h"
#include "platform/UserFolders.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>

#include <cmath>

// Links the resource of this static library. Must stand outside of namespaces.
static void InitUnits()
{
    Q_INIT_RESOURCE(Units);
}

namespace {

std::optional<double> ReadNumber(const TIniFile& Table, const QString& Section, const QString& Key)
{
    const double Number = Table.ReadFloat(Section, Key, std::nan(""));
    // NaN is the fallback, so one finiteness test rejects it along with infinite numbers.
    return std::isfinite(Number) ? std::optional(Number) : std::nullopt;
}

std::optional<TUnitDefinition> FindUnitIn(const TIniFile& Table, const QString& BaseQuantity,
                                          const QString& Name)
{
    const auto Factor = ReadNumber(Table, BaseQuantity, Name);
    // Conversions divide by the factor, so zero and negative ones make the unit unknown.
    if (!Factor || *Factor <= 0)
        return std::nullopt;
    if (BaseQuantity != "Temperature")
        return TUnitDefinition{*Factor, 0};
    // A temperature unit needs a second key. With factor 0.5 and offset -32, a value of 50 becomes
    // (-32 + 50) * 0.5 = 9 degrees Celsius. Without the offset the unit is unknown.
    const auto Offset = ReadNumber(Table, BaseQuantity, Name + "_OFFSET");
    return Offset ? std::optional(TUnitDefinition{*Factor, *Offset}) : std::nullopt;
}
} // namespace

std::optional<TUnitDefinition> FindUnit(const QString& FileName, const QString& BaseQuantity,
                                        const QString& Name)
{
    if (QFile File(FileName); OpenToRead(File))
        if (const auto Unit = FindUnitIn(TIniFile(File.readAll()), BaseQuantity, Name))
            return Unit;
    // Parsed once, at the first lookup that the file cannot answer.
    static const TIniFile BuiltIn(BuiltInUnits());
    return FindUnitIn(BuiltIn, BaseQuantity, Name);
}

QString UnitsFileName()
{
    const QString Beside = QDir(QCoreApplication::applicationDirPath()).filePath("units.ini");
    const QString Shared = SharedFolder() + "/Units/units.ini";
    // The file beside the program counts only while the shared one does not exist.
    return QFile::exists(Beside) && !QFile::exists(Shared) ? Beside : Shared;
}

void CreateUnitsFile()
{
    const QString FileName = UnitsFileName();
    // An existing file is left alone, as it may hold the user's changes.
    if (QFile::exists(FileName) || !QDir().mkpath(QFileInfo(FileName).path()))
        return;
    QSaveFile File(FileName);
    if (File.open(QIODevice::WriteOnly) && WriteAll(File, BuiltInUnits()))
        static_cast<void>(CommitFile(File)); // the built-in units serve without it
}

QByteArray BuiltInUnits()
{
    InitUnits();
    QFile File(":/units.ini");
    return File.open(QFile::ReadOnly) ? File.readAll() : QByteArray();
}
