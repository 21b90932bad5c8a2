#pragma once

#include "core/RawVector.h"
#include "core/tasks/Tasks.h"
#include "samples/ClosedForm.h"
#include "samples/mesh/SampleStructures.h"
#include "storage/blocks/BlockWriter.h"

// The data folder of a sample project: mesh, phases and steps. Files that know nothing of the mesh are
// written in SampleProject.cpp.
struct TSampleFiles
{
    const TSampleModel& Model;
    const TSampleMesh& Mesh;
    const TSampleStructures& Structures;
    QString Stem; // folder and name of all files, without extension

    bool Is3D() const { return Model.Is3D(); }
    // Phase and step files name their kind of calculation in the header.
    TBlockWriter Create(const QString& Extension, const TSamplePhase* Phase = nullptr) const
    {
        const char* Calculation = Phase && Phase->Parent < 0 ? "MENU"
                                  : Phase && Phase->Days > 0 ? "CONS"
                                                             : "PLAS";
        // What the program reads of it: program, version, kind of calculation and version of the kernel.
        const QByteArray Header =
            QByteArray("SORVIK 9.10 ").append(Calculation).leftJustified(Is3D() ? 23 : 39) +
            "Kernel 9.10.1\r\n";
        return TBlockWriter(Stem + Extension, Header, false);
    }

    // What the input program and the mesh generator leave (SampleMeshFiles.cpp).
    void WriteMeshFiles() const;
    // What was drawn for a phase, and its water levels (SamplePhaseFiles.cpp).
    void WritePhaseFile(const TSamplePhase& Phase) const;
    void WriteWaterFile(const TSamplePhase& Phase) const;
    // All results of a step (SampleResults.cpp).
    void WriteStepFile(int Step) const;

private:
    void WriteCoords(TBlockWriter& Writer) const;
    void WriteInput2D() const;
    void WriteMesh2D() const;
    void WriteInput3D() const;
    void WriteMesh3D() const;

    // Which soil and structures exist, and of what material: in the mesh, in phases and in steps.
    void WriteSwitches(TBlockWriter& Writer, const TSampleParts& Parts) const;
    // 3D: connectivities, which stand in the mesh and in every phase file.
    void WriteLoadPlaces(TBlockWriter& Writer) const;
    void WriteLoads(TBlockWriter& Writer, const TSampleParts& Parts, double Share, bool IsApplied) const;
    void WriteWaterLoads(TBlockWriter& Writer, const TClosedForm& Exact, bool IsStepFile) const;

    void WriteSoilResults(TBlockWriter& Writer, const TClosedForm& Exact) const;
    void WriteStructureResults2D(TBlockWriter& Writer, const TClosedForm& Exact) const;
    void WriteStructureResults3D(TBlockWriter& Writer, const TClosedForm& Exact) const;
};

// Some values at each of many places, in the order of the places (xyxy...) or of the values (xx..yy..).
enum TTableOrder { toByPlace, toByValue };
template <typename F>
TRawVector<double> Tabulate(std::int64_t PlaceCount, TTableOrder Order, const F& ValuesAt)
{
    constexpr std::int64_t Count = std::tuple_size_v<decltype(ValuesAt(0))>;
    TRawVector<double> Result(std::size_t(PlaceCount * Count));
    ParallelFor(PlaceCount, [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Place = First; Place < End; ++Place) {
            const auto Values = ValuesAt(Place);
            for (std::int64_t Index = 0; Index < Count; ++Index)
                Result[Order == toByPlace ? Place * Count + Index : Index * PlaceCount + Place] =
                    Values[Index];
        }
    });
    return Result;
}

// Vectors as the files of the project's dimension have them.
template <typename F> TRawVector<double> Vectors(bool Is3D, std::int64_t PlaceCount, const F& VectorAt)
{
    if (Is3D)
        return Tabulate(PlaceCount, toByPlace, [&](std::int64_t Place) {
            const TSvkPoint V = VectorAt(Place);
            return std::array{V.X, V.Y, V.Z};
        });
    return Tabulate(PlaceCount, toByPlace, [&](std::int64_t Place) {
        const TSvkPoint V = VectorAt(Place);
        return std::array{V.X, V.Y};
    });
}
