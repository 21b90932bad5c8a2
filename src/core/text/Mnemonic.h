#pragma once

#include <QString>

// A menu text as a plain caption: without its "&" mark, or the "(&F)" that Japanese and Chinese append
// instead, and without the final "...". "&&" becomes "&".
QString CaptionOfMenuText(QString Text);
