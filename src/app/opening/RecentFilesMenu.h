#pragma once

#include "app/opening/ProjectRequest.h"

#include <QMenu>

// The projects used last, newest first, for opening them again: each once, at the step that it showed. File,
// step and call type are kept as separate values in the user's settings; the text is composed for display
// only.
class TRecentFilesMenu : public QMenu
{
    Q_OBJECT
public:
    explicit TRecentFilesMenu(QWidget* Parent = nullptr);

    static std::vector<TProjectRequest> Entries();
    void Add(const TProjectRequest& Entry);
    // Shows also what other instances of the program have added.
    void Refresh();

Q_SIGNALS:
    void Chosen(const TProjectRequest& Entry);

private:
    void ShowEntries();
};
