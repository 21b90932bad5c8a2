#pragma once

#include <QFileDialog>

struct TOutputFileType
{
    QString Filter; // "PDF files (*.pdf)"
    QString Suffix;
};

struct TOutputFileKind
{
    QString Caption;                    // of the dialog
    std::vector<TOutputFileType> Types; // the first is proposed
    QStringList OtherSuffixes{};        // that suit the contents, too
};

// Name with the suffix, unless it has that or one of the others. A picture called "plot.pdf" would not open.
QString WithSuffix(const QString& Name, const QString& Suffix, const QStringList& Others = {});

// Asks where to save a file, and completes its name.
class TOutputFileDialog : public QFileDialog
{
public:
    TOutputFileDialog(QWidget* Parent, TOutputFileKind Kind, const QString& Folder);

    // With the suffix of the type that the user has chosen, unless it has another one that suits.
    QString CompleteName(const QString& Name) const;

protected:
    void accept() override;

private:
    const TOutputFileKind FKind;
};

// Asks for the file that a picture, a table or a PDF document goes to; empty if the user cancels. Its
// proposed name is made from Title. All kinds start in the folder that was used last.
QString AskOutputFileName(QWidget* Parent, const TOutputFileKind& Kind, const QString& Title);
