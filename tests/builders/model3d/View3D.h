/*
 * Opens a 3D sample in the model view and gives tests short switches for what is visible. The
 * switches change state only; a test calls Show or Rebuild afterwards to see the effect.
 */
#pragma once

#include "builders/model3d/VisualizationModel3D.h"
#include "tests/builders/TestView.h"

// A model view of a 3D sample, in any element type and size that the sample has.
struct TView3D : TBuilderView<TVisualizationModel3D>
{
    // FileOf has to be static, as it runs before the base is constructed.
    explicit TView3D(TSampleKind Kind, int NodesPerElement = 0, int NodeCount = 0)
        : TBuilderView(Kind, FileOf({Kind, NodeCount, NodesPerElement}))
    {
        Visibility.AutomaticStates.SetStateByClass(TEntityClass::StructureEntityAdapter, true);
    }

    void ShowPoints(bool Value)
    {
        Visibility.Visibilities.SetStateByClass(TEntityClass::NodeGroupEntity, Value);
        Visibility.Visibilities.SetStateByClass(TEntityClass::StressPointGroupEntity, Value);
    }
    void ShowStructures(bool Value)
    {
        Visibility.Visibilities.SetStateByClass(TEntityClass::StructureEntityAdapter, Value);
    }
    void ShowCluster(int Cluster, bool Value)
    {
        Visibility.Visibilities.SetStates(
            TLeafRange::Of(TEntityKind::SoilElem, Mesh.ElementsOfCluster(Cluster)), Value);
    }

    // Bound once, after the base has been constructed; the members refer to its state and hold no
    // copy of the mesh or legend.
    const TMesh& Mesh = Model().Mesh;
    TShownFlags Flags{Display.FlagManager()};
    TLegendData& Legend = Display.LegendData();

private:
    // Each is written once.
    static QString FileOf(const TSampleOptions& Sample)
    {
        // Lives until the program ends, and its destructor then removes the written projects.
        static const QTemporaryDir Folder;
        static std::map<QString, QString> Files;
        // Zero for both means the sample as it is, for which SampleFile has the path.
        if (Sample.NodesPerElement == 0 && Sample.NodeCount == 0)
            return SampleFile(Sample.Kind);
        const QString Name =
            QStringLiteral("%1-%2-%3").arg(Sample.Kind).arg(Sample.NodesPerElement).arg(Sample.NodeCount);
        // Views with the same kind, element type and size share one file.
        if (!Files.contains(Name))
            Files[Name] = WriteSampleProject(Folder.filePath(Name), Sample);
        return Files[Name];
    }
};
