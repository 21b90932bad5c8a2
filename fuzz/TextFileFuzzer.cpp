/*
 * Runs one reader per input and checks it by a round trip: what was read is written, read again
 * and compared in part, for instance by section names or the number of children. Formulas are
 * merely evaluated. Input that a reader rejects ends the run normally, while a failed check aborts
 * the process, which a fuzzer counts as a crash. The application object and the folder for lists
 * are static and serve later inputs too.
 */
#include "FastFolder.h"
#include "core/math/CalcExpress.h"
#include "core/text/Xml.h"
#include "platform/IniFile.h"
#include "storage/project/XmlListFile.h"
#include "storage/settings/HierarchicStorage.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>

#include <algorithm>
#include <array>
#include <cstdlib>

// The readers of the user's files. The first byte of the input chooses one, the rest is the file. What could
// be read must come back after it was saved.

namespace {

void Require(bool Condition)
{
    if (!Condition)
        std::abort();
}

void ReadFormula(const QByteArray& Bytes)
{
    // The 3 matches the three values. The square of 1e300 already overflows to infinity.
    if (const auto Formula = TCalcExpress::Compile(QString::fromUtf8(Bytes), 3))
        Formula->Evaluate(std::array{1., -2., 1e300});
}

void ReadXml(const QByteArray& Bytes)
{
    QString Error;
    const TXmlNode Root = TXmlNode::ParseLeniently(Bytes, Error);
    Root.FindNodes(u"a");
    Root.Number(u"a", 0);
    if (!Error.isEmpty())
        return;
    QByteArray Written;
    QXmlStreamWriter Writer(&Written);
    Root.WriteTo(Writer);
    Require(TXmlNode::Parse(Written).Name() == Root.Name());
}

void ReadSettings(const QByteArray& Bytes)
{
    THierarchicStorage Read{QString()}, Again{QString()};
    // Rejection is fine here, but the second load stands outside the try: if ToXml() writes what
    // LoadFromXml() refuses, the exception escapes.
    try {
        Read.LoadFromXml(Bytes);
    } catch (const EHierarchicStorage&) {
        return;
    }
    Again.LoadFromXml(Read.ToXml());
    Require(Again.Children().size() == Read.Children().size());
}

void ReadIni(const QByteArray& Bytes)
{
    const TIniFile Read(Bytes), Again(Read.Contents());
    Require(Again.Sections() == Read.Sections());
}

// The list must take a new item and lose none.
void ReadList(const QByteArray& Bytes)
{
    static const QTemporaryDir Folder(FastFolder("fuzz"));
    static const bool HasLocks = qputenv("XDG_RUNTIME_DIR", Folder.path().toLocal8Bit());
    Require(HasLocks);
    const QString FileName = Folder.filePath("list"), Copy = FileName + ".bak";
    const QByteArray Added = "<Added/>";
    const auto Write = [&] {
        QFile File(FileName);
        Require(File.open(QIODevice::WriteOnly) && File.write(Bytes) == Bytes.size());
    };
    Write();
    // A copy left by an earlier input would satisfy the last check.
    QFile::remove(Copy);
    std::vector<QByteArray> Items;
    const auto Take = [&](const QByteArray& Item) -> std::optional<QByteArray> {
        Items.push_back(Item);
        return {};
    };
    TXmlListFile List("List");
    const bool IsIntact = List.Load({.Home = FileName}, Take);
    const std::vector<QByteArray> Former = std::exchange(Items, {});
    List.Save({.Home = FileName}, {Added});
    Require(TXmlListFile("List").Load({.Home = FileName}, Take));
    Require(std::ranges::find(Items, Added) != Items.end());
    // Counts matter because items may repeat: one read twice before must be there twice now. More
    // is allowed, as the file may already have held the added item.
    Require(std::ranges::all_of(Former, [&](const QByteArray& Item) {
        return std::ranges::count(Items, Item) >= std::ranges::count(Former, Item);
    }));
    Require(IsIntact || QFile::exists(Copy));
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* Data, std::size_t Size)
{
    static int ArgumentCount = 1;
    static char Name[] = "fuzz-text-file";
    static char* Arguments[] = {Name, nullptr};
    static const QCoreApplication Application(ArgumentCount, Arguments);
    // The order gives the seeds their meaning: a first byte of 7 is 7 % 5 = 2, ReadSettings.
    // Another reader changes the divisor and so what stored inputs test.
    constexpr void (*Readers[])(const QByteArray&) = {ReadFormula, ReadXml, ReadSettings, ReadIni, ReadList};
    if (Size > 0)
        Readers[Data[0] % std::size(Readers)](
            QByteArray(reinterpret_cast<const char*>(Data + 1), qsizetype(Size - 1)));
    return 0;
}
