#pragma once

#include "model/mesh/Mesh.h"
#include "samples/SampleModel.h"

// Meshes the soil of a sample along its clusters and structures, finer near the structures that ask for it.
// 2D: unstructured triangles. 3D: such triangles as a plan, extruded in layers that grow with the depth; for
// tetrahedra the layers are uneven and every prism is cut in its own way.
//
// Throws "ElType Not set" for a number of nodes that the sample's elements can't have.
TMesh MeshSoil(const TSampleModel& Model, const TSampleOptions& Options);
