/*
 * Turns a document into a stored view and back. The view keeps its whole XML item as bytes: the
 * constructor writes it, LoadFromXML reads only its head, and CreateDocument parses the content
 * when the view is opened. The opened document remembers the XML it came from, so that
 * ForNextVersion can carry over items that have no place in the present model and would otherwise
 * vanish at the next save.
 */
#include "project/views/StoredView.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "storage/project/XmlListFile.h"
#include "visualization/annotations/PlotAnnotationPersister.h"

#include <QBuffer>
#include <QXmlStreamReader>

namespace {

bool IsSameName(QStringView A, QStringView B)
{
    return A.compare(B, Qt::CaseInsensitive) == 0;
}

QString AttributeOf(const QXmlStreamReader& Reader, QStringView Name)
{
    // The first attribute that matches without regard to case wins; a missing one gives an empty
    // text.
    for (const QXmlStreamAttribute& Attribute : Reader.attributes())
        if (IsSameName(Attribute.qualifiedName(), Name))
            return Attribute.value().toString();
    return {};
}

// Not FindNode: the document may have elements of the same name.
TXmlNode ChildOf(const TXmlNode& Parent, QStringView Name)
{
    for (const TXmlNode& Child : Parent.Children())
        if (Child.IsNamed(Name))
            return Child;
    return {};
}

TXmlNode ContentOf(const QByteArray& Xml)
{
    return ChildOf(TXmlNode::Parse(Xml), u"VisualizationData");
}

// How many things a list knows by their places.
auto PlaceCount(const TXmlNode& List)
{
    return std::ranges::count_if(List.Children(),
                                 [](const TXmlNode& Item) { return Item.HasAttribute(u"mesh"); });
}

// Whether an item of a list that was stored has no place in the model now, and so is not in the document.
bool IsLost(const TXmlNode& Item, const TModelPlaces& Places)
{
    if (Item.IsNamed(u"Annotation"))
        return !TPlotAnnotationPersister::LoadFromXML(Item, Places);
    // One segment without a place is enough to lose the whole line.
    if (Item.IsNamed(u"CenterLine"))
        return std::ranges::any_of(Item.FindNodes(u"Segment"), [&](const TXmlNode& Segment) {
            const TPlaceInModel Place = TPlaceInModel::FromXML(Segment);
            return Places.IsOfOtherMesh(Place) && !Places.FindInSoil(Place);
        });
    const TPlaceInModel Place = TPlaceInModel::FromXML(Item);
    // Only an item marked as not chosen can get lost, and only if its place comes from another
    // mesh.
    if (Item.Attribute(u"chosen") != u"0" || !Places.IsOfOtherMesh(Place))
        return false; // what no list has is shown
    const int Type = CheckedInteger(Item.Attribute(u"type"), fsSoil, 0, StructureTypeCount - 1);
    return Type == fsSoil ? !Places.FindInSoil(Place) : Places.FindChain(TStructureType(Type), Place).empty();
}

// Copies Xml token by token and puts back what Former had and the model cannot place. Structures
// are exchanged as a whole; the other lists get their lost items one by one, after those that the
// document still has.
QByteArray WithLostItems(const QByteArray& Xml, const TXmlNode& Former, const TModelPlaces& Places)
{
    constexpr int DepthOfContent = 3; // StoredView, VisualizationData
    const TXmlNode Structures = ChildOf(Former, u"Structures");
    // If Former knows five structures by place and the new XML three, two are missing and all five
    // are written again.
    const bool HasLost = PlaceCount(ChildOf(ContentOf(Xml), u"Structures")) < PlaceCount(Structures);
    QByteArray Result;
    QXmlStreamWriter Writer(&Result);
    QXmlStreamReader Reader(Xml);
    Reader.readNext(); // an item has no declaration
    for (int Depth = 0; !Reader.atEnd();) {
        Reader.readNext();
        // Raised at a start tag and lowered only after the matching end tag was handled, so both
        // see the same depth: StoredView 1, VisualizationData 2, its lists 3.
        Depth += Reader.isStartElement();
        // While it is open, a view has the structures that it was opened for.
        if (HasLost && Reader.isStartElement() && Depth == DepthOfContent && Reader.name() == u"Structures") {
            // Leaves the reader on the end tag of Structures. The continue passes over the code
            // that handles end tags, so Depth is lowered by hand; otherwise it would stay one too
            // high.
            Reader.skipCurrentElement();
            Structures.WriteTo(Writer);
            --Depth;
            continue;
        }
        // The end tag itself is written further down, so these items still land inside the list.
        if (Reader.isEndElement())
            for (const QStringView List : {u"Places", u"SoilElements", u"PlotAnnotations", u"CenterLines"})
                if (Reader.name() == List)
                    for (const TXmlNode& Item : Former.FindNode(List).Children())
                        if (IsLost(Item, Places))
                            Item.WriteTo(Writer);
        Depth -= Reader.isEndElement();
        Writer.writeCurrentToken(Reader);
    }
    return Result;
}

} // namespace

TStoredView::TStoredView(const TVisualizationDataBase& Document, const QString& Description, bool Temporary)
    : FDescription(Description), FStep(Document.ProjectManager().Step()),
      FPhase(Document.ProjectManager().Phase()),
      FPlace(Document.ProjectManager().PhaseList(), TStep{FStep, FPhase}), FTemporary(Temporary),
      FKind(TVisualizationDataManager::GetIdentifier(Document))
{
    const auto Write = [&](QXmlStreamWriter& Writer) {
        Writer.writeStartElement("StoredView");
        Writer.writeAttribute("Step", QString::number(FStep));
        Writer.writeAttribute("Phase", QString::number(FPhase));
        // Must come before the first child element: LoadFromXML looks for the place among the
        // attributes of StoredView, and a start tag takes no more attributes once a child has
        // begun.
        FPlace.SaveToXML(Writer);
        // Comes before the content, so that LoadFromXML can stop at the start tag of
        // VisualizationData.
        WriteXmlString(Writer, "Description", FDescription);
        Writer.writeStartElement("VisualizationData");
        Writer.writeAttribute("ID", QString::number(int(FKind)));
        Document.SaveToXML(Writer);
        Writer.writeEndElement();
        Writer.writeEndElement();
    };
    FXml = WriteXmlItem(Write, Document.ProjectManager().Places().UnitOfLength());
}

TStoredView TStoredView::ForNextVersion(const TVisualizationDataBase& Document) const
{
    TStoredView View = *this;
    // Empty for a document that was not opened from a stored view; it has nothing to carry over.
    if (!Document.StoredAs().isEmpty())
        View.FXml =
            WithLostItems(View.FXml, ContentOf(Document.StoredAs()), Document.ProjectManager().Places());
    return View;
}

// Reads no further than the start of the document, which may have an element for every entity.
TStoredView TStoredView::LoadFromXML(const QByteArray& Xml)
{
    // From a device the reader fetches the bytes in blocks; the rest of a long item is never
    // parsed.
    QBuffer Pieces;
    Pieces.setData(Xml);
    Pieces.open(QBuffer::ReadOnly);
    QXmlStreamReader Reader(&Pieces);
    Reader.setNamespaceProcessing(false);
    Reader.readNextStartElement();
    TStoredView View;
    View.FXml = Xml;
    View.FStep = CheckedInteger(AttributeOf(Reader, u"Step"), 0, INT_MIN, INT_MAX);
    View.FPhase = CheckedInteger(AttributeOf(Reader, u"Phase"), 0, INT_MIN, INT_MAX);
    View.FPlace =
        TPlaceOfStep::FromXML([&](QStringView Name) { return AttributeOf(Reader, Name); }, View.FStep);
    bool HasDescription = false, HasKind = false;
    while (Reader.readNextStartElement()) {
        if (!HasDescription && IsSameName(Reader.qualifiedName(), u"Description")) {
            HasDescription = true;
            // This already moves to the end tag of Description. Another skipCurrentElement would
            // skip the rest of StoredView, hence the continue.
            View.FDescription = Reader.readElementText(QXmlStreamReader::SkipChildElements);
            continue;
        }
        if (!HasKind && IsSameName(Reader.qualifiedName(), u"VisualizationData")) {
            HasKind = true;
            View.FKind =
                TViewKind(CheckedInteger(AttributeOf(Reader, u"ID"), int(TViewKind::None), 1, INT_MAX));
        }
        // Checked before skipping, because skipping VisualizationData means parsing all of it.
        // That happens only if the description comes after it.
        if (HasDescription && HasKind)
            break;
        Reader.skipCurrentElement();
    }
    return View;
}

TStep TStoredView::StepIn(const TPhaseDataList& Phases) const
{
    // The step is looked up by its place among the present phases, as its number may have changed;
    // the phase is the stored one.
    return {FPlace.Find(Phases), FPhase};
}

QString TStoredView::StepPhaseDescription(const TPhaseDataList& Phases) const
{
    const int Step = StepIn(Phases).Step;
    // If 12 was stored and the step is now 15, the text says 15. When the lookup gives a negative
    // number, it says 12.
    return TranslateFormat("Step %d (phase %d)", Step < 0 ? FStep : Step, FPhase);
}

std::unique_ptr<TVisualizationDataBase>
TStoredView::CreateDocument(TOutputProjectManager& ProjectManager) const
{
    const TVisualizationDataBaseClass* Class =
        TVisualizationDataManager::GetVisualizationDataBaseClass(FKind);
    // An unknown kind and content that fails to load both end in a null pointer, which the caller
    // must expect.
    if (!Class)
        return nullptr;
    try {
        auto Document = Class->CreateEmpty(ProjectManager);
        const QByteArray Xml = WithLengthsIn(ProjectManager.Places().UnitOfLength(), FXml);
        Document->LoadFromXML(ContentOf(Xml));
        // Keeps the converted XML, not FXml, so that what ForNextVersion takes from it is in the
        // project's unit of length.
        Document->SetStoredAs(Xml);
        return Document;
    } catch (const std::exception&) {
        return nullptr;
    }
}

bool TStoredView::HasOwnWorkOf(const TVisualizationDataBase& Document) const
{
    // A view of another kind never matches, and its content is not parsed. Otherwise the lengths
    // are converted first, so that a mere difference of units does not count as work.
    return FKind == TVisualizationDataManager::GetIdentifier(Document) &&
           !Document.HasOwnWorkBeside(
               ContentOf(WithLengthsIn(Document.ProjectManager().Places().UnitOfLength(), FXml)));
}
