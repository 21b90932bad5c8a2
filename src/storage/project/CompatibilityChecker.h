#pragma once

#include <QString>

class TProjectDir;
struct TIOCommunicationData;

// Whether this program can read what another version wrote. Each question answers true when it can; otherwise
// ErrorMessage tells the user why.
class TCompatibilityChecker
{
public:
    static bool Check(const TProjectDir& ProjectDir, QString& ErrorMessage);
    static bool Check(const TIOCommunicationData& Request);

    enum TProduct { pUnsupported, p2D, p2DX, p3D };
    // A program named for one product reads no other. By default it is the one that runs.
    static bool CheckProductVersion(TProduct Product, int Version, QString& ErrorMessage,
                                    const QString& ProgramFile = {});
};
