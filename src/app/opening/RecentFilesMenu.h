#pragma once

#include "model/phases/PlaceOfStep.h"
#include "storage/quantities/SharedEnums.h"

#include <QMenu>

struct TRecentFile
{
    QString FileName;
    int Step; // its number when it was shown
    TPlaceOfStep Place;
    TCallType CallType;
};

// The projects used last, newest first, for opening them again: each once, at the step that it showed. The
// parts of an entry are separate values in the user's settings; the text is composed for display only.
class TRecentFilesMenu : public QMenu
{
    Q_OBJECT
public:
    explicit TRecentFilesMenu(QWidget* Parent = nullptr);

    static std::vector<TRecentFile> Entries();
    void Add(const TRecentFile& Entry);
    // Shows also what other instances of the program have added.
    void Refresh();

Q_SIGNALS:
    void Chosen(const TRecentFile& Entry);

private:
    void ShowEntries();
};
