#pragma once

#include "visualization/annotations/PlotAnnotations.h"

class QXmlStreamWriter;
class TModelPlaces;
class TXmlNode;

// One annotation as an "Annotation" element. Nodes, elements and steps have their place beside their number.
struct TPlotAnnotationPersister
{
    static void SaveToXML(const TPlotAnnotation& Annotation, QXmlStreamWriter& Writer,
                          const TModelPlaces& Places);
    // Node is the element itself. Null for an unknown kind, and for an annotation whose place is gone.
    static std::unique_ptr<TPlotAnnotation> LoadFromXML(const TXmlNode& Node, const TModelPlaces& Places);
};

// A list of them. With a Tag they stand in a child of that name (stored views), without
// one directly in the parent (the project's annotations file).
struct TPlotAnnotationListPersister
{
    static void SaveToXML(const TPlotAnnotationList& Annotations, QXmlStreamWriter& Writer,
                          const TModelPlaces& Places, const QString& Tag = {});
    // Replaces the contents of the list. Annotations and anchors of unknown kinds are skipped.
    static void LoadFromXML(TPlotAnnotationList& Annotations, const TXmlNode& Parent,
                            const TModelPlaces& Places, QStringView Tag = {});
};
