#include "materials/soil/UserLibraries.h"

#include "core/text/Translate.h"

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
// Defaults for a library that does not declare these.
constexpr int DefaultModels = 10, DefaultParameters = 50;

// The first output line for a library of soil models, and for no other file.
constexpr char LibraryLine[] = "library";

// --- In the process of a library

// Every argument of a library's functions is passed by address.
class TLibrary
{
public:
    explicit TLibrary(const QString& FileName) : FLibrary(FileName) {}

    bool IsUserLibrary() { return Resolve("User_Mod") != nullptr; }

    template <typename... T> bool Call(const QByteArray& Name, T*... Arguments)
    {
        const auto Function = reinterpret_cast<void (*)(T * ...)>(Resolve(Name));
        if (Function)
            Function(Arguments...);
        return Function != nullptr;
    }

    // Numbers are the model and, for its fields, their position; a text comes as a length byte and
    // characters. Null if the library does not provide it.
    template <typename... T> QJsonValue Text(const QByteArray& Name, T... Numbers)
    {
        constexpr int MaxLength = 255;
        std::array<char, MaxLength + 1> Buffer = {};
        int Length = MaxLength;
        if (!Call(Name, &Numbers..., Buffer.data(), &Length))
            return {};
        return QString::fromLatin1(Buffer.data() + 1, std::uint8_t(Buffer[0]));
    }

private:
    QFunctionPointer Resolve(const QByteArray& Name)
    {
        for (const QByteArray& Spelling : {Name, Name.toUpper(), Name.toLower()})
            if (const auto Function = FLibrary.resolve(Spelling.constData()))
                return Function;
        return nullptr;
    }

    QLibrary FLibrary;
};

QJsonArray DescribeFields(TLibrary& Library, int Model, const QByteArray& Functions, int DefaultCount,
                          int MaxCount)
{
    int Count = DefaultCount;
    Library.Call(Functions + "Count", &Model, &Count);
    QJsonArray Fields;
    for (int Field = 1; Field <= std::min(Count, MaxCount); ++Field)
        Fields << QJsonArray{Library.Text(Functions + "Name", Model, Field),
                             Library.Text(Functions + "Unit", Model, Field)};
    return Fields;
}

// --- In the program

std::vector<TUserParam> ReadFields(const QJsonValue& Fields, const char* Kind)
{
    std::vector<TUserParam> Result;
    for (const QJsonValue& Field : Fields.toArray()) {
        const QString DefaultName =
            FormatText(u"<%s %d>", TranslateText(QString::fromLatin1(Kind)), int(Result.size()) + 1);
        Result.push_back({Field[0].toString(DefaultName), Field[1].toString(QStringLiteral("[ - ]"))});
    }
    return Result;
}

void AddModel(TUserDLL& Library, const QJsonArray& Model)
{
    const int Number = int(Library.Models.size()) + 1;
    Library.Models.push_back({Model[0].toString(TranslateFormat(QStringLiteral("<Model %d>"), Number)),
                              ReadFields(Model[1], "Parameter"), ReadFields(Model[2], "State variable")});
}

bool IsSameLibrary(const QString& A, const QString& B)
{
    return QFileInfo(A).completeBaseName().compare(QFileInfo(B).completeBaseName(), Qt::CaseInsensitive) == 0;
}
} // namespace

void DescribeUserLibrary(const QString& FileName, const std::function<void(const QByteArray&)>& Write)
{
    TLibrary Library(FileName);
    if (!Library.IsUserLibrary())
        return;
    // The library may write to the same place, with or without an end of its line.
    const auto WriteLine = [&](const QByteArray& Line) { Write('\n' + Line + '\n'); };
    WriteLine(LibraryLine);
    int ModelCount = DefaultModels;
    Library.Call("GetModelCount", &ModelCount);
    for (int Model = 1; Model <= std::min(ModelCount, MaxModels); ++Model) {
        const QJsonArray Description{
            Library.Text("GetModelName", Model),
            DescribeFields(Library, Model, "GetParam", DefaultParameters, MaxParameters),
            DescribeFields(Library, Model, "GetStateVar", 0, MaxStateVariables)};
        WriteLine(QJsonDocument(Description).toJson(QJsonDocument::Compact));
    }
}

const TUserDLLs& TUserDLLs::Installed()
{
    static const TUserDLLs Libraries(QCoreApplication::applicationDirPath() + QStringLiteral("/udsm"));
    return Libraries;
}

TUserDLLs::TUserDLLs(const QString& Folder)
{
    constexpr int TotalTimeout = 10000, MinTimeout = 100; // ms, for all libraries together and for each
    const QString Helper = QCoreApplication::applicationDirPath() + QStringLiteral("/sorvik-udsm");
    const QFileInfoList Files = QDir(Folder).entryInfoList({QStringLiteral("*.so")}, QDir::Files, QDir::Name);
    std::vector<std::unique_ptr<QProcess>> Processes;
    for (const QFileInfo& File : Files) {
        Processes.push_back(std::make_unique<QProcess>());
        Processes.back()->start(Helper, {File.absoluteFilePath()}, QIODevice::ReadOnly);
    }
    QElapsedTimer Waited;
    Waited.start();
    for (std::size_t Index = 0; Index < Processes.size(); ++Index) {
        QProcess& Process = *Processes[Index];
        const bool Finished =
            Process.waitForFinished(std::max(TotalTimeout - int(Waited.elapsed()), MinTimeout));
        const bool Healthy = Finished && Process.exitStatus() == QProcess::NormalExit;
        if (!Finished) {
            Process.kill();
            Process.waitForFinished();
        }
        const QList<QByteArray> Lines = Process.readAllStandardOutput().split('\n');
        if (!Lines.contains(LibraryLine))
            continue;
        TUserDLL& Library =
            FLibraries.emplace_back(TUserDLL{Files[qsizetype(Index)].fileName(), {}, Healthy});
        if (Healthy) {
            for (const QByteArray& Line : Lines)
                if (const QJsonArray Model = QJsonDocument::fromJson(Line).array(); Model.size() == 3)
                    AddModel(Library, Model);
        } else {
            QJsonArray Parameters;
            for (int Parameter = 0; Parameter < DefaultParameters; ++Parameter)
                Parameters << QJsonValue();
            for (int Model = 0; Model < DefaultModels; ++Model)
                AddModel(Library, {QJsonValue(), Parameters, QJsonArray()});
        }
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
    return Library->IsHealthy || UserModelName.isEmpty() ? nullptr : &Library->Models.front();
}

QString TUserDLLs::UnMangleFileName(const QString& MangledFileName) const
{
    const qsizetype Cut = MangledFileName.indexOf(QLatin1Char('~'));
    if (Cut >= 0)
        for (const TUserDLL& Library : FLibraries)
            if (Library.Name.startsWith(MangledFileName.left(Cut), Qt::CaseInsensitive))
                return Library.Name;
    return MangledFileName;
}
