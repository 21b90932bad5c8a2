/*
 * Turns a hit into the page of values for the hint box and, for soil with results, a Mohr diagram.
 * DescribeHit makes a THitDescriber for a single call; its Describe chooses one kind of page, adds
 * the current values and then asks for the diagram. The page must be started before a section of
 * results can be added to it. Results are read through ValueOf, where NaN stands for "no value"
 * and makes the row or the diagram drop out. HitQuantities lists what the tool has loaded
 * beforehand.
 */
#include "tools/hint/HitInformation.h"

#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "documents/VisualizationData.h"
#include "model/MaterialLookup.h"
#include "model/SoilStrength.h"
#include "project/OutputProjectManager.h"
#include "results/ResultDigits.h"
#include "results/ResultInfo.h"
#include "storage/quantities/PrincipalValues.h"
#include "tools/hint/MohrDiagram.h"

namespace {

// Decides about the extra sections of results and the diagram. The section of current values does
// not depend on it.
bool HasResults(const TDataModel& Model)
{
    return Model.CallType == catCalculationResults || Model.CallType == catCalculationResultsPhase ||
           Model.CallType == catPreviewIntermediateResults;
}

class THitDescriber
{
public:
    // FSoil is initialised with the help of FModel, so FModel has to stay declared before it. A
    // hit without a soil element looks up material number 0.
    THitDescriber(const TVisualizationData& Document, const THitData& Hit)
        : FDocument(Document), FModel(Document.DataModel()), FHit(Hit),
          FSoil(Document.ProjectManager().ResultData().SoilProperties(
              Hit.SoilElem ? FModel.ClusterOf(Hit.SoilElem).SoilMatNo() : 0))
    {
    }

    // Works once per object, because it moves FPage out.
    THitInformation Describe()
    {
        // The order of the tests matters, as a hit can carry several parts at once. A stress point
        // that also has its soil element gets the page of the stress point, with the element as a
        // row, and not the soil page.
        if (FHit.ComponentType == esNode && FHit.Node)
            AddNodePage();
        else if (FHit.StressPoint)
            AddStressPointPage(FHit.StressPoint.Number());
        else if (FHit.StructureStressPoint)
            AddStressPointPage(FHit.StructureStressPoint.ID());
        else if (FHit.IsSoilSide() && FHit.SoilElem)
            AddSoilPage();
        else if (FHit.Structure)
            AddStructurePage();
        else
            return {};
        // Each branch that gets here has called StartPage, so FPage is not null.
        AddResults(TranslateText("Current value"), ShownQuantities());
        const bool IsInSoil = FHit.SoilElem && (FHit.IsSoilSide() || FHit.ComponentType == esStressPoint);
        // The braces are evaluated from left to right, so the page is already gone when Diagram
        // runs. That is fine as long as Diagram does not use FPage.
        return {std::move(FPage), IsInSoil && HasResults(FModel) ? Diagram() : std::nullopt};
    }

private:
    // ---- Pages ----

    void AddNodePage()
    {
        TTreeNodeInfo& Section = StartPage(TranslateText("Node data"));
        Section.AddChild({TranslateText("Node number"), QString::number(FHit.Node.Number())});
        // If no quantity is shown, all_of is true and the rows for element and structure are left
        // out.
        if (HasResults(FModel) && !std::ranges::all_of(ShownQuantities(), IsStoredPerNode)) {
            if (FHit.SoilElem)
                AddElementNumber(Section);
            if (FHit.Structure)
                AddStructure(Section);
        }
        AddCoordinates(Section);
        // Relies on the order in which the calculation types are declared: calUpdatedMesh and
        // those before it get no displacements here.
        if (FModel.CalcInfo.CalculationType > calUpdatedMesh && HasResults(FModel))
            AddResults(TranslateText("Displacements"), FDocument.Is3D()
                                                           ? std::vector{ctUx, ctUy, ctUz, ctUtot}
                                                           : std::vector{ctUx, ctUy, ctUtot});
    }

    void AddStressPointPage(int Number)
    {
        TTreeNodeInfo& Section = StartPage(TranslateText("Stress point data"));
        Section.AddChild({TranslateText("Stress point number"), QString::number(Number)});
        if (FHit.SoilElem)
            AddElementNumber(Section);
        if (FHit.StructureStressPoint) // each structure numbers its own
            AddStructure(Section);
        AddCoordinates(Section);
        // The row of ctC drops out again in AddResults if the material is not of the Mohr-Coulomb
        // type.
        if (HasResults(FModel))
            AddResults(TranslateText("Stress point values"),
                       std::array{ctE, ctC, ctSigmaEffective1, ctSigmaEffective2, ctSigmaEffective3});
    }

    void AddSoilPage()
    {
        TTreeNodeInfo& Section = StartPage(TranslateText("Soil data"));
        AddElementNumber(Section);
        AddCoordinates(Section);
    }

    void AddStructurePage()
    {
        TTreeNodeInfo& Section = StartPage(TranslateText("Structure data"));
        AddStructure(Section);
        AddCoordinates(Section);
    }

    // ---- Rows ----

    std::vector<TContourType> ShownQuantities() const
    {
        // The order of the displayed contours is kept and becomes the order of the rows.
        std::vector<TContourType> Result;
        for (const TContourType Quantity : FDocument.DisplayManager().DisplayType().ScalarContours())
            std::ranges::copy(NumbersOf(Quantity), std::back_inserter(Result));
        return Result;
    }

    // Returns the first section.
    TTreeNodeInfo& StartPage(const QString& Title)
    {
        // Replaces FPage. Sections that AddResults adds later come after the one returned here.
        FPage = std::make_unique<TRootTreeNodeInfo>(
            Title, FDocument.ProjectManager().PrintContext(),
            TTreeColumns{.Printed = {150, 100, 50}, .Window = {200, 100, 50}, .Stretched = 2});
        return FPage->AddChild(QStringList{Title});
    }

    void AddElementNumber(TTreeNodeInfo& Section) const
    {
        Section.AddChild({TranslateText("Soil element number"), QString::number(FHit.SoilElem.Number())});
    }

    void AddStructure(TTreeNodeInfo& Section) const
    {
        Section.AddChild({TranslateText("Structure type"), CaptionOf(FHit.Structure->StructureType())});
        Section.AddChild({TranslateText("Structure number"), QString::number(FHit.Structure->ID)});
    }

    void AddCoordinates(TTreeNodeInfo& Section) const
    {
        const TSvkPoint Point = FDocument.Visualization().CoordAtHit(FHit, true);
        const double Coordinates[] = {Point.X, Point.Y, Point.Z};
        // A point picked on a face misses its plane by the precision of the scene's floats.
        const double ModelSize = FModel.Mesh.Bounds().Diagonal(), Noise = 1e-7 * ModelSize;
        for (int Axis = 0; Axis < (FDocument.Is3D() ? 3 : 2); ++Axis) {
            // Compared in model units, before the length factor is applied. With a diagonal of
            // 100, Noise is 1e-5: a coordinate of -3e-6 becomes 0, and one of 2e-5 stays as it is.
            const double Value = std::abs(Coordinates[Axis]) < Noise ? 0 : Coordinates[Axis];
            const double Factor = FDocument.LengthFactor();
            // Value and model size get the same factor, so both reach the formatting in the
            // displayed unit.
            Section.AddChild({QChar('X' + Axis), PlaceToMarkupText(Value * Factor, ModelSize * Factor),
                              FModel.GenInfo.UnitTypeToString(utDistance)},
                             {1, 2});
        }
    }

    // A section without rows is left out.
    void AddResults(const QString& Title, std::span<const TContourType> Quantities)
    {
        const TDisplayManager& Display = FDocument.DisplayManager();
        TTreeNodeInfo* Section = nullptr;
        for (const TContourType Quantity : Quantities) {
            // For other materials ctC is treated as having no value, even if the results contain
            // one.
            const double Value = Quantity != ctC || IsMohrCoulombType() ? ValueOf(Quantity) : NAN;
            if (std::isnan(Value))
                continue;
            if (!Section)
                Section = &FPage->AddChild(QStringList{Title});
            const bool HasOwnName = Quantity == ctStateParameter || Quantity == ctCalcParameter;
            Section->AddChild({HasOwnName ? Display.GetTitle() : CaptionOf(Quantity),
                               IsPlasticPointHistoryContourType(Quantity)
                                   ? ResultText(Quantity, nspStressPoint, Value)
                                   : ValueToMarkupText(FModel, Quantity, Value),
                               GetUnit(FModel, Quantity, Display.Parameter)},
                              {0, 1, 2});
        }
    }

    // What the step's files lack would read as 0.
    double ValueOf(TContourType Quantity) const
    {
        // NaN instead of 0 lets AddResults skip the row and Diagram tell a missing stress from a
        // stress of zero.
        return FDocument.ProjectManager().ResultData().IsContourTypePresent(Quantity)
                   ? FDocument.Visualization().GetHitDataContourTypeValues(Quantity, FHit)
                   : NAN;
    }

    // ---- Mohr's circles ----

    bool IsMohrCoulombType() const
    {
        // The material is tested first, so that MaterialIsJointedRock is not called with null.
        // Whatever is not excluded here counts as Mohr-Coulomb, and gets a row for ctC and a
        // straight choice of envelope from ReducedStrength.
        return FSoil.Material && !FSoil.IsMaterialModifiedCamClay && !FSoil.IsMaterialHoekBrown &&
               !MaterialIsJointedRock(FSoil.Material);
    }

    std::optional<TChart> Diagram() const
    {
        TMohrState State{ValueOf(ctSigmaEffective1), ValueOf(ctSigmaEffective2), ValueOf(ctSigmaEffective3)};
        // Without Sigma1 there is no chart at all. NaN in one of the other two is left to
        // MohrDiagram, which then returns the axes without any series.
        if (std::isnan(State.Sigma1))
            return {};
        // MohrDiagram needs all stresses in one unit, hence the factor on SoilPropSigCi: 50000
        // with a factor of 0.001 is passed as 50. A material of neither kind leaves the envelope
        // empty, and just the circles are drawn.
        if (FSoil.IsMaterialHoekBrown)
            State.Envelope = THoekBrownEnvelope{
                FSoil.SoilPropSigCi * FModel.GenInfo.GetConversionFactor(utStress), FSoil.SoilPropMi,
                FSoil.SoilPropGSI, FSoil.SoilPropDisturbance, FSoil.StrengthReduction};
        else if (IsMohrCoulombType())
            State.Envelope = FSoil.ReducedStrength(ValueOf(ctC));
        return MohrDiagram(State, FModel.GenInfo.UnitTypeToString(utStress));
    }

    // The document, the model and the hit are only referred to, so they must outlive the
    // describer.
    const TVisualizationData& FDocument;
    const TDataModel& FModel;
    const THitData& FHit;
    const TMaterialProperties FSoil; // without a material unless the hit has a soil element
    std::unique_ptr<TRootTreeNodeInfo> FPage;
};

} // namespace

// LoadResults in the hint tool passes this list on before a hit is described. A quantity that is
// still not present afterwards is no error, since ValueOf then gives NaN.
std::vector<TContourType> HitQuantities(const TVisualizationData& Document)
{
    if (!HasResults(Document.DataModel()))
        return {};
    return {ctUx, ctUy, ctUz, ctE, ctC, ctSigxxE};
}

THitInformation DescribeHit(const TVisualizationData& Document, const THitData& Hit)
{
    return THitDescriber(Document, Hit).Describe();
}
