/*
 * Stores forces as one array per field, in which an empty array stands for all zeros. Resize and
 * Keep therefore skip empty fields, and Edit fills one with zeros at its first use. A span from
 * Edit is invalid once the records are resized or rearranged.
 */
#include "model/structures/StructureForces.h"

void TStructureForces::Reset(int RecordCount)
{
    FRecordCount = RecordCount;
    // Swapping with an empty vector also frees the memory, which clear() would keep.
    for (std::vector<double>& Field : FFields)
        std::vector<double>().swap(Field);
}

void TStructureForces::Resize(int RecordCount)
{
    FRecordCount = RecordCount;
    for (std::vector<double>& Field : FFields)
        if (!Field.empty())
            Field.resize(RecordCount);
}

void TStructureForces::Keep(std::span<const int> Records)
{
    FRecordCount = int(Records.size());
    for (std::vector<double>& Field : FFields) {
        if (Field.empty())
            continue;
        std::vector<double> Kept;
        Kept.reserve(Records.size());
        // Each entry is an old record number and must be below the old count.
        for (const int Record : Records)
            Kept.push_back(Field[Record]);
        Field = std::move(Kept);
    }
}

TSvkPoint TStructureForces::GetVector(int Record, TForceField X) const
{
    return {Get(Record, X), Get(Record, TForceField(X + 1)), Get(Record, TForceField(X + 2))};
}

void TStructureForces::SetVector(int Record, TForceField X, const TSvkPoint& Value)
{
    Set(Record, X, Value.X);
    Set(Record, TForceField(X + 1), Value.Y);
    Set(Record, TForceField(X + 2), Value.Z);
}

std::span<double> TStructureForces::Edit(TForceField Field)
{
    if (!Has(Field))
        FFields[Field].resize(FRecordCount);
    return FFields[Field];
}
