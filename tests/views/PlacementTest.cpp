/*
 * Writes sample projects again with other origins, sizes and units and checks that what the
 * program draws, says and stores still holds. WritePlacedSample makes the file in a temporary
 * folder, TView opens it, and a TView without a file shows the sample as it was drawn. Pictures
 * are compared by how much they differ, texts by whether two places or values can still be told
 * apart, and stored views by opening them in a project with another unit of length.
 */
#include "core/text/MarkupText.h"
#include "core/text/Xml.h"
#include "curves/CurveQuantities.h"
#include "documents/ModelView.h"
#include "project/views/CutCaption.h"
#include "storage/project/XmlListFile.h"
#include "support/PictureDifference.h"
#include "support/PlacedSample.h"
#include "support/ResultTables.h"
#include "tables/results/TableDataModel.h"
#include "tools/hint/HitInformation.h"

#include <QXmlStreamWriter>

#include <gtest/gtest.h>

#include <set>

// The same ground in a national grid, as large as a sample in the laboratory, and in other units.
// To look at the pictures, name a folder in SORVIK_GALLERY.

namespace {

constexpr TSvkPoint Grid{155000, 1200, 463000};
// Without field names the entries are name, size and origin. In the last one, 0.001 kN is 1e-6 MN
// and a square metre is 1e6 mm2, which gives the factor 1e-12.
constexpr TPlacement Placements[] = {{"grid", 1, Grid},
                                     {"thousandth", 0.001},
                                     {"tenfold", 10, Grid},
                                     {"thousandfold", 1000, Grid},
                                     {.Name = "newtons", .Force = 1000, .UnitForce = "N"},
                                     // what a thousandth kN/m2 is in MN/mm2
                                     {.Name = "small numbers", .Force = 1e-12, .UnitForce = "MN"}};

struct TShownPlot
{
    TContourType Quantity;
    TPlotType PlotType;
};
// Pictures are made in this order, and the test uses the position in this array to name the plot
// that differs.
constexpr TShownPlot Plots[] = {
    {ctUtot, ptNodeArrows}, {ctPActive, ptShadings}, {ctPrincipalEffectiveStress, ptPrincipalDirections}};

// Shows the plots one after the other and returns their pictures. With a gallery folder they are
// drawn twice as large, in the same proportions, and saved as well. The size is the same for the
// whole run, so the pictures of two views can be compared.
std::vector<QImage> PicturesOf(TView& View, const QString& Name)
{
    const QString Folder = qEnvironmentVariable("SORVIK_GALLERY");
    const QSize Size = Folder.isEmpty() ? QSize(500, 350) : QSize(1000, 700);
    std::vector<QImage> Pictures;
    for (const auto& [Quantity, PlotType] : Plots) {
        View.Show(Quantity, PlotType);
        // The drawing size is set before the zoom is reset, so that the reset starts from the size
        // of the picture.
        View.Document.PlotWorld().SetDrawingSize(Size.width(), Size.height());
        View.Document.PlotWorld().ResetZoom();
        Pictures.push_back(View.Document.Renderer().Picture(Size));
        if (!Folder.isEmpty())
            Pictures.back().save(QString("%1/%2-%3.png").arg(Folder, Name, IdentifierOf(PlotType)));
    }
    return Pictures;
}

// Looks through all coordinates and returns the index of the nearest node, the first one if
// several are equally near. The mesh must have nodes: for an empty one the result is 0, which is
// no valid index.
int NodeNear(const TMesh& Mesh, const TSvkPoint& P)
{
    const auto Distance = [&](const TSvkPoint& Coord) { return TSvkPoint::Distance(Coord, P); };
    return int(std::ranges::min_element(Mesh.Coords(), {}, Distance) - Mesh.Coords().begin());
}

TEST(Placement, TheSameGroundLooksTheSameAnywhereAndAtAnySize)
{
    for (const TSampleKindInfo& Sample : SampleKinds) {
        TView Original(Sample.Kind);
        // Drawn once for each sample and then compared with all its placements.
        const std::vector<QImage> Expected = PicturesOf(Original, Sample.Keyword);
        for (const TPlacement& Placement : Placements) {
            // Declared before the view, so the folder is removed after the view on its file is
            // gone. The other tests keep the same order.
            const QTemporaryDir Folder;
            const QString Name = QString("%1-%2").arg(Sample.Keyword, Placement.Name);
            SCOPED_TRACE(Name.toStdString());
            TView View(Sample.Kind, WritePlacedSample(Folder.path(), Sample.Kind, Placement));
            const std::vector<QImage> Pictures = PicturesOf(View, Name);
            for (std::size_t Plot = 0; Plot < Pictures.size(); ++Plot)
                EXPECT_LT(SeenDifference(Pictures[Plot], Expected[Plot]), 0.002)
                    << IdentifierOf(Plots[Plot].PlotType).toStdString();
        }
    }
}

// As in clay, and in projects that count in seconds.
TEST(Placement, SlowFlowHasArrowsInAnyUnitOfTime)
{
    std::vector<QImage> Pictures;
    // The two times are a factor of a million apart. Their pictures are compared with each other,
    // not with the sample as drawn.
    for (const double Time : {1e4, 1e10}) {
        const QTemporaryDir Folder;
        TView View(skDewatering, WritePlacedSample(Folder.path(), skDewatering, {.Time = Time}));
        View.Show(ctFlowField, ptStressPointArrows);
        View.Document.PlotWorld().SetDrawingSize(500, 350);
        View.Document.PlotWorld().ResetZoom();
        Pictures.push_back(View.Document.Renderer().Picture({500, 350}));
    }
    EXPECT_LT(SeenDifference(Pictures[0], Pictures[1]), 0.002);
}

// What a window says about two neighbouring nodes differs, wherever they are.
TEST(Placement, PlacesCanBeToldApartInEveryText)
{
    for (const TSampleKind Kind : {skFooting, skBlock, skWedges})
        for (const TPlacement& Placement : Placements) {
            SCOPED_TRACE(std::string(InfoOf(Kind).Keyword) + ' ' + Placement.Name);
            const QTemporaryDir Folder;
            TView View(Kind, WritePlacedSample(Folder.path(), Kind, Placement));
            View.Show(ctGWHead);
            // The sample as it was drawn. At takes a place in its coordinates and moves it along
            // with the placement, so the numbers below mean the same ground in every unit.
            const TSampleModel Drawn(Kind);
            const auto At = [&](double X, double V) {
                return Placement.Moved(Drawn, Drawn.Global({X, V, 0}));
            };

            // Builds the hit by hand instead of moving a mouse, for the node nearest to the place
            // at a depth of 20.
            const auto HintAt = [&](double X) {
                THitData Hit;
                Hit.ComponentType = esNode;
                Hit.Node = View.Mesh.Node(NodeNear(View.Mesh, At(X, -20)));
                return DescribeHit(View.Document, Hit).Page->ToString(MarkupToPlainText);
            };
            // Returns the first line that begins with the name and a tab, or an empty text if
            // there is none. The tab keeps a name from matching a longer one that begins alike.
            const auto RowOf = [](const QString& Page, const QString& Name) {
                for (const QString& Line : Page.split('\n'))
                    if (Line.trimmed().startsWith(Name + '\t'))
                        return Line.trimmed().toStdString();
                return std::string();
            };
            // The row has to exist before a comparison of its text can tell something.
            EXPECT_NE(RowOf(HintAt(0), "X"), "");
            EXPECT_NE(RowOf(HintAt(0), "X"), RowOf(HintAt(8), "X"));

            const TTitleTextArray Title = View.Document.DetermineTitleText();
            // Keeps what stands between the first equals sign and the first bracket after it: "a =
            // 1.25 m (b)" becomes " 1.25 m ". The two values themselves have to differ, not just
            // the words around them.
            EXPECT_NE(Title[1].section('=', 1).section('(', 0, 0),
                      Title[2].section('=', 1).section('(', 0, 0));

            const TDataModel& Model = View.Project->DataModel();
            // A 3D sample is cut by a horizontal plane, whose height is Y or Z depending on the
            // vertical axis. A 2D sample is cut along a line at that height, from 0 to 48.
            const auto CutAt = [&](double V) {
                const TSvkPoint From = At(0, V);
                const bool IsYUP = Model.GenInfo.IsYUP;
                return PlaceOfCut(Drawn.Is3D() ? CrossSectionPointsHorizontal(IsYUP, IsYUP ? From.Y : From.Z)
                                               : CrossSectionPoints2D(From, At(48, V), false),
                                  Model);
            };
            // The cuts are 0.1 apart as drawn, which is 0.0001 in the placement of a thousandth,
            // and the caption must still show it.
            EXPECT_NE(CutAt(-8), CutAt(-8.1));

            // Drops the text up to the first bracket, so the difference has to be in what follows
            // it.
            const auto CurvePointAt = [&](double X) {
                const TNode Node = View.Mesh.Node(NodeNear(View.Mesh, At(X, -20)));
                return DescriptionOf(Model, TNodeStressPoint(Node).ToCurvePoint())
                    .section('(', 1)
                    .toStdString();
            };
            EXPECT_NE(CurvePointAt(0), CurvePointAt(4));

            TTableDataModel Table(*View.Project, {}, ReportCatalogue()[riTableOfTotalDisplacements]);
            Table.Initialize();
            const TColumn& X = *FindColumn(Table, ctX);
            std::set<double> Values;
            std::set<QString> Texts;
            for (int Row = 0; Row < std::min(X.Count(), 500); ++Row) {
                // Brings the value back to the size as drawn and counts in tenths: with a size of
                // 0.001, 0.0123 becomes 123. Values that differ by less count as one.
                Values.insert(std::round(X.GetAsDouble(Row) / Placement.Size * 10));
                Texts.insert(X.GetAsString(Row));
            }
            // There may be more texts than values, since a text can be finer than a tenth. Fewer
            // would mean that two different places read the same.
            EXPECT_GE(Texts.size(), Values.size());
        }
}

// As a stored view keeps it, and opens it again in the project.
void StoreAndOpen(const TVisualizationDataBase& Stored, TVisualizationDataBase& Opened)
{
    const auto Write = [&](QXmlStreamWriter& Writer) {
        Writer.writeStartElement("View");
        Stored.SaveToXML(Writer);
        Writer.writeEndElement();
    };
    // The item is written with the unit of length of the project it comes from, and converted to
    // that of the opening project before it is parsed. Initialize follows the loading, so it works
    // with the stored settings.
    const QByteArray Item = WriteXmlItem(Write, Stored.ProjectManager().Places().UnitOfLength());
    Opened.LoadFromXML(TXmlNode::Parse(WithLengthsIn(Opened.ProjectManager().Places().UnitOfLength(), Item)));
    Opened.Initialize();
}

TEST(Placement, WhatWasStoredInMetresIsTheSameInMillimetres)
{
    const QTemporaryDir Folder;
    TView Metres(skFooting),
        Millimetres(skFooting,
                    WritePlacedSample(Folder.path(), skFooting, {.Size = 1000, .Origin = {}, .Unit = "mm"}));

    TTableDataModel Table(*Metres.Project, {}, ReportCatalogue()[riTableOfTotalDisplacements]),
        Other(*Millimetres.Project, {}, ReportCatalogue()[riTableOfTotalDisplacements]);
    // Other is left alone here, because StoreAndOpen initializes it after loading.
    Table.Initialize();
    TDoubleColumnFilter Filter(*FindColumn(Table, ctX));
    // Less than 20 in metres has to become less than 20000 in the other project to leave the same
    // number of rows.
    Filter.TestValue = 20;
    Filter.CompareType = fctLess;
    Table.TableManager().ApplyColumnFilter(Filter);
    // If the filter dropped no row, equal counts would prove nothing.
    ASSERT_LT(Table.TableManager().RowCount(), Table.TableManager().AllRowCount());
    StoreAndOpen(Table, Other);
    EXPECT_EQ(Other.TableManager().RowCount(), Table.TableManager().RowCount());

    Metres.Show(ctPrincipalEffectiveStress, ptPrincipalDirections);
    TScaleFactorManager& Scales = Metres.Display.ScaleFactors();
    // The group belongs to the plot on display, so it is asked for after Show.
    const TScaleGroup Group = Metres.Display.GetScaleGroup();
    Scales.SetScalingType(Group, stManualScaling);
    Scales.SetScaleFactorOfType(Group, stManualScaling, 0.02);
    StoreAndOpen(Metres.Document, Millimetres.Document); // its length per value would be another one
    EXPECT_EQ(Millimetres.Display.ScaleFactors().GetScalingType(Group), stAutoScaling);
}

} // namespace
