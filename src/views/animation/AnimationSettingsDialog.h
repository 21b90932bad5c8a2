#pragma once

#include "documents/animation/Animation.h"
#include "views/animation/AnimationSettings.h"
#include "widgets/PlacedDialog.h"

class QCheckBox;
class QComboBox;
class QFormLayout;
class QLabel;
class QLineEdit;
class QPushButton;
class TFrameSelectSteps;
class TOutputProjectManager;
class TSvkValueEdit;

// Asks for the file, size, speed, codec, contents and steps of an animation. OK stores the choices; the steps
// stay chosen while the project is open.
class TFrmAnimationSettings : public TPlacedDialog
{
    Q_OBJECT
public:
    // The size is the view's; a locked aspect ratio keeps its shape.
    TFrmAnimationSettings(QWidget* Owner, TOutputProjectManager& ProjectManager, const QSize& ImageSize);

    // Without FontScaling. Its step list is empty when the user has chosen no step.
    TAnimationJob Job() const;
    bool ShowAnimation() const { return FSettings.ShowAnimation; }

    void accept() override;

private:
    QWidget* MakeFileGroup();
    QWidget* MakeVideoGroup();
    QWidget* MakeContentsGroup();
    QWidget* MakeStepsGroup();
    // These two keep the setting up to date.
    QCheckBox* AddCheckBox(QFormLayout& Rows, const char* Name, const QString& Text, bool& Setting);
    TSvkValueEdit* AddNumber(QFormLayout& Rows, const char* Name, const QString& Label, int& Setting,
                             int Maximum);

    void UpdateControls();
    void ShowLength();
    void CompleteFilename();
    void Browse();
    QString AnimationFilename() const;
    TAviCodec Codec() const;
    std::shared_ptr<TVideoCodec> SystemCodec() const; // null if one of our own is chosen
    std::vector<TStep> StepList() const;
    bool RotatesCamera() const;

    TOutputProjectManager& FProjectManager;
    const QSize FWindowSize;
    const double FAspect; // height / width
    TAnimationSettings FSettings;
    QString FConfirmedFilename; // the user has agreed to replace it

    QLabel* FLength = nullptr;
    QLineEdit* FFilename = nullptr;
    TSvkValueEdit *FHeight = nullptr, *FQuality = nullptr, *FRotationSteps = nullptr;
    const QList<std::shared_ptr<TVideoCodec>> FSystemCodecs = InstalledVideoCodecs();
    QComboBox* FCodecs = nullptr;                       // our own, then the system's
    QPushButton *FAbout = nullptr, *FDetails = nullptr; // of the system's, if there are any
    TFrameSelectSteps* FSteps = nullptr;
    std::vector<TStep> FUsualSteps;
};
