#pragma once

// How the mouse moves the camera, kept in the user's settings.
class TManipulatorSettings
{
public:
    // The defaults, overwritten by the stored values.
    TManipulatorSettings() { ReadFromRegistry(); }

    bool PanDefault = true;            // in 3D, a drag with the left button pans instead of rotating
    bool MiddleMouseInvertMan = false; // the middle button does the other of the two

    // False, with nothing changed, if no option was ever stored.
    bool ReadFromRegistry();
    void WriteToRegistry() const;
};

// The program's instance, created on first use. Main thread only.
TManipulatorSettings& ManipulatorSettings();
