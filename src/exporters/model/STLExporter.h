#pragma once

class QString;
class TDataModel;

// Writes the outer surface of the active soil of a 3D model, and its beams as thin tubes, as STL. The model's
// largest side becomes 10 units long, and its Y axis the file's Z axis. Soil is not connected across an
// interface, so both faces of one are written; they coincide, and a mesh checker may pair their edges
// wrongly.
class TSTLExporter
{
public:
    // Writes the binary form to Filename, and the text form beside it: "dam.stl" gives "damstla". Throws
    // EExport.
    static void Export(const TDataModel& Model, const QString& Filename);
};
