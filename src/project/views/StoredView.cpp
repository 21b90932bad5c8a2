#include "project/views/StoredView.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "storage/project/XmlListFile.h"

#include <QBuffer>
#include <QXmlStreamReader>

namespace {

bool IsSameName(QStringView A, QStringView B)
{
    return A.compare(B, Qt::CaseInsensitive) == 0;
}

QString AttributeOf(const QXmlStreamReader& Reader, QStringView Name)
{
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
        FPlace.SaveToXML(Writer);
        WriteXmlString(Writer, "Description", FDescription);
        Writer.writeStartElement("VisualizationData");
        Writer.writeAttribute("ID", QString::number(int(FKind)));
        Document.SaveToXML(Writer);
        Writer.writeEndElement();
        Writer.writeEndElement();
    };
    FXml = WriteXmlItem(Write, Document.ProjectManager().Places().UnitOfLength());
}

// Reads no further than the start of the document, which may have an element for every entity.
TStoredView TStoredView::LoadFromXML(const QByteArray& Xml)
{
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
            View.FDescription = Reader.readElementText(QXmlStreamReader::SkipChildElements);
            continue;
        }
        if (!HasKind && IsSameName(Reader.qualifiedName(), u"VisualizationData")) {
            HasKind = true;
            View.FKind =
                TViewKind(CheckedInteger(AttributeOf(Reader, u"ID"), int(TViewKind::None), 1, INT_MAX));
        }
        if (HasDescription && HasKind)
            break;
        Reader.skipCurrentElement();
    }
    return View;
}

TStep TStoredView::StepIn(const TPhaseDataList& Phases) const
{
    return {FPlace.Find(Phases), FPhase};
}

QString TStoredView::StepPhaseDescription(const TPhaseDataList& Phases) const
{
    const int Step = StepIn(Phases).Step;
    return TranslateFormat("Step %d (phase %d)", Step < 0 ? FStep : Step, FPhase);
}

std::unique_ptr<TVisualizationDataBase>
TStoredView::CreateDocument(TOutputProjectManager& ProjectManager) const
{
    const TVisualizationDataBaseClass* Class =
        TVisualizationDataManager::GetVisualizationDataBaseClass(FKind);
    if (!Class)
        return nullptr;
    try {
        auto Document = Class->CreateEmpty(ProjectManager);
        const QByteArray Xml = WithLengthsIn(ProjectManager.Places().UnitOfLength(), FXml);
        Document->LoadFromXML(ChildOf(TXmlNode::Parse(Xml), u"VisualizationData"));
        return Document;
    } catch (const std::exception&) {
        return nullptr;
    }
}
