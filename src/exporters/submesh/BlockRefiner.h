#pragma once

#include "platform/SvkException.h"

class TBinaryFile;
class TDataModel;
class TNewNodes;

// The project cannot be subdivided, or its files could not be replaced.
class ESubMesh : public ESvkException
{
    using ESvkException::ESvkException;
};

enum class TKernelFileKind { Input, Mesh, Phase, Water };

// Throws ESubMesh if the file has a block that names nodes or elements and that RefineBlocks would leave as
// it is, such as beams or anchors.
void CheckRefinable(const TBinaryFile& File);

// Rewrites the blocks of one file, in memory, for the subdivided mesh. The parts of an element follow each
// other, and chains stay chains. Throws ESubMesh for a block that does not fit the model.
void RefineBlocks(TBinaryFile& File, TKernelFileKind Kind, const TDataModel& Model, const TNewNodes& Nodes);
