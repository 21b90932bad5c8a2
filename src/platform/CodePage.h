#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

// Texts of programs without Unicode. Each code page of Windows has a number, here as text: "932". Linux knows
// some by other names, too: "GBK".

// That of the system's own programs. Linux has none: empty.
QByteArray SystemCodePage();
bool IsCodePage(const QByteArray& CodePage);

// As Latin-1 if there is no such code page.
QString FromCodePage(const QByteArray& CodePage, QByteArrayView Bytes);
QByteArray ToCodePage(const QByteArray& CodePage, const QString& Text);

// For programs that expect what this system uses now: on Linux UTF-8, on Windows a code page, unless that
// lacks a character.
std::optional<QByteArray> ToPresentCodePage(QByteArrayView Utf8);
