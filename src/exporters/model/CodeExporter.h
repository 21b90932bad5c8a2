#pragma once

class QString;
class TOutputProjectManager;

// Writes the mesh of a project as a C++ source file. Linked into a program, that file adds a project to
// TCodeProjectList that rebuilds the mesh in memory, for tests that need no project files.
class TCodeExporter
{
public:
    static constexpr const char* Extension = ".cpp";

    // Throws EExport.
    static void Export(const QString& Filename, TOutputProjectManager& Project);
};
