#pragma once

#include "core/math/SvkPoint.h"
#include "model/structures/StructureIdentity.h"

#include <QStringList>

#include <array>
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

class QXmlStreamWriter;
class TDataModel;
class TPhaseDataList;
class TXmlNode;
struct TStructure;

// Where a numbered thing lies in the model. Files store it beside the number, because another mesh has other
// numbers. Files without places hold numbers of the present mesh.
struct TPlaceInModel
{
    QString Mesh{};     // the fingerprint of the mesh that the number belongs to
    TSvkPoint At{};     // undeformed, in storage units
    TSvkPoint Middle{}; // of the element that it is a part of: tells apart what lies at the same point
    int ChainNo = 0;    // of a structure
    // The fingerprint of all structures of its kind. Removing one changes the numbers of those behind it.
    QString Structures{};

    // Appends attributes to the element that was just opened.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // Empty if the element has no place, or a malformed one.
    static TPlaceInModel FromXML(const TXmlNode& Element);
};

// A step as its phase and its position there, since another calculation may need more steps. The last step of
// a phase stays the last.
struct TPlaceOfStep
{
    int Phase = -1;   // ID; -1: unknown
    int Position = 0; // from the first step of the phase
    bool IsLast = false;

    TPlaceOfStep() = default;
    TPlaceOfStep(const TPhaseDataList& Phases, int Step);
    // -1 if the phase or the step is gone.
    int Find(const TPhaseDataList& Phases) const;

    // Appends attributes to the element that was just opened.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // From the element's attributes; unknown if it has none.
    static TPlaceOfStep FromXML(const std::function<QString(QStringView Name)>& Attribute);
    // The number of the step in the present calculation, or -1. An element without place holds the number.
    static int StepFromXML(const TXmlNode& Element, int StoredStep, const TPhaseDataList& Phases);
};

// The places of a model's nodes, elements and structures, and what lies at a place that was stored with
// another mesh. Finding takes one pass over the mesh. It lives no longer than one file is read or written.
class TModelPlaces
{
public:
    // Without phases, a step is only a number.
    TModelPlaces(const TDataModel& Model, const TPhaseDataList* Phases = nullptr)
        : FModel(Model), FPhases(Phases)
    {
    }

    const TDataModel& Model() const { return FModel; }
    const TPhaseDataList* Phases() const { return FPhases; }
    double UnitOfLength() const; // of all places, in metres
    // The fingerprint of the mesh file's nodes and elements, the same in every step.
    const QString& Mesh() const;
    // The same for the structures of a kind, in the loaded step.
    const QString& StructuresOf(TStructureType Type) const;
    // Whether numbers that were stored with the place mean nothing in this mesh.
    bool IsOfOtherMesh(const TPlaceInModel& Place) const;

    // --- Places. Things are indices in the mesh.
    TPlaceInModel OfNode(int Node) const;
    TPlaceInModel OfStressPoint(int StressPoint) const;
    TPlaceInModel OfElement(int Element) const;
    TPlaceInModel OfStructure(const TStructure& Structure) const; // its middle
    TPlaceInModel OfStructure(const TStructure& Structure, const TSvkPoint& At) const;
    // Of StructuresOfSteps: the loaded step need not have it.
    TPlaceInModel OfStructure(const TStructureIdentity& Structure, const TSvkPoint& At) const;
    // The reverse. Nothing for another kind, in another mesh, and for an older place: look for it there.
    std::optional<TStructureIdentity> OfStep(TStructureType Type, int Position,
                                             const TPlaceInModel& Place) const;

    // --- What is there now, also if it is inactive; -1 or null where the model has nothing. Each such miss
    // counts in TLostPlaces.
    int FindNode(const TPlaceInModel& Place) const;
    int FindSoilNode(const TSvkPoint& Point) const;
    // In the same cluster as the place.
    int FindStressPoint(const TPlaceInModel& Place) const;
    int FindElement(const TPlaceInModel& Place) const;
    // In the mesh that the place belongs to, it is the same element, and not one beside it.
    const TStructure* FindStructure(TStructureType Type, const TPlaceInModel& Place) const;
    // All elements of the structure there, in the order of their kind.
    std::vector<const TStructure*> FindChain(TStructureType Type, const TPlaceInModel& Place) const;

    // --- A choice of soil or structures. In another mesh it holds whole clusters, or whole chains: those of
    // which it held a part. What is new there is chosen if most of the rest is, and what is gone is no loss.
    using TIsChosen = std::function<bool(int Index)>;
    // Both write children of the open element. Structures are ids.
    void SaveClustersToXML(QXmlStreamWriter& Writer, const TIsChosen& IsElementChosen) const;
    void SaveChainsToXML(QXmlStreamWriter& Writer, const TIsChosen& IsStructureChosen) const;
    // One value per element, and one per id.
    std::vector<std::uint8_t> ElementsFromXML(const TXmlNode& Parent) const;
    std::vector<std::uint8_t> StructuresFromXML(const TXmlNode& Parent) const;

private:
    int FirstElementAt(int Node) const;
    int NearestNode(const TPlaceInModel& Place, bool IsInSoil) const;
    int ElementAt(const TPlaceInModel& Place) const;
    const TStructure* StructureAt(TStructureType Type, const TPlaceInModel& Place) const;

    const TDataModel& FModel;
    const TPhaseDataList* FPhases;
    mutable QString FMesh;
    mutable std::array<QString, StructureTypeCount> FStructures;
    mutable std::vector<std::int32_t> FFirstElements; // per node; -1 for one of structures alone
};

// Things in one of the user's files whose places the model no longer has. They stay there, as the file has
// them, until the user deletes them.
struct TLostItems
{
    QStringList Names{};
    std::vector<QByteArray> Items{};

    void Add(const QString& Name, const QByteArray& Item)
    {
        Names += Name;
        Items.push_back(Item);
    }
};

// Counts the stored things that have lost their place in the model while it exists, for one notice about all
// of them. Main thread only.
class TLostPlaces
{
public:
    TLostPlaces() : FBefore(FCount), FIsWithinAnother(std::exchange(FExists, true)) {}
    ~TLostPlaces() { FExists = FIsWithinAnother; }
    Q_DISABLE_COPY_MOVE(TLostPlaces)

    int Count() const { return FCount - FBefore; }
    // For the user. Empty if nothing was lost, or if the one around this one will say it.
    QString Message() const;
    // The same with the names of the things. Empty if this user has read it, so that it does not come at
    // every opening.
    static QString FirstMessage(const QString& Mesh, const QStringList& Names);
    // The user has been told about those so far: the one around this one need not say it.
    void SetReported() { FCount = FBefore; }
    static void Add() { ++FCount; }

private:
    static inline int FCount = 0;
    static inline bool FExists = false;
    int FBefore;
    bool FIsWithinAnother;
};
