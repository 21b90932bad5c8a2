#pragma once

#include "core/Enumerators.h"
#include "core/math/SvkPoint.h"
#include "core/text/CheckedValues.h"
#include "platform/SvkException.h"

#include <QString>
#include <QXmlStreamWriter>

#include <climits>
#include <memory>
#include <vector>

// XML of stored views, annotations and curve points. By convention a class has
//   void SaveToXML(QXmlStreamWriter& Writer) const;   appends its element to the open one
//   void LoadFromXML(const TXmlNode& Root);           finds its element below Root; if absent, nothing
//   changes

// The text is not well-formed XML. The message names line and cause.
class EXmlError : public ESvkException
{
    using ESvkException::ESvkException;
};

// A read-only element of a parsed document; cheap to copy, and it keeps the document alive. A null node (the
// result of a failed search) behaves like an empty element, so calls can be chained without tests.
// Names are compared case-insensitively. Nothing here recurses, so any nesting depth is safe.
class TXmlNode
{
public:
    TXmlNode() = default;

    // Returns the root element. Throws EXmlError.
    static TXmlNode Parse(const QByteArray& Xml);
    // Does not throw: for a damaged document, returns the elements that were complete before the damage
    // (and their ancestors) and sets Error, which is empty otherwise.
    static TXmlNode ParseLeniently(const QByteArray& Xml, QString& Error);

    explicit operator bool() const { return FDocument != nullptr; }
    QString Name() const;
    bool IsNamed(QStringView Name) const;
    // The element's own text, without that of its children.
    QString Text() const;
    bool HasAttribute(QStringView Name) const;
    QString Attribute(QStringView Name) const;

    std::vector<TXmlNode> Children() const;
    // The first element of that name at any depth below this one, in document order.
    TXmlNode FindNode(QStringView Name) const;
    // All elements of that name at any depth below this one, in document order.
    std::vector<TXmlNode> FindNodes(QStringView Name) const;

    // ---- The checked value of FindNode(Name); Default if it is missing, malformed or out of range ----
    QString String(QStringView Name, const QString& Default = {}) const;
    double Number(QStringView Name, double Default, double Min = -1e300, double Max = 1e300) const;
    int Integer(QStringView Name, int Default, int Min = INT_MIN, int Max = INT_MAX) const;
    bool Boolean(QStringView Name, bool Default) const;
    // An enumerator stored as its ordinal. Other numbers give the default.
    template <typename E> E Ordinal(QStringView Name, E Default) const
    {
        static_assert(sizeof(E) == 1);
        const int Stored = Integer(Name, static_cast<int>(Default), 0, 255);
        return EnumeratorsBelow<E, 256>[Stored] ? static_cast<E>(Stored) : Default;
    }

    // Writes the element back with all that it holds, for entries that must be kept unchanged.
    void WriteTo(QXmlStreamWriter& Writer) const;

private:
    struct TElement;
    using TDocument = std::vector<TElement>; // in document order

    TXmlNode(std::shared_ptr<const TDocument> Document, int Index);
    const TElement& Element() const;

    std::shared_ptr<const TDocument> FDocument;
    int FIndex = 0;
};

// ---- Writing: <Name>Value</Name>, in the form that TXmlNode reads back unchanged ----

// Control characters, which XML cannot hold, are dropped.
void WriteXmlString(QXmlStreamWriter& Writer, const QString& Name, const QString& Value);
void WriteXmlNumber(QXmlStreamWriter& Writer, const QString& Name, double Value);
void WriteXmlInteger(QXmlStreamWriter& Writer, const QString& Name, int Value);
void WriteXmlBoolean(QXmlStreamWriter& Writer, const QString& Name, bool Value);

// For attributes: the text without what XML cannot hold (most control characters, lone surrogates).
QString XmlText(const QString& Text);
// The shortest text that reads back as the same number.
QString XmlNumber(double Value);

// A point as the elements "X", "Y", "Z": inside an element Name, or directly in the open one without a name.
void SavePointRecToXML(const TSvkPoint& Point, QXmlStreamWriter& Writer, const QString& Name = {});
// A missing coordinate reads as 0.
TSvkPoint LoadPointRecFromXML(const TXmlNode& Node, QStringView Name = {});
