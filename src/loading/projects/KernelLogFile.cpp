/*
 * Reads and writes the kernel's log, an ini file with a general section and sections for steps. To
 * save a section, the whole file is loaded, that section changed and everything written back, so
 * the other sections are kept. TKernelLogFile creates step sections in memory when they are first
 * asked for; RefreshStep fills them from the file, and what the setters change reaches it with
 * SaveStep. Loading and saving go through Attempt, which turns an ini file error into false.
 */
#include "loading/projects/KernelLogFile.h"

#include "platform/IniFile.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QRegularExpression>
#include <QThread>

#include <algorithm>
#include <functional>
#include <optional>

namespace {

// The position of a name is its number, which StrToCalcMode casts to TKernelCalcMode, so the order
// matters.
constexpr const char* CalcModeNames[] = {"Classic", "Advanced", "Flow"};

struct TCalcTypeName
{
    TKernelCalcType Code;
    const char* Name;
};
// Searched by code and by name, and the first match wins, so neither may occur twice. Names must
// match exactly, including case.
constexpr TCalcTypeName CalcTypeNames[] = {
    {10, "K0"},
    {15, "K0 + SteadyState"},
    {70, "Plastic Drained"},
    {71, "Plastic Drained (updated mesh)"},
    {72, "Safety Drained"},
    {73, "Safety Drained + UpdatedMesh"},
    {75, "Plastic Drained + SteadyState"},
    {76, "Plastic Drained (updated mesh) + SteadyState"},
    {77, "Plastic Drained + Transient"},
    {78, "Plastic Drained (updated mesh) + Transient"},
    {80, "Plastic"},
    {81, "Plastic (updated mesh)"},
    {82, "Safety Undrained"},
    {83, "Safety Undrained (updated mesh)"},
    {85, "Plastic + SteadyState"},
    {86, "Plastic (updated mesh) + SteadyState"},
    {87, "Plastic + Transient"},
    {88, "Plastic (updated mesh) + Transient"},
    {120, "Consolidation EPP"},
    {121, "Consolidation EPP (updated mesh)"},
    {125, "Consolidation EPP + SteadyState)"}, // the kernel writes the stray bracket
    {126, "Consolidation EPP (updated mesh) + SteadyState"},
    {130, "Consolidation TPP"},
    {140, "GWF SteadyState"},
    {150, "GWF Transient"},
    {250, "DynamicAnalysis Drained"},
    {260, "DynamicAnalysis Undrained"},
    {270, "Free Vibration Drained"},
    {280, "Free Vibration Undrained"},
};

// The kernel may hold the file for a moment. The main thread doesn't wait for it.
template <typename F> bool Attempt(F Access)
{
    constexpr int Pause = 1000; // ms
    // Another thread tries up to 5 times with 4 pauses of a second between, so a file that stays
    // held costs it about 4 seconds. Without an application object there is one attempt too.
    const int AttemptCount = qApp && QThread::currentThread() != qApp->thread() ? 5 : 1;
    for (int Attempt = 0; Attempt < AttemptCount; ++Attempt) {
        if (Attempt > 0)
            QThread::msleep(Pause);
        try {
            Access();
            return true;
        } catch (const EIniFile&) {
            // tried again
        }
    }
    return false;
}

// Nothing if it can't be read. One that is missing is empty.
std::optional<TIniFile> ReadLog(const QString& FileName)
{
    TIniFile Log;
    const bool IsRead = !QFileInfo::exists(FileName) || Attempt([&] { Log = TIniFile::Load(FileName); });
    return IsRead ? std::optional(std::move(Log)) : std::nullopt;
}

bool ChangeLog(const QString& FileName, const std::function<void(TIniFile&)>& Change)
{
    // Loading belongs to the attempt: if saving fails, the next attempt starts from the file as it
    // is then. Change may therefore run several times, each time on a fresh copy, and must not
    // rely on running once.
    return Attempt([&] {
        TIniFile Log = QFileInfo::exists(FileName) ? TIniFile::Load(FileName) : TIniFile();
        Change(Log);
        Log.Save(FileName);
    });
}

// Without the quotes that may enclose it.
QString ReadText(const TIniFile& Log, const QString& Section, const QString& Key, const QString& Default = {})
{
    const QString Text = Log.ReadString(Section, Key, Default);
    // The length is tested first, so that a lone quote isn't taken for a pair and front() isn't
    // called on an empty text. Quotes that differ at the two ends are kept.
    const bool IsQuoted = Text.size() >= 2 && Text.front() == Text.back() && QString("\"'").contains(Text[0]);
    return IsQuoted ? Text.sliced(1, Text.size() - 2) : Text;
}

// Items are separated by a bar or by blanks; one that contains either is quoted, with its quotes doubled.
QStringList SplitParams(const QString& Text)
{
    // \G makes each match begin where the last one ended, and (?!\z) prevents an empty match at
    // the end of the text. For example, a b|"c|d"| gives a, b and c|d, and then an empty item for
    // the last bar.
    static const QRegularExpression Item(
        R"re(\G[\x00-\x20]*+(?!\z)(?:"((?:[^"]|"")*+)"?|([^|\x00-\x20]*+))[\x00-\x20]*+(\|?))re");
    QStringList Items;
    bool EndsWithBar = false;
    for (const QRegularExpressionMatch& Match : Item.globalMatch(Text)) {
        // Just one of the two groups takes part in a match, so joining them gives the item.
        // Doubled quotes are reduced only in the quoted one.
        Items += Match.captured(1).replace("\"\"", "\"") + Match.captured(2);
        EndsWithBar = Match.capturedLength(3) > 0;
    }
    // The pattern can't match at the end of the text, so the empty item behind a final bar is
    // added here.
    if (EndsWithBar)
        Items += QString();
    return Items;
}

} // namespace

// --- Sections

bool TCustomLogSection::Exists(const QString& LogFileName) const
{
    const auto Log = ReadLog(LogFileName);
    return Log && Log->HasSection(SectionName);
}

bool TCustomLogSection::LoadFromLog(const QString& LogFileName)
{
    const auto Log = ReadLog(LogFileName);
    return Log && ReadFromLog(*Log);
}

bool TCustomLogSection::SaveToLog(const QString& LogFileName)
{
    return ChangeLog(LogFileName, [this](TIniFile& Log) { WriteToLog(Log); });
}

bool TCustomLogSection::RemoveFromLog(const QString& LogFileName) const
{
    return Exists(LogFileName) &&
           !ChangeLog(LogFileName, [this](TIniFile& Log) { Log.EraseSection(SectionName); });
}

bool TCustomLogSection::ReadFromLog(const TIniFile& Log)
{
    // A missing entry is read as 0, which means no date and is not an error.
    const QString Text = ReadText(Log, SectionName, "DateTime", "0").simplified();
    if (Text == "0") {
        DateTime = {};
        return true;
    }
    // Date and time apart: in an hour that this machine's clock skips, they are still readable.
    const QDate Date = QDate::fromString(Text.section(' ', 0, 0), "d-M-yyyy");
    // WriteToLog leaves out the clock at midnight, so a missing one means 0:00. With one colon, as
    // in 14:07, the time is read without seconds.
    const QString Clock = Text.section(' ', 1);
    const QTime Time =
        Clock.isEmpty() ? QTime(0, 0) : QTime::fromString(Clock, Clock.count(':') == 1 ? "h:m" : "h:m:s");
    if (!Date.isValid() || !Time.isValid())
        return false;
    DateTime = QDateTime(Date, Time);
    return true;
}

void TCustomLogSection::WriteToLog(TIniFile& Log)
{
    // Saving stamps the section with the present time. The file gets no seconds: 14:07:35 is
    // written as 14:07, while DateTime keeps them until it is loaded again.
    DateTime = QDateTime::currentDateTime();
    Log.WriteString(SectionName, "DateTime",
                    DateTime.toString(DateTime.time() == QTime(0, 0) ? "dd-MM-yyyy" : "dd-MM-yyyy hh:mm"));
}

bool TGeneralLogSection::ReadFromLog(const TIniFile& Log)
{
    // The date is read first, so if it is unreadable, the other fields keep their values.
    if (!TCustomLogSection::ReadFromLog(Log))
        return false;
    Version = Log.ReadInteger(SectionName, "Version");
    CalcMode = ReadText(Log, SectionName, "CalcMode");
    CalcType = ReadText(Log, SectionName, "CalcType");
    ErrorCode = Log.ReadInteger(SectionName, "ErrorCode", -1);
    ErrorMsg = ReadText(Log, SectionName, "ErrorMsg");
    StepsCount = Log.ReadInteger(SectionName, "StepsCount");
    FErrorParams = SplitParams(Log.ReadString(SectionName, "ErrorParams")); // its quotes belong to the items
    return true;
}

void TGeneralLogSection::WriteToLog(TIniFile& Log)
{
    Log.WriteInteger(SectionName, "Version", Version);
    Log.WriteString(SectionName, "CalcMode", CalcMode);
    Log.WriteString(SectionName, "CalcType", CalcType);
    Log.WriteInteger(SectionName, "ErrorCode", ErrorCode);
    Log.WriteString(SectionName, "ErrorMsg", ErrorMsg);
    Log.WriteInteger(SectionName, "StepsCount", StepsCount);
    Log.WriteString(SectionName, "ErrorParams", GetErrorParams());
    TCustomLogSection::WriteToLog(Log);
}

int TGeneralLogSection::AddErrorParam(const QString& Param)
{
    // A parameter that is already listed, in whatever case, is not added again and gives -1
    // instead of its position.
    if (FErrorParams.contains(Param, Qt::CaseInsensitive))
        return -1;
    FErrorParams += Param;
    return int(FErrorParams.size()) - 1;
}

QString TGeneralLogSection::GetErrorParams() const
{
    QStringList Items = FErrorParams;
    const auto NeedsQuotes = [](QChar Char) { return Char <= u' ' || Char == u'"' || Char == u'|'; };
    // The items a and b|c become a|"b|c", which SplitParams takes apart again. A single empty item
    // is written as a pair of quotes, because an empty text would be read back as no items.
    for (QString& Item : Items)
        if (std::ranges::any_of(Item, NeedsQuotes) || (Item.isEmpty() && Items.size() == 1))
            Item = '"' + Item.replace('"', "\"\"") + '"';
    return Items.join('|');
}

bool TStepLogSection::ReadFromLog(const TIniFile& Log)
{
    // Unlike in the general section, these fields are replaced even if the date then turns out to
    // be unreadable and the result is false.
    LeadNumber = Log.ReadInteger(SectionName, "LeadNumber", -1);
    const QString Finished = ReadText(Log, SectionName, "LeadFinished");
    // Any number but zero counts as true. Text that is no number converts to 0 and so counts as
    // false.
    DoneWithLead = Finished.compare("True", Qt::CaseInsensitive) == 0 || Finished.toDouble() != 0;
    return TCustomLogSection::ReadFromLog(Log);
}

void TStepLogSection::WriteToLog(TIniFile& Log)
{
    TCustomLogSection::WriteToLog(Log);
    Log.WriteInteger(SectionName, "LeadNumber", LeadNumber);
    Log.WriteString(SectionName, "LeadFinished", DoneWithLead ? "True" : "False");
}

// --- The file

TKernelLogFile::TKernelLogFile(const QString& LogFileName) : FFileName(LogFileName)
{
    // Steps are numbered from 0, so a count of 3 makes 2 the last step. A count of zero or less
    // gives -1, which HasStep accepts for no step.
    FLastStep = std::max(GetStepsCount(), 0) - 1;
}

int TKernelLogFile::GetStepsCount()
{
    RefreshGeneral();
    return General.StepsCount;
}

bool TKernelLogFile::HasStep(int Step)
{
    return GetStepsCount() != 0 && Step >= 0 && Step <= FLastStep;
}

TStepLogSection* TKernelLogFile::FindStep(int Step)
{
    // try_emplace leaves a section that is already there as it is, so values that were set but not
    // yet saved survive.
    return HasStep(Step) ? &FSteps.try_emplace(Step, Step).first->second : nullptr;
}

void TKernelLogFile::RefreshStep(int Step)
{
    if (TStepLogSection* Section = FindStep(Step))
        Section->LoadFromLog(FFileName);
}

bool TKernelLogFile::SaveStep(int Step)
{
    TStepLogSection* Section = FindStep(Step);
    return Section && Section->SaveToLog(FFileName);
}

int TKernelLogFile::GetStepLeadNr(int Step)
{
    const TStepLogSection* Section = FindStep(Step);
    return Section ? Section->LeadNumber : -1;
}

bool TKernelLogFile::GetStepDoneWithLead(int Step)
{
    const TStepLogSection* Section = FindStep(Step);
    return Section && Section->DoneWithLead;
}

void TKernelLogFile::SetStepLeadNr(int Step, int Value)
{
    if (TStepLogSection* Section = FindStep(Step))
        Section->LeadNumber = Value;
}

void TKernelLogFile::SetStepDoneWithLead(int Step, bool Value)
{
    if (TStepLogSection* Section = FindStep(Step))
        Section->DoneWithLead = Value;
}

bool TKernelLogFile::AddStep(int Step, int LeadNumber, bool DoneWithLead)
{
    // Must be asked before the step is counted below, since it decides whether the count goes up.
    const bool IsNew = !HasStep(Step);
    TStepLogSection& Section = FSteps.try_emplace(Step, Step).first->second;
    Section.LeadNumber = LeadNumber;
    Section.DoneWithLead = DoneWithLead;
    // The section of the step is saved before the general one, so the count is not raised for a
    // step that couldn't be written.
    if (!Section.SaveToLog(FFileName))
        return false;
    if (!IsNew)
        return true;
    FLastStep = std::max(FLastStep, Step);
    // The comparison adds 1, or 0 once the count is the largest int, so it can't overflow.
    General.StepsCount += General.StepsCount < std::numeric_limits<int>::max();
    return SaveGeneral();
}

bool TKernelLogFile::RemoveAllSteps()
{
    const auto Erase = [](TIniFile& Log) {
        // Anchored at both ends: Step12 is erased, but a section such as StepInfo or Step1a stays.
        static const QRegularExpression StepName(R"(^Step\d+$)", QRegularExpression::CaseInsensitiveOption);
        for (const QString& Section : Log.Sections().filter(StepName))
            Log.EraseSection(Section);
    };
    // If the file can't be changed, the steps in memory stay too, so that both still agree.
    if (!ChangeLog(FFileName, Erase))
        return false;
    FSteps.clear();
    FLastStep = -1;
    General.StepsCount = 0;
    return SaveGeneral();
}

// --- Names

QString TKernelLogFile::CalcModeToStr(int Value)
{
    // The cast turns -1 into 255, which is beyond the table and gives an empty text.
    const auto Mode = std::uint8_t(Value);
    return Mode < std::size(CalcModeNames) ? CalcModeNames[Mode] : "";
}

TKernelCalcMode TKernelLogFile::StrToCalcMode(const QString& Value)
{
    // Unknown names, and an empty one, count as Classic, so the result doesn't show whether the
    // name was found.
    const auto Found = std::find(std::begin(CalcModeNames), std::end(CalcModeNames), Value);
    return Found == std::end(CalcModeNames) ? kcmClassic : TKernelCalcMode(Found - CalcModeNames);
}

QString TKernelLogFile::CalcTypeToStr(int Value)
{
    const auto Found = std::ranges::find(CalcTypeNames, TKernelCalcType(Value), &TCalcTypeName::Code);
    return Found == std::end(CalcTypeNames) ? "" : Found->Name;
}

TKernelCalcType TKernelLogFile::StrToCalcType(const QString& Value)
{
    const auto Found =
        std::ranges::find_if(CalcTypeNames, [&](const TCalcTypeName& Row) { return Value == Row.Name; });
    // No row has the code 0, so it tells an unknown name from the known ones.
    return Found == std::end(CalcTypeNames) ? 0 : Found->Code;
}
