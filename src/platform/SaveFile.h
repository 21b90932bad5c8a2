#pragma once

#include <QSaveFile>

// When the disk fills up, Qt writes what fits and has no reason for the rest ("Unknown error"). Only the next
// attempt gets one from the system, so these functions make that attempt.

// Use this instead of write, which then may not even set an error, so that the file could be committed.
[[nodiscard]] inline bool WriteAll(QFileDevice& File, QByteArrayView Bytes)
{
    while (!Bytes.isEmpty()) {
        const qint64 Written = File.write(Bytes.data(), Bytes.size());
        if (Written <= 0) {
            File.flush();
            return false;
        }
        Bytes = Bytes.sliced(Written);
    }
    return true;
}

// For Qt's writers of PDF files and images. A short write would make them leave out the rest without an
// error.
class TSaveFile : public QSaveFile
{
public:
    using QSaveFile::QSaveFile;

protected:
    qint64 writeData(const char* Data, qint64 Size) override
    {
        for (qint64 Written = 0, Piece = 0; Written < Size; Written += Piece) {
            Piece = QSaveFile::writeData(Data + Written, Size - Written);
            if (Piece <= 0) {
                flush();
                return -1;
            }
        }
        return Size;
    }
};

// Use this instead of QSaveFile::commit, which in Qt 6.4 ignores a failure of its own last flush: on a full
// disk it replaces the target by a truncated file and reports success. After a failed write it loses the
// reason.
[[nodiscard]] inline bool CommitFile(QSaveFile& File)
{
    if (File.error() == QFileDevice::NoError && File.flush())
        return File.commit();
    File.flush();
    return false;
}
