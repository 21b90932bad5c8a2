/*
 * Builds the tree that reports the bounds of the model and the size of its soil, as volumes in 3D
 * and areas in 2D. ClusterSizes adds up the elements per cluster once; the total and the list per
 * cluster both come from that result, so they agree. Numbers are converted to display units just
 * before they become text.
 */
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "tables/info/InfoBuilders.h"
#include "tables/info/InfoText.h"

#include <numeric>

namespace {

std::vector<double> ClusterSizes(const TDataModel& Model)
{
    const TMesh& Mesh = Model.Mesh;
    // One entry per cluster, starting at zero, so a cluster to which no element contributes is
    // still listed, with size 0.
    std::vector<double> Sizes(Model.Clusters.size());
    for (int Element = 0; Element < Mesh.ElementCount(); ++Element) {
        // In 3D every element counts, active or not, and its determinant is added unchanged. In 2D
        // only active elements count, which is why the title names the step there. A determinant
        // is halved to get the area: 12 adds 6.
        if (Model.GenInfo.Is3D)
            Sizes[Mesh.ClusterOf(Element)] += Mesh.Det(Element);
        else if (Mesh.IsActive(Element))
            Sizes[Mesh.ClusterOf(Element)] += Mesh.Element(Element).Det(Model.CalcInfo.UpdatedMesh) / 2;
    }
    return Sizes;
}

} // namespace

std::unique_ptr<TRootTreeNodeInfo> TAreaVolumeInfoBuilder::Build(TOutputProjectManager& Project)
{
    const TDataModel& Model = Project.DataModel();
    const TGenInfo& Info = Model.GenInfo;
    const bool Is3D = Info.Is3D;
    QStringList Title{Is3D ? TranslateText("Volume information") : TranslateText("Area information")};
    if (const QString Step = Project.GetPhaseStepDescription(); !Is3D && !Step.isEmpty())
        Title += Step; // of the active soil
    auto Root = std::make_unique<TRootTreeNodeInfo>(Title.join(", "), Project.PrintContext(),
                                                    TTreeColumns{.Printed = {300, 100, 50}});
    // The return type is a reference to the new node; a plain lambda would try to return a copy.
    const auto Add = [&](TTreeNodeInfo & Section, const QString& Caption, double Value,
                         TUnitType Unit) -> auto&
    {
        return Section.AddChild(
            {Caption, MarkupNumber(Value * Info.GetConversionFactor(Unit)), Info.UnitTypeToString(Unit)},
            {1, 2});
    };

    TTreeNodeInfo& Bounds = Root->AddChild({TranslateText("Bounds")});
    const double Length = Info.GetConversionFactor(utDistance);
    const auto AddCorner = [&](const TSvkPoint& Corner, const QStringList& Symbols) {
        const double Values[] = {Corner.X, Corner.Y, Corner.Z};
        // A 2D model leaves out the third value, so its Z bound does not appear.
        for (int Axis = 0; Axis < (Is3D ? 3 : 2); ++Axis)
            Bounds
                .AddChild({Symbols[Axis],
                           PlaceToMarkupText(Values[Axis] * Length, Model.Mesh.Bounds().Diagonal() * Length),
                           Info.UnitTypeToString(utDistance)},
                          {1, 2})
                .SetTextType(0, ttSorvik);
    };
    AddCorner(Model.Mesh.Bounds().Min,
              {TranslateText("Min_x#"), TranslateText("Min_y#"), TranslateText("Min_z#")});
    AddCorner(Model.Mesh.Bounds().Max,
              {TranslateText("Max_x#"), TranslateText("Max_y#"), TranslateText("Max_z#")});

    const TUnitType Unit = Is3D ? utVolume : utArea;
    const std::vector<double> Sizes = ClusterSizes(Model);
    // The sum starts from zero, so a model without clusters shows a total of 0.
    Add(Root->AddChild({Is3D ? TranslateText("Total volume") : TranslateText("Total area")}),
        TranslateText("Total"), std::reduce(Sizes.begin(), Sizes.end()), Unit);

    TTreeNodeInfo& Clusters =
        Root->AddChild({Is3D ? TranslateText("Volume per cluster") : TranslateText("Area per cluster")});
    // Sizes runs parallel to Model.Clusters, so one index serves both. Numbers shown start at 1:
    // in a ptSorvik3DKanvo project, ID 4 at index 6 reads "Cluster 5/7", elsewhere index 6 reads
    // "Cluster 7".
    for (int Index = 0; Index < std::ssize(Sizes); ++Index)
        Add(Clusters,
            Info.ProjectType == ptSorvik3DKanvo
                ? TranslateFormat("Cluster %d/%d", qint64(Model.Clusters[Index].ID) + 1, Index + 1)
                : TranslateFormat("Cluster %d", Index + 1),
            Sizes[Index], Unit);
    return Root;
}
