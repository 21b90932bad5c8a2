/*
 * Writes the answers about one project and reads them back: numbers as a binary stream, texts as
 * one line each. ReadNumbers repeats the order of fields and the numbering of shared values used
 * by TAnswerWriter::Add, so both must change together. ReadTexts leaves the writer's escapes in
 * place.
 */
#include "Answers.h"

#include <QDir>
#include <QTextStream>

#include <algorithm>
#include <cmath>
#include <stdexcept>

TAnswerWriter::TAnswerWriter(const QString& Folder)
    : FFolder(Folder), FNumbers(Folder + "/numbers"), FTexts(Folder + "/texts.txt")
{
    if (!QDir().mkpath(Folder + "/pictures") || !FNumbers.open(QFile::WriteOnly) ||
        !FTexts.open(QFile::WriteOnly))
        throw std::runtime_error("Nothing can be written to " + Folder.toStdString());
    FStream.setDevice(&FNumbers);
}

void TAnswerWriter::Add(const QString& Key, int PerElement, const std::vector<double>& Values)
{
    if (Values.empty())
        return;
    std::vector<float> Short(Values.begin(), Values.end());
    // Equal values, or NaN throughout, shrink to one float, while the count is still written in
    // full: 500 zeros give the count 500 and 4 bytes.
    if (std::ranges::all_of(Short, [First = Short[0]](float Value) {
            return Value == First || (std::isnan(Value) && std::isnan(First));
        }))
        Short.resize(1);
    const QByteArray Bytes(reinterpret_cast<const char*>(Short.data()),
                           qsizetype(Short.size() * sizeof(float)));
    const auto Known = FKnown.constFind(Bytes);
    FStream << Key + '|' + Phase << qint32(PerElement) << qint32(Values.size())
            << (Known == FKnown.cend() ? qint32(-1) : *Known);
    // The -1 written above announces new bytes, whose index is the number of distinct ones before
    // them. A repeat writes that index alone.
    if (Known == FKnown.cend()) {
        FStream << Bytes;
        FKnown.insert(Bytes, qint32(FKnown.size()));
    }
}

void TAnswerWriter::Add(const QString& Key, const QString& Text)
{
    QString Line = Text;
    // Backslashes are doubled first; the other order would also double those of the new line
    // marks.
    Line.replace('\\', "\\\\").replace('\n', "\\n");
    FTexts.write((Key + '|' + Phase + '\t' + Line + '\n').toUtf8());
}

QString TAnswerWriter::PictureFile(const QString& Key) const
{
    QString Name = Key + '|' + Phase;
    return FFolder + "/pictures/" + Name.replace('/', '-') + ".png";
}

TAnsweredFields ReadNumbers(const QString& Folder)
{
    QFile File(Folder + "/numbers");
    if (!File.open(QFile::ReadOnly))
        throw std::runtime_error("No answers in " + Folder.toStdString());
    QDataStream Stream(&File);
    TAnsweredFields Fields;
    std::vector<QByteArray> Known;
    while (!Stream.atEnd()) {
        QString Key;
        qint32 PerElement, Count, Same;
        Stream >> Key >> PerElement >> Count >> Same;
        if (Same < 0)
            Stream >> Known.emplace_back();
        Fields[Key] = {PerElement, Count, Same < 0 ? Known.back() : Known.at(Same)};
    }
    return Fields;
}

TAnsweredTexts ReadTexts(const QString& Folder)
{
    QFile File(Folder + "/texts.txt");
    if (!File.open(QFile::ReadOnly))
        throw std::runtime_error("No answers in " + Folder.toStdString());
    QTextStream Lines(&File);
    TAnsweredTexts Texts;
    // Splits at the first tab only, so tabs within the text survive.
    for (QString Line; Lines.readLineInto(&Line);)
        Texts[Line.section('\t', 0, 0)] = Line.section('\t', 1);
    return Texts;
}
