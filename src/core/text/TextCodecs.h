#pragma once

#include "platform/SvkException.h"

#include <QByteArray>
#include <QString>

// Text encodings. Every text of a block data file is UTF-7 (RFC 2152); old files hold UTF-8 or the code page
// of the machine that wrote them.

class ETextCodec : public ESvkException
{
    using ESvkException::ESvkException;
};

QByteArray EncodeUTF7(QStringView Text);
// Encodes the longest prefix of Text that fits in MaxBytes bytes.
QByteArray EncodeUTF7Limited(QStringView Text, qsizetype MaxBytes);

// Throws ETextCodec for invalid UTF-7.
QString DecodeUTF7(QByteArrayView Bytes);
// Tries UTF-7, then UTF-8, then the code page of old files. Never throws.
QString DecodeUTF7WithFallback(QByteArrayView Bytes);
QString DecodeUTF8WithFallback(QByteArrayView Bytes);

// The code page of old files: the one that the user chose, else the system's. On Linux, which has none, that
// of the program's language, else that of the user's region.
QString DecodeCodePage(QByteArrayView Bytes);
QByteArray EncodeCodePage(const QString& Text);
QByteArray CodePageOfOldFiles();
// The same language in the code page of its consoles, in which the file manager of Windows packs names.
QString DecodeConsoleCodePage(QByteArrayView Bytes);
// What the user chose, as a number ("932") or name ("GBK"); empty for automatic.
QString StoredCodePage();
void StoreCodePage(const QString& CodePage);

// While one exists, this thread uses that code page for old files. So a project that is open keeps its own
// when the user chooses another one for the next project.
class TCodePageInUse
{
public:
    explicit TCodePageInUse(const QByteArray& CodePage);
    ~TCodePageInUse();
    Q_DISABLE_COPY_MOVE(TCodePageInUse)

private:
    const QByteArray FFormer;
};
