#pragma once

#include <QFile>
#include <QMap>
#include <QtEndian>

#include <gtest/gtest.h>

// An AVI file as a reader of its own finds it, by walking the RIFF tree.
struct TAviFile
{
    explicit TAviFile(const QString& FileName)
    {
        QFile File(FileName);
        EXPECT_TRUE(File.open(QFile::ReadOnly));
        Bytes = File.readAll();
        EXPECT_EQ(Bytes.left(4) + Bytes.mid(8, 4), "RIFFAVI ");
        Walk(0, Bytes.size());
    }
    // The Nth 32-bit number of a chunk.
    int Number(const char* Chunk, int N) const { return NumberAt(Chunks[Chunk], 4 * N); }
    static int NumberAt(const QByteArray& Data, qsizetype Offset)
    {
        return Offset + 4 <= Data.size() ? qFromLittleEndian<qint32>(Data.constData() + Offset) : -1;
    }

    QByteArray Bytes;
    QMap<QByteArray, QByteArray> Chunks;
    QList<QByteArray> Frames;
    qsizetype Movi = 0; // where the offsets of the index start

private:
    void Walk(qsizetype Position, qsizetype End)
    {
        while (Position < End) {
            const QByteArray Name = Bytes.mid(Position, 4);
            const int Size = NumberAt(Bytes, Position + 4);
            ASSERT_TRUE(Size >= 0 && Position + 8 + Size <= End) << Name.constData();
            if (Bytes.mid(Position + 8, 4) == "movi")
                Movi = Position + 8;
            if (Name == "RIFF" || Name == "LIST")
                Walk(Position + 12, Position + 8 + Size);
            else
                (Name.startsWith("00") ? Frames.emplace_back() : Chunks[Name]) =
                    Bytes.mid(Position + 8, Size);
            Position += 8 + Size + Size % 2;
        }
        EXPECT_EQ(Position, End);
    }
};
