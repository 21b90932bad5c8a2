#pragma once

#include "samples/SampleModel.h"
#include "storage/blocks/BinaryFile.h"
#include "storage/project/OutputProjectInformation.h"
#include "storage/project/ProjectDir.h"

#include <QDirIterator>
#include <QRegularExpression>

#include <cmath>

// Where and how large a sample is: its point P lies at Size * (P + Origin). The factors of force and time are
// those of its units.
struct TPlacement
{
    const char* Name = "";
    double Size = 1;
    TSvkPoint Origin{}; // X, height and breadth
    const char* Unit = "m";
    double Force = 1;
    const char* UnitForce = "kN";
    double Time = 1;
    const char* UnitTime = "day";
    // Of the model along X: its end, beyond LengthFrom, is drawn out to it. 0: as it was drawn.
    double Length = 0;
    static constexpr double LengthFrom = 40;

    double DrawnOut(double X) const
    {
        const double Share = std::max(0.0, X - LengthFrom) / (TSampleModel::Width - LengthFrom);
        return Length > 0 ? X + Share * Share * (Length - TSampleModel::Width) : X;
    }
    TSvkPoint Moved(const TSampleModel& Drawn, const TSvkPoint& P) const
    {
        return Size * (TSvkPoint{DrawnOut(P.X), P.Y, P.Z} + Drawn.Global(OriginOf(Drawn)));
    }
    TSvkPoint OriginOf(const TSampleModel& Drawn) const // an axisymmetric model stays on its axis
    {
        return {Drawn.IsAxisymmetric() ? 0 : Origin.X, Origin.Y, Drawn.Is3D() ? Origin.Z : 0};
    }
};

// Writes the last step of a sample in another place, size and units, and returns the project file. Stresses,
// loads and strains stay when the size changes; displacements grow with the model. The units of force and
// time are those of loads, of the soil's stresses and pressures, and of the flow.
inline QString WritePlacedSample(const QString& Folder, TSampleKind Kind, const TPlacement& Placement,
                                 TSampleOptions Options = {})
{
    // The values of a record: a coordinate X, Y, Z or V (vertical), a length L, a volume D (2D: an area), a
    // weight per volume W, a stress or load S, a flow Q, or one that stays (.). "P" is a whole point; "|":
    // all first values, all second ones.
    static const std::map<QString, QString> Blocks{
        {"NODECOO", "P"},    {"GPOINTS", "|P"}, {"INTFGPO", "P"},  {"EPBASEP", "P"},       {"FSVPILC", "P"},
        {"PHREATF", "P"},    {"FSWORKP", "V"},  {"DRAINLH", "V"},  {"DRAINSH", "V"},       {"WELLSPR", "QV"},
        {"HPDIPRP", "..VV"}, {"FIXEDAN", ".L"}, {"FIXANCH", ".L"}, {"INTFACE", "L"},       {"FSINTFA", "L"},
        {"SOILELM", "D"},    {"V0CLUST", "D"},  {"GENERAL", ".W"}, {"UTOT___", "L"},       {"UTOTPH_", "L"},
        {"DUTOT__", "L"},    {"DUTOTPH", "L"},  {"VELACC1", "L"},  {"UEXTRCA", "L"},       {"UEXTRPH", "L"},
        {"VEXTRCA", "L"},    {"VEXTRPH", "L"},  {"AEXTRCA", "L"},  {"AEXTRPH", "L"},       {"FSVPILU", "L"},
        {"UEMBED_", "L"},    {"PRESDIS", "L"},  {"PHICUSM", "P"},  {"DISPLA2", ".LLLLLL"}, {"VELOCIN", "L"},
        {"ACCELEN", "L"},    {"SOILSTP", "S"},  {"SIG_XX0", "S"},  {"SIG_YY0", "S"},       {"SIG_ZZ0", "S"},
        {"SIG_XY0", "S"},    {"SIG_YZ0", "S"},  {"SIG_ZX0", "S"},  {"SIG_WP0", "S"},       {"WPINIT_", "S"},
        {"FSEWPRS", "S"},    {"DARCYFL", "Q"},  {"FLOWEPP", "Q"},  {"NFORCES", "S"},       {"TRALOAD", "S"},
        {"BOUNDWP", "S"},    {"BFORCES", "S"},  {"FSLOAD1", "S"},  {"FSLOAD3", "S"},       {"FSDLOAD", "S"},
        {"APLOAD1", "S"},    {"APLOAD3", "S"},  {"APDLOAD", "S"},  {"DYLOAD1", "S"},       {"DYLOAD3", "S"},
        {"DYDLOAD", "S"}};
    const TSampleModel Drawn(Kind);
    const TSvkPoint Origin = Drawn.Global(Placement.OriginOf(Drawn));
    const double Size = Placement.Size;
    const auto Convert = [&](QChar Meaning, double Value) {
        switch (Meaning.unicode()) {
        case 'X':
            return Size * (Placement.DrawnOut(Value) + Origin.X);
        case 'Y':
            return Size * (Value + Origin.Y);
        case 'Z':
            return Size * (Value + Origin.Z);
        case 'V':
            return Size * (Value + Placement.Origin.Y);
        case 'L':
            return Value == 1e20 ? Value : Size * Value; // a displacement that nothing prescribes
        case 'D':
            return std::pow(Size, Drawn.Is3D() ? 3 : 2) * Value;
        case 'W':
            return Value * Placement.Force / Size;
        case 'S':
            return Value * Placement.Force;
        case 'Q':
            return Value / Placement.Time;
        default:
            return Value;
        }
    };

    Options.Kind = Kind;
    Options.StepCount = 1;
    const QString Project = WriteSampleProject(Folder, Options);
    const QRegularExpression HasBlocks(R"(\.(MSH|INP|ZMS|ZIN|[LW]\d\d|\d\d\d)$)");
    for (QDirIterator Files(Folder, QDir::Files, QDirIterator::Subdirectories); Files.hasNext();) {
        if (!Files.next().contains(HasBlocks))
            continue;
        TBinaryFile File(Files.filePath());
        for (const auto& [Name, Record] : Blocks) {
            auto* Block = File.Find<TDoubleBlock>(Name);
            if (!Block)
                continue;
            const bool IsByValue = Record[0] == u'|';
            QString Meaning = QString(Record).remove(u'|').replace(u'P', Drawn.Is3D() ? "XYZ" : "XY");
            if (Name == "DISPLA2")
                Meaning.truncate(Drawn.Is3D() ? 4 : 3);
            TRawVector<double> Values(Block->Values().begin(), Block->Values().end());
            const std::size_t Records = Values.size() / Meaning.size();
            for (std::size_t Index = 0; Index < Values.size(); ++Index)
                Values[Index] =
                    Convert(Meaning[IsByValue ? Index / Records : Index % Meaning.size()], Values[Index]);
            Block->Assign(std::move(Values));
        }
        File.Save();
    }
    TOutputProjectInformation Information;
    const QString Files[] = {TProjectDir(Project).OPI(), Project};
    if (!Information.Load(Files[0]))
        throw std::runtime_error("no project information");
    Information.ProjectInformation.UnitLength = Placement.Unit;
    Information.ProjectInformation.UnitForce = Placement.UnitForce;
    Information.ProjectInformation.UnitTime = Placement.UnitTime;
    for (const QString& File : Files)
        Information.Save(File);
    return Project;
}
