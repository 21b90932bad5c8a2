#pragma once

#include "core/text/Letters.h"
#include "crosssections/CutQuery.h"

#include <memory>

// What a cut's owner shows: decides what Build cuts and what IsEmpty looks at.
enum TCSDataMode : std::uint8_t { csdmSoil, csdmStructure, csdmBoth };

// The range of positions along the normal in which a cut meets active soil, and where it is now.
struct TCutBorders
{
    double Min = 0;
    double Max = 0;
    double Current = 0;
};

// The quantities to compute at the points of a cut; ctNone for those that are not wanted.
struct TCutQuantities
{
    std::array<TContourType, 3> Scalars{ctNone, ctNone, ctNone};
    std::array<TContourType, 3> VectorComponents{ctNone, ctNone, ctNone};
    TQueryOptions Options;
};

// One value per point of the cut (TCrossSectionSoilElem::PointIndex); empty where nothing was wanted.
struct TCutValues
{
    std::array<std::vector<double>, 3> Scalars;
    std::vector<TSvkPoint> Vectors; // a component that was not wanted is 0
};

// A plane or line through a model, with the soil and structures that it cuts:
//
//   const auto Cut = TBaseCrossSection::CreateFromCSPoints(Model, Number, Points, csdmSoil);
//   const TSoilCut& Soil = Cut->BuildCrossSectionList();
//   const std::vector<double> Values = Cut->Query(Results, ctUy).Values(Soil);
//
// Changing the cut or the step leaves the lists as they are until they are built again. Points that define no
// cut in this model give empty lists. The model must outlive the cut. Not thread-safe.
class TBaseCrossSection
{
public:
    TBaseCrossSection(const TDataModel& Model, int Number, const TCrossSectionPoints& Points,
                      TCSDataMode Mode = csdmSoil);
    virtual ~TBaseCrossSection() = default;
    Q_DISABLE_COPY_MOVE(TBaseCrossSection)

    static std::unique_ptr<TBaseCrossSection> CreateFromCSPoints(const TDataModel& Model, int Number,
                                                                 const TCrossSectionPoints& Points,
                                                                 TCSDataMode Mode);

    // --- For the document that owns it. The cut keeps its address, so a builder can refer to it.
    // Copies number and points.
    void Assign(const TBaseCrossSection& Source);
    // The elements "Layers", "LayerDistance", "CSNumber" and "CSPoints". A window takes another number if
    // that one is in use.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // Without "CSPoints" the points stay. Throws ECrossSection for a type that does not fit the project.
    void LoadFromXML(const TXmlNode& Root);

    // --- Its name
    int CrossSectionNumber() const { return FCrossSectionNumber; }
    void SetCrossSectionNumber(int Number) { FCrossSectionNumber = Number; }
    QString ID() const { return LettersOf(FCrossSectionNumber); } // "A"

    // --- Where it lies
    const TCrossSectionPoints& GetCSPoints() const { return FPoints; }
    void SetCSPoints(const TCrossSectionPoints& Points) { FPoints = Points; }
    TCrossSectionType CrossSectionType() const { return FPoints.CSType; }
    void SetStartPoint(const TSvkPoint& Point) { FPoints.P1 = Point; }
    void SetEndPoint(const TSvkPoint& Point) { FPoints.P2 = Point; }
    bool IsInfinite() const { return FPoints.IsInfinite; }
    void SetIsInfinite(bool Value) { FPoints.IsInfinite = Value; }

    // Nothing if the points define no cut; then Normal and Gamma are 0 and Outline is empty.
    std::optional<TCutFrame> Frame() const { return TCutFrame::Of(FPoints, FModel); }
    TSvkPoint Normal() const { return Frame().value_or(TCutFrame()).Normal; }
    double Gamma() const { return Frame().value_or(TCutFrame()).Gamma(); }
    // What the model views draw: two ends or four corners of each layer, see TCutFrame::Outline.
    std::vector<std::vector<TSvkPoint>> Outlines() const;

    // Moves the points along the normal. A distance that is not finite is ignored.
    void Move(double Distance);
    // Without active soil all three are the present position. One pass over the mesh.
    TCutBorders GetBorders() const;

    // --- Layers: copies of the cut at every whole multiple of a distance, within the borders
    static constexpr int MaxSlices = 20; // a smaller distance than the range by this is raised
    bool MultiLayer() const { return FPoints.Layers.IsOn; }
    void SetMultiLayer(bool Value) { FPoints.Layers.IsOn = Value; }
    double LayerDistance() const { return FPoints.Layers.Distance; }
    void SetLayerDistance(double Distance) { FPoints.Layers.Distance = Distance; }
    // In the direction of the normal; the cut alone unless MultiLayer.
    std::vector<TCutFrame> Layers() const;
    // The same as cuts of their own. The points need not define a cut.
    std::vector<TCrossSectionPoints> PointsOfLayers() const;

    // --- What it cuts
    // Cuts again only if the cut, the active soil or its materials changed, so call it before every use.
    const TSoilCut& BuildCrossSectionList();
    const TSoilCut& CrossSectionSoilElemList() const { return FSoilCut; }
    // Changes whenever the soil is cut again: the key for what is derived from the geometry.
    std::uint64_t Revision() const { return FRevision; }

    const TCrossSectionStructureList& BuildStructureList(const TStructureList& Structures,
                                                         const TIsStructureWanted& IsWanted = {});
    const TCrossSectionStructureList& CSStructureList() const { return FCSStructureList; }

    // Builds the lists of the data mode.
    void Build();
    // Whether the cut met no soil; in csdmStructure, no structure.
    bool IsEmpty() const { return FMode == csdmStructure ? FCSStructureList.empty() : FSoilCut.Count() == 0; }

    // --- Values. The results must belong to the cut's model.
    TCutQuery Query(const TResultData& Results, TContourType Quantity, const TQueryOptions& Options) const;
    // Builds the soil list first.
    TCutValues CalculateValuesForCrossSectionSoilElemList(const TResultData& Results,
                                                          const TCutQuantities& Quantities);

private:
    // All that the soil list depends on.
    struct TSoilKey
    {
        TCrossSectionPoints Points;
        std::vector<std::uint64_t> ActiveElements; // one bit each
        std::vector<int> Soils;                    // per cluster: ContinuityKey
        int MovedBy;                               // the step that has its own mesh; else -1
        bool operator==(const TSoilKey&) const = default;
    };

    const TDataModel& FModel;
    int FCrossSectionNumber;
    TCrossSectionPoints FPoints;
    TCSDataMode FMode;

    std::optional<TSoilKey> FSoilKey;
    TSoilCut FSoilCut;
    std::uint64_t FRevision = 0;
    TCrossSectionStructureList FCSStructureList;
};

// --- Cuts of the soil by their own arguments

class THorizontalMeshCrossSection : public TBaseCrossSection
{
public:
    THorizontalMeshCrossSection(const TDataModel& Model, bool IsYUP, double Height, int Number)
        : TBaseCrossSection(Model, Number, CrossSectionPointsHorizontal(IsYUP, Height))
    {
    }
};

class TVerticalCrossSection : public TBaseCrossSection
{
public:
    TVerticalCrossSection(const TDataModel& Model, bool IsInfinite, bool IsYUP, const TSvkPoint& P1,
                          const TSvkPoint& P2, int Number)
        : TBaseCrossSection(Model, Number, CrossSectionPointsVertical(P1, P2, IsYUP, IsInfinite))
    {
    }
};

class TFreeMeshCrossSection : public TBaseCrossSection
{
public:
    TFreeMeshCrossSection(const TDataModel& Model, const TSvkPoint& P1, const TSvkPoint& P2,
                          const TSvkPoint& P3, int Number)
        : TBaseCrossSection(Model, Number, CrossSectionPointsFree(P1, P2, P3))
    {
    }
};

// A 2D or 3D line, as the mesh is.
class TCrossSectionLine : public TBaseCrossSection
{
public:
    TCrossSectionLine(const TDataModel& Model, bool IsInfinite, const TSvkPoint& P1, const TSvkPoint& P2,
                      int Number)
        : TBaseCrossSection(Model, Number,
                            Model.Mesh.ElementType().Is3D() ? CrossSectionPoints3DLine(P1, P2, IsInfinite)
                                                            : CrossSectionPoints2D(P1, P2, IsInfinite))
    {
    }
};
