#pragma once

#include "core/EnumSet.h"
#include "render/RenderSettings.h"

#include <utility>

// The capabilities of the GPU and its driver.
struct TOpenGLSupport
{
    bool SupportVBO = false; // buffer objects with instances and shaders, all that levels 5 and 6 need
    bool VBOViaARB = false;
    int MaxElements = 0; // advice of the driver for ranged drawing, which nothing here uses
    int MaxIndices = 0;
    bool MultiSample = false;
    bool NVMultiSample = false;
    bool NVMultiSampleCoverage = false;
    bool SupportShading = false;
    bool ShadingSupportViaARB = false;
    bool SupportFBO = false;
    bool FBOMultiSample = false;
    TEnumSet<TAAModes, AAModeCount> SupportedAA{aaNone};

    // The highest supported mode that is not above the one asked for.
    TAAModes NearestAAMode(TAAModes Mode) const;
    // A level from 1 to 6 that the GPU supports.
    int NearestHardwareMode(int Level) const;

    // The driver claims to have shaders, but refuses one, as its log says. Levels 5 and 6 are not supported
    // from now on.
    void ShaderRefused(const QString& Log);
    // That log, once for a message to the user; empty otherwise.
    QString TakeRefusal() { return std::exchange(FRefusal, {}); }

    // The report that users send in: a line per capability.
    QString GetOpenGlSupportList() const;

    // Queries the driver, in a context of its own. Everything stays false when there is none.
    static TOpenGLSupport Probe();

private:
    QString FRefusal;
};

// The GPU of this machine, probed on first use. Needs the GUI application to exist.
TOpenGLSupport& OpenGLSupportInstance();
