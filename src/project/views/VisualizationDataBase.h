#pragma once

#include <QByteArray>
#include <QStringList>

#include <memory>

class QXmlStreamWriter;
class TOutputProjectManager;
class TXmlNode;

// The document behind a view: what a plot or a table shows, without its window. It never outlives its
// project.
//
// Whoever creates a document calls Initialize next, or LoadFromXML and then Initialize. A class whose views
// can be stored has a function
//   static std::unique_ptr<TMyDocument> CreateEmpty(TOutputProjectManager& ProjectManager);
// and is registered with TVisualizationDataManager.
class TVisualizationDataBase
{
public:
    explicit TVisualizationDataBase(TOutputProjectManager& ProjectManager) : FProjectManager(ProjectManager)
    {
    }
    virtual ~TVisualizationDataBase() = default;
    Q_DISABLE_COPY_MOVE(TVisualizationDataBase)

    TOutputProjectManager& ProjectManager() const { return FProjectManager; }
    virtual bool Is3D() const;
    // Plain text that says what the view shows: "Calculation results, Phase 1, Total displacements".
    virtual QString GetDescription() const { return {}; }
    // What the model explorer calls the part of the model that is shown: "Wall". Plain text; empty for the
    // whole model or too many parts.
    virtual QString SubjectName() const { return {}; }
    // Both: what tells views apart in tabs, file names, reports and the list of stored views.
    QString DescriptionWithSubject() const;
    // What choices of the user leave out, unless that is seen; markup. The title names it, or the status bar
    // if there is no title.
    virtual QStringList LeftOut() const { return {}; }

    bool IsInitialized() const { return FIsInitialized; }
    // Prepares the document for display.
    virtual void Initialize() { FIsInitialized = true; }
    // After a step change.
    virtual void ReInitialize() {}

    // Writes the content as children of the open element.
    virtual void SaveToXML(QXmlStreamWriter& Writer) const = 0;
    // Reads those children of Root. Throws when they make no sense for this project.
    virtual void LoadFromXML(const TXmlNode& Root) = 0;
    // How many things the model no longer has of those that were read; see LostPlacesMessage.
    int LostPlaces() const { return FLostPlaces; }
    // The stored item that it was read from, with lengths in the project's unit. Empty for a new one.
    const QByteArray& StoredAs() const { return FStoredAs; }
    void SetStoredAs(const QByteArray& Xml) { FStoredAs = Xml; }
    // Whether the user has typed or drawn something for this view alone that a stored one lacks. That has its
    // content below Stored; a null node has none.
    virtual bool HasOwnWorkBeside(const TXmlNode& /*Stored*/) const { return false; }

    // An independent copy for the same project or a work copy of it: what a stored view of this document
    // opens as, also null for a kind that is not registered.
    std::unique_ptr<TVisualizationDataBase> Clone(TOutputProjectManager& Project) const;

protected:
    bool FIsInitialized = false;
    int FLostPlaces = 0;

private:
    TOutputProjectManager& FProjectManager;
    QByteArray FStoredAs;
};
