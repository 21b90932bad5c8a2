#pragma once

class QImage;
class QString;

// If another program doesn't release the clipboard, these tell the user and return false.
bool PutOnClipboard(const QString& Text);
bool PutOnClipboard(const QImage& Picture);
