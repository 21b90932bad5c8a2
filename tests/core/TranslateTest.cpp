/*
 * Builds small gettext catalogues in memory and on disk to check how texts are found, chosen and
 * formatted, and then checks command line switches and toggles. These features keep their state in
 * files beside the program, stored settings and global overrides. The tests therefore run as
 * sequences in which the later steps undo the earlier ones.
 */
#include "core/text/Translate.h"
#include "core/program/ParametersParser.h"
#include "core/program/Toggles.h"
#include "platform/SettingsStore.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QtEndian>

namespace {

// A gettext catalogue of these texts.
QByteArray MoFile(const std::vector<std::pair<QByteArray, QByteArray>>& Texts)
{
    const auto Number = [](qsizetype Value) {
        QByteArray Bytes(4, '\0');
        qToLittleEndian(static_cast<std::uint32_t>(Value), Bytes.data());
        return Bytes;
    };
    // The header is seven numbers of 4 bytes, so the tables start at 28. Each text has a row of 8
    // bytes in both tables, which puts the strings at 28 + 16 × Count: with one text the tables
    // are at 28 and 36 and the strings at 44.
    const qsizetype Count = std::ssize(Texts), Tables = 28;
    QByteArray Originals, Translations, Strings;
    for (const auto& [Original, Translation] : Texts) {
        // The length leaves out the closing zero byte, but the offset of the next string has to
        // count it. The offset must be taken before the string is appended.
        Originals += Number(Original.size()) + Number(Tables + 16 * Count + Strings.size());
        Strings += Original + '\0';
        Translations += Number(Translation.size()) + Number(Tables + 16 * Count + Strings.size());
        Strings += Translation + '\0';
    }
    return Number(0x950412DE) + Number(0) + Number(Count) + Number(Tables) + Number(Tables + 8 * Count) +
           Number(0) + Number(0) + Originals + Translations + Strings;
}

TEST(MessageCatalogue, RefusesTranslationsThatBreakAFormat)
{
    // A translation may reorder its arguments by index as long as each keeps its type. %s for a
    // number is refused, and so is a text that drops its argument; Find then returns nothing and
    // the original can be used.
    const QByteArray File = MoFile({{"", "Content-Type: text/plain; charset=UTF-8\n"},
                                    {"Node", "Nudo"},
                                    {"%s: %d nodes", "%1:d nudos en %0:s"},
                                    {"Step %d", "Paso %s"},
                                    {"Phase %s", "Fase"}});
    TMessageCatalogue Catalogue;
    Catalogue.Add(File);
    EXPECT_EQ(Catalogue.Find("Node"), "Nudo");
    EXPECT_EQ(Catalogue.Find("%s: %d nodes"), "%1:d nudos en %0:s");
    EXPECT_EQ(Catalogue.Find("Step %d"), std::nullopt);
    EXPECT_EQ(Catalogue.Find("Phase %s"), std::nullopt);
    // A file cut off at any byte must be read without a crash or an exception; what it yields is
    // left open.
    for (qsizetype Size = 0; Size < File.size(); ++Size)
        TMessageCatalogue().Add(File.left(Size));

    // A later catalogue replaces texts of the same original and keeps the others, each file being
    // decoded by its own charset. The literal is split because \xF3d would be read as one longer
    // hexadecimal number.
    Catalogue.Add(MoFile({{"", "charset=ISO-8859-1\n"},
                          {"Node", "N\xF3"
                                   "dulo"}}));
    EXPECT_EQ(Catalogue.Find("Node"), QString::fromUtf8("Nódulo"));
    EXPECT_EQ(Catalogue.Find("%s: %d nodes"), "%1:d nudos en %0:s");
}

TEST(Translate, UsesTheLanguageOfThisInstallation)
{
    const QString Folder = QCoreApplication::applicationDirPath() + "/locale/xx/LC_MESSAGES/";
    ASSERT_TRUE(QDir().mkpath(Folder));
    QFile File(Folder + "default.mo");
    ASSERT_TRUE(File.open(QIODevice::WriteOnly));
    // The translation holds a backslash and an n as two characters. They must become a line break
    // before the argument is filled in, or the \n and \t in the path would change too.
    File.write(MoFile({{"File not found: %s", "Kein\\nFile: %s"}}));
    File.close();

    // Without a choice a text stays, but for its escapes; a value keeps its backslashes.
    EXPECT_EQ(TranslateText("a\\nb\\tc"), "a\nb\tc");
    EXPECT_EQ(TranslateFormat("File not found: %s", "C:\\new\\t.dat"), "File not found: C:\\new\\t.dat");
    EXPECT_TRUE(AvailableLanguages().contains("xx"));
    InitTranslation("xx");
    EXPECT_EQ(TranslateFormat("File not found: %s", "C:\\new\\t.dat"), "Kein\nFile: C:\\new\\t.dat");
    EXPECT_EQ(TranslateText("Unknown"), "Unknown");
    EXPECT_EQ(StoredLanguage(), "xx");
    // The folder of the program is the name of the value, so each installation keeps its own
    // language.
    EXPECT_EQ(TSettingsStore::User().ReadString("\\Software\\Sorvik\\Language",
                                                QCoreApplication::applicationDirPath() + '/'),
              "xx");

    // The toggle wins even over a language that is asked for by name.
    OverrideToggle("translation_off", true);
    InitTranslation("xx");
    EXPECT_EQ(TranslateText("File not found: %s"), "File not found: %s");
    // An empty value removes the override; the name matches in either case.
    OverrideToggle("TRANSLATION_OFF", {});
    // The stored language has to go first, since InitTranslation without an argument has no other
    // choice to follow here.
    DeleteStoredLanguage();
    InitTranslation();
    EXPECT_FALSE(IsTranslationActive());
    QDir(QCoreApplication::applicationDirPath() + "/locale/xx").removeRecursively();
}

TEST(Translate, HasTheBuiltInCatalogues)
{
    for (const char* Language : {"en", "es", "ja", "zh"})
        EXPECT_TRUE(AvailableLanguages().contains(Language)) << Language;
    EXPECT_EQ(LoadCatalogue("es").Find("Language reset"), QString::fromUtf8("Idioma restablecido"));
    EXPECT_EQ(EnglishLanguageName("ja"), "Japanese");
    EXPECT_EQ(EnglishLanguageName(""), "English");
}

TEST(ParametersParser, SplitsSwitchesFromFiles)
{
    const QString Program = QCoreApplication::applicationFilePath();
    // A switch is split at its first equals sign, so the value may contain more of them. Without a
    // name before it, as in --=x, the whole rest is the key.
    const TParametersParser Parser(
        {"--KEY=a=b", "--=x", "--bare", "--off=No", "--odd=maybe", "--n=12", Program});
    EXPECT_EQ(Parser.GetKeyValue("key"), "a=b");
    EXPECT_TRUE(Parser.HasKey("=x"));
    EXPECT_TRUE(Parser.GetParamBoolValue("BARE", true));
    EXPECT_FALSE(Parser.GetParamBoolValue("off", true));
    // A value that is neither yes nor no gives the default, as does text where a whole number is
    // wanted.
    EXPECT_TRUE(Parser.GetParamBoolValue("odd", true));
    EXPECT_EQ(Parser.GetParamIntValue("n", 0), 12);
    EXPECT_EQ(Parser.GetParamIntValue("key", 5), 5);
    EXPECT_EQ(Parser.ExistingFileNames(), QStringList(Program));
}

TEST(Toggles, AreCaseInsensitiveFileNames)
{
    const QString Folder = QCoreApplication::applicationDirPath() + "/Toggles";
    ASSERT_TRUE(QDir().mkpath(Folder));
    EXPECT_FALSE(IsToggleOn("DUMP_CROSSSECTIONS"));
    QFile File(Folder + "/Dump_CrossSections");
    // Opening the file for writing creates it, and its mere existence turns the toggle on, even
    // while it is empty.
    ASSERT_TRUE(File.open(QIODevice::WriteOnly));
    EXPECT_TRUE(IsToggleOn("DUMP_CROSSSECTIONS"));
    // An override goes before the file, until it is removed with an empty value.
    OverrideToggle("dump_crosssections", false);
    EXPECT_FALSE(IsToggleOn("DUMP_CROSSSECTIONS"));
    OverrideToggle("DUMP_CROSSSECTIONS", {});
    File.remove();
    QDir().rmdir(Folder);
}

} // namespace
