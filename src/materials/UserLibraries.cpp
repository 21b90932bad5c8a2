/*
 * Finds out which models the shared libraries in a folder offer, and looks them up by name.
 * DescribeUserLibrary loads one library and tells its models as lines of text: a marker, then one
 * JSON array per model. The TUserDLLs constructor starts a helper process for each library file
 * and parses such lines from its output, so a crash or hang there doesn't stop the program. Both
 * sides depend on the same line format and must change together.
 */
#include "materials/UserLibraries.h"

#include "core/Translate.h"

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLibrary>
#include <QProcess>

#include <array>
#include <memory>

namespace {
// More than a library may claim to have.
constexpr int MaxModels = 100, MaxParameters = 50, MaxStateVariables = 100;
// What stands in for a library that doesn't tell.
constexpr int DefaultModels = 10, DefaultParameters = 50;

const QByteArray IsLibrary = "library";

QString DefaultModelName(int Model)
{
    return TranslateFormat(QStringLiteral("<Model %d>"), Model);
}

QString DefaultFieldName(const char* Kind, int Number)
{
    return FormatText(u"<%s %d>", TranslateText(QString::fromLatin1(Kind)), Number);
}

// Every argument of a library's functions is passed by address.
class TLibrary
{
public:
    explicit TLibrary(const QString& FileName) : FLibrary(FileName) {}

    bool IsUserLibrary() { return Resolve("User_Mod") != nullptr; }

    template <typename... T> bool Call(const char* Name, T*... Arguments)
    {
        // The signature is made from the argument types alone, so they must match what the library
        // expects. If the function is missing, nothing is written and the caller's values stay as
        // defaults.
        const auto Function = reinterpret_cast<void (*)(T * ...)>(Resolve(Name));
        if (Function)
            Function(Arguments...);
        return Function != nullptr;
    }

    // Numbers are the model and, for its fields, their place; a text comes as a length byte and characters.
    template <typename... T> QString Text(const char* Name, const QString& Default, T... Numbers)
    {
        constexpr int MaxLength = 255;
        std::array<char, MaxLength + 1> Buffer = {};
        int Length = MaxLength;
        if (!Call(Name, &Numbers..., Buffer.data(), &Length))
            return Default;
        // The cast keeps lengths above 127 positive where char is signed. The bytes 3, p, h, i
        // give "phi"; an untouched buffer gives an empty text, not Default.
        return QString::fromLatin1(Buffer.data() + 1, std::uint8_t(Buffer[0]));
    }

private:
    // Symbol names are case-sensitive, and some compilers, such as those for Fortran, export them
    // in a single case: GetParamCount is also tried as GETPARAMCOUNT and getparamcount.
    QFunctionPointer Resolve(const char* Name)
    {
        for (const QByteArray& Spelling :
             {QByteArray(Name), QByteArray(Name).toUpper(), QByteArray(Name).toLower()})
            if (const auto Function = FLibrary.resolve(Spelling.constData()))
                return Function;
        return nullptr;
    }

    QLibrary FLibrary;
};

// Functions is the common start of three names: GetParam leads to GetParamCount, GetParamName and
// GetParamUnit. Without a count function DefaultCount stays, so parameters get 50 entries and
// state variables none. A negative count gives an empty array.
QJsonArray DescribeFields(TLibrary& Library, int Model, const char* Kind, const QByteArray& Functions,
                          int DefaultCount, int MaxCount)
{
    int Count = DefaultCount;
    Library.Call((Functions + "Count").constData(), &Model, &Count);
    QJsonArray Fields;
    for (int Field = 1; Field <= std::min(Count, MaxCount); ++Field)
        Fields << QJsonArray{
            Library.Text((Functions + "Name").constData(), DefaultFieldName(Kind, Field), Model, Field),
            Library.Text((Functions + "Unit").constData(), QStringLiteral("[ - ]"), Model, Field)};
    return Fields;
}

std::vector<TUserParam> ReadFields(const QJsonArray& Fields)
{
    std::vector<TUserParam> Result;
    for (const QJsonValue& Field : Fields)
        Result.push_back({Field[0].toString(), Field[1].toString()});
    return Result;
}

std::vector<TUserModel> DefaultLibrary()
{
    std::vector<TUserModel> Models;
    for (int Model = 1; Model <= DefaultModels; ++Model) {
        TUserModel& Added = Models.emplace_back(TUserModel{DefaultModelName(Model), {}, {}});
        for (int Parameter = 1; Parameter <= DefaultParameters; ++Parameter)
            Added.Parameters.push_back({DefaultFieldName("Parameter", Parameter), QStringLiteral("[ - ]")});
    }
    return Models;
}

bool IsSameLibrary(const QString& A, const QString& B)
{
    // Folder and last suffix are ignored, so MyModel.dll matches mymodel.so.
    return QFileInfo(A).completeBaseName().compare(QFileInfo(B).completeBaseName(), Qt::CaseInsensitive) == 0;
}
} // namespace

void DescribeUserLibrary(const QString& FileName, const std::function<void(const QByteArray&)>& Tell)
{
    TLibrary Library(FileName);
    if (!Library.IsUserLibrary())
        return;
    // The library may write to the same place, with or without an end of its line.
    const auto TellLine = [&](const QByteArray& Line) { Tell('\n' + Line + '\n'); };
    // Told before any model is queried, so that a library that crashes later is still recognised
    // and can be listed with default models.
    TellLine(IsLibrary);
    int ModelCount = DefaultModels;
    Library.Call("GetModelCount", &ModelCount);
    for (int Model = 1; Model <= std::min(ModelCount, MaxModels); ++Model) {
        const QJsonArray Description{
            Library.Text("GetModelName", DefaultModelName(Model), Model),
            DescribeFields(Library, Model, "Parameter", "GetParam", DefaultParameters, MaxParameters),
            DescribeFields(Library, Model, "State variable", "GetStateVar", 0, MaxStateVariables)};
        // Compact keeps the array on one line, which matters because the reader splits the output
        // at line ends.
        TellLine(QJsonDocument(Description).toJson(QJsonDocument::Compact));
    }
}

const TUserDLLs& TUserDLLs::Installed()
{
    // Built at the first call, which can block for about ten seconds and needs an existing
    // QCoreApplication for the path. Libraries added later stay unseen.
    static const TUserDLLs Libraries(QCoreApplication::applicationDirPath() + QStringLiteral("/udsm"));
    return Libraries;
}

TUserDLLs::TUserDLLs(const QString& Folder)
{
    constexpr int Patience = 10000; // ms, for all libraries together
    const QString Helper = QCoreApplication::applicationDirPath() + QStringLiteral("/sorvik-udsm");
    const QFileInfoList Files = QDir(Folder).entryInfoList({QStringLiteral("*.so")}, QDir::Files, QDir::Name);
    std::vector<std::unique_ptr<QProcess>> Processes;
    // All helpers start before the first wait, so they run side by side instead of adding up their
    // times.
    for (const QFileInfo& File : Files) {
        Processes.push_back(std::make_unique<QProcess>());
        Processes.back()->start(Helper, {File.absoluteFilePath()}, QIODevice::ReadOnly);
    }
    QElapsedTimer Waited;
    Waited.start();
    for (std::size_t Index = 0; Index < Processes.size(); ++Index) {
        QProcess& Process = *Processes[Index];
        // What is left of the common budget: 1000 ms after 9000 ms. The clamp matters, as -1 would
        // make waitForFinished wait without a time limit.
        const bool Finished = Process.waitForFinished(std::max<int>(Patience - int(Waited.elapsed()), 0));
        const bool Healthy = Finished && Process.exitStatus() == QProcess::NormalExit;
        if (!Finished) {
            Process.kill();
            Process.waitForFinished();
        }
        const QList<QByteArray> Lines = Process.readAllStandardOutput().split('\n');
        // No marker means that the file isn't a user library or that its helper didn't start; both
        // are left out.
        if (!Lines.contains(IsLibrary))
            continue;
        TUserDLL& Library =
            FLibraries.emplace_back(TUserDLL{Files[qsizetype(Index)].fileName(), {}, Healthy});
        // Models told before a crash or timeout are dropped in favour of placeholders. In a
        // healthy run, lines that aren't an array of three, such as the library's own output, are
        // skipped.
        if (!Healthy)
            Library.Models = DefaultLibrary();
        else
            for (const QByteArray& Line : Lines)
                if (const QJsonArray Model = QJsonDocument::fromJson(Line).array(); Model.size() == 3)
                    Library.Models.push_back({Model[0].toString(), ReadFields(Model[1].toArray()),
                                              ReadFields(Model[2].toArray())});
    }
}

const TUserDLL* TUserDLLs::FindUserDLL(const QString& DLLName) const
{
    for (const TUserDLL& Library : FLibraries)
        if (IsSameLibrary(Library.Name, DLLName))
            return &Library;
    return nullptr;
}

const TUserModel* TUserDLLs::UserModel(const QString& DLLName, const QString& UserModelName) const
{
    const TUserDLL* Library = FindUserDLL(DLLName);
    if (!Library)
        return nullptr;
    for (const TUserModel& Model : Library->Models)
        if (Model.Name.compare(UserModelName, Qt::CaseInsensitive) == 0)
            return &Model;
    // The real names of an unhealthy library are unknown, so a name that isn't found gets the
    // first placeholder model; DefaultLibrary ensures there is one. A healthy library gives null.
    return Library->IsHealthy || UserModelName.isEmpty() ? nullptr : &Library->Models.front();
}

QString TUserDLLs::UnMangleFileName(const QString& MangledFileName) const
{
    // Handles short names such as MYMODE~1.DLL: the part before the tilde picks the first library
    // that starts with it, for example MyModel.so. The number is ignored, and without a match the
    // name is returned as it is.
    const qsizetype Cut = MangledFileName.indexOf(QLatin1Char('~'));
    if (Cut >= 0)
        for (const TUserDLL& Library : FLibraries)
            if (Library.Name.startsWith(MangledFileName.left(Cut), Qt::CaseInsensitive))
                return Library.Name;
    return MangledFileName;
}
