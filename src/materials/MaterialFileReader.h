#pragma once

#include "core/EnumSet.h"
#include "materials/MaterialList.h"

class TBinaryFile;

enum TMaterialFileReaderSetting : std::uint8_t {
    frsDontReadGUIDs, // unless the list is cleared first
    frsIgnoreMaterialsWithAlreadyUsedUniqueIDs,
    frsDontSetNumberOfLoadCases,
    frsExpandLoadCases // the values of a material case become a set of their own
};
using TMaterialFileReaderSettings = TEnumSet<TMaterialFileReaderSetting, 4>;

// Reads the materials file that the calculation kernel wrote into a list:
//   TMaterialFileReader(FileName).Read(Materials, true, {frsExpandLoadCases});
class TMaterialFileReader
{
public:
    // Units are those of the stored values, for files that don't name theirs.
    explicit TMaterialFileReader(const QString& MaterialFileName, const TUnitConverter& Units = {});

    // A missing file adds nothing to the list. A damaged one throws EBinaryFile.
    void Read(TSvkMaterialList& Materials, bool ClearMaterials, TMaterialFileReaderSettings Settings = {});
    // The same for a file that is open already.
    void Read(const TBinaryFile& File, TSvkMaterialList& Materials, bool ClearMaterials,
              TMaterialFileReaderSettings Settings = {});

private:
    QString FMaterialFileName;
    TUnitConverter FStorageUnitConverter;
};
