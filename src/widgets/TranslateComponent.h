#pragma once

class QObject;

// Translates the captions, titles and hints of a window and everything in it; what the user typed or a file
// holds stays. Does nothing while translation is off.
void TranslateComponentTexts(QObject& Component);
