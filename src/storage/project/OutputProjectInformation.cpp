/*
 * Loads and saves the project information as an ini file, with one section for the project and one
 * numbered section per phase. Both directions go through the same VisitFields lists, which pair
 * each key with its field; TReader or TWriter decides which way the value moves. A field added to
 * such a list is therefore both read and written.
 */
#include "storage/project/OutputProjectInformation.h"

#include "platform/IniFile.h"
#include "platform/ProjectFs.h"

#include <algorithm>
#include <concepts>
#include <utility>

namespace {
// The keys of both kinds of section, once for reading and writing.
template <typename F> void VisitFields(auto& Project, F Visit) requires requires
{
    // Picks the overload: the project has a Title and no ID, a phase an ID and no Title.
    Project.Title;
}
{
    Visit("Description", Project.Title);
    Visit("Version", Project.Version);
    Visit("GravityDirection", Project.GravityDirection);
    Visit("Comment", Project.Comment);
    Visit("PreviewFile", Project.PreviewFile);
    Visit("UnitLength", Project.UnitLength);
    Visit("UnitForce", Project.UnitForce);
    Visit("UnitTime", Project.UnitTime);
    Visit("UnitMass", Project.UnitMass);
    Visit("UnitTemperature", Project.UnitTemperature);
}

template <typename F> void VisitFields(auto& Phase, F Visit) requires requires
{
    Phase.ID;
}
{
    Visit("ID", Phase.ID);
    Visit("PreviousPhase", Phase.PreviousPhase);
    Visit("Description", Phase.Description);
    Visit("PreviewFile", Phase.PreviewFile);
    Visit("CalcType", Phase.CalcType);
    Visit("LoadInput", Phase.LoadInput);
    Visit("PorePressureType", Phase.PorePressureType);
    Visit("CalcStatus", Phase.CalcStatus);
    Visit("StartStep", Phase.StartStep);
    Visit("EndStep", Phase.EndStep);
    Visit("LogInfo", Phase.LogInfo);
}

struct TReader
{
    const TIniFile& File;
    QString Section;

    void operator()(const char* Key, QString& Text) const { Text = File.ReadString(Section, Key, Text); }
    void operator()(const char* Key, QByteArray& Bytes) const { Bytes = File.ReadBinary(Section, Key); }
    void operator()(const char* Key, std::integral auto& Number) const
    {
        using TNumber = std::remove_reference_t<decltype(Number)>;
        // A number that does not fit the field is dropped and the field keeps its value. For
        // CalcStatus, 300 leaves 255, where a plain cast would give 44.
        if (const int Value = File.ReadInteger(Section, Key, Number); std::in_range<TNumber>(Value))
            Number = TNumber(Value);
    }
};

struct TWriter
{
    TIniFile& File;
    QString Section;

    void operator()(const char* Key, const QString& Text) const { File.WriteString(Section, Key, Text); }
    void operator()(const char* Key, const QByteArray& Bytes) const { File.WriteBinary(Section, Key, Bytes); }
    void operator()(const char* Key, std::integral auto Number) const
    {
        File.WriteInteger(Section, Key, Number);
    }
};

constexpr auto ProjectSection = "Project";

// Numbered by position in PhaseList from 0, not by ID, so that Save leaves no gap at which Load
// would stop.
QString PhaseSection(std::size_t Index)
{
    return QString("Phase%1").arg(Index);
}
} // namespace

bool TOutputProjectInformation::Load(const QString& OPIFilename)
{
    const QString FileName = ProjectFs::Find(OPIFilename);
    if (FileName.isEmpty())
        return false;
    TIniFile File;
    try {
        File = TIniFile::Load(FileName);
    } catch (const EIniFile&) {
        return false;
    }
    // The last way to fail. The reset follows it, so that a failed load keeps the old contents and
    // a successful one does not append to the old phases.
    if (!File.HasSection(ProjectSection))
        return false;

    *this = {};
    VisitFields(ProjectInformation, TReader{File, ProjectSection});
    // Ends at the first missing number: with Phase0, Phase1 and Phase3, two phases are loaded.
    for (std::size_t Index = 0; File.HasSection(PhaseSection(Index)); ++Index) {
        TOPIPhase Phase;
        // Set before the visit, as the value that stays when the section has no ID.
        Phase.ID = int(Index);
        VisitFields(Phase, TReader{File, PhaseSection(Index)});
        // Tests the key, not the text, so that a description left empty stays empty. The name uses
        // the ID just read: Phase2 with ID 7 becomes "Phase 7".
        if (!File.HasKey(PhaseSection(Index), "Description"))
            Phase.Description = QString("Phase %1").arg(Phase.ID);
        Phase.StartStep = std::max(Phase.StartStep, -1);
        Phase.EndStep = std::max(Phase.EndStep, -1);
        PhaseList.push_back(std::move(Phase));
    }
    return true;
}

void TOutputProjectInformation::Save(const QString& OPIFilename) const
{
    TIniFile File;
    VisitFields(ProjectInformation, TWriter{File, ProjectSection});
    for (std::size_t Index = 0; Index < PhaseList.size(); ++Index)
        VisitFields(PhaseList[Index], TWriter{File, PhaseSection(Index)});
    File.Save(OPIFilename);
}
