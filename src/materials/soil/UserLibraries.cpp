#include "materials/soil/UserLibraries.h"

#include "core/text/Translate.h"
#include "materials/udsm/Answer.h"
#include "platform/CodePage.h"
#include "platform/LibraryFiles.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

#include <memory>

namespace {
// A name or unit; null if the library declares none.
QString ReadText(const QJsonValue& Text, const QString& Default)
{
    return Text.isString() ? FromCodePage(SystemCodePage(), Text.toString().toLatin1()) : Default;
}

std::vector<TUserParam> ReadFields(const QJsonValue& Fields, const char* Kind)
{
    std::vector<TUserParam> Result;
    for (const QJsonValue& Field : Fields.toArray()) {
        const QString DefaultName =
            FormatText(u"<%s %d>", TranslateText(QString::fromLatin1(Kind)), int(Result.size()) + 1);
        Result.push_back({ReadText(Field[0], DefaultName), ReadText(Field[1], QStringLiteral("[ - ]"))});
    }
    return Result;
}

void AddModel(TUserDLL& Library, const QJsonArray& Model)
{
    const int Number = int(Library.Models.size()) + 1;
    Library.Models.push_back({ReadText(Model[0], TranslateFormat(QStringLiteral("<Model %d>"), Number)),
                              ReadFields(Model[1], "Parameter"), ReadFields(Model[2], "State variable")});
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
    constexpr int TotalTimeout = 10000, MinTimeout = 100; // ms, for all libraries together and for each
    const std::vector<TLibraryFile> Files = FindLibraryFiles(Folder);
    std::vector<std::unique_ptr<QProcess>> Processes;
    for (const TLibraryFile& File : Files) {
        Processes.push_back(std::make_unique<QProcess>());
        Processes.back()->start(QCoreApplication::applicationDirPath() + u'/' + File.Helper, {File.FileName},
                                QIODevice::ReadOnly | QIODevice::Text);
    }
    QElapsedTimer Waited;
    Waited.start();
    for (std::size_t Index = 0; Index < Processes.size(); ++Index) {
        QProcess& Process = *Processes[Index];
        if (!Process.waitForFinished(std::max(TotalTimeout - int(Waited.elapsed()), MinTimeout))) {
            Process.kill();
            Process.waitForFinished();
        }
        const QList<QByteArray> Lines = Process.readAllStandardOutput().split('\n');
        if (!Lines.contains(LibraryLine))
            continue;
        const bool Healthy = Lines.contains(LastLine);
        TUserDLL& Library = FLibraries.emplace_back(TUserDLL{Files[Index].Name, {}, Healthy});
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
