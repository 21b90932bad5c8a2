#pragma once

#include "matviews/output/BaseMaterialPrinter.h"

// Material sets as tab-separated text, for the clipboard and the report: the names, then one line per
// property, and a notice if there are parameters that cannot be shown.
class TMaterialStringWriter : public TBaseMaterialPrinter
{
public:
    using TBaseMaterialPrinter::TBaseMaterialPrinter;

    bool SkipSoilModelType = false;

    // Replaces the text. ConvertText turns the markup of captions and units into text; without it they stay
    // markup.
    void Write(const std::function<QString(const QString&)>& ConvertText);
    // Every line ends with CR LF.
    const QString& Text() const { return FText; }

private:
    QString TextOf(const TTreeDefinitionNode& Node, const TActualColumn& Column) const;
    void AddRow(const QStringList& Cells);

    QString FText;
};
