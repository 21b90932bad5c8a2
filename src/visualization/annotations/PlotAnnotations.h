#pragma once

#include "core/MulticastEvent.h"
#include "core/math/SvkPoint.h"
#include "model/phases/PlaceOfStep.h"
#include "render/scene/PickedItem.h"

#include <QString>

#include <memory>
#include <variant>
#include <vector>

class TDisplayManager;
class TMesh;
class TResultData;
class TStructureList;

// Labels, lines and distance measurements that the user places over a 2D view. The project has one list of
// them and each view another. The enumerations are stored by ordinal.

enum TAnnotationScope : std::uint8_t { asProject, asPhase, asStep };
enum TCaptionType : std::uint8_t { ctUserDefined, ctID, ctResultValue };
enum TContextType : std::uint8_t { ctSoilElement, ctStructuralElement };
enum TLineStyle : std::uint8_t { lsSolid, lsDashed };
enum TCapStyle : std::uint8_t { csNone, csArrow, csT };
enum class THorizontalAlignment : std::uint8_t { Left, Right, Center };
enum class TVerticalAlignment : std::uint8_t { Top, Bottom, Center };

// ---- Anchors ----

// Follows a node. The number is kept even if the loaded mesh has no such node.
struct TNodeAnnotationPoint
{
    int NodeNumber = 0;
    int LoadOrWell = -1; // the id of what the step has there, which others may lack

    static TNodeAnnotationPoint At(int NodeNumber, const TStructureList& Structures);
    bool operator==(const TNodeAnnotationPoint& Other) const { return NodeNumber == Other.NodeNumber; }
};
// Model coordinates, of the undeformed soil if the point hangs on that, or else fixed.
struct TStaticAnnotationPoint
{
    TSvkPoint Coord;
    bool IsOnSoil = false;
    bool operator==(const TStaticAnnotationPoint&) const = default;
};
using TAnnotationPoint = std::variant<std::monostate, TNodeAnnotationPoint, TStaticAnnotationPoint>;

// The index of the anchor's node; -1 for other anchors and for a node that is not in the mesh.
int AnchorNodeIndex(const TAnnotationPoint& Anchor, const TMesh& Mesh);
// False without an anchor and for a node that is not in the mesh.
bool IsAnchored(const TAnnotationPoint& Anchor, const TMesh& Mesh);

// ---- Annotations ----

class TPlotAnnotation
{
public:
    virtual ~TPlotAnnotation() = default;
    TPlotAnnotation& operator=(const TPlotAnnotation&) = delete;

    bool ViewSpecific = false; // belongs in the view's list, not the project's
    TAnnotationScope Scope = asProject;
    TPlaceOfStep ScopeID; // the step, or any one of the phase

    void SetScopeAndID(TAnnotationScope AScope, const TPlaceOfStep& AScopeID);
    bool IsShownIn(const TStep& Step, const TPhaseDataList& Phases) const;
    // False if one of its anchors has no position in this mesh; it is then kept, but not drawn.
    virtual bool CanBeDrawn(const TMesh& Mesh) const = 0;

    // The pick reference for its plot records; unique in the program. See TPlotAnnotationList::Find.
    const T3DElemSide& ElemSide() const { return FElemSide; }

    // The same kind with the same properties, and its own pick reference.
    virtual std::unique_ptr<TPlotAnnotation> Clone() const = 0;

protected:
    TPlotAnnotation();
    TPlotAnnotation(const TPlotAnnotation& Source);

private:
    T3DElemSide FElemSide;
};

class TLabelAnnotation final : public TPlotAnnotation
{
public:
    TCaptionType CaptionType = ctUserDefined;
    QString Caption;
    TAnnotationPoint Position;
    THorizontalAlignment HorizontalAlignment = THorizontalAlignment::Center;
    TVerticalAlignment VerticalAlignment = TVerticalAlignment::Center;
    // Of the text from the anchor: pixels of a usual window, which grow with the drawing.
    TSvkPoint StaticOffset;
    // The element that supplies the result value: the number of a soil element, or a structure's GlobalID.
    TContextType ContextType = ctSoilElement;
    int ContextID = 0;
    bool SmartPositioning = true;

    // The text to draw: the caption, "Node 17", or the value with its unit. The long form previews settings
    // that the label does not have yet.
    QString GetDisplayedCaption(const TResultData& Results, const TDisplayManager& DisplayManager) const;
    QString GetDisplayedCaption(TCaptionType ACaptionType, TContextType AContextType, int AContextID,
                                const TResultData& Results, const TDisplayManager& DisplayManager) const;
    // The displayed quantity at the anchor node. NaN if the step or the context element lacks it, or if the
    // context is no element of that node.
    double GetResultValue(const TResultData& Results, const TDisplayManager& DisplayManager) const;
    double GetResultValue(TContextType AContextType, int AContextID, const TResultData& Results,
                          const TDisplayManager& DisplayManager) const;

    bool CanBeDrawn(const TMesh& Mesh) const override;
    std::unique_ptr<TPlotAnnotation> Clone() const override;
};

class TLineAnnotation : public TPlotAnnotation
{
public:
    TAnnotationPoint StartPoint;
    TAnnotationPoint EndPoint;
    TLineStyle LineStyle = lsSolid;
    double Thickness = 3;
    TCapStyle StartCapStyle = csNone;
    TCapStyle EndCapStyle = csNone;

    bool CanBeDrawn(const TMesh& Mesh) const override;
    std::unique_ptr<TPlotAnnotation> Clone() const override;
};

// A line that also shows the distance between its ends.
class TMeasurementAnnotation final : public TLineAnnotation
{
public:
    std::unique_ptr<TPlotAnnotation> Clone() const override;
};

// Owns its annotations, in drawing order.
class TPlotAnnotationList
{
public:
    int Count() const { return static_cast<int>(FItems.size()); }
    TPlotAnnotation& operator[](int Index) const;
    auto begin() const { return FItems.begin(); }
    auto end() const { return FItems.end(); }
    // The annotation that was picked; null if it is not (or no longer) in this list.
    TPlotAnnotation* Find(const T3DElemSide& Picked) const;

    TPlotAnnotation& Add(std::unique_ptr<TPlotAnnotation> Annotation);
    // Takes the annotation out of the list; null if it is not in it.
    std::unique_ptr<TPlotAnnotation> Extract(const TPlotAnnotation& Annotation);
    void Clear();
    // Replaces the contents by clones.
    void Assign(const TPlotAnnotationList& Source);
    // After any of these. To edit an annotation, extract it and add it again.
    TMulticastEvent<> OnChanged;

private:
    std::vector<std::unique_ptr<TPlotAnnotation>> FItems;
};
