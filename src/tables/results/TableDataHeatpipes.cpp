/*
 * Tabulates the enabled heat pipes from the pipe data of the model instead of from an entry of the
 * catalogue. CreateRows computes one THeatpipeRow per pipe, and CreateColumns then copies its
 * members into container columns, so it needs the rows first. The cells are plain stored numbers:
 * a change of step or units shows after the next build. Chain numbers link it together, as they
 * lead from a structure element to its place in the arrays of pipe data.
 */
#include "tables/results/TableDataHeatpipes.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "model/phases/DisplayUnits.h"
#include "project/OutputProjectManager.h"
#include "results/ResultPoint.h"

#include <QXmlStreamWriter>

namespace {

constexpr double NoValue = TResultPoint::NoValue;
// One kilowatt-hour is 1000 W for 3600 s, so 7.2e6 J reads as 2.
constexpr double JoulePerKWh = 3.6e6;

// In display units. What the files lack has no value.
struct THeatpipeRow
{
    int ChainNo = 0;
    double X = NoValue, Z = NoValue, YMin = NoValue, YMax = NoValue;
    double EnergyStep = NoValue, EnergyPhase = NoValue;
    double TIn = NoValue, TOut = NoValue, Grout = NoValue; // at the top, where it meets the heat pump
    double Length = NoValue, Power = NoValue, PowerPerLength = NoValue;
};

// The files list the nodes of a pipe from its top or from its foot.
const THeatpipeNodeTemp& AtTop(const TDataModel& Model, int Pipe)
{
    // Along and Nodes run in parallel: the temperatures at position i belong to the node listed at
    // position i.
    const THeatpipeTemp& Along = Model.VarmonData.HPTemp[Pipe];
    const TArrayOfInteger& Nodes = Model.VarmonData.MshHeatpipes[Pipe];
    const auto LevelOf = [&](const THeatpipeNodeTemp& Place) {
        // The position follows from the address of Place, so the lambda must receive the element
        // itself by reference and not a copy.
        const int Node = Model.Mesh.FindNode(Nodes[&Place - Along.data()]);
        const TSvkPoint Coord = Node < 0 ? TSvkPoint() : Model.Mesh.Coords()[Node];
        // A node that the mesh lacks sinks below the others and is chosen only if none of them is
        // found. The vertical axis is Y or Z, depending on the model.
        return Node < 0 ? -INFINITY : Model.GenInfo.IsYUP ? Coord.Y : Coord.Z;
    };
    // Along must not be empty, because the result is dereferenced. Levels of -20, -10 and 0 select
    // the third place, and the same levels in reverse select the first.
    return *std::ranges::max_element(Along, {}, LevelOf);
}

THeatpipeRow RowOf(const TDataModel& Model, const TStructure& FirstElement)
{
    const TVarmonData& Data = Model.VarmonData;
    const double LengthFactor = Model.GenInfo.GetConversionFactor(utDistance);
    // Chain numbers start at one, the arrays at zero: pipe 3 is found at index 2.
    const int Pipe = FirstElement.ChainNo - 1;
    const TSvkPoint Place = LengthFactor * Model.Mesh.UpdatedCoords()[FirstElement.FirstNode()];
    THeatpipeRow Row{.ChainNo = FirstElement.ChainNo, .X = Place.X, .Z = Place.Z};
    // The sources are tested one by one, as one can be missing while another is there. Cells
    // without a source keep NoValue.
    if (IsValidIndex(Pipe, int(Data.MshHPProps.size()))) {
        // Top and Bottom may come in either order: 0 and -50 give a YMin of -50 and a YMax of 0,
        // before conversion to display units.
        const auto [Low, High] = std::minmax(Data.MshHPProps[Pipe].Top, Data.MshHPProps[Pipe].Bottom);
        Row.YMin = LengthFactor * Low;
        Row.YMax = LengthFactor * High;
    }
    if (IsValidIndex(Pipe, int(Data.HPEnergy.size()))) {
        Row.EnergyStep = Data.HPEnergy[Pipe].Step / JoulePerKWh;
        Row.EnergyPhase = Data.HPEnergy[Pipe].Phase / JoulePerKWh;
    }
    if (Data.IsHeatpipeDataAvailable(Pipe)) {
        const THeatpipeNodeTemp& Top = AtTop(Model, Pipe);
        const TUnitConversion Temperature = ConversionOf(Model.GenInfo, utTemperature);
        Row.TIn = Temperature(Top.RefIn);
        Row.TOut = Temperature(Top.RefOut);
        Row.Grout = Temperature(Top.Grout);
    }
    // These three build on the members filled above and on one another, so their order matters.
    // With a YMin of -50 and a YMax of 0 the length is 50; an energy of 48 over a duration of 24
    // gives a power of 2, and 0.04 per unit of length.
    Row.Length = Row.YMax - Row.YMin;
    Row.Power = Row.EnergyStep / Data.StepDuration;
    Row.PowerPerLength = Row.Power / Row.Length;
    return Row;
}

class TTableConstructorStructureElementHeatpipeEnergyGain : public TTableConstructor
{
public:
    TTableConstructorStructureElementHeatpipeEnergyGain(const TResultData& Results, QString Caption)
        : TTableConstructor(Results), FCaption(std::move(Caption))
    {
    }

private:
    void SetTableCaption() override { TableManager().Caption = FCaption; }

    void CreateRows() override
    {
        // A pipe is a chain of elements, and the one that begins at the first node of the chain
        // speaks for the whole: its Enabled flag decides whether the pipe is listed, and its first
        // node gives X and Z.
        for (const TStructure& Element : DataModel().Structures.Items(fsHeatpipe))
            if (Element.Enabled && Element.FirstNode() == Element.FirstChainNode)
                FRows.push_back(RowOf(DataModel(), Element));
    }

    void CreateColumns() override
    {
        auto& Names = TableManager().AddColumn<TStringContainerColumn>(
            TranslateText("Heat pipe"), TFixedColumnFormatter(), TFixedColumnUserInterface());
        // Names and values are added in the order of FRows, which is what keeps the cells of a
        // pipe in one row.
        for (const THeatpipeRow& Row : FRows)
            Names.Add(FormatText(u"%s %d", CaptionOf(esHeatpipe), Row.ChainNo));

        const TGenInfo& Info = DataModel().GenInfo;
        const QString Length = Info.UnitTypeToString(utDistance).trimmed();
        AddValues(CaptionOf(ctX), Length, &THeatpipeRow::X);
        AddValues(CaptionOf(ctZ), Length, &THeatpipeRow::Z);
        AddValues(TranslateText("Y#_Min#"), Length, &THeatpipeRow::YMin);
        AddValues(TranslateText("Y#_Max#"), Length, &THeatpipeRow::YMax);
        AddValues(TranslateText("E#_Gained,Step#"), Info.UnitEnergy, &THeatpipeRow::EnergyStep);
        AddValues(TranslateText("E#_Gained,Phase#"), Info.UnitEnergy, &THeatpipeRow::EnergyPhase);
        AddValues(TranslateText("T#_In#"), Info.UnitTemp, &THeatpipeRow::TIn);
        AddValues(TranslateText("T#_Out#"), Info.UnitTemp, &THeatpipeRow::TOut);
        AddValues(TranslateText("Grout"), Info.UnitTemp, &THeatpipeRow::Grout);
        AddValues(TranslateText("Length"), Length, &THeatpipeRow::Length);
        AddValues(TranslateText("P#_Gained,Step#"), Info.UnitPower, &THeatpipeRow::Power);
        AddValues(TranslateText("P#_Gained,Step#"), Info.UnitPower + '/' + Length,
                  &THeatpipeRow::PowerPerLength);
    }

    // Value selects the member to list, so that one function serves the columns of numbers. The
    // values are already in display units; Unit is merely the label and converts nothing.
    void AddValues(const QString& Header, const QString& Unit, double THeatpipeRow::*Value)
    {
        auto Column = std::make_unique<TDoubleContainerColumn>(Header);
        Column->DataUnit = Unit;
        for (const THeatpipeRow& Row : FRows)
            Column->Add(Row.*Value);
        AddColumn(std::move(Column));
    }

    const QString FCaption;
    std::vector<THeatpipeRow> FRows;
};

} // namespace

TTableDataHeatpipes::TTableDataHeatpipes(TOutputProjectManager& ProjectManager)
    : TTableDataBase(ProjectManager)
{
    SetDisplayType(tdStructureNodes);
}

std::unique_ptr<TTableConstructor> TTableDataHeatpipes::CreateConstructor()
{
    // The table itself carries the short title. The call type and phase are added in Caption,
    // which describes the document.
    return std::make_unique<TTableConstructorStructureElementHeatpipeEnergyGain>(
        ProjectManager().ResultData(), TranslateText("Heat pipe overview"));
}

QString TTableDataHeatpipes::Caption() const
{
    return QStringList{CaptionOf(ProjectManager().CallType()),
                       EscapeMarkupText(ProjectManager().GetPhaseStepDescription()),
                       TranslateText("Heat pipe overview")}
        .join(", ");
}

void TTableDataHeatpipes::SaveToXML(QXmlStreamWriter& Writer) const
{
    // The hint is the whole of what is stored, and LoadFromXML accordingly reads nothing back.
    Writer.writeAttribute("Hint", "Heatpipe Table");
}
