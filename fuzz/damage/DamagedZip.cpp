#include "fuzz/damage/Damage.h"
#include "tests/support/ZipFile.h"

namespace {

// Names, sizes and places stand in the directory at the end.
QString DamageDirectory(QByteArray& Bytes, TRandom& Random)
{
    const qsizetype Start = std::max<qsizetype>(Bytes.indexOf("PK\x01\x02"), 0);
    QByteArray Directory = Bytes.mid(Start);
    QString What;
    if (Random() % 2) {
        const qsizetype At = Random() % std::max<qsizetype>(Directory.size() - 4, 1);
        const std::int32_t Value = Damaged(Random, 1000);
        Directory.replace(At, 4, reinterpret_cast<const char*>(&Value), 4);
        What = QString("%1 at %2").arg(Value).arg(At);
    } else {
        What = DamageBytes(Directory, Random);
    }
    Bytes = Bytes.left(Start) + Directory;
    return "directory: " + What;
}

} // namespace

QString WriteDamagedZip(const QString& Folder, const QString& FileName, TRandom& Random)
{
    std::vector<TZipEntry> Entries = EntriesOf(Folder);
    const QByteArray Data = Entries[Random() % Entries.size()].Name.split('/').first(), Escaped = "/escaped";
    QString What = "whole";
    const auto Add = [&](std::vector<TZipEntry> Added) {
        for (const TZipEntry& Entry : Added)
            What = QString::fromUtf8(Entry.Name.left(60));
        Entries.insert(Random() % 2 ? Entries.begin() : Entries.end(), Added.begin(), Added.end());
    };
    switch (Random() % 12) {
    case 0:
        Add({{OneOf<QByteArray>(Random, {"../", "..\\", "/tmp/", "C:\\", "\\\\host\\share\\", "./../",
                                         Data + "/../../", Data + "\\..\\..\\"}) +
              "escaped"}});
        break;
    case 1:
        Add({{"Link.Q2DAT", OneOf<QByteArray>(Random, {"..", "/tmp", "."}), true}, {"Link.Q2DAT" + Escaped}});
        break;
    case 2:
        Add({{Data, "..", true}});
        break;
    case 3:
        Add({Entries[Random() % Entries.size()]});
        break;
    case 4:
        Add({{Entries[Random() % Entries.size()].Name.toLower()}});
        break;
    case 5:
        Add({{Data}}); // a file where there is a folder
        break;
    case 6:
        Add({{Entries[Random() % Entries.size()].Name + Escaped}}); // a folder where there is a file
        break;
    case 7:
        Add({{QByteArray("a/").repeated(3000) + "b.Q2D"}});
        break;
    case 8:
        Add({{Data + "/\xFF\xFE\x01%s\n.001"}, {Data + "/con"}, {Data + "/ "}, {Data + "/:a"}});
        break;
    case 9:
        for (int Number = 0; Number < 70'000; ++Number) // more than the old format can count
            Entries.push_back({Data + '/' + QByteArray::number(Number), ""});
        What = "70,000 files";
        break;
    case 10:
        Add({{Data + "/zeros", QByteArray(200'000'000, 0)}});
        break;
    }
    WriteZip(FileName, Entries);
    if (Random() % 2)
        return What;

    return What + ", " + DamageFile(FileName, Random() % 4 ? DamageDirectory : DamageBytes, Random);
}
