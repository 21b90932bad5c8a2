#pragma once

#include "project/views/StoredView.h"
#include "widgets/PlacedDialog.h"

#include <vector>

class QLineEdit;
class TFrmMDIViewBase;
class TOutputProjectManager;

// Makes stored views of documents, at the step that their project shows.
class TViewStorer
{
public:
    // Adds one to the project's list. For a view that is not temporary the user edits the description first,
    // and may cancel.
    static void StoreView(const TVisualizationDataBase& Document, QString Description, bool IsTemporary);
    // Brings the project's list up to date with what colleagues have stored and deleted since.
    static void FollowFile(TOutputProjectManager& Project);
    // A temporary one that is in no list.
    static TStoredView GetStoredView(const TVisualizationDataBase& Document) { return {Document, {}, true}; }

    using TViews = std::vector<TFrmMDIViewBase*>;
    // Those with labels or lines that belong to them alone and are in no stored view.
    static TViews WithUnsavedWork(TViews Views);
    // Before views close: asks once about those, and saves them if the user wants that. False means "stay
    // open".
    [[nodiscard]] static bool PrepareClosing(const TViews& Views);
};

// Asks for the description of a view.
class TSaveViewDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TSaveViewDialog(QWidget* Parent);

    QString Description() const;
    void SetDescription(const QString& Value);
    // Modal; true for OK.
    bool Execute();

private:
    QLineEdit* FDescription;
};
