#pragma once

#include <QFile>
#include <QStringList>

#include <cstdint>
#include <random>

// Damages files as disks, networks, other programs and attackers do. Each function changes its argument and
// returns what it did, for the log. The same random numbers always do the same.

using TRandom = std::mt19937_64;

template <typename T> T OneOf(TRandom& Random, std::initializer_list<T> Choices)
{
    return Choices.begin()[Random() % Choices.size()];
}

// --- Numbers: zero, off by one, huge, negative, NaN
std::int32_t Damaged(TRandom& Random, std::int32_t Value);
double Damaged(TRandom& Random, double Value);

// --- Any file: cut off, zeroed, lost or flipped
QString DamageBytes(QByteArray& Bytes, TRandom& Random);

// --- Files of the kernel
// Changes one block, or adds some of NewBlocks, which the file may lack.
QString DamageBlockFile(const QString& FileName, const QStringList& NewBlocks, TRandom& Random);
// A record in the project file of an older kind.
QString DamageCompoundFile(const QString& FileName, TRandom& Random);

// --- Text: bytes, numbers, words and lines; for XML and JSON also elements, nesting, entities and references
QString DamageText(QByteArray& Text, TRandom& Random);
QString DamageXml(QByteArray& Text, TRandom& Random);
QString DamageJson(QByteArray& Text, TRandom& Random);

// --- A packed project: packs the folder with unsafe names, links, duplicates or wrong sizes
QString WriteDamagedZip(const QString& Folder, const QString& FileName, TRandom& Random);

// Rewrites a file. Change is one of the functions above for bytes.
template <typename TChange> QString DamageFile(const QString& FileName, TChange Change, TRandom& Random)
{
    QFile File(FileName);
    if (!File.open(QIODevice::ReadWrite))
        return "unharmed";
    QByteArray Bytes = File.readAll();
    const QString What = Change(Bytes, Random);
    File.resize(0);
    File.seek(0);
    File.write(Bytes);
    return What;
}
