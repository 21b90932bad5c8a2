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

// Calls Visit for the lines of the first block. Returns a message if the file is damaged.
QString ReadFirstBlock(const QString& FileName, const std::function<void(int Number, int Flag)>& Visit)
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
        int Number = 0, Flag = 0;
        if (!TryStrToInt(Fields[0], Number) || (Fields.size() == 5 && !TryStrToInt(Fields[4], Flag)))
            return TranslateFormat(
                "Line %d of the file %s is damaged. The points from there on were not read.", Line,
                QDir::toNativeSeparators(Found));
        Visit(Number, Flag);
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
    const QString NodeProblem = ReadFirstBlock(ProjectDir.HIS(), [this](int Number, int Flag) {
        if (Number <= FDataModel.Mesh.FileNodeCount() && (Flag != 0 || Number != FillerNumber))
            AddNode(Number);
    });
    const QString StressPointProblem = ReadFirstBlock(ProjectDir.SIS(), [this](int Number, int Flag) {
        if (Flag != 0)
            AddStressPoint(Number);
    });
    FStoredNodes = {NumbersOf(FNodes), !NodeProblem.isEmpty()};
    FStoredStressPoints = {NumbersOf(FStressPoints), !StressPointProblem.isEmpty()};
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
