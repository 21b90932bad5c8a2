#pragma once

#include "storage/quantities/SharedEnums.h"

#include <QDialog>

// Asks what to open in place of a step that was not found: the mesh or the preview.
class TFrmOutputCallTypeDialog : public QDialog
{
    Q_OBJECT
public:
    // Message replaces the standard question.
    TFrmOutputCallTypeDialog(QWidget* Owner, const QString& ProjectFileName, const QString& Message = {});

    // catGeneratedMesh or catPreview; catUndefined when cancelled or closed.
    TCallType SelectedCallType() const { return FSelectedCallType; }

private:
    TCallType FSelectedCallType = catUndefined;
};
