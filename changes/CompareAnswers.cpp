/*
 * Compares two folders of answers project by project and gathers the differences in groups, so
 * that one change seen in many places shows up once. The main function calls Compare for each
 * project folder of NOW and Print once at the end. Compare first collects the menu captions that
 * Place puts into the lines, then compares texts, numbers and pictures, each into its own map of
 * TGroup. The groups go on collecting across projects. Print writes all their lines to the report
 * and a selection to the screen.
 */
#include "Answers.h"

#include <QDir>
#include <QImage>
#include <QPainter>
#include <QRegularExpression>

#include <cmath>
#include <cstdio>
#include <set>

// compare-answers BEFORE NOW REPORT: shows what differs between the answers of two revisions about the same
// projects, shortest first. Each of the folders holds one of dump-answers per project. The report has all
// that differs.

namespace {

constexpr double Noise = 1e-6; // of the largest value of a field: rounding
constexpr double Small = 1e-3; // of the largest value or of the pixels: only in the report
constexpr int MostLines = 12;  // of one kind on the screen

struct TGroup
{
    // Raised by the callers and not by Add: texts and pictures count one per key, numbers count
    // places.
    int Count = 0; // of what differs
    std::set<QString> Projects;
    QString Example;     // the one that differs most
    // Starts below zero, so that the first line becomes the example even with size 0, which all
    // texts have.
    double Largest = -1; // of the differences
    QStringList Report{};

    void Add(const QString& Project, double Size, const QString& Line)
    {
        Projects.insert(Project);
        if (Size > Largest) {
            Largest = Size;
            Example = Line;
        }
        Report += Line;
    }
};

// The former answers may be about samples of an earlier run, whose materials had other identifiers.
QStringList LinesOf(QString Text)
{
    static const QRegularExpression Identifier(R"(\{[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}\})");
    int Count = 0;
    // Numbers the identifiers by first appearance and replaces all occurrences of one together: A,
    // B, A becomes {1}, {2}, {1}. Texts that differ only in identifiers are then equal. The loop
    // ends because {1} doesn't match the pattern.
    for (auto Found = Identifier.match(Text); Found.hasMatch(); Found = Identifier.match(Text))
        Text.replace(Found.captured(), QString("{%1}").arg(++Count));
    // Splits at a backslash followed by n, the form in which ReadTexts leaves line breaks.
    return Text.split("\\n");
}

class TComparison
{
public:
    TComparison(const QString& Before, const QString& Now, const QString& Report)
        : FBefore(Before), FNow(Now), FReport(Report)
    {
        // This also makes the report folder itself, where Print puts its files.
        QDir().mkpath(Report + "/pictures");
    }

    void Compare(const QString& Project)
    {
        FProject = Project;
        const TAnsweredTexts Texts = ReadTexts(FNow + '/' + Project);
        // Each project has its own menu, and the captions are those of NOW. The caption is what
        // follows the last slash of the text.
        FMenu.clear();
        for (const auto& [Key, Text] : Texts)
            if (Key.startsWith("menu|"))
                FMenu[Key.section('|', 1, 1)] = Text.section('/', -1);
        CompareTexts(ReadTexts(FBefore + '/' + Project), Texts);
        CompareNumbers(ReadNumbers(FBefore + '/' + Project), ReadNumbers(FNow + '/' + Project));
        ComparePictures();
    }

    void Print() const
    {
        Print("Texts", "texts.txt", FTexts);
        Print("Pictures", "pictures", FPictures);
        Print("Numbers", "numbers.txt", FNumbers);
        if (FNoisyFields > 0)
            std::printf("\n%d fields of numbers differ by less than a millionth of their largest value.\n",
                        FNoisyFields);
        if (FEmptyFields > 0)
            std::printf("\n%d fields had the value 0 everywhere and have none now, or the other way round.\n",
                        FEmptyFields);
        if (FTexts.empty() && FPictures.empty() && FNumbers.empty() && FNoisyFields + FEmptyFields == 0)
            std::printf("\nNothing differs.\n");
    }

private:
    using TGroups = std::map<QString, TGroup>;

    // "tunnel, phase 3, model, Total displacements u_x"
    QString Place(const QString& Key) const
    {
        // Drops the kind in front and the phase at the end. From "title|model, 41 u_x|3" the view
        // is "model, 41 u_x", and its first two words, "model, 41", are the key in FMenu.
        const QString View = Key.section('|', 1, -2), Entry = View.section(' ', 0, 1);
        const auto Menu = FMenu.find(Entry);
        return FProject + ", phase " + Key.section('|', -1) + ", " +
               (Menu == FMenu.end() ? View : View + " \"" + Menu->second + '"');
    }

    // What a menu item that is new or gone would show says nothing more.
    static bool FollowsFromMenu(const QString& Kind)
    {
        return Kind == "title" || Kind == "legend" || Kind == "description" || Kind == "plot types" ||
               Kind == "stored settings";
    }

    // An older revision may have answers of its own program, which asks less.
    template <typename T> static bool HasKind(const std::map<QString, T>& Answers, const QString& Kind)
    {
        // Keys with the same beginning are neighbours in the map, so the first key not below
        // "kind|" tells whether there is one.
        const auto First = Answers.lower_bound(Kind + '|');
        return First != Answers.end() && First->first.startsWith(Kind + '|');
    }

    void CompareTexts(const TAnsweredTexts& Before, const TAnsweredTexts& Now)
    {
        std::set<QString> Keys;
        for (const TAnsweredTexts* Texts : {&Before, &Now})
            for (const auto& [Key, Text] : *Texts)
                Keys.insert(Key);
        for (const QString& Key : Keys) {
            const auto Old = Before.find(Key), New = Now.find(Key);
            const QString Kind = Key.section('|', 0, 0);
            if (Old == Before.end() || New == Now.end()) {
                // A key on one side only is worth a line if both revisions answer its kind and it
                // isn't a mere consequence of a menu item.
                if (FollowsFromMenu(Kind) || !HasKind(Before, Kind) || !HasKind(Now, Kind))
                    continue;
            } else if (Old->second == New->second)
                continue;
            QStringList Lost = Old == Before.end() ? QStringList() : LinesOf(Old->second),
                        Gained = New == Now.end() ? QStringList() : LinesOf(New->second);
            if (Lost == Gained)
                continue;
            // Gained must be reduced by all the old lines, but Lost has been shortened by then,
            // hence the copy. Each removal takes a single line, so repeats count: from a, a, b to
            // a, b, c, one a is lost and c is gained. Lines that only moved leave both lists
            // empty, and the text is then reported by its place alone.
            const QStringList Former = Lost;
            for (const QString& Line : Gained)
                Lost.removeOne(Line);
            for (const QString& Line : Former)
                Gained.removeOne(Line);
            QString Difference;
            for (const QString& Line : Lost)
                Difference += "\n      - " + Line.trimmed();
            for (const QString& Line : Gained)
                Difference += "\n      + " + Line.trimmed();
            // Those that only have other numbers are alike, and so are stored views with the same elements.
            static const QRegularExpression Number("[-+]?[0-9][0-9.e+-]*");
            // The key of the group: "- u 1.5" and "- u 2.5" both become "- u #", and repeated
            // lines are merged, so the number of changed lines doesn't matter either.
            QStringList Alike = QString(Difference).replace(Number, "#").split('\n');
            Alike.removeDuplicates();
            TGroup& Group = FTexts[Kind + Alike.join('\n')];
            ++Group.Count;
            Group.Add(FProject, 0, Kind + " of " + Place(Key) + Difference);
        }
    }

    void CompareNumbers(const TAnsweredFields& Before, const TAnsweredFields& Now)
    {
        for (const auto& [Key, New] : Now)
            if (const auto Old = Before.find(Key); Old == Before.end()) {
                // A new field is reported only if BEFORE has its kind at all. One that is gone is
                // reported in any case, by the loop below.
                if (HasKind(Before, Key.section('|', 0, 0)))
                    AddField(Key, New.Count, "only now");
            } else if (Old->second.Count != New.Count)
                AddField(Key, New.Count,
                         QString("%1 places instead of %2").arg(New.Count).arg(Old->second.Count));
            else if (Old->second.Values != New.Values)
                CompareField(Key, Old->second, New);
        for (const auto& [Key, Old] : Before)
            if (!Now.contains(Key))
                AddField(Key, Old.Count, "only before");
    }

    void AddField(const QString& Key, int Count, const QString& What)
    {
        // The key leaves out the phase, so "ctUy|nodes|3" and "ctUy|nodes|4" share a group.
        TGroup& Group = FNumbers[Key.section('|', 0, 1)];
        Group.Count += Count;
        // Infinity ranks the line above any measured difference, which makes it the example and
        // keeps the group from counting as small.
        Group.Add(FProject, INFINITY, FProject + ", phase " + Key.section('|', -1) + ": " + What);
    }

    void CompareField(const QString& Key, const TAnsweredField& Old, const TAnsweredField& New)
    {
        const auto IsEmpty = [](const TAnsweredField& Field) {
            return Field.Values.size() == sizeof(float) && (Field.At(0) == 0 || std::isnan(Field.At(0)));
        };
        // One field is 0 throughout and the other has no values; this is only tallied for a single
        // line in Print.
        if (IsEmpty(Old) && IsEmpty(New)) {
            ++FEmptyFields;
            return;
        }
        // The largest finite magnitude in either field. If it stays 0, the places that differ
        // involve NaN or infinity, so the division below gives NaN or infinity and can't hide them
        // as rounding.
        double Scale = 0;
        for (const TAnsweredField* Field : {&Old, &New})
            for (int Index = 0; Index < Field->Count; ++Index)
                if (const double Value = std::abs(Field->At(Index)); std::isfinite(Value))
                    Scale = std::max(Scale, Value);
        int Count = 0, Lost = 0, Gained = 0, Worst = 0;
        double Largest = -1;
        for (int Index = 0; Index < New.Count; ++Index) {
            const float A = Old.At(Index), B = New.At(Index);
            if (A == B || (std::isnan(A) && std::isnan(B)))
                continue;
            double Size = std::abs(double(A) - B) / Scale;
            // With a largest value of 200, a change from 5 to 5.0001 is 5e-7 and is skipped. The
            // comparison is false for NaN, so a place that lost or gained its value goes on and
            // gets an infinite size below.
            if (Size <= Noise)
                continue;
            Lost += std::isnan(B);
            Gained += std::isnan(A);
            if (std::isnan(Size))
                Size = INFINITY;
            ++Count;
            if (Size > Largest) {
                Largest = Size;
                Worst = Index;
            }
        }
        if (Count == 0) {
            ++FNoisyFields;
            return;
        }
        TGroup& Group = FNumbers[Key.section('|', 0, 1)];
        Group.Count += Count;
        QString Line = QString("%1, phase %2: %3 of %4 differ")
                           .arg(FProject, Key.section('|', -1))
                           .arg(Count)
                           .arg(New.Count);
        if (Lost > 0)
            Line += QString(", %1 have no value any more").arg(Lost);
        if (Gained > 0)
            Line += QString(", %1 have one now").arg(Gained);
        // Left out when the worst place has lost or gained its value, as there is no percentage to
        // give.
        if (std::isfinite(Largest))
            Line += QString(", by up to %1 % of the largest").arg(100 * Largest, 0, 'g', 2);
        // Turns the index into an element and a position within it, both from 1: with 3 values per
        // element, index 7 is element 3, position 2.
        Line += QString("; element %1, %2: %3 -> %4")
                    .arg(Worst / New.PerElement + 1)
                    .arg(Worst % New.PerElement + 1)
                    .arg(Old.At(Worst), 0, 'g', 6)
                    .arg(New.At(Worst), 0, 'g', 6);
        Group.Add(FProject, Largest, Line);
    }

    void ComparePictures()
    {
        const QDir Old(FBefore + '/' + FProject + "/pictures"), New(FNow + '/' + FProject + "/pictures");
        for (const QString& Name : New.entryList(QDir::Files)) {
            QFile Before(Old.filePath(Name)), Now(New.filePath(Name));
            // What is new or gone shows in the texts.
            if (!Before.open(QFile::ReadOnly) || !Now.open(QFile::ReadOnly) ||
                Before.readAll() == Now.readAll())
                continue;
            // Only files whose bytes differ are decoded, since comparing pixels costs far more.
            const QImage A(Old.filePath(Name)), B(New.filePath(Name));
            const double Share = DifferingShare(A, B);
            // Old on the left, new on the right. The red shows as a strip of 10 pixels between
            // them and below the lower one.
            QImage Both(A.width() + B.width() + 10, std::max(A.height(), B.height()), QImage::Format_RGB32);
            Both.fill(Qt::red);
            QPainter Painter(&Both);
            Painter.drawImage(0, 0, A);
            Painter.drawImage(A.width() + 10, 0, B);
            Painter.end();
            Both.save(FReport + "/pictures/" + FProject + ' ' + Name);

            // Removes only the last suffix, so dots within the key are kept.
            const QString Key = QFileInfo(Name).completeBaseName();
            TGroup& Group = FPictures[Key.section('|', 1, -2)];
            ++Group.Count;
            Group.Add(FProject, Share,
                      QString("%1: %2 % of the pixels").arg(Place(Key)).arg(100 * Share, 0, 'g', 2));
        }
    }

    static double DifferingShare(const QImage& A, const QImage& B)
    {
        // Pixels of different sizes can't be paired, so such pictures count as wholly different.
        if (A.size() != B.size())
            return 1;
        int Count = 0;
        for (int Y = 0; Y < A.height(); ++Y)
            for (int X = 0; X < A.width(); ++X)
                Count += A.pixel(X, Y) != B.pixel(X, Y);
        // For 480 differing pixels of 1200 x 800 this is 0.0005, which is below Small and so stays
        // off the screen unless another picture of the group differs more.
        return double(Count) / A.width() / A.height();
    }

    void Print(const char* Title, const char* FileName, const TGroups& Groups) const
    {
        if (Groups.empty())
            return;
        std::vector<const TGroups::value_type*> Sorted;
        for (const auto& Group : Groups)
            Sorted.push_back(&Group);
        // Groups with the fewest differences come first, so that rare ones aren't buried; equal
        // counts keep the order of their names.
        std::ranges::stable_sort(Sorted, {}, [](const auto* Group) { return Group->second.Count; });

        const QString File = FReport + '/' + FileName;
        // The constructor has made "pictures" as a folder, so its list goes inside; the other two
        // names are the files themselves.
        QFile All(QFileInfo(File).isDir() ? File + "/list.txt" : File);
        if (!All.open(QFile::WriteOnly))
            throw std::runtime_error("The report can't be written.");
        std::printf("\n%s (all in %s)\n", Title, qUtf8Printable(File));
        int Lines = 0, SmallOnes = 0;
        for (const auto* Each : Sorted) {
            const auto& [Name, Group] = *Each;
            // A line break marks a text with changed lines. Its group name is a long key, so the
            // heading omits it, and its size of 0 must not make it count as small.
            const bool IsText = Group.Example.contains('\n');
            const QString Head =
                QString("  %1%2 in %3")
                    .arg(IsText ? "" : Name + ": ")
                    .arg(Group.Count)
                    .arg(QStringList(Group.Projects.begin(), Group.Projects.end()).join(", "));
            All.write((Head + "\n    " + Group.Report.join("\n    ") + '\n').toUtf8());
            if (!IsText && Group.Largest < Small)
                ++SmallOnes;
            else if (++Lines <= MostLines)
                std::printf("%s\n    %s\n", qUtf8Printable(Head), qUtf8Printable(Group.Example.left(1500)));
        }
        // Lines goes on counting past the limit: of 15 groups, 12 are printed and 3 are announced
        // here.
        if (Lines > MostLines)
            std::printf("  ... and %d more\n", Lines - MostLines);
        if (SmallOnes > 0)
            std::printf("  ... and %d that differ by less than 0.1 %%\n", SmallOnes);
    }

    const QString FBefore, FNow, FReport;
    QString FProject;
    std::map<QString, QString> FMenu; // "model, 41" -> its caption
    TGroups FTexts, FNumbers, FPictures;
    int FNoisyFields = 0, FEmptyFields = 0;
};

} // namespace

int main(int ArgumentCount, char** Arguments)
{
    // Exit code 2 means missing arguments, 1 a failure, and 0 a finished comparison, whether or
    // not anything differs.
    if (ArgumentCount < 4)
        return 2;
    try {
        TComparison Comparison(Arguments[1], Arguments[2], Arguments[3]);
        // The projects are those of NOW, and each needs its folder in BEFORE as well: if its
        // answers can't be read, the exception ends the run before anything is printed.
        for (const QString& Project : QDir(Arguments[2]).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            Comparison.Compare(Project);
        Comparison.Print();
    } catch (const std::exception& Problem) {
        std::fprintf(stderr, "%s\n", Problem.what());
        return 1;
    }
    return 0;
}
