// TSelectionManager: the HIS and SIS files, which tell the kernel for which nodes and stress points to write
// curves. Each has two blocks of ten lines "number x y z [flag]"; unused lines hold the number 1 and no flag.
#include "entities/selection/SelectionManager.h"

#include "core/program/FileTools.h"
#include "core/text/NumberText.h"
#include "core/text/TextFile.h"
#include "core/text/Translate.h"
#include "platform/ProjectFs.h"
#include "storage/project/ProjectDir.h"

#include <QDir>

namespace {

constexpr int LinesPerBlock = TSelectionManager::MaxPreCalcPoints;
constexpr int FillerNumber = 1;
constexpr int FirstStressPointCode = 11;

// Coordinates in these files have five decimals.
constexpr double CoordinateTolerance = 1e-4;

struct TSelectionLine
{
    int Number = 0, Flag = 0;
    std::optional<TSvkPoint> Coord;

    // Whether the number is still that of the point: another mesh has other numbers.
    bool IsAt(const TSvkPoint& Point) const
    {
        return !Coord || TSvkPoint::Distance(*Coord, Point) <= CoordinateTolerance;
    }
};

// Calls Visit for the lines of the first block. Returns a message if the file is damaged.
QString ReadFirstBlock(const QString& FileName, const std::function<void(const TSelectionLine&)>& Visit)
{
    const QString Found = ProjectFs::Find(FileName);
    if (Found.isEmpty())
        return {};
    TSvkTextFile File(Found);
    try {
        File.OpenRead();
    } catch (const ETextFile& Error) {
        return Error.Message();
    }
    for (int Line = 1; Line <= LinesPerBlock && !File.EndOf(); ++Line) {
        const QStringList Fields = SplitWords(File.ReadLine().simplified());
        if (Fields.isEmpty())
            break;
        TSelectionLine Read;
        if (!TryStrToInt(Fields[0], Read.Number) ||
            (Fields.size() == 5 && !TryStrToInt(Fields[4], Read.Flag)))
            return TranslateFormat(
                "Line %d of the file %s is damaged. The points from there on were not read.", Line,
                QDir::toNativeSeparators(Found));
        if (TSvkPoint Coord; Fields.size() >= 4 && TryStrToFloatDot(Fields[1], Coord.X) &&
                             TryStrToFloatDot(Fields[2], Coord.Y) && TryStrToFloatDot(Fields[3], Coord.Z))
            Read.Coord = Coord;
        Visit(Read);
    }
    return {};
}

QString NumberField(int Number)
{
    return QString::number(Number).rightJustified(8);
}

QString PointFields(int Number, const TSvkPoint& Coord)
{
    QString Line = NumberField(Number);
    for (const double Value : {Coord.X, Coord.Y, Coord.Z})
        Line += u' ' + QString::number(Value, 'f', 5).rightJustified(15);
    return Line;
}

QString NodeFlag(int Block, int Position)
{
    return Block == 0 ? u' ' + NumberField(Position + 1) : QString();
}

QString StressPointFlag(int /*Block*/, int Position)
{
    return NumberField(FirstStressPointCode + Position);
}

template <typename TPoint>
void WriteBlocks(const QString& FileName, const std::vector<TPoint>& Points, QString (*Flag)(int, int))
{
    TSvkTextFile File(ProjectFs::Target(FileName));
    File.OpenWrite(encASCII);
    for (const int Block : {0, 1})
        for (int Position = 0; Position < LinesPerBlock; ++Position)
            File.WriteLine(Position < std::ssize(Points)
                               ? PointFields(Points[Position].Number(), Points[Position].Coord()) +
                                     Flag(Block, Position)
                               : PointFields(FillerNumber, {}));
    File.Close();
}

template <typename TPoint> std::vector<int> NumbersOf(const std::vector<TPoint>& Points)
{
    std::vector<int> Numbers;
    for (const TPoint& Point : Points)
        Numbers.push_back(Point.Number());
    return Numbers;
}

} // namespace

QStringList TSelectionManager::ReadHISAndSIS(const TProjectDir& ProjectDir)
{
    const TNodeSelectionMode Mode = std::exchange(FNodeSelectionMode, nsmPreCalc);
    FNodes.clear();
    FStressPoints.clear();
    // The kernel reads the numbers: those of another mesh are corrected in the files, too.
    const TModelPlaces Places(FDataModel);
    const TMesh& Mesh = FDataModel.Mesh;
    std::vector<int> NodeNumbers, StressPointNumbers;
    const QString NodeProblem = ReadFirstBlock(ProjectDir.HIS(), [&](const TSelectionLine& Line) {
        if (Line.Number < 1 || (Line.Flag == 0 && Line.Number == FillerNumber))
            return;
        const bool IsSame = Line.Number <= Mesh.FileNodeCount() && Line.IsAt(Mesh.Coords()[Line.Number - 1]);
        if (AddNode(IsSame || !Line.Coord ? Line.Number : Places.FindSoilNode(*Line.Coord) + 1))
            NodeNumbers.push_back(Line.Number);
    });
    const QString StressPointProblem = ReadFirstBlock(ProjectDir.SIS(), [&](const TSelectionLine& Line) {
        if (Line.Number < 1 || Line.Flag == 0)
            return;
        const int Index = Mesh.FindStressPoint(Line.Number);
        const bool IsSame = Index >= 0 && Line.IsAt(Mesh.StressPoint(Index).Coord());
        if (AddStressPoint(IsSame || !Line.Coord
                               ? Line.Number
                               : Places.FindStressPoint({.At = *Line.Coord, .Middle = *Line.Coord}) + 1))
            StressPointNumbers.push_back(Line.Number);
    });
    FStoredNodes = {std::move(NodeNumbers), !NodeProblem.isEmpty()};
    FStoredStressPoints = {std::move(StressPointNumbers), !StressPointProblem.isEmpty()};
    OnSelectionChanged.Notify();
    FNodeSelectionMode = Mode;

    QStringList Problems{NodeProblem, StressPointProblem};
    Problems.removeAll(QString());
    return Problems;
}

void TSelectionManager::WriteHISAndSIS(TProjectDir& ProjectDir, const QString& Folder)
{
    QStringList Problems;
    const auto Write = [&](std::optional<TStoredPoints>& Stored, const auto& Points,
                           QString (TProjectDir::*Name)(TProjectDir::TFileUse) const, auto Flag) {
        if (!Stored || Stored->Numbers == NumbersOf(Points))
            return;
        try {
            const QString Old = (ProjectDir.*Name)(TProjectDir::fuRead);
            const QString New = (ProjectDir.*Name)(TProjectDir::fuWrite);
            if (!Folder.isEmpty()) {
                if (!Points.empty())
                    WriteBlocks(Folder + '/' + QFileInfo(New).fileName(), Points, Flag);
                return;
            }
            if (Stored->IsDamaged && ProjectFs::Exists(Old) &&
                !CopyFileTo(ProjectFs::Find(Old), UnusedBackupName(New), true))
                throw ESelectionFiles(
                    TranslateFormat("No backup could be made of the damaged file %s.", Old));
            if (Points.empty())
                ProjectDir.DeleteFile(Old);
            else
                WriteBlocks(New, Points, Flag);
            Stored = {NumbersOf(Points), false};
        } catch (const ESvkException& Error) {
            Problems += Error.Message();
        }
    };
    Write(FStoredNodes, FNodes, &TProjectDir::HIS, NodeFlag);
    Write(FStoredStressPoints, FStressPoints, &TProjectDir::SIS, StressPointFlag);
    if (!Problems.isEmpty())
        throw ESelectionFiles(TranslateText("Unable to save the HIS and SIS files") + u'\n' +
                              Problems.join(u'\n'));
}
