/*
 * Does nothing, since on Linux a leading dot in the name hides a file.
 */
#include "platform/HiddenFile.h"

void HideFile(const QString&) {}
