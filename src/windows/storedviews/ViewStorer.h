#pragma once

#include "project/views/StoredView.h"
#include "widgets/PlacedDialog.h"

class QLineEdit;

// Makes stored views of documents, at the step that their project shows.
class TViewStorer
{
public:
    // Adds one to the project's list. For a view that is not temporary the user edits the description first,
    // and may cancel.
    static void StoreView(const TVisualizationDataBase& Document, QString Description, bool IsTemporary);
    // A temporary one that is in no list.
    static TStoredView GetStoredView(const TVisualizationDataBase& Document) { return {Document, {}, true}; }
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
