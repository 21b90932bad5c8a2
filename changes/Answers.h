#pragma once

#include <QDataStream>
#include <QFile>
#include <QHash>
#include <QString>

#include <map>
#include <vector>

// What the program answers about one project, as files in a folder: "numbers", "texts.txt" and "pictures".
// dump-answers writes them and compare-answers reads those of two revisions.

// One quantity at all places of one kind, such as all nodes of the soil. NaN means no value.
struct TAnsweredField
{
    int PerElement = 1;
    qint32 Count = 0;
    QByteArray Values; // float: enough for people, at half the size. A single one stands for all.

    float At(int Index) const
    {
        float Value;
        memcpy(&Value, Values.constData() + (Values.size() == sizeof(float) ? 0 : Index * sizeof(float)),
               sizeof(float));
        return Value;
    }
};

// By "what" and "where", with the phase at the end: "ctUy|nodes|3".
using TAnsweredFields = std::map<QString, TAnsweredField>;
using TAnsweredTexts = std::map<QString, QString>;

class TAnswerWriter
{
public:
    // Makes the folder, which must not exist yet.
    explicit TAnswerWriter(const QString& Folder);

    // What follows is about this phase.
    QString Phase;
    void Add(const QString& Key, int PerElement, const std::vector<double>& Values);
    void Add(const QString& Key, const QString& Text);
    QString PictureFile(const QString& Key) const;

private:
    QString FFolder;
    QFile FNumbers, FTexts;
    QDataStream FStream;
    QHash<QByteArray, qint32> FKnown; // many quantities and phases share their values
};

TAnsweredFields ReadNumbers(const QString& Folder);
TAnsweredTexts ReadTexts(const QString& Folder);
