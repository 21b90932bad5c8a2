#pragma once

#include "printing/PrintJob.h"

#include <memory>

// A print job that writes a PDF file; it needs no printer. An existing file is replaced only by a successful
// Finish.
class TPdfPrintJob : public TPrintJob
{
public:
    explicit TPdfPrintJob(const QString& FileName, const QPageLayout& Layout = DefaultPageLayout());
    ~TPdfPrintJob() override;

private:
    struct TTarget;
    explicit TPdfPrintJob(std::unique_ptr<TTarget> Target);

    void OpenTarget() override;
    void CommitTarget() override;
    QString FailureMessage() const override;

    std::unique_ptr<TTarget> FTarget;
};
