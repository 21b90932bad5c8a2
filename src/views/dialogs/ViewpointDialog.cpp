/*
 * Lets the user turn a 3D camera by two angles in degrees or by preset views, and shows the angles
 * it then has. Values run from the edits through Apply, which converts them to radians and sets
 * the camera, and back through ShowCamera, which rereads the camera because it may not have taken
 * the angles as given. FShownAngles holds the camera angles last shown, so that FollowCamera
 * refreshes the edits after a real turn and otherwise leaves them alone.
 */
#include "views/dialogs/ViewpointDialog.h"

#include "core/text/Translate.h"
#include "render/camera/PlotWorld.h"
#include "widgets/Pictures.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"

#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QToolButton>

#include <cmath>
#include <numbers>

namespace {

constexpr double Degree = std::numbers::pi / 180;

// Into -180 .. 180.
double Wrapped(double Angle)
{
    if (std::abs(Angle) <= 180)
        return Angle + 0.0; // no negative zero
    // Shifting by 180 before the remainder puts the jump at half a turn: 270 gives 450, then 90,
    // then -90. Negative angles are mirrored below, so -270 becomes 90.
    const double Size = std::fmod(std::abs(Angle) + 180, 360) - 180;
    return (Angle < 0 ? -Size : Size) + 0.0;
}

} // namespace

TFrmViewpointDialog::TFrmViewpointDialog(QWidget* Owner, TPlotWorld& PlotWorld, double MeshDiagonal,
                                         bool IsYUP, const QString& DistanceUnit)
    : TPlacedDialog(Owner, Qt::Tool), FPlotWorld(PlotWorld)
{
    setWindowTitle(TranslateText("Viewpoint"));
    auto* Angles = new QGroupBox(TranslateText("Viewpoint "));
    auto* Grid = new QGridLayout(Angles);
    const auto AddEdit = [&](int Row, const char* Name, const QString& Label, const QString& Unit) {
        auto* Edit = new TSvkValueEdit;
        Edit->setObjectName(Name);
        Grid->addWidget(new QLabel(Label), Row, 0);
        Grid->addWidget(Edit, Row, 1);
        Grid->addWidget(new QLabel(Unit), Row, 2);
        return Edit;
    };
    FAlpha1 =
        AddEdit(0, "seAlpha1",
                IsYUP ? TranslateText("Angle around Y-axis") : TranslateText("Angle around Z-axis"), "°");
    FAlpha2 =
        AddEdit(1, "seAlpha2",
                IsYUP ? TranslateText("Angle out of XZ-plane") : TranslateText("Angle out of XY-plane"), "°");
    for (TSvkValueEdit* Edit : {FAlpha1, FAlpha2})
        connect(Edit, &TSvkValueEdit::ValueChanged, this, [Edit] {
            // Setting the value may raise the signal again; the wrapped value is within 180, so a
            // second pass stops here.
            if (std::abs(Edit->Value()) > 180)
                Edit->SetValue(Wrapped(Edit->Value()));
        });
    // The camera's distance follows the size of the model.
    TSvkValueEdit* Distance = AddEdit(2, "seDistance", TranslateText("Distance"), DistanceUnit);
    Distance->SetRange(0.5 * MeshDiagonal, 1e20);
    Distance->SetValue(5 * MeshDiagonal);
    Distance->setEnabled(false);

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnApply", TranslateText("&Apply"), [this] { Apply(); });
    AddPushButton<TCancelButton>(*Buttons, "btnClose", TranslateText("&Close"), [this] { hide(); });
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(Angles);
    Layout->addWidget(MakeStandardViews());
    Layout->addLayout(Buttons);
    FinishConstruction();
}

QWidget* TFrmViewpointDialog::MakeStandardViews()
{
    auto* Group = new QGroupBox(TranslateText("Standard viewpoints "));
    auto* Row = new QHBoxLayout(Group);
    const auto Add = [&](const QString& Name, const QString& Text, double Alpha1, double Alpha2) {
        auto* Button = new QToolButton;
        Button->setObjectName("btn" + Name);
        Button->setText(Text);
        Button->setToolTip(Text);
        Button->setIcon(SvkIcon(Name == "Default" ? "model-3d" : "viewpoint-" + Name.toLower()));
        Button->setIconSize({32, 32});
        Row->addWidget(Button);
        // Captures by value, since the parameters of Add are gone when the button is clicked.
        connect(Button, &QToolButton::clicked, this, [=, this] {
            FAlpha1->SetValue(Alpha1);
            FAlpha2->SetValue(Alpha2);
            Apply();
        });
    };
    Add("Right", TranslateText("Right view"), -90, 0);
    Add("Left", TranslateText("Left view"), 90, 0);
    Add("Rear", TranslateText("Rear view"), 180, 0);
    Add("Front", TranslateText("Front view"), 0, 0);
    Add("Bottom", TranslateText("Bottom view"), 0, 90);
    Add("Top", TranslateText("Top view"), 0, -90);
    Add("Default", TranslateText("Default view"), -27, -36);
    return Group;
}

// If either edit refuses its text, the camera stays as it was. ViewpointChanged comes last, when
// the edits and FShownAngles already agree with the camera, so a FollowCamera call in response
// changes nothing.
void TFrmViewpointDialog::Apply()
{
    if (!FAlpha1->ApplyText() || !FAlpha2->ApplyText())
        return;
    FPlotWorld.SetViewPoint(FAlpha1->Value() * Degree, FAlpha2->Value() * Degree);
    ShowCamera(); // it does not turn beyond the top
    Q_EMIT ViewpointChanged();
}

void TFrmViewpointDialog::FollowCamera()
{
    if (FShownAngles != std::pair(FPlotWorld.Alpha_1(), FPlotWorld.Alpha_2()))
        ShowCamera();
}

void TFrmViewpointDialog::ShowCamera()
{
    FShownAngles = {FPlotWorld.Alpha_1(), FPlotWorld.Alpha_2()};
    const auto Show = [](TSvkValueEdit& Edit, double Angle) {
        // A whole degree replaces the edit's value only if they differ by more than half a degree.
        // With 12.4 typed, a camera at 12.4 rounds to 12 and the edit stays; at 13.2 it becomes
        // 13. Wrapping the difference makes 180 and -180 equal.
        constexpr double HalfDegree = 0.5 + 1e-6;
        const double Whole = Wrapped(std::nearbyint(Angle));
        // A fraction that the user typed stays.
        Edit.SetValue(std::abs(Wrapped(Whole - Edit.Value())) > HalfDegree ? Whole : Edit.Value());
    };
    // The camera's own angles differ from those in the edits: an Alpha_1 of pi / 2 is shown as 0,
    // and Alpha_2 has the opposite sign.
    Show(*FAlpha1, FPlotWorld.Alpha_1() / Degree - 90);
    Show(*FAlpha2, -FPlotWorld.Alpha_2() / Degree);
}

void TFrmViewpointDialog::showEvent(QShowEvent* Event)
{
    ShowCamera();
    FAlpha1->setFocus();
    FAlpha1->selectAll(); // the edit does not when its focus comes with the window's activation
    TPlacedDialog::showEvent(Event);
}

// Enter moves on to the next control and does not reach the base class, where a dialog would press
// its default button.
void TFrmViewpointDialog::keyPressEvent(QKeyEvent* Event)
{
    if (Event->key() == Qt::Key_Return || Event->key() == Qt::Key_Enter)
        focusNextChild();
    else
        TPlacedDialog::keyPressEvent(Event);
}
