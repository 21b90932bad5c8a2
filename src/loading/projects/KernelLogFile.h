#pragma once

#include <QDateTime>
#include <QStringList>

#include <map>

class TIniFile;

enum TKernelCalcMode : std::uint8_t { kcmClassic, kcmAdvanced, kcmFlow };
using TKernelCalcType = std::uint16_t; // 0 is no known type

// One section of the kernel log. Every call reads the file again, because the kernel writes it meanwhile.
class TCustomLogSection
{
public:
    explicit TCustomLogSection(const QString& SectionName) : SectionName(SectionName) {}
    virtual ~TCustomLogSection() = default;

    QString SectionName;
    QDateTime DateTime; // of the last write, in local time; invalid if the section has none

    bool Exists(const QString& LogFileName) const;
    // False if the section's date can't be read. Missing keys, or a missing file, give the defaults.
    bool LoadFromLog(const QString& LogFileName);
    // Tries five times; on a worker thread a second apart.
    [[nodiscard]] bool SaveToLog(const QString& LogFileName);
    // Returns whether the section is still in the file.
    bool RemoveFromLog(const QString& LogFileName) const;

protected:
    virtual bool ReadFromLog(const TIniFile& Log);
    virtual void WriteToLog(TIniFile& Log);
};

// The state of the whole calculation.
class TGeneralLogSection : public TCustomLogSection
{
public:
    TGeneralLogSection() : TCustomLogSection("General") {}

    int Version = 0;
    QString CalcMode, CalcType; // names; see TKernelLogFile::StrToCalcMode and StrToCalcType
    int ErrorCode = -1;
    QString ErrorMsg;
    int StepsCount = 0;

    void Clear() { *this = {}; }
    // Returns its index, or -1 if the parameter is there already (case-insensitive).
    int AddErrorParam(const QString& Param);
    QString GetErrorParam(int Index) const { return FErrorParams.value(Index, "NO_PARAM"); }
    // All of them as the file has them: a|"b c".
    QString GetErrorParams() const;

protected:
    bool ReadFromLog(const TIniFile& Log) override;
    void WriteToLog(TIniFile& Log) override;

private:
    QStringList FErrorParams;
};

class TStepLogSection : public TCustomLogSection
{
public:
    explicit TStepLogSection(int Number) : TCustomLogSection(GetNumberedSectionName(Number)) {}
    static QString GetNumberedSectionName(int Number) { return QString::asprintf("Step%03d", Number); }

    int LeadNumber = -1;
    bool DoneWithLead = false;

protected:
    bool ReadFromLog(const TIniFile& Log) override;
    void WriteToLog(TIniFile& Log) override;
};

// The INI file in which the kernel notes its progress while it calculates (TProjectDir::LOG). Steps count
// from 0. The object knows those that the log had when it was created, and those added through it.
class TKernelLogFile
{
public:
    explicit TKernelLogFile(const QString& LogFileName);

    // --- The section "General". GetStepsCount and all calls about a step refresh it, so save changes first.
    TGeneralLogSection General;
    void RefreshGeneral() { General.LoadFromLog(FFileName); }
    [[nodiscard]] bool SaveGeneral() { return General.SaveToLog(FFileName); }
    int GetStepsCount();
    TKernelCalcMode CalcMode() const { return StrToCalcMode(General.CalcMode); }
    void SetCalcMode(TKernelCalcMode Value) { General.CalcMode = CalcModeToStr(Value); }

    // --- Steps. Their values are in memory: RefreshStep reads them and SaveStep writes them.
    void RefreshStep(int Step);
    [[nodiscard]] bool SaveStep(int Step);
    int GetStepLeadNr(int Step); // -1 without such a step
    bool GetStepDoneWithLead(int Step);
    void SetStepLeadNr(int Step, int Value);
    void SetStepDoneWithLead(int Step, bool Value);
    // Writes the step, and counts it if it is new.
    [[nodiscard]] bool AddStep(int Step, int LeadNumber, bool DoneWithLead);
    [[nodiscard]] bool RemoveAllSteps();

    // --- Names, case-sensitive. An unknown number has the empty name; an unknown name gives kcmClassic or 0.
    static QString CalcModeToStr(int Value);
    static TKernelCalcMode StrToCalcMode(const QString& Value);
    static QString CalcTypeToStr(int Value);
    static TKernelCalcType StrToCalcType(const QString& Value);

private:
    bool HasStep(int Step);
    // Null without such a step.
    TStepLogSection* FindStep(int Step);

    QString FFileName;
    int FLastStep = -1;
    std::map<int, TStepLogSection> FSteps; // created on first use: the count may be damaged
};
