#include "storage/quantities/UnitsTable.h"

#include "platform/HeldFiles.h"
#include "platform/IniFile.h"
#include "platform/SaveFile.h"
#include "platform/UserFolders.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>

#include <cmath>

namespace {
constexpr auto UnitsTable = R"([Force]
lb=4.448221615
lbf=4.448221615
lb-f=4.448221615
kip=4448.221615
kips=4448.221615
klb=4448.221615
klbf=4448.221615
kN=1000
MN=1000000

[Time]
y=31556952
yr=31556952
year=31556952
years=31556952
jahr=31556952
jahren=31556952
jaar=31556952
jaren=31556952

mnd=2629746
mo=2629746
month=2629746
months=2629746
monat=2629746
maand=2629746
maanden=2629746

day=86400
days=86400
tag=86400
jour=86400
dag=86400
dagen=86400

h=3600
hr=3600
hour=3600
hours=3600
heur=3600
heures=3600
std=3600
stunden=3600

min=60
minute=60
minutes=60
minuten=60
minuut=60

s=1
sec=1
second=1
seconds=1
seconde=1
secondes=1
seconden=1


[Temperature]
K=1
K_OFFSET=-273.15

°F=0.555555555556
°F_OFFSET=-32
F=0.5555555556
F_OFFSET=-32
Fahrenheit=0.555555555556
Fahrenheit_OFFSET=-32


[Length]
mm=0.001
cm=0.01
dm=0.1
dam=10
hm=100
km=1000

in=0.0254
inch=0.0254
"=0.0254

ft=0.3048
feet=0.3048
foot=0.3048

yd=0.9144
yrd=0.9144
yard=0.9144


[Mass]
ounce=0.028349523
lb=0.45359237
stone=6.350293


[Angle]
deg=1
degrees=1
rad=57.295779513
radian=57.295779513
radians=57.295779513

[Energy]
J=1
Joule=1
Joules=1
kJ=1000
Ws=1
kWs=1000
Wh=3600
kWh=3600000

[Percentage]
%=1
 =0.01)";

std::optional<double> ReadNumber(const TIniFile& Table, const QString& Section, const QString& Key)
{
    const double Number = Table.ReadFloat(Section, Key, std::nan(""));
    return std::isfinite(Number) ? std::optional(Number) : std::nullopt;
}

std::optional<TUnitDefinition> FindUnitIn(const TIniFile& Table, const QString& BaseQuantity,
                                          const QString& Name)
{
    const auto Factor = ReadNumber(Table, BaseQuantity, Name);
    if (!Factor || *Factor <= 0)
        return std::nullopt;
    if (BaseQuantity != "Temperature")
        return TUnitDefinition{*Factor, 0};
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
    static const TIniFile BuiltIn(BuiltInUnits());
    return FindUnitIn(BuiltIn, BaseQuantity, Name);
}

QString UnitsFileName()
{
    const QString Beside = QDir(QCoreApplication::applicationDirPath()).filePath("units.ini");
    const QString Shared = SharedFolder() + "/Units/units.ini";
    return QFile::exists(Beside) && !QFile::exists(Shared) ? Beside : Shared;
}

void CreateUnitsFile()
{
    const QString FileName = UnitsFileName();
    if (QFile::exists(FileName) || !QDir().mkpath(QFileInfo(FileName).path()))
        return;
    QSaveFile File(FileName);
    if (File.open(QIODevice::WriteOnly) && WriteAll(File, BuiltInUnits()))
        static_cast<void>(CommitFile(File)); // the built-in units serve without it
}

// As Windows programs read it: windows-1252 with their line ends.
QByteArray BuiltInUnits()
{
    return QString(UnitsTable).replace('\n', "\r\n").toLatin1();
}
