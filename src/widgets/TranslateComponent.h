#pragma once

class QObject;

// Translates the captions, titles and hints of a window and its children, but not user input or data. Does
// nothing while translation is off.
void TranslateComponentTexts(QObject& Component);
