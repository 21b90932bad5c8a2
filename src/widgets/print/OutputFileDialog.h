#pragma once

#include <QString>

class QWidget;

struct TOutputFileKind
{
    QString Caption; // of the dialog
    QString Filter;
    QString Suffix;
};

// Asks for the file that a picture, a table or a PDF document goes to; empty if the user cancels. Its
// proposed name is made from Title. All kinds start in the folder that was used last.
QString AskOutputFileName(QWidget* Parent, const TOutputFileKind& Kind, const QString& Title);
