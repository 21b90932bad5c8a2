#pragma once

#include <QImage>

// The logos of printed pages. All are opaque, on white; a missing or unreadable one is a null image.

const QImage& SvkLogo();
// At the left and the right end of a table's header band.
const QImage& SvkTableLogoL();
const QImage& SvkTableLogoR();

// The user's logo file. Its folder is created if it is missing.
QString GetCompanyBitmapFileName();
// Reads any picture file. A huge picture is reduced to what a title block can show.
QImage ReadLogo(const QString& FileName);
// Replaces the user's logo file; a failure leaves the old one.
[[nodiscard]] bool WriteCompanyLogo(const QImage& Logo);
