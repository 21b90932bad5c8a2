#pragma once

#include <QString>

#include <cstdint>
#include <functional>

struct TSampleModel;

// Complete calculated projects, made in code: a project file and the folder beside it with mesh, materials,
// phases, steps and results as the calculation kernel writes them. Every number in them is a closed form:
// SampleModel.h describes what was drawn and calculated, ClosedForm.h returns the results at any point and
// step.

enum TSampleKind : std::uint8_t {
    skFooting,     // 2D: footing beside a deep excavation behind an anchored wall
    skSlope,       // 2D: cutting for a canal, with a phreatic line and then with water in it
    skBlock,       // 3D, tetrahedra: the footing and excavation; Z is up
    skWedges,      // 3D, wedges: the same; Y is up
    skTank,        // axisymmetric: pile rows, load systems, hardening soils, consolidation over time
    skTunnel,      // 2D: circular lining, hinges, a user-defined soil, an earthquake
    skDewatering,  // 2D: wells, a drain, every kind of flow boundary, heat flow with frost
    skPiles,       // 3D, tetrahedra: piles, connections, water loads, drains, vibration
    skHeatPipes,   // 3D, wedges: two heat pipes cool the ground
    skSoftGround,  // 2D: a dock in soft ground, whose last phase is on an updated mesh
    skSoftGround3D // 3D, tetrahedra: the same; Z is up
};

// What is fixed for a kind of sample.
struct TSampleKindInfo
{
    TSampleKind Kind;
    const char* Keyword; // on the command line
    const char* Name;    // of the project's files
    bool Is3D;
    int NodesPerElement; // by default
};
// All kinds, in their order.
inline constexpr TSampleKindInfo SampleKinds[] = {
    {skFooting, "2d", "Footing", false, 15},
    {skSlope, "slope", "Canal", false, 6},
    {skBlock, "3d", "Footing3D", true, 10},
    {skWedges, "wedge", "FootingWedges", true, 15},
    {skTank, "tank", "Tank", false, 15},
    {skTunnel, "tunnel", "Tunnel", false, 15},
    {skDewatering, "dewatering", "Dewatering", false, 6},
    {skPiles, "piles", "Quay", true, 10},
    {skHeatPipes, "heatpipes", "HeatPipes", true, 15},
    {skSoftGround, "softground", "SoftGround", false, 15},
    {skSoftGround3D, "softground3d", "SoftGround3D", true, 10},
};
constexpr const TSampleKindInfo& InfoOf(TSampleKind Kind)
{
    return SampleKinds[Kind];
}

struct TSampleOptions
{
    TSampleKind Kind = skFooting;
    // The mesh gets about as many nodes; 0 is the smallest.
    std::int64_t NodeCount = 0;
    // Triangles have 3, 6 or 15 nodes, tetrahedra 4 or 10, wedges 15; 0 is the kind's default.
    int NodesPerElement = 0;
    // So many step files, the last ones; 0 is all, but only two above half a million nodes.
    int StepCount = 0;
    // The same results in the blocks of older kernels, without model-explorer files.
    bool HasOlderBlocks = false;
    // Other than 0: the nodes and elements have other numbers, in no order.
    std::uint32_t Numbering = 0;
    // Other than 0: as rough as a real calculation. Results jump between neighbouring elements, and files
    // grow with the iterations of their step. Another number is another calculation.
    std::uint32_t Roughness = 0;
    // What the user has changed in the input program since the project was drawn.
    std::function<void(TSampleModel&)> Edit{};
};

// Writes the project into the folder, which is created if necessary, and returns the project file.
QString WriteSampleProject(const QString& Folder, const TSampleOptions& Options = {});
