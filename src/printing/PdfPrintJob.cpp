#include "printing/PdfPrintJob.h"

#include "core/program/ProgramInfo.h"
#include "core/text/Translate.h"
#include "platform/SaveFile.h"

#include <QDir>
#include <QPdfWriter>

struct TPdfPrintJob::TTarget
{
    TTarget(const QString& FileName, const QPageLayout& Layout) : File(FileName), Writer(&File)
    {
        Writer.setResolution(PrintResolution);
        Writer.setPageLayout(Layout);
        Writer.setCreator(GetProgramInfo().Caption());
    }

    TSaveFile File;
    QPdfWriter Writer;
};

TPdfPrintJob::TPdfPrintJob(const QString& FileName, const QPageLayout& Layout)
    : TPdfPrintJob(std::make_unique<TTarget>(FileName, Layout))
{
}

TPdfPrintJob::TPdfPrintJob(std::unique_ptr<TTarget> Target)
    : TPrintJob(Target->Writer), FTarget(std::move(Target))
{
}

TPdfPrintJob::~TPdfPrintJob()
{
    ReleaseDevice();
}

void TPdfPrintJob::OpenTarget()
{
    FTarget->Writer.setTitle(Title());
    if (!FTarget->File.open(QIODevice::WriteOnly))
        throw EPrintJob(FailureMessage());
}

void TPdfPrintJob::CommitTarget()
{
    // QPdfWriter does not report write errors.
    if (!CommitFile(FTarget->File))
        throw EPrintJob(FailureMessage());
}

QString TPdfPrintJob::FailureMessage() const
{
    return TranslateFormat("The file \"%s\" could not be written: %s",
                           QDir::toNativeSeparators(FTarget->File.fileName()), FTarget->File.errorString());
}
