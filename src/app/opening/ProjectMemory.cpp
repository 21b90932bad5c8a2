#include "app/opening/ProjectMemory.h"

#include "app/opening/ProjectRequest.h"
#include "platform/Heap.h"
#include "platform/LargePages.h"
#include "storage/project/ProjectDir.h"

#include <QFileInfo>

void PrepareMemoryForMesh(qint64 MeshFileSize)
{
    if (MeshFileSize < LargeMeshFile)
        return;
    constexpr qint64 MostForPictures = 256 << 20; // they show the surface, which grows less than the mesh
    PrepareLargePages(3 * MeshFileSize);          // for the model and the results of one step
    PrepareHeap(std::min(3 * MeshFileSize, MostForPictures));
}

void PrepareMemoryForArguments(const QStringList& Arguments)
{
    try {
        if (const auto Request = TProjectRequest::FromArguments(Arguments))
            PrepareMemoryForMesh(QFileInfo(TProjectDir(Request->FileName).ZMS()).size());
    } catch (const ESvkException&) {
        // Opening the project reports it.
    }
}
