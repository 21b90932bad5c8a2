#include "materials/soil/UserLibraries.h"

#include "core/text/Translate.h"
#include "materials/udsm/Answer.h"
#include "platform/CodePage.h"
#include "platform/LibraryFiles.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QProcess>
#include <QtEndian>

#include <future>
#include <optional>

namespace {
// Asks one library in a process of its own. When the library ends or blocks that, a new one takes the next
// question.
class TAskedLibrary
{
public:
    explicit TAskedLibrary(const TLibraryFile& File)
        : FFile(File), FHasModels(!Start().value_or("").isEmpty())
    {
    }
    ~TAskedLibrary() { Stop(); }

    bool HasModels() const { return FHasModels; }
    // Null if the library did not answer. See Answer.h.
    std::optional<QByteArray> Ask(const QByteArray& Function, int Value, int Model, int Field = 0)
    {
        if (FProcess.state() == QProcess::NotRunning) {
            if (FEnd.hasExpired() || !Start())
                return std::nullopt;
        }
        FProcess.write(Function + ' ' + QByteArray::number(Value) + ' ' + QByteArray::number(Model) + ' ' +
                       QByteArray::number(Field) + '\n');
        return Read(2000);
    }

private:
    std::optional<QByteArray> Read(qint64 MilliSeconds = Time)
    {
        const QDeadlineTimer End(std::min(MilliSeconds, FEnd.remainingTime()));
        do {
            while (FProcess.canReadLine())
                if (const QByteArray Line = FProcess.readLine().trimmed(); Line.startsWith(AnswerMark))
                    return QByteArray::fromHex(Line.mid(qstrlen(AnswerMark)));
        } while (!End.hasExpired() && FProcess.waitForReadyRead(int(End.remainingTime())));
        Stop();
        return std::nullopt;
    }
    // Returns whether it has soil models, as Ask does.
    std::optional<QByteArray> Start()
    {
        FProcess.start(QCoreApplication::applicationDirPath() + u'/' + FFile.Helper, {FFile.FileName},
                       QIODevice::ReadWrite | QIODevice::Text);
        return Read();
    }
    void Stop()
    {
        FProcess.kill(); // the library might hang while it is unloaded
        FProcess.waitForFinished();
    }

    static constexpr int Time = 10000; // ms, with loading
    const TLibraryFile& FFile;
    const QDeadlineTimer FEnd{Time};
    QProcess FProcess;
    const bool FHasModels;
};

int CountOf(const std::optional<QByteArray>& Answer, int Default, int Max)
{
    return Answer && !Answer->isEmpty() ? std::min(qFromLittleEndian<qint32>(Answer->data()), Max) : Default;
}

// A length byte, then the characters.
QString TextOf(const std::optional<QByteArray>& Answer, const QString& Default)
{
    return Answer && !Answer->isEmpty()
               ? FromCodePage(SystemCodePage(), Answer->mid(1, uchar(Answer->front())))
               : Default;
}

TUserParam DefaultField(const QString& Kind, int Number)
{
    return {FormatText(u"<%s %d>", Kind, Number), QStringLiteral("[ - ]")};
}

std::vector<TUserParam> FieldsOf(TAskedLibrary& Library, int Model, const QByteArray& Functions,
                                 const QString& Kind, int DefaultCount, int MaxCount)
{
    std::vector<TUserParam> Result;
    const int Count = CountOf(Library.Ask(Functions + "Count", DefaultCount, Model), DefaultCount, MaxCount);
    for (int Number = 1; Number <= Count; ++Number) {
        const TUserParam Default = DefaultField(Kind, Number);
        Result.push_back({TextOf(Library.Ask(Functions + "Name", 0, Model, Number), Default.Name),
                          TextOf(Library.Ask(Functions + "Unit", 0, Model, Number), Default.Units)});
    }
    return Result;
}

// Null if it has no soil models.
std::optional<TUserDLL> Describe(const TLibraryFile& File)
{
    TAskedLibrary Library(File);
    if (!Library.HasModels())
        return std::nullopt;
    constexpr int DefaultModels = 10, MaxModels = 100, MaxParameters = 50, MaxStateVariables = 100;
    TUserDLL Result{File.Name, {}, {}};
    bool IsHealthy = true;
    const auto DefaultName = [](int Model) { return TranslateFormat(QStringLiteral("<Model %d>"), Model); };
    const int Count = CountOf(Library.Ask("GetModelCount", DefaultModels, 0), DefaultModels, MaxModels);
    // The names come first: the parameters may take all the time.
    for (int Model = 1; Model <= Count; ++Model) {
        const std::optional<QByteArray> Answer = Library.Ask("GetModelName", 0, Model);
        IsHealthy &= Answer.has_value();
        Result.Models.push_back({TextOf(Answer, DefaultName(Model)), {}, {}});
    }
    for (int Model = 1; Model <= Count; ++Model) {
        Result.Models[Model - 1].Parameters =
            FieldsOf(Library, Model, "GetParam", TranslateText("Parameter"), MaxParameters, MaxParameters);
        Result.Models[Model - 1].StateVariables =
            FieldsOf(Library, Model, "GetStateVar", TranslateText("State variable"), 0, MaxStateVariables);
    }
    if (!IsHealthy) {
        Result.UnnamedModel.emplace();
        for (int Number = 1; Number <= MaxParameters; ++Number)
            Result.UnnamedModel->Parameters.push_back(DefaultField(TranslateText("Parameter"), Number));
    }
    return Result;
}

bool IsSameLibrary(const QString& A, const QString& B)
{
    return QFileInfo(A).completeBaseName().compare(QFileInfo(B).completeBaseName(), Qt::CaseInsensitive) == 0;
}
} // namespace

const TUserDLLs& TUserDLLs::Installed()
{
    static const TUserDLLs Libraries(QCoreApplication::applicationDirPath() + QStringLiteral("/udsm"));
    return Libraries;
}

TUserDLLs::TUserDLLs(const QString& Folder)
{
    const std::vector<TLibraryFile> Files = FindLibraryFiles(Folder);
    std::vector<std::future<std::optional<TUserDLL>>> Libraries; // all at once: each may take its whole time
    for (const TLibraryFile& File : Files)
        Libraries.push_back(std::async(std::launch::async, [&File] { return Describe(File); }));
    for (auto& Library : Libraries)
        if (auto Description = Library.get())
            FLibraries.push_back(std::move(*Description));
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
    return Library->IsHealthy() || UserModelName.isEmpty() ? nullptr : &*Library->UnnamedModel;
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
