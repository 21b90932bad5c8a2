#pragma once

#include <QFileDialog>

struct TOutputFileKind
{
    QString Caption; // of the dialog
    QString Filter;
    QString Suffix;
    QStringList OtherSuffixes{}; // that suit the contents, too
};

// Name with the suffix, unless it has that or one of the others. A picture called "plot.pdf" would not open.
QString WithSuffix(const QString& Name, const QString& Suffix, const QStringList& Others = {});

// Asks where to save a file, and completes its name.
class TOutputFileDialog : public QFileDialog
{
public:
    TOutputFileDialog(QWidget* Parent, const TOutputFileKind& Kind, const QString& Folder);

protected:
    void accept() override;

private:
    const QString FSuffix;
    const QStringList FOtherSuffixes;
};

// Asks for the file that a picture, a table or a PDF document goes to; empty if the user cancels. Its
// proposed name is made from Title. All kinds start in the folder that was used last.
QString AskOutputFileName(QWidget* Parent, const TOutputFileKind& Kind, const QString& Title);
