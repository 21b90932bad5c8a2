/*
 * Works out which display flags a type of project offers. Two tables pair a flag with a test of
 * the project type, and OfferedIn collects the flags whose test passes. A flag without a row is
 * not offered in any project.
 */
#include "visualization/settings/OfferedFlags.h"

namespace {

bool Everywhere(TProjectType)
{
    return true;
}

bool In2D(TProjectType Type)
{
    return InfoOf(Type).Is2D;
}

bool InComplete(TProjectType Type)
{
    return Type == ptSorvik3DComplete;
}

bool InLayered(TProjectType Type)
{
    return !In2D(Type) && Type != ptSorvik3DComplete && Type != ptSorvik3DMerla;
}

// The type is a template argument because a row holds a plain function pointer, which can carry no
// value of its own.
template <TProjectType Type> bool ExceptIn(TProjectType Other)
{
    return Other != Type;
}

template <typename TFlag> struct TOfferedFlag
{
    TFlag Flag;
    // The default lets a row name a flag alone.
    bool (*IsOffered)(TProjectType) = Everywhere;
};

constexpr TOfferedFlag<TViewFlag> ViewFlagRows[] = {{vfAxes}, {vfLegend}, {vfTitle}, {vfRulers, In2D}};

constexpr TOfferedFlag<TGeometryFlag> GeometryFlagRows[] = {
    {gfElementContours},
    {gfElementDeformationContours, ExceptIn<ptSorvik3DVarmon>},
    {gfMaterials},
    {gfClusterContours},
    {gfPhreaticSurface, ExceptIn<ptSorvik3DVarmon>},
    {gfFrostLine, In2D},
    {gfFixities},
    {gfHinge, InComplete},
    {gfFrames, InComplete},
    {gfInputNodes, In2D},
    {gfStructureAxes},
    {gfSelectionLabels},

    {gfNodeNumbers},
    {gfStressPointNumbers},
    {gfElementNumbers},
    {gfClusterNumbers},
    {gfClusterSubClusterNumbers, InLayered},
    {gfMaterialNumbers},
    {gfStructureMaterialNumbers, In2D}, // in 3D, gfMaterialNumbers shows them
    {gfGroupClusters, ExceptIn<ptSorvik3DComplete>},

    {gfCSElementContours, [](TProjectType Type) { return !In2D(Type); }},
    {gfStructuresInCrossSection},
    {gfWholeStructuresInCrossSection, [](TProjectType Type) { return !In2D(Type); }},
};

// The rows are taken as a reference to the array itself, so the loop knows its length and both
// tables share one function.
template <typename TSet, typename TRows> TSet OfferedIn(TProjectType Type, const TRows& Rows)
{
    TSet Offered;
    for (const auto& [Flag, IsOffered] : Rows)
        if (IsOffered(Type))
            Offered.Include(Flag);
    return Offered;
}

} // namespace

TGeometryFlagSet OfferedGeometryFlags(TProjectType ProjectType)
{
    return OfferedIn<TGeometryFlagSet>(ProjectType, GeometryFlagRows);
}

TViewFlagSet OfferedViewFlags(TProjectType ProjectType)
{
    return OfferedIn<TViewFlagSet>(ProjectType, ViewFlagRows);
}
