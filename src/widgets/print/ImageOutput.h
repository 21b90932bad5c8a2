#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QImage>

#include <functional>

class QWidget;
class TPrintJob;

// Sends a plot or chart to its destination: Draw's image to the clipboard or into a PNG file that the user
// names, or Print's page through RunPrintJob. Description is plain text, from which the file name is
// proposed. Failures, also those of Draw and Print, are reported in a message box and leave an existing file
// as it was.
void DeliverPicture(QWidget* Parent, TCopyDestination Destination, const QString& Description,
                    const std::function<QImage()>& Draw, const std::function<void(TPrintJob&)>& Print);
