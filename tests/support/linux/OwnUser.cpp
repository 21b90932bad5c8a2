/*
 * Names the environment variables through which programs on Linux find a user's settings and data.
 */
#include "support/OwnUser.h"

std::vector<const char*> UserVariables()
{
    return {"XDG_CONFIG_HOME", "XDG_DATA_HOME"};
}

void UseOwnSettings() {}
