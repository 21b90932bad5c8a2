// TSelectionManager: the HIS and SIS files, which tell the kernel for which nodes and stress points to write
// curves. Each has two blocks of ten lines "number x y z [flag]"; unused lines hold the number 1 and no flag.
// A list beside them has the places of the points with their unit of length. It counts for the lines that are
// still as this program wrote them.
#include "entities/selection/SelectionManager.h"

#include "core/program/FileTools.h"
#include "core/text/NumberText.h"
#include "core/text/TextFile.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "platform/Links.h"
#include "platform/ProjectFs.h"
#include "platform/SaveFile.h"
#include "storage/project/ProjectDir.h"

#include <QDir>

namespace {

constexpr int LinesPerBlock = TSelectionManager::MaxPreCalcPoints;
constexpr int FillerNumber = 1;
constexpr int FirstStressPointCode = 11;

const QString PlacesExtension = ".HIS.xml";

// Coordinates in these files have five decimals.
constexpr double CoordinateTolerance = 1e-4;

struct TSelectionLine
{
    int Number = 0, Flag = 0;
    std::optional<TSvkPoint> Coord;
};

// Appends the lines of the first block. Returns a message if the file is damaged.
QString ReadFirstBlock(const QString& FileName, std::vector<TSelectionLine>& Lines)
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
        Lines.push_back(Read);
    }
    return {};
}

// The number that the point of a line has in this model, 0 if it is gone; nullopt if no place belongs to it.
std::optional<int> FindByPlace(const TSelectionLine& Line, QStringView NumberName,
                               const std::vector<QByteArray>& StoredPlaces, const TModelPlaces& Places)
{
    QString Error;
    for (const QByteArray& Item : StoredPlaces) {
        const TXmlNode Stored = TXmlNode::ParseLeniently(Item, Error);
        if (Stored.Integer(NumberName, 0) != Line.Number ||
            TSvkPoint::Distance(TPlaceInModel::FromXML(Stored).At, *Line.Coord) > CoordinateTolerance)
            continue;
        TNodeStressPoint Point;
        Point.LoadFromXML(TXmlNode::ParseLeniently(WithLengthsIn(Places.UnitOfLength(), Item), Error),
                          Places);
        return Point.Valid() ? Point.ID() : 0;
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
    const QString Name = ProjectFs::Target(FileName);
    QSaveFile NewFile(BehindLinks(Name));
    // Whoever can write in a common folder can put a link there.
    std::vector<TSelectionLine> Present;
    if (NewFile.fileName() != Name &&
        (!ReadFirstBlock(NewFile.fileName(), Present).isEmpty() || Present.empty()))
        throw ESelectionFiles(TranslateFormat("The file %s could not be saved.", Name) + u'\n' +
                              TranslateText("It is a link to a file of another kind."));
    const auto Check = [&](bool IsDone) {
        if (!IsDone)
            throw ESelectionFiles(TranslateFormat("The file %s could not be saved.", Name) + u'\n' +
                                  NewFile.errorString());
    };
    Check(OpenUnlessLinked(NewFile));
    TSvkTextFile File(NewFile);
    File.OpenWrite(encASCII);
    for (const int Block : {0, 1})
        for (int Position = 0; Position < LinesPerBlock; ++Position)
            File.WriteLine(Position < std::ssize(Points)
                               ? PointFields(Points[Position].Number(), Points[Position].Coord()) +
                                     Flag(Block, Position)
                               : PointFields(FillerNumber, {}));
    Check(CommitFile(NewFile));
}

template <typename TPoint> std::vector<int> NumbersOf(const std::vector<TPoint>& Points)
{
    std::vector<int> Numbers;
    for (const TPoint& Point : Points)
        Numbers.push_back(Point.Number());
    return Numbers;
}

} // namespace

std::vector<QByteArray> TSelectionManager::PlacesOfPoints() const
{
    const TModelPlaces Places(FDataModel);
    std::vector<QByteArray> Items;
    for (const TNodeStressPoint Point : FNodes)
        Items.push_back(Point.ToXmlItem(Places));
    for (const TNodeStressPoint Point : FStressPoints)
        Items.push_back(Point.ToXmlItem(Places));
    return Items;
}

TSelectionManager::TReadPoints TSelectionManager::ReadHISAndSIS(const TProjectDir& ProjectDir,
                                                                std::vector<QByteArray> StoredPlaces)
{
    const TNodeSelectionMode Mode = std::exchange(FNodeSelectionMode, nsmPreCalc);
    FNodes.clear();
    FStressPoints.clear();
    const TModelPlaces Places(FDataModel);
    const TMesh& Mesh = FDataModel.Mesh;
    std::ignore = FPlaces.Load(ProjectDir.PlaceOf(PlacesExtension),
                               [&](const QByteArray& Item) { return StoredPlaces.emplace_back(Item); });
    bool IsInDoubt = false;
    // Adds the points that a file chooses, and notes their numbers there. The kernel reads the numbers: those
    // of another mesh are corrected in the files, too, when they are written next.
    const auto Read = [&](const QString& FileName, QStringView NumberName, auto IsChosen, auto PointOf,
                          auto FindAt, auto Add) {
        std::vector<TSelectionLine> Lines;
        const QString Problem = ReadFirstBlock(FileName, Lines);
        std::vector<int> Numbers;
        for (const TSelectionLine& Line : Lines) {
            if (Line.Number < 1 || !IsChosen(Line))
                continue;
            const std::optional<TSvkPoint> Point = PointOf(Line.Number);
            const bool IsThere =
                !Line.Coord || (Point && TSvkPoint::Distance(*Line.Coord, *Point) <= CoordinateTolerance);
            int Number = Line.Number;
            if (!IsThere) {
                const auto Found = FindByPlace(Line, NumberName, StoredPlaces, Places);
                Number = Found ? *Found : FindAt(*Line.Coord) + 1;
                IsInDoubt = IsInDoubt || (!Found && Number > 0);
            }
            const bool IsAdded = Add(Number);
            if (IsAdded || !IsThere)
                Numbers.push_back(IsThere ? Line.Number : 0); // 0: to be written anew
            if (!IsAdded && !IsThere && Number > 0) // in a coarser mesh, it falls together with another one
                Places.CountLost();
        }
        return std::pair(TStoredPoints{std::move(Numbers), !Problem.isEmpty()}, Problem);
    };
    QStringList Problems(2);
    std::tie(FStoredNodes, Problems[0]) = Read(
        ProjectDir.HIS(), u"NodeID",
        [](const TSelectionLine& Line) { return Line.Flag != 0 || Line.Number != FillerNumber; },
        [&](int Number) {
            return Number <= Mesh.FileNodeCount() ? std::optional(Mesh.Coords()[Number - 1]) : std::nullopt;
        },
        [&](const TSvkPoint& At) { return Places.FindSoilNode(At); },
        [this](int Number) { return AddNode(Number); });
    std::tie(FStoredStressPoints, Problems[1]) = Read(
        ProjectDir.SIS(), u"StressPointID", [](const TSelectionLine& Line) { return Line.Flag != 0; },
        [&](int Number) {
            const int Index = Mesh.FindStressPoint(Number);
            return Index < 0 ? std::nullopt : std::optional(Mesh.StressPoint(Index).Coord());
        },
        [&](const TSvkPoint& At) { return Places.FindStressPoint({.At = At, .Middle = At}); },
        [this](int Number) { return AddStressPoint(Number); });
    OnSelectionChanged.Notify();
    FNodeSelectionMode = Mode;

    Problems.removeAll(QString());
    return {Problems, Places.LostCount(), IsInDoubt};
}

void TSelectionManager::WriteHISAndSIS(TProjectDir& ProjectDir, const QString& Folder)
{
    QStringList Problems;
    const auto Write = [&](std::optional<TStoredPoints>& Stored, const auto& Points,
                           QString (TProjectDir::*Name)(TProjectDir::TFileUse) const, auto Flag) {
        const QString Old = (ProjectDir.*Name)(TProjectDir::fuRead);
        // A missing file was deleted on purpose, as by a program that made another mesh, unless its folder
        // has gone, too.
        const bool IsThere =
            Points.empty() || ProjectFs::Exists(Old) || ProjectFs::Exists(QFileInfo(Old).path());
        if (!Stored || (Stored->Numbers == NumbersOf(Points) && IsThere))
            return;
        try {
            const QString New = (ProjectDir.*Name)(TProjectDir::fuWrite);
            if (!Folder.isEmpty()) {
                if (!Points.empty())
                    WriteBlocks(Folder + '/' + QFileInfo(New).fileName(), Points, Flag);
                return;
            }
            const QString Found = ProjectFs::Find(Old);
            const bool IsLink = BehindLinks(Found) != Found; // then it is not replaced
            if (Stored->IsDamaged && !Found.isEmpty() && !IsLink &&
                !CopyFileTo(Found, UnusedBackupName(New), true))
                throw ESelectionFiles(
                    TranslateFormat("No backup could be made of the damaged file %s.", Old));
            if (Points.empty())
                ProjectDir.DeleteFile(Old);
            else
                WriteBlocks(New, Points, Flag);
            try {
                FPlaces.Save(ProjectDir.PlaceOf(PlacesExtension), PlacesOfPoints());
            } catch (const EXmlListFile&) { // the kernel has its points; another mesh will put them in doubt
            }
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
