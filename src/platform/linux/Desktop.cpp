/*
 * Answers questions about the desktop with fixed values; only the login name is looked up, and is
 * empty if USER is unset.
 */
#include "platform/Desktop.h"

QString LoginName()
{
    return qEnvironmentVariable("USER");
}

QString IconsPackage()
{
    return "qt6-svg-plugins (Debian 12: libqt6svg6)";
}

QString FirstFolder()
{
    return {};
}

void LeaveCurrentFolder() {}

QString WidgetStyle()
{
    return {};
}

bool HasReliableFileDialogs()
{
    return false;
}

bool IsAltGrCtrlAlt()
{
    return false;
}

QString SystemReport()
{
    return {};
}
