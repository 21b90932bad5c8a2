#include "project/views/StoredView.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "storage/project/XmlListFile.h"

namespace {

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
      FPhase(Document.ProjectManager().Phase()), FTemporary(Temporary),
      FKind(TVisualizationDataManager::GetIdentifier(Document))
{
    FXml = WriteXmlItem([&](QXmlStreamWriter& Writer) {
        Writer.writeStartElement("StoredView");
        Writer.writeAttribute("Step", QString::number(FStep));
        Writer.writeAttribute("Phase", QString::number(FPhase));
        WriteXmlString(Writer, "Description", FDescription);
        Writer.writeStartElement("VisualizationData");
        Writer.writeAttribute("ID", QString::number(int(FKind)));
        Document.SaveToXML(Writer);
        Writer.writeEndElement();
        Writer.writeEndElement();
    });
}

TStoredView TStoredView::LoadFromXML(const QByteArray& Xml)
{
    QString Error;
    const TXmlNode Element = TXmlNode::ParseLeniently(Xml, Error);
    TStoredView View;
    View.FXml = Xml;
    View.FStep = CheckedInteger(Element.Attribute(u"Step"), 0, INT_MIN, INT_MAX);
    View.FPhase = CheckedInteger(Element.Attribute(u"Phase"), 0, INT_MIN, INT_MAX);
    View.FDescription = ChildOf(Element, u"Description").Text();
    View.FKind = TViewKind(CheckedInteger(ChildOf(Element, u"VisualizationData").Attribute(u"ID"),
                                          int(TViewKind::None), 1, INT_MAX));
    return View;
}

QString TStoredView::StepPhaseDescription() const
{
    return TranslateFormat("Step %d (phase %d)", FStep, FPhase);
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
        Document->LoadFromXML(ChildOf(TXmlNode::Parse(FXml), u"VisualizationData"));
        return Document;
    } catch (const std::exception&) {
        return nullptr;
    }
}
