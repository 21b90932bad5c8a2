#pragma once

#include "app/opening/ProjectOutline.h"
#include "windows/steps/PhaseTreeView.h"

#include <QFrame>

// The picture of a project or phase in the open dialog.
class TFrmProjectPreview : public QFrame
{
    Q_OBJECT
public:
    explicit TFrmProjectPreview(QWidget* Parent = nullptr);

    // "Not a Sorvik project file"
    void InitializePreview();
    // A null picture shows "No preview available", and no caption.
    void SetPreview(const QImage& Picture, const QString& Caption = {});
    const QString& PreviewCaption() const { return FCaption; }
    // What stands in place of a picture; empty while there is one.
    const QString& Message() const { return FMessage; }

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* Event) override;

private:
    QImage FPicture;
    QString FCaption;
    QString FMessage;
};

// The phases and steps of the project that is selected in the open dialog.
class TFrmProjectListView : public TPhaseTreeView
{
    Q_OBJECT
public:
    explicit TFrmProjectListView(QWidget* Parent = nullptr);

    // Makes the last phase with results the current row, else the last phase. Null empties the list.
    void LoadList(std::unique_ptr<TProjectOutline> Project);
    const TProjectOutline* Project() const { return FProject.get(); }
    // What the current row stands for.
    std::optional<TStepChoice> Step() const;

Q_SIGNALS:
    void PhaseFocused(int PhaseID);

private:
    std::unique_ptr<TProjectOutline> FProject;
};
