/*
 * Decodes the bytes of single streams into general, phase and flow records. The order of the read
 * calls is the format itself: TRecordReader moves on with each one, so adding, dropping or
 * reordering a read shifts everything behind it. Only the general records note, in HasUnits,
 * whether the stream really reached their units; a phase record that is too short is returned
 * without a sign.
 */
#include "loading/projects/older/ProjectRecords.h"

#include "loading/projects/older/RecordReader.h"

namespace {

// Blanks and control characters.
QString TrimEnd(QString Text)
{
    while (!Text.isEmpty() && Text.back() <= u' ')
        Text.chop(1);
    return Text;
}

QString Trim(QString Text)
{
    while (!Text.isEmpty() && Text.front() <= u' ')
        Text.remove(0, 1);
    return TrimEnd(Text);
}

QString UnitOfCode(std::span<const char* const> Names, int Code, const char* Default)
{
    // With the four lengths, code 3 gives ft, while 4 and -1 give the default.
    return Code >= 0 && Code < std::ssize(Names) ? Names[Code] : Default;
}

void ReadWideTexts(TRecordReader& Reader, std::initializer_list<QString*> Texts)
{
    for (QString* Text : Texts)
        *Text = Reader.ReadWideText();
}

} // namespace

// --- General data

TGeneralRecord ReadClassicGeneralRecord(const QByteArray& Bytes)
{
    constexpr int NameLength = 50, CommentLines = 7, LineLength = 100, UnitLength = 15;
    TRecordReader Reader(Bytes);
    TGeneralRecord Record;
    auto& [Flags, Strings, HasUnits] = Record;
    for (QString* Text : {&Strings.User, &Strings.Company, &Strings.Title})
        *Text = Reader.ReadClassicText(NameLength);
    // Each line adds one blank: abc, an empty line and def end up with two blanks between abc and
    // def. Trim then drops those behind the last line.
    for (int Line = 0; Line < CommentLines; ++Line)
        Strings.Comments += TrimEnd(Reader.ReadClassicText(LineLength)) + u' ';
    Strings.Comments = Trim(Strings.Comments);
    Reader.ReadInto(Flags.Model, Flags.Elements);
    for (QString* Text : {&Strings.UnitL, &Strings.UnitF, &Strings.UnitT})
        *Text = Reader.ReadClassicText(UnitLength);
    // Asked here because IsCutOff stays set: a record that ends right after these units, at 910
    // bytes, is still usable, though the fields behind them are zero or empty.
    HasUnits = !Reader.IsCutOff();
    Reader.ReadInto(Flags.XAccel, Flags.YAccel, Flags.DynLoadSystem, Flags.B2);
    for (QString* Text : {&Strings.UnitTemp, &Strings.UnitMass})
        *Text = Reader.ReadClassicText(UnitLength);
    return Record;
}

TGeneralRecord ReadWideGeneralRecord2D(const QByteArray& Bytes)
{
    static constexpr const char* Lengths[] = {"mm", "m", "in", "ft"};
    static constexpr const char* Forces[] = {"N", "kN", "MN", "lb", "Klb"};
    static constexpr const char* Times[] = {"s", "min", "hr", "day"};
    TRecordReader Reader(Bytes);
    TGeneralRecord Record;
    auto& [Flags, Strings, HasUnits] = Record;
    Reader.ReadInto(Flags.Model, Flags.Elements, Flags.XAccel, Flags.YAccel, Flags.DynLoadSystem,
                    Flags.unLength, Flags.unForce, Flags.unTime);
    // Asked before the texts, so that a title that was cut off does not cost the units. Codes
    // beyond the end read as 0 and would pass for mm, N and s.
    HasUnits = !Reader.IsCutOff();
    ReadWideTexts(Reader, {&Strings.User, &Strings.Company, &Strings.Title, &Strings.Comments});
    Strings.UnitL = UnitOfCode(Lengths, Flags.unLength, "m");
    Strings.UnitF = UnitOfCode(Forces, Flags.unForce, "kN");
    Strings.UnitT = UnitOfCode(Times, Flags.unTime, "day");
    return Record;
}

TGeneralRecord ReadWideGeneralRecord3D(const QByteArray& Bytes)
{
    TRecordReader Reader(Bytes);
    TGeneralRecord Record;
    auto& [Flags, Strings, HasUnits] = Record;
    Reader.ReadInto(Flags.Model, Flags.Elements, Flags.XAccel, Flags.YAccel, Flags.DynLoadSystem, Flags.B2,
                    Flags.unLength, Flags.unForce, Flags.unTime);
    ReadWideTexts(Reader, {&Strings.User, &Strings.Company, &Strings.Title, &Strings.Comments, &Strings.UnitL,
                           &Strings.UnitF, &Strings.UnitT});
    // The units are texts behind the comments here, so this can be asked only now; a cut in an
    // earlier text makes it false too.
    HasUnits = !Reader.IsCutOff();
    ReadWideTexts(Reader, {&Strings.UnitTemp, &Strings.UnitMass});
    return Record;
}

// --- Phases

TPhaseRecord ReadClassicPhaseRecord(const QByteArray& Bytes)
{
    TRecordReader Reader(Bytes);
    TPhaseRecord Record;
    auto& [P, Strings] = Record;
    Reader.ReadInto(P.ID);
    for (QString* Text : {&Strings.Desc, &Strings.Comments, &Strings.Log})
        *Text = Reader.ReadClassicText(255);
    Reader.ReadInto(P.FirstDStep, P.FirstWStep, P.LastDStep, P.LastWStep, P.Error, P.MarkedForCalc, P.B1,
                    P.B2, P.B3, P.CalcType, P.CalcSubType, P.LoadInput, P.StartPhase, P.WXXNum,
                    P.StageDefined, P.GWFDefined, P.MarkedForGWFCalc, P.GWFError);
    // Nothing is taken from these bytes, but RDumArray is read from the right place only if they
    // are skipped.
    Reader.Skip(320);
    Reader.ReadInto(P.RDumArray, P.ExpTotalMult, P.IControl, P.RControl, P.BControl);
    return Record;
}

TPhaseRecord ReadWidePhaseRecord2D(const QByteArray& Bytes)
{
    TRecordReader Reader(Bytes);
    TPhaseRecord Record;
    auto& [P, Strings] = Record;
    Reader.ReadInto(P.ID, P.FirstDStep, P.FirstWStep, P.LastDStep, P.LastWStep, P.Error, P.MarkedForCalc);
    Reader.Skip(1);
    Reader.ReadInto(P.CalcType);
    // ReadInto goes by the type of the field; this value takes two bytes in the stream whatever
    // that type is.
    P.CalcSubType = Reader.Read<std::int16_t>();
    Reader.ReadInto(P.LoadInput, P.StartPhase, P.WXXNum, P.StageDefined);
    constexpr std::uint8_t FlowIsDefined = 2;
    // Only 2 counts as defined; read as a Boolean, 1 would pass as well.
    P.GWFDefined = Reader.Read<std::uint8_t>() == FlowIsDefined;
    Reader.ReadInto(P.MarkedForGWFCalc, P.GWFError);
    Reader.Skip(322);
    Reader.ReadInto(P.RDumArray, P.ExpTotalMult);
    Reader.Skip(260);
    ReadWideTexts(Reader, {&Strings.Desc, &Strings.Comments, &Strings.Log});
    return Record;
}

TPhaseRecord ReadWidePhaseRecord3D(const QByteArray& Bytes)
{
    TRecordReader Reader(Bytes);
    // Filled up with zeros if the stream is shorter, so FromRecord gets a block of full size.
    const QByteArray Packed = Reader.ReadBytes(TPhaseParameters::RecordSize);
    TPhaseRecord Record{TPhaseParameters::FromRecord(std::as_bytes(std::span(Packed))), {}};
    ReadWideTexts(Reader, {&Record.Strings.Desc, &Record.Strings.Comments, &Record.Strings.Log});
    return Record;
}

TGWFParams ReadFlowParameters(const QByteArray& Bytes)
{
    TGWFParams P;
    // Empty input is allowed: the fields listed here then become 0 or false.
    TRecordReader(Bytes).ReadInto(P.TimeInterval, P.InitStepSize, P.MinStepSize, P.MaxStepSize,
                                  P.DefaultTimeStep, P.MaxIter, P.TolError, P.OverRel, P.DefaultIterNumber,
                                  P.Precipitation, P.MaxPressureHead, P.SteadyStateCalc, P.CalcStatus);
    return P;
}
