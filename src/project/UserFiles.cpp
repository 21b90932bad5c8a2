/*
 * Ties each user file to the event that announces its changes, and settles what happens when
 * saving fails. On closing, PrepareClosing comes first and may ask the user; Close then tries once
 * more and reports what is still unsaved, unless the loss was accepted. FIsLossAccepted carries
 * that answer from one to the other.
 */
#include "project/UserFiles.h"

#include "core/text/Translate.h"
#include "platform/SvkException.h"

#include <QDir>

TUserFile& TUserFiles::Add(const QString& Name, TMulticastEvent<>& Changed, TUserFile::TPrepare Prepare)
{
    // Held by pointer, so that the references in the handler and at the caller stay valid when the
    // vector grows.
    TUserFile& File = *FFiles.emplace_back(std::make_unique<TUserFile>(Name, std::move(Prepare)));
    File.OnFailed = [this](const TUserFile& Failed) { OnFailed(Failed.Name(), Failed.Problem()); };
    FLinks.push_back(Changed.AddHandler([&File] { File.Changed(); }));
    return File;
}

bool TUserFiles::PrepareClosing()
{
    // An answer given at an earlier attempt to close must not silence Close now.
    FIsLossAccepted = false;
    for (const auto& File : FFiles)
        File->Recheck();
    // Without AskUser, closing goes on even after a failure, and Close reports it.
    if (SaveAll() || !AskUser)
        return true;
    return FIsLossAccepted = AskUser();
}

// One file that fails does not keep the others from being saved.
bool TUserFiles::SaveAll()
{
    return std::ranges::count_if(FFiles, [](const auto& File) { return !File->Save(); }) == 0;
}

QStringList TUserFiles::Problems() const
{
    QStringList Problems;
    for (const auto& File : FFiles)
        if (!File->Problem().isEmpty())
            Problems += File->Name() + ": " + File->Problem();
    return Problems;
}

QString TUserFiles::WriteCopies(const QString& Parent, const QString& Name) const
{
    const QDir Dir(Parent);
    QString Folder = Dir.filePath(Name);
    // If "Copies" and "Copies (2)" exist, the new folder is "Copies (3)".
    for (int Number = 2; QFileInfo::exists(Folder); ++Number)
        Folder = Dir.filePath(Name + " (" + QString::number(Number) + ')');
    if (!QDir().mkdir(Folder))
        throw ESvkException(TranslateFormat("Could not write %s", Folder));
    QStringList Failures;
    for (const auto& File : FFiles)
        try {
            if (!File->Problem().isEmpty())
                File->WriteCopy(Folder);
        } catch (const std::exception& Error) {
            Failures += File->Name() + ": " + QString::fromUtf8(Error.what());
        }
    if (!Failures.isEmpty())
        throw ESvkException(Failures.join("\n\n"));
    return Folder;
}

void TUserFiles::Close()
{
    if (SaveAll() || FIsLossAccepted)
        return;
    for (const auto& File : FFiles)
        if (!File->Problem().isEmpty())
            OnFailed(File->Name(), File->Problem());
}
