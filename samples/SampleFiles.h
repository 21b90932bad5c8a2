#pragma once

#include "core/RawVector.h"
#include "core/Tasks.h"
#include "samples/ClosedForm.h"
#include "samples/SampleStructures.h"
#include "storage/BlockWriter.h"

// What the writers of a sample project's files share.
struct TSampleFiles
{
    const TSampleModel& Model;
    const TSampleMesh& Mesh;
    const TSampleStructures& Structures;
    QString Stem; // folder and name of all files, without extension

    // What the program reads of a header: program, version, kind of calculation and version of the kernel.
    QByteArray Header(const char* Calculation = "PLAS") const
    {
        return QByteArray("SORVIK 9.10 ").append(Calculation).leftJustified(Model.Is3D() ? 23 : 39) +
               "Kernel 9.10.1\r\n";
    }
    bool Is3D() const { return Model.Is3D(); }
    TBlockWriter Create(const QString& Extension, const char* Calculation = "PLAS") const
    {
        return TBlockWriter(Stem + Extension, Header(Calculation), false);
    }

    void WriteStepFile(int Step) const;
    // Phase file, and the water file beside it.
    void WritePhaseFiles(const TSamplePhase& Phase) const;

    // Which soil and structures exist, and of what material.
    void WriteSwitches(TBlockWriter& Writer, const TSampleParts& Parts) const;
    // 3D: connectivities, which stand in the mesh and in every phase file.
    void WriteLoadPlaces(TBlockWriter& Writer) const;

private:
    void WriteSoilResults(TBlockWriter& Writer, const TClosedForm& Exact) const;
    void WriteStructureResults2D(TBlockWriter& Writer, const TClosedForm& Exact) const;
    void WriteStructureResults3D(TBlockWriter& Writer, const TClosedForm& Exact) const;
    void WriteLoads(TBlockWriter& Writer, const TSampleParts& Parts, double Share, bool IsApplied) const;
    void WriteWaterLoads(TBlockWriter& Writer, const TClosedForm& Exact, bool IsStepFile) const;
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
