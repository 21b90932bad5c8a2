#pragma once

#include "core/MulticastEvent.h"
#include "tablekit/tree/TreeNodeInfo.h"

#include <QDialog>

class TInfoTree;

// The modeless window of an information tree, with Copy and Print. It deletes itself when it is closed:
//
//   (new TTreeDataForm(this, std::move(Root), Project.OnClosing))->show();
class TTreeDataForm : public QDialog
{
    Q_OBJECT
public:
    // The tree prints with its project's page frame, so the window closes when the project does.
    TTreeDataForm(QWidget* Owner, std::unique_ptr<TRootTreeNodeInfo> Root,
                  TMulticastEvent<>& OnProjectClosing);
    ~TTreeDataForm() override;

    // For the title of its pages.
    std::function<QString()> ProjectCaption;

    void Copy() const;
    void Print();

private:
    TInfoTree* FTree;
    TEventLink FProjectClosing;
};
