/*
 * Turns a drawn sample into an older kind of project: the data files first, then the project file,
 * one stream of a compound file at a time. The bytes of a stream are gathered in a record, by
 * putting values at fixed offsets or adding them at the end. The width of the texts, the dimension
 * and the project type choose the layout.
 */
#include "samples/OlderProjects.h"

#include "platform/CompoundFileWriter.h"
#include "samples/files/SampleFiles.h"

#include <QBuffer>
#include <QFile>
#include <QtEndian>

namespace {

constexpr auto Comment = "Sample project: all results are closed-form solutions.";

// A packed record, zero where nothing is put.
struct TRecord : QByteArray
{
    explicit TRecord(qsizetype Size = 0) : QByteArray(Size, '\0') {}

    // The type of the value decides how many bytes are written, so callers cast where a field is
    // narrower than an int. The record must already reach to the end of the field.
    template <typename T> TRecord& Put(qsizetype Offset, T Value)
    {
        qToLittleEndian(Value, data() + Offset);
        return *this;
    }
    template <typename T> TRecord& Add(T Value)
    {
        append(sizeof Value, '\0');
        // The size is read after the growth: an int added to 19 bytes makes 23, and so goes to
        // offset 19.
        return Put(size() - qsizetype(sizeof Value), Value);
    }
    TRecord& PutClassicText(qsizetype Offset, const QByteArray& Text)
    {
        // The length has one byte, so a text has at most 255. Replacing as many bytes as the text
        // has leaves the offsets behind it unchanged.
        replace(Offset + 1, Text.size(), Text);
        return Put(Offset, std::uint8_t(Text.size()));
    }
    TRecord& AddWideTexts(const QStringList& Texts)
    {
        // The buffer appends to this record itself, so the texts follow the numbers already there.
        // Empty texts are written too, which keeps the later ones in their places.
        QBuffer Stream(this);
        Stream.open(QIODevice::Append);
        for (const QString& Text : Texts)
            WriteStreamString(Stream, Text);
        return *this;
    }
};

// Where a kind of phase record has its fields. The four step numbers follow each other.
struct TPhaseLayout
{
    int Size, Steps, CalcType, LoadInput, StartPhase;
};
// The classic size includes room for the texts, at 4 and 516. The wide sizes cover only the fixed
// part, behind which the texts are added.
constexpr TPhaseLayout ClassicPhase{1712, 772, 788, 796, 800}, WidePhase2D{942, 4, 18, 24, 28},
    WidePhase3D{948, 4, 20, 28, 36};

struct TProjectFileWriter
{
    const TOlderSampleInfo& Sample;
    const TSampleModel& Model;
    QString FileName;

    void Write(const QString& Path, const QByteArray& Bytes) const
    {
        WriteCompoundStream(FileName, Path, Bytes);
    }

    void WriteGeometry() const
    {
        Write("GEO/SVKLEVEL", TRecord().Add(1));
        if (Model.Is3D()) {
            Write("GEO/CONTENT", TRecord(11));
            Write("GEO/NUMSUBSEG", TRecord().Add(0));
        }
        if (!Sample.IsWide) {
            TRecord Record(960);
            // The title's length stands at 102 and its text from 103, so 50 bytes end at 152, just
            // before the comment at 153.
            Record.PutClassicText(102, QByteArray(Model.Title).left(50)).PutClassicText(153, Comment);
            Record.PutClassicText(862, "m").PutClassicText(878, "kN").PutClassicText(894, "day");
            Write("GEO/GENERAL", Record.PutClassicText(928, "K").PutClassicText(944, "t"));
        } else if (Model.Is3D()) {
            Write("GEO/W_GENERAL",
                  TRecord(32).AddWideTexts({"", "", Model.Title, Comment, "m", "kN", "day", "K", "t"}));
        } else {
            constexpr int Metre = 1, Kilonewton = 1, Day = 3;
            Write(
                "GEO/W_GENERAL",
                TRecord(19).Add(Metre).Add(Kilonewton).Add(Day).AddWideTexts({"", "", Model.Title, Comment}));
        }
    }

    QByteArray PhaseRecord(const TSamplePhase& Phase, int CalcType, int LoadInput) const
    {
        const TPhaseLayout& Layout = !Sample.IsWide ? ClassicPhase : Model.Is3D() ? WidePhase3D : WidePhase2D;
        // In a flow project the step numbers lie two bytes further, at 774 instead of 772.
        const int Steps = Layout.Steps + (Sample.ProjectType == ptSorvik2DFlow ? 2 : 0);
        TRecord Record(Layout.Size);
        Record.Put(0, Model.NumberOf(Phase)).Put(Layout.StartPhase, Phase.Parent);
        // Steps are stored in 16 bits, so they must stay below 65536. The first and third of the
        // four numbers are filled, the others remain zero.
        Record.Put(Steps, std::uint16_t(Phase.FirstStep)).Put(Steps + 4, std::uint16_t(Phase.LastStep));
        Record.Put(Layout.CalcType, CalcType).Put(Layout.LoadInput, LoadInput);
        return Sample.IsWide ? Record.AddWideTexts({Phase.Name, "", "OK"})
                             : Record.PutClassicText(4, Phase.Name).PutClassicText(516, "OK");
    }

    void WritePhase(const TSamplePhase& Phase) const
    {
        const int Number = Model.NumberOf(Phase);
        const QString Name = Number == 0 ? QString("Initial phase") : QString("Phase %1").arg(Number);
        if (Sample.ProjectType == ptSorvik3DVarmon) {
            constexpr int SteadyState = 1, Transient = 2;
            Write("BATCH/" + Name + "/W_Params",
                  PhaseRecord(Phase, Phase.Days > 0 ? Transient : SteadyState, 0));
            Write("BATCH/" + Name + "/Duration", TRecord().Add(Phase.Days));
            Write("BATCH/" + Name + "/W_DurationUnit", TRecord().AddWideTexts({"day"}));
            return;
        }
        Write((Sample.IsWide ? "BATCH/W_" : "BATCH/") + Name,
              PhaseRecord(Phase, Phase.CalcType, Phase.LoadInput));
        if (Sample.ProjectType == ptSorvik2DFlow) {
            constexpr int Calculated = 2;
            Write(Number == 0 ? QString("BATCH/Initial GWF") : QString("BATCH/GWF%1").arg(Number),
                  TRecord(75).Put(0, Phase.Days).Put(70, std::uint8_t(Phase.Days == 0)).Put(71, Calculated));
        }
    }

    // A constant demand of energy, in ground of one temperature.
    void WriteThermalConditions() const
    {
        constexpr int Energy = 1, TopAndBottom = 1;
        constexpr double Month = 30; // days
        // The first structure drawn has to be the heat pipe. Its heat per metre times its length
        // gives the demand: 50 over 20 m makes 1000.
        const TDrawnStructure& Pipe = Model.Structures.front();
        const double Demand = Pipe.Discharge * TSvkPoint::Distance(Pipe.From, Pipe.To);
        Write("BATCH/SysPhaseBC/BCType", TRecord().Add(Energy));
        Write("BATCH/SysPhaseBC/Energy/TimeStep", TRecord().Add(Month));
        // The literals set the widths: an int and two doubles make 20 bytes, and 0 in place of 0.
        // would shorten the stream by four.
        Write("BATCH/SysPhaseBC/Energy/TimeProfile", TRecord().Add(1).Add(0.).Add(Demand));
        Write("BATCH/EnvPhaseBC/BCType", TRecord().Add(TopAndBottom));
        Write("BATCH/EnvPhaseBC/TopAndBottom/Constant", TRecord().Add(std::uint8_t(true)));
        for (const char* Name : {"TempTop", "TempBottom"})
            Write(QString("BATCH/EnvPhaseBC/TopAndBottom/") + Name, TRecord().Add(Model.GroundTemperature));
    }
};

} // namespace

QString WriteOlderSampleProject(const QString& Folder, const TOlderSampleInfo& Sample, TSampleOptions Options,
                                const std::vector<double>& Workplanes)
{
    // The sample decides the kind, which has to be settled before the model and the mesh are made
    // from the options.
    Options.Kind = Sample.Drawing;
    const TSampleModel Model(Options.Kind);
    TSampleMesh Mesh(Model, Options);
    const TSampleStructures Structures(Mesh);
    TSampleFiles Files{Model, Mesh, Structures, CreateDataFolder(Folder, Sample.Name, Sample.ProjectType)};
    Files.HasOlderBlocks = true;
    Files.IsFlowProgram = Sample.ProjectType == ptSorvik2DFlow;
    if (Sample.ProjectType == ptSorvik3DKanvo)
        Files.Workplanes = Workplanes;
    Files.WriteAll(Options.StepCount);
    if (Model.Is3D())
        Files.WriteInformation(Files.Stem + ".OPI");

    const TProjectFileWriter Writer{Sample, Model,
                                    SampleProjectFile(Folder, Sample.Name, Sample.ProjectType)};
    // The streams are added one by one, so a project file left by an earlier run has to go before
    // the first of them.
    QFile::remove(Writer.FileName);
    Writer.WriteGeometry();
    Writer.Write("BATCH/FLAGS", TRecord().Add(0));
    for (const TSamplePhase& Phase : Model.Phases)
        Writer.WritePhase(Phase);
    if (Sample.ProjectType == ptSorvik3DVarmon)
        Writer.WriteThermalConditions();
    return Writer.FileName;
}
