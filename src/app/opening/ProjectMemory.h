#pragma once

#include <QStringList>

// Gets the memory that a project will need ready in the background. Call it as soon as the size of the mesh
// file is known.
void PrepareMemoryForMesh(qint64 MeshFileSize);
// The same for the project that the program is started with.
void PrepareMemoryForArguments(const QStringList& Arguments);

// A smaller mesh, up to about 150,000 nodes, is there before the user has seen an empty window.
inline constexpr qint64 LargeMeshFile = 8 << 20;
