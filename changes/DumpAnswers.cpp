/*
 * Opens one project and writes its answers through a TAnswerWriter, under keys that begin with
 * their kind, such as "menu|" or "plot|". DumpProject leads: it sets the writer's Phase, opens
 * that phase, and has DumpNumbers write result values and DumpModelView write menus and texts. The
 * phase opened first, that of the last existing step, also gets tables and pictures, and at the
 * end the other views and the project's information. TPlotDump does the work for all views,
 * whatever document it is given. Small templates at the top choose at compile time between the
 * ways in which revisions name a state parameter.
 */
#include "DumpTables.h"
#include "core/program/Toggles.h"
#include "documents/PlotOutput.h"
#include "documents/VisualizationDataModel.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/forces/VisualizationDataForces.h"
#include "documents/structures/VisualizationDataStructures.h"
#include "project/OutputProjectManager.h"
#include "project/ResultMenuData.h"
#include "results/ResultQuery.h"
#include "tables/results/TableDataModel.h"
#include "tables/results/TableDataStructures.h"

#include <QGuiApplication>
#include <QTemporaryDir>
#include <QXmlStreamWriter>

#include <clocale>
#include <cstdio>

// dump-answers PROJECT FOLDER: writes what the program answers about a project, for scripts/changes. It is
// also compiled with the sources of older revisions, so it uses only what seldom changes. All else belongs
// into compare-answers.

namespace {

// Older revisions know a state parameter by its position in the step's list.
using TParameter = decltype(TQueryOptions::Parameter);

// Where the query's parameter is an int, the position itself is passed on. Otherwise the parameter
// is looked up in the model's list, but only for ctStateParameter; another quantity gets an empty
// T. Model is a template argument so that the branch not taken need not compile.
template <typename T> T ParameterAt(const auto& Model, TContourType Quantity, int Position)
{
    if constexpr (std::is_same_v<T, int>)
        return Position;
    else
        return Quantity == ctStateParameter ? Model.StateParameters.At(Position) : T();
}

// The way back from a menu item to a position. An item without a parameter gives 0, just as the
// first parameter does, so callers add the position to a name only when it is above 0.
int PositionOfParameter(const auto& Item, const auto& Model)
{
    if constexpr (requires { Item.ParameterIndex; })
        return Item.ParameterIndex;
    else
        return Item.Parameter ? Model.StateParameters.PositionOf(Item.Parameter) : 0;
}

// Takes the first of four ways that compiles: assigning an index, setting an index, setting a
// parameter, assigning a parameter. It serves displays and tables alike, so a revision may use one
// way for the one and another for the other.
void ChooseParameter(auto& PlotOrTable, const auto& Item)
{
    if constexpr (requires { PlotOrTable.StateParameterIndex = Item.ParameterIndex; })
        PlotOrTable.StateParameterIndex = Item.ParameterIndex;
    else if constexpr (requires { PlotOrTable.SetStateParameterIndex(Item.ParameterIndex); })
        PlotOrTable.SetStateParameterIndex(Item.ParameterIndex);
    else if constexpr (requires { PlotOrTable.SetParameter(Item.Parameter); })
        PlotOrTable.SetParameter(Item.Parameter);
    else
        PlotOrTable.Parameter = Item.Parameter;
}

// Writes the values of one quantity, smoothed and not smoothed. Only nodes are asked for in both
// rounds; stress points and whole elements are written once, in the round without smoothing.
void DumpQuantity(const TResultData& Results, TContourType Quantity, int Position, TAnswerWriter& Answers)
{
    const TDataModel& Model = Results.Model();
    const TElementTraits& Element = Model.Mesh.ElementType();
    const auto Parameter = ParameterAt<TParameter>(Model, Quantity, Position);
    // Position 2 gives the identifier followed by 2, position 0 the bare identifier.
    const QString Name = IdentifierOf(Quantity) + (Position > 0 ? QString::number(Position) : "");
    for (const bool IsSmoothed : {true, false}) {
        const TResultQuery Query(Results, Quantity, {.IsSmoothed = IsSmoothed, .Parameter = Parameter});
        const auto Soil = [&](const char* Where, TNSPType Kind, int PerElement) {
            // One slot for each place of each element: 1000 elements with 6 nodes need 6000
            // values. The cast comes first so that the product is formed in size_t and cannot
            // overflow an int.
            std::vector<double> Values(std::size_t(Model.Mesh.ElementCount()) * PerElement);
            Query.ElementValues(Kind, 0, Values);
            Answers.Add(Name + '|' + Where, PerElement, Values);
        };
        Soil(IsSmoothed ? "nodes" : "nodes, not smoothed", nspNode, Element.NrNodes);
        if (!IsSmoothed) {
            Soil("stress points", nspStressPoint, Element.NrStressPoints);
            Soil("elements", nspSoilElement, 1);
        }
        // Structures are gathered by type, so that each list holds places of one sort and can be
        // asked for in one call.
        for (int Type = 0; Type < StructureTypeCount; ++Type) {
            std::vector<TResultEntity> Nodes, Points, Elements;
            for (const TStructure& Item : Model.Structures.Items(TStructureType(Type))) {
                for (int Local = 0; Local < Item.NodeCount; ++Local)
                    Nodes.push_back(TResultEntity::StructureNode(Item.GlobalID, Local));
                for (int Local = 0; Local < Item.NrStressPoints(); ++Local)
                    Points.push_back(TResultEntity::StructureStressPoint(Item.GlobalID, Local));
                Elements.push_back(TResultEntity::StructureElement(Item.GlobalID));
            }
            // The code below takes the first structure of the type and divides by the number of
            // elements, so neither may be reached with an empty list.
            if (Elements.empty())
                continue;
            // The number of the type keeps keys apart even where two structure types share an
            // element type.
            const QString Kind = IdentifierOf(Model.Structures.Items(TStructureType(Type))[0].ElementType()) +
                                 QString::number(Type);
            const auto Add = [&](const char* Where, const std::vector<TResultEntity>& Places) {
                std::vector<double> Values(Places.size());
                Query.Values(Places, Values);
                // Places per element are worked out from the totals: 3 elements with 5 nodes each
                // make 15 places, and 15 / 3 gives 5. This relies on all elements of a type having
                // equally many.
                Answers.Add(Name + '|' + Kind + Where, int(Places.size() / Elements.size()), Values);
            };
            Add(IsSmoothed ? " nodes" : " nodes, not smoothed", Nodes);
            if (!IsSmoothed) {
                Add(" stress points", Points);
                Add(" elements", Elements);
            }
        }
    }
}

// Goes through all contour types by number, and needs the phase to be open already. Results must
// be prepared for a quantity before DumpQuantity can ask for them.
void DumpNumbers(TOutputProjectManager& Project, TAnswerWriter& Answers)
{
    for (int Number = 0; Number < ContourTypeCount; ++Number) {
        const auto Quantity = TContourType(Number);
        try {
            // A refusal is only written down, and the values are dumped all the same. Only an
            // exception skips the quantity.
            if (!Project.PrepareResultData({Quantity}))
                Answers.Add("problem|" + IdentifierOf(Quantity), Project.Problems());
        } catch (const std::exception&) {
            continue; // no view can ask for it
        }
        // Three state parameters give the positions 0, 1 and 2. With none the loop below does not
        // run, while any other quantity is dumped once.
        const int Parameters =
            Quantity == ctStateParameter ? int(Project.DataModel().StateParameters.Descriptions.size()) : 1;
        for (int Position = 0; Position < Parameters; ++Position)
            DumpQuantity(Project.ResultData(), Quantity, Position, Answers);
    }
}

// All that the menus of a view offer, each with its own plot type, and each other plot type with the first
// quantity that offers it; pictures of them, or their texts only.
class TPlotDump
{
public:
    using TMakeTable = std::function<std::unique_ptr<TTableDataBase>(const TReportInformation& Entry)>;
    // Document and Answers are kept by reference and must outlive this object. Without MakeTable
    // the tables are left out, though their menu entries are still listed.
    TPlotDump(TVisualizationData& Document, const QString& Name, TAnswerWriter& Answers,
              const TMakeTable& MakeTable = {}, bool HasPictures = true)
        : FDocument(Document), FName(Name), FAnswers(Answers), FMakeTable(MakeTable),
          FHasPictures(HasPictures)
    {
    }

    // The order matters: the stored view is written before a menu entry changes the display, and
    // the flags come last because they stay switched on and would show in each later picture.
    void Dump(const TMenuVisibiltyData& Offered)
    {
        FDocument.UpdateScene();
        AddXml("stored view|" + FName, FDocument);
        Dump(BuildResultMenus(Offered), {});
        if (!FHasPictures)
            return;
        // With all that can be switched on: boundaries, fixities, axes, numbers ...
        for (int Flag = 1; Flag < GeometryFlagCount; ++Flag)
            FDocument.DisplayManager().FlagManager().AddGeometryFlag(TGeometryFlag(Flag));
        FDocument.UpdateScene();
        AddTitle(FName + ", everything");
        SavePicture(FName + ", everything");
    }

private:
    // SaveToXML writes into a stream that is already open, so an enclosing element is started
    // first; attributes would have no place without it. Trimming drops line breaks that the
    // formatting leaves at the ends.
    void AddXml(const QString& Key, const auto& Stored)
    {
        QByteArray Xml;
        QXmlStreamWriter Writer(&Xml);
        Writer.setAutoFormatting(true);
        Writer.writeStartElement("View");
        Stored.SaveToXML(Writer);
        Writer.writeEndElement();
        FAnswers.Add(Key, QString::fromUtf8(Xml.trimmed()));
    }

    // Walks the menu tree, submenus before the item's own entry. The path grows on the way down,
    // so an item B below A is written as "/A/B". Items without an entry only lend their caption to
    // the path.
    void Dump(const std::vector<TResultMenuItem>& Items, const QString& Menu)
    {
        for (const TResultMenuItem& Item : Items) {
            const QString Path = Menu + '/' + Item.Caption;
            Dump(Item.Items, Path);
            if (!Item.Entry)
                continue;
            const int Position = PositionOfParameter(Item, FDocument.DataModel());
            // For a view named "cut", entry 12 gives "cut, 12", and with the parameter at position
            // 2 "cut, 12.2".
            const QString Entry = FName + ", " + QString::number(Item.Entry->ID) +
                                  (Position > 0 ? '.' + QString::number(Position) : "");
            FAnswers.Add("menu|" + Entry, Path);
            if (Item.Entry->OutputType == otTable && FMakeTable) {
                const auto Table = FMakeTable(*Item.Entry);
                // The parameter must be chosen before Initialize, which fills the table.
                ChooseParameter(*Table, Item);
                Table->Initialize();
                DumpTable(Table->TableManager(), Entry, 3, FAnswers);
            }
            if (Item.Entry->OutputType != otImage)
                continue;
            // Shown first with ptNone. The plot type that the display reports afterwards counts as
            // seen, so it is not drawn again below.
            Show(Item, ptNone, Entry);
            TDisplayManager& Display = FDocument.DisplayManager();
            QStringList Names;
            // A copy, because Show sets the plot types of the same display again while this set is
            // being walked through.
            const TPlotTypes Types = Display.PlotTypeSet();
            Types.ForEach([&](TPlotType Type) { Names += IdentifierOf(Type); });
            FAnswers.Add("plot types|" + Entry, Names.join(' '));
            if (!FHasPictures)
                continue;
            // The bool serves as index, so a plot type already shown for a displacement is still
            // shown once for another quantity. The difference below is formed before the walk,
            // hence adding to Seen meanwhile does not disturb it. With A, B and C offered and A
            // seen, B and C are drawn now and none of them for the next such entry.
            TPlotTypes& Seen = FSeen[Display.IsDisplacement()];
            Seen.Include(Display.PlotType());
            (Types - Seen).ForEach([&](TPlotType Type) {
                Seen.Include(Type);
                Show(Item, Type, Entry + ' ' + IdentifierOf(Type));
            });
        }
    }

    // All choices are made first; Initialize and UpdateScene then bring the document up to them.
    // Title, legend and picture are taken only after that, or they would belong to the entry shown
    // before.
    void Show(const TResultMenuItem& Item, TPlotType PlotType, const QString& Name)
    {
        TDisplayManager& Display = FDocument.DisplayManager();
        Display.SetDisplayType(*Item.Entry);
        ChooseParameter(Display, Item);
        Display.SetPlotType(PlotType);
        Display.SetPlotTypes();
        FDocument.Initialize();
        FDocument.UpdateScene();

        AddTitle(Name);
        const TLegendData& Legend = Display.LegendData();
        // Six significant digits are kept, so 1234.5678 is written as 1234.57 and smaller
        // differences do not show.
        FAnswers.Add("legend|" + Name, QString("%1 to %2 %3 in %4, power %5, mode %6%7")
                                           .arg(Legend.MinValue(), 0, 'g', 6)
                                           .arg(Legend.MaxValue(), 0, 'g', 6)
                                           .arg(FDocument.GetUnitText())
                                           .arg(Legend.NumberIntervals())
                                           .arg(Legend.GetUnitExponent())
                                           .arg(int(Display.GetLegendMode()))
                                           .arg(Legend.Up() ? "" : ", reversed"));
        FAnswers.Add("description|" + Name, FDocument.DescriptionWithSubject());
        if (!FHasPictures)
            return;
        AddXml("stored settings|" + Name, Display);

        SavePicture(Name);
    }

    void AddTitle(const QString& Name)
    {
        // Trimming drops empty lines at both ends of the title; those in between stay.
        const TTitleTextArray Title = FDocument.DetermineTitleText();
        FAnswers.Add("title|" + Name, QStringList(Title.begin(), Title.end()).join('\n').trimmed());
    }

    void SavePicture(const QString& Name)
    {
        // Size and zoom are set anew for each picture, so that it does not depend on what was
        // drawn before.
        FDocument.PlotWorld().SetDrawingSize(600, 400);
        FDocument.PlotWorld().ResetZoom();
        PlotToBitmap(FDocument, {700, 500}, {.PrintFrame = false, .FontScaling = 80})
            .save(FAnswers.PictureFile("plot|" + Name));
    }

    TVisualizationData& FDocument;
    const QString FName;
    TAnswerWriter& FAnswers;
    const TMakeTable FMakeTable;
    const bool FHasPictures;
    // Plot types already shown, at 1 for displacements and at 0 for the rest. It belongs to one
    // TPlotDump, so each view starts with none seen.
    std::array<TPlotTypes, 2> FSeen;
};

// The project's own menu data, widened to images, tables and name-value pairs and set to the soil.
// DumpViews changes its copy further for cuts and structures.
TMenuVisibiltyData OfferedBy(const TOutputProjectManager& Project)
{
    TMenuVisibiltyData Offered = ResultMenuDataOf(Project);
    Offered.OutputTypes = {otImage, otTable, otNameValuePair};
    Offered.StructureTypeSet = {fsNone, fsSoil};
    return Offered;
}

void DumpModelView(TOutputProjectManager& Project, TAnswerWriter& Answers, bool IsLastPhase)
{
    TVisualizationDataModel Document(Project, nullptr, nullptr);
    Document.Initialize();
    // Stays empty for the other phases, which makes TPlotDump skip the tables. Pictures are left
    // out there by the last argument below.
    TPlotDump::TMakeTable MakeTable;
    if (IsLastPhase)
        MakeTable = [&](const TReportInformation& Entry) {
            return std::make_unique<TTableDataModel>(Project, std::nullopt, Entry);
        };
    TPlotDump(Document, "model", Answers, MakeTable, IsLastPhase).Dump(OfferedBy(Project));
}

void DumpViews(TOutputProjectManager& Project, TAnswerWriter& Answers)
{
    const TDataModel& Model = Project.DataModel();
    TMenuVisibiltyData Offered = OfferedBy(Project);
    const TSvkPoint Min = Model.Mesh.Bounds().Min, Max = Model.Mesh.Bounds().Max;
    // The cut runs along the diagonal of the model's bounds but stops short of both corners: with
    // bounds from 0 to 100 it goes from 3 to 90.
    const TSvkPoint Start = Min + 0.03 * (Max - Min), End = Min + 0.9 * (Max - Min);
    {
        // The braces end the life of the cut's document before the next document is made.
        const bool Is3D = Project.Is3D();
        TVisualizationDataCrossSection Document(
            Project, nullptr,
            Is3D ? CrossSectionPointsVertical(Start, End, Model.GenInfo.IsYUP, true)
                 : CrossSectionPoints2D(Start, End, false));
        Document.Initialize();
        // The menus depend on the kind of cut. It is set back to cstNone below because Offered is
        // used again for the structures.
        Offered.CSType = Document.CrossSectionType();
        TPlotDump(Document, "cut", Answers).Dump(Offered);
        Offered.CSType = cstNone;
    }
    if (Project.ProjectType() != ptSorvik2DFlow) {
        TVisualizationDataForces Document(Project, nullptr);
        Document.Initialize();
        TPlotDump(Document, "forces", Answers).Dump({}); // it has no menus of results
    }
    // A set, so each element type gets one document however many structures have it. Types that
    // occur only in disabled structures are left out.
    TModelComponentSet Kinds;
    Model.Structures.ForEach([&](const TStructure& Structure) {
        if (Structure.Enabled && Structure.ElementType() != esNone && Structure.ElementType() != esHingePoint)
            Kinds.Include(Structure.ElementType());
    });
    Kinds.ForEach([&](TElementType Kind) {
        TVisualizationDataStructures Document(Project, nullptr, TModelComponentSet{Kind}, std::nullopt);
        Document.Initialize();
        // Replaces the soil, or the kind before, so that the menus fit the structures of this
        // document.
        Offered.StructureTypeSet = ElementTypesToStructureTypes(Project.Is3D(), {Kind});
        // The function refers to Kind by reference, which is sound because Dump runs within the
        // same statement.
        TPlotDump(Document, IdentifierOf(Kind), Answers, [&](const TReportInformation& Entry) {
            return std::make_unique<TTableDataStructures>(Project, std::nullopt, TModelComponentSet{Kind},
                                                          Entry);
        }).Dump(Offered);
    });
}

void DumpProject(const QString& File, const QString& Folder)
{
    TOutputProjectManager Project(File, catCalculationResults);
    TAnswerWriter Answers(Folder);
    if (!Project.ReadProjectFile())
        throw std::runtime_error(Project.Problems().toStdString());
    if (!Project.InitializeProject(Project.ExistingSteps().back().Step))
        throw std::runtime_error(Project.Problems().toStdString());
    Project.RenderSettings().SetAAMode(aaNone); // it would take most of the time
    // The phase to which the last existing step belongs; it need not be the last in the list.
    const int LastPhase = Project.Phase();
    for (int Phase = 0; Phase < Project.PhaseList().Count(); ++Phase) {
        // Set before the phase is opened, so that a failure to open it is filed under its own
        // number.
        Answers.Phase = QString::number(Phase);
        if (Project.SetPhase(Phase) != ceNone) {
            Answers.Add("problem|phase", Project.Problems());
            continue;
        }
        DumpNumbers(Project, Answers);
        DumpModelView(Project, Answers, Phase == LastPhase);
    }
    Answers.Phase = QString::number(LastPhase);
    // The loop ends with whichever phase is last in the list, so the phase wanted for the views is
    // opened again.
    Project.SetPhase(LastPhase);
    DumpViews(Project, Answers);
    DumpInformation(Project, Answers);
}

} // namespace

// Returns 0 when all was written, 1 when the project failed with an exception, and 2 when
// arguments are missing.
int main(int ArgumentCount, char** Arguments)
{
    const QTemporaryDir Home; // neither sees nor changes the user's settings
    // Set before the application exists, so that nothing can have looked up the real folders yet.
    for (const char* Folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR"})
        qputenv(Folder, Home.path().toLocal8Bit());
    QLocale::setDefault(QLocale::c());
    const QGuiApplication Application(ArgumentCount, Arguments);
    // On Unix the application's constructor takes over the locale of the environment, so this has
    // to follow it. Otherwise a decimal comma could get into numbers that the C library reads or
    // writes.
    std::setlocale(LC_NUMERIC, "C");
    if (ArgumentCount < 3)
        return 2;
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", true); // for the older samples
    try {
        DumpProject(Arguments[1], Arguments[2]);
    } catch (const std::exception& Problem) {
        std::fprintf(stderr, "%s: %s\n", Arguments[1], Problem.what());
        return 1;
    }
    return 0;
}
