#pragma once

#include <QString>

class TProjectDir;
struct TIOCommunicationData;

// Checks whether this program can read what another version wrote. Each check returns true if it can;
// otherwise ErrorMessage has the reason for the user.
class TCompatibilityChecker
{
public:
    static bool Check(const TProjectDir& ProjectDir, QString& ErrorMessage);
    static bool Check(const TIOCommunicationData& Request);

    enum TProduct { pUnsupported, p2D, p2DX, p3D };
    // A program whose file name contains one product reads no other. ProgramFile defaults to the running
    // program.
    static bool CheckProductVersion(TProduct Product, int Version, QString& ErrorMessage,
                                    const QString& ProgramFile = {});
};
