#include "app/opening/ProjectMemory.h"

#include "app/opening/ProjectRequest.h"
#include "platform/Heap.h"
#include "platform/LargePages.h"
#include "storage/project/ProjectDir.h"

#include <QFileInfo>

void PrepareMemoryForMesh(qint64 MeshFileSize)
{
    constexpr qint64 AnyPicture = 128 << 20, MostPictures = 256 << 20; // they show only the surface
    PrepareLargePages(3 * MeshFileSize); // for the model and the results of one step
    PrepareHeap(std::min(AnyPicture + 2 * MeshFileSize, MostPictures));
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
