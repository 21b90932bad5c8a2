/*
 * Gives tests a document that carries one string through XML and back. Register enters it with the
 * data manager under TViewKind::Model, after which a document can be made empty and then filled by
 * LoadFromXML.
 */
#pragma once

#include "core/text/Xml.h"
#include "project/views/VisualizationDataManager.h"

// The smallest document: a text. It refuses to load the text "bad".
struct TNoteDocument : TVisualizationDataBase
{
    QString Note;

    explicit TNoteDocument(TOutputProjectManager& Project, const QString& Text = {})
        : TVisualizationDataBase(Project), Note(Text)
    {
    }
    static std::unique_ptr<TNoteDocument> CreateEmpty(TOutputProjectManager& Project)
    {
        return std::make_unique<TNoteDocument>(Project);
    }
    static void Register()
    {
        TVisualizationDataManager::Register(TViewKind::Model,
                                            TVisualizationDataBaseClass::Of<TNoteDocument>());
    }
    QString GetDescription() const override { return Note; }
    void SaveToXML(QXmlStreamWriter& Writer) const override { WriteXmlString(Writer, "Note", Note); }
    void LoadFromXML(const TXmlNode& Root) override
    {
        Note = Root.String(u"Note");
        // Note is already overwritten here, so the object keeps "bad" after the exception.
        if (Note == "bad")
            throw EXmlError(Note);
    }
};
