#pragma once

#include "core/Colours.h"
#include "core/math/SvkPoint.h"
#include "core/text/FormatText.h"
#include "platform/SvkException.h"

#include <QSaveFile>

#include <tuple>

class EExport : public ESvkException
{
    using ESvkException::ESvkException;
};

// The arguments of FormatText that a value stands for.
template <typename T> std::tuple<const T&> FormatArguments(const T& Value)
{
    return {Value};
}
inline std::tuple<double, double, double> FormatArguments(const TSvkPoint& Point)
{
    return {Point.X, Point.Y, Point.Z};
}

// FormatText in which a point fills three placeholders. The decimal separator is "." in every locale.
template <typename... T> QString FormatPoints(QStringView Format, const T&... Values)
{
    return std::apply([&](const auto&... Arguments) { return FormatText(Format, Arguments...); },
                      std::tuple_cat(FormatArguments(Values)...));
}

// Red, green and blue from 0 to 1.
TSvkPoint ColorFractions(TColor Color);
// "#FF0000" for red.
QString ColorText(TColor Color);

// The file of an export. It replaces its target in Commit; until then the target is untouched. Every failure
// throws EExport. Text is written in the code page of TextCodecs.h, with CR LF after each line.
class TExportFile
{
public:
    explicit TExportFile(const QString& Filename);

    void WriteText(QStringView Text);
    void WriteLine(QStringView Line = {});
    void WriteLines(std::initializer_list<QStringView> Lines);
    // One line, as FormatPoints makes it.
    template <typename... T> void FormatLine(QStringView Format, const T&... Values)
    {
        WriteLine(FormatPoints(Format, Values...));
    }
    void WriteBytes(QByteArrayView Bytes);

    // Writes what is buffered. Flush all files of one export before committing the first, so that a full disk
    // leaves no mixture of old and new files.
    void Flush();
    void Commit();

private:
    void EncodeText();
    [[noreturn]] void Fail() const;

    QSaveFile FFile;
    QString FText; // not encoded yet: encoding reads a setting, which is too slow for every line
};
