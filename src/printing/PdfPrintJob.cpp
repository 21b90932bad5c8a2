#include "printing/PdfPrintJob.h"

#include "core/program/ProgramInfo.h"
#include "core/text/Translate.h"
#include "platform/SaveFile.h"

#include <QDir>
#include <QLocale>
#include <QPdfWriter>

namespace {

// What a reader finds instead of the character that shares its glyph. Unicode's own table has the other
// radicals.
constexpr QStringView LowestOfGlyph = u"\t\u2003\u2012\u2027\u2215\u301Cʻ㬵⺎⺒⺓⺠⻁⻄⻅⻆⻉⻋⻑⻓⻔⻘⻙⻚⻛"
                                      u"⻜⻝⻢⻣⻤⻥⻦⻧⻨⻩⻪⻫⻬⻭⻮⻯⻰⻱⻲";
constexpr QStringView UsualOfGlyph = u" \u3000\u2013\u30FB\uFF0F\uFF5E‘胶兀巳幺民虎西见角贝车長长门青韦页风飞"
                                     u"食马骨鬼鱼鸟卤麦黄黾斉齐歯齿竜龙龜亀";
static_assert(LowestOfGlyph.size() == UsualOfGlyph.size());

QChar UsualCharacter(QChar Lowest)
{
    if (const qsizetype Index = LowestOfGlyph.indexOf(Lowest); Index >= 0)
        return UsualOfGlyph[Index];
    const bool IsRadical = Lowest >= QChar(0x2E80) && Lowest <= QChar(0x2FD5);
    const QChar Usual =
        IsRadical ? QString(Lowest).normalized(QString::NormalizationForm_KC).front() : Lowest;
    if (Usual != u'戶')
        return Usual;
    // The fonts of each language draw its own form of this one.
    const QLocale::Script Script = QLocale::system().script();
    return Script == QLocale::TraditionalHanScript  ? Usual
           : Script == QLocale::SimplifiedHanScript ? u'户'
                                                    : u'戸';
}

// Where characters share a glyph, Qt's map from glyphs to characters has the lowest, so that readers would
// find tabs for blanks and radicals for words. The map has a write of its own, and keeps its length.
class TPdfFile : public TSaveFile
{
public:
    using TSaveFile::TSaveFile;

protected:
    qint64 writeData(const char* Data, qint64 Size) override
    {
        if (!QByteArrayView(Data, Size).startsWith("/CIDInit"))
            return TSaveFile::writeData(Data, Size);
        QByteArray Map(Data, Size);
        // "<0001> <0003> [<0041> <0009> <2F24> ]" or "<0004> <0004> <2F24>": glyphs, then their characters
        constexpr int GlyphsLength = 14;
        qsizetype Line = 0;
        for (qsizetype At = 0; At < Size; ++At) {
            if (Map.at(At) == '\n')
                Line = At + 1;
            if (Map.at(At) != '<' || Map.at(Line) != '<' || At < Line + GlyphsLength)
                continue;
            const QChar Usual = UsualCharacter(QChar(Map.mid(At + 1, 4).toUShort(nullptr, 16)));
            Map.replace(At + 1, 4, QByteArray::number(Usual.unicode(), 16).rightJustified(4, '0'));
        }
        return TSaveFile::writeData(Map.constData(), Map.size());
    }
};

} // namespace

struct TPdfPrintJob::TTarget
{
    TTarget(const QString& FileName, const QPageLayout& Layout) : File(FileName), Writer(&File)
    {
        Writer.setResolution(PrintResolution);
        Writer.setPageLayout(Layout);
        Writer.setCreator(GetProgramInfo().Caption());
    }

    TPdfFile File;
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
