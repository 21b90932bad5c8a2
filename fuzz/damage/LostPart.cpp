/*
 * Takes one piece out of a project folder and then measures the damaged project against the sound
 * one. LosePart removes a whole file or a single block and tells which. FindWrongResult opens both
 * projects at the same step, prepares quantity after quantity in both, and lets Difference compare
 * the result buffers. An empty buffer in the damaged project passes as missing; a differing value,
 * or a failed preparation without a reported problem, ends the search.
 */
#include "fuzz/damage/LostPart.h"

#include "loading/projects/ProjectManager.h"
#include "storage/blocks/BinaryFile.h"

#include <QDir>

#include <cmath>

namespace {

constexpr int QuantityCount = 447;

QString Difference(const TResultData& Sound, const TResultData& Damaged)
{
    // NaN is unequal to itself, so without the second test a NaN at the same place in both
    // projects would count as a difference.
    const auto IsSame = [](double A, double B) { return A == B || (std::isnan(A) && std::isnan(B)); };
    for (int Buffer = 0; Buffer < ResultBufferCount; ++Buffer) {
        const auto Right = Sound.Values(TResultBuffer(Buffer)), Shown = Damaged.Values(TResultBuffer(Buffer));
        if (!Shown.empty() && !std::ranges::equal(Right, Shown, IsSame))
            return QString("result buffer %1 differs").arg(Buffer);
    }
    return {};
}

} // namespace

QString LosePart(const QString& DataFolder, int Phase, int Step, TRandom& Random)
{
    const QDir Folder(DataFolder);
    const QStringList Files =
        Folder.entryList({QString::asprintf("*.%03d", Step), QString::asprintf("*.N%02d", Step),
                          QString::asprintf("*.[LW]%02d", Phase)},
                         QDir::Files, QDir::Name);
    // One time in five a whole file goes, and also when no file fits the step or phase. For step 7
    // and phase 3 the patterns are *.007, *.N07 and *.[LW]03.
    if (Random() % 5 == 0 || Files.isEmpty()) {
        const QStringList All = Folder.entryList(QDir::Files, QDir::Name);
        const QString Name = All[Random() % All.size()];
        QFile::remove(Folder.filePath(Name));
        return Name + " lost";
    }
    const QString Name = Files[Random() % Files.size()];
    TBinaryFile File(Folder.filePath(Name));
    if (File.Count() == 0)
        return "unharmed";
    const TVirtualBlock& Block = File.Get(Random() % File.Count());
    // Taken before the deletion, so that the answer doesn't need Block afterwards.
    const QString BlockName = Block.FullName();
    File.Delete(QString(Block.Name()), Block.BlockType());
    File.Save();
    return Name + ": " + BlockName + " lost";
}

QString FindWrongResult(const QString& SoundFile, const QString& DamagedFile, int Step, QString& Told)
{
    TProjectManager Sound(SoundFile, catCalculationResults), Damaged(DamagedFile, catCalculationResults);
    if (!Sound.InitializeProject(Step))
        return "the sound project does not open";
    if (!Damaged.InitializeProject(Step)) {
        Told = Damaged.Problems();
        return Told.isEmpty() ? "refused without a reason" : QString();
    }
    Told = Damaged.Problems();
    TResultGroupSet Seen;
    for (int Number = 0; Number < QuantityCount; ++Number) {
        const TContourType Quantity[] = {TContourType(Number)};
        try {
            const TResultGroupSet Groups = ResultGroupsOfContourTypes(Quantity);
            // Quantities whose groups were all prepared before would only repeat a comparison.
            if (Groups.IsSubsetOf(Seen))
                continue;
            Seen = Seen | Groups;
        } catch (const EDataLoader&) {
            continue; // no quantity
        }
        if (Sound.PrepareResultData(Quantity) && !Damaged.PrepareResultData(Quantity)) {
            if (Damaged.Problems().isEmpty())
                return QString("quantity %1 is missing without a reason").arg(Number);
            Told = Damaged.Problems();
        }
        if (const QString Wrong = Difference(Sound.ResultData(), Damaged.ResultData()); !Wrong.isEmpty())
            return Wrong;
    }
    return {};
}
