#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QImage>

#include <functional>

class QWidget;
class TPrintJob;

// The way of a plot or chart to the clipboard or into a PNG file. Both report failures, also those of Draw,
// in a message box, and return whether the image was delivered.

bool CopyImageToClipboard(const std::function<QImage()>& Draw);
// Asks for the file; Description is the plain text that its name is proposed from. After a failure an
// existing file is as it was.
bool ExportImage(QWidget* Parent, const QString& Description, const std::function<QImage()>& Draw);

// One of the two, or RunPrintJob with Print, as the destination says.
void DeliverPicture(QWidget* Parent, TCopyDestination Destination, const QString& Description,
                    const std::function<QImage()>& Draw, const std::function<void(TPrintJob&)>& Print);
