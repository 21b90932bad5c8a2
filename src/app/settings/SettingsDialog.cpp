/*
 * Builds the tabs of the settings dialog, loads the controls from the live settings and writes
 * them back on Apply or OK. The backups are copied as the members are constructed, before any
 * control exists, so they hold the state at opening. OnApplyClick writes to the live objects and
 * then runs the callback; done, through which OK and Cancel both pass, either applies once more
 * or, if something was applied before, copies the backups back and runs the callback again.
 */
#include "app/settings/SettingsDialog.h"

#include "app/settings/ColorsPage.h"
#include "core/text/Translate.h"
#include "render/gl/OpenGLSupport.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QRadioButton>
#include <QSlider>
#include <QTabWidget>

namespace {

constexpr double MaxSymbolSize = TOpenGLRenderSettings::MaxSymbolSize;
// Sliders hold whole numbers, so a fraction of 0.25 stands at step 100.
constexpr int SliderSteps = 400;

// The control starts without a parent; the layout or tab widget it is put in takes care of that.
template <typename T, typename... TArguments> T* Named(const char* Name, TArguments&&... Arguments)
{
    auto* Control = new T(Arguments...);
    Control->setObjectName(Name);
    return Control;
}

// Stacks the controls at the top of Parent.
QWidget* Stacked(QWidget* Parent, const std::vector<QWidget*>& Controls)
{
    auto* Layout = new QVBoxLayout(Parent);
    for (QWidget* Control : Controls)
        Layout->addWidget(Control);
    Layout->addStretch();
    return Parent;
}

} // namespace

TFrmSettingsDialog::TFrmSettingsDialog(QWidget* Owner, TOpenGLRenderSettings& RenderSettings,
                                       TColorManager& ColorManager)
    : QDialog(Owner), FOpenGLRenderSettings(RenderSettings), FColorManager(ColorManager),
      FBackupColorManager(ColorManager), FBackupRenderSettings(RenderSettings)
{
    setWindowTitle(TranslateText("Settings"));
    auto* Pages = Named<QTabWidget>("pgMain");
    Pages->setUsesScrollButtons(false);
    Pages->addTab(CreateVisualizationPage(), TranslateText("Visualization"));
    Pages->addTab(new TColorsPage(FColorManager), TranslateText("Colours"));
    Pages->addTab(CreateManipulationPage(), TranslateText("Manipulation"));
    AddOptionPages(*Pages);

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    QPushButton* Ok = AddPushButton(*Buttons, "btnOK", TranslateText("OK"), [this] { accept(); });
    AddPushButton<TCancelButton>(*Buttons, "btnCancel", TranslateText("&Cancel"), [this] { reject(); });
    FApply = AddPushButton(*Buttons, "btnApply", TranslateText("&Apply"), [this] { OnApplyClick(); });

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Pages);
    Layout->addLayout(Buttons);
    Ok->setDefault(true);
    // Without a callback Apply stays hidden; SetOnApply shows it.
    ShowApply(false);
    // Needs all controls and the slider ranges: with the default maximum of 99, Qt would cut a
    // value of 400 down to 99.
    LoadControls();
    RestoreFormPosition(*this);
}

QWidget* TFrmSettingsDialog::CreateVisualizationPage()
{
    auto* Sizes = new QGroupBox(TranslateText("Size adjustment && shading "));
    auto* SizeRows = new QFormLayout(Sizes);
    SizeRows->addRow(TranslateText("Symbol size"),
                     FSymbolSize = Named<QSlider>("tbSymbolSize", Qt::Horizontal));
    SizeRows->addRow(TranslateText("Diffuse shading"),
                     FDiffuseShading = Named<QSlider>("tbDiffuseShading", Qt::Horizontal));
    for (QSlider* Slider : {FSymbolSize, FDiffuseShading}) {
        Slider->setMaximum(SliderSteps);
        Slider->setSingleStep(SliderSteps / 100);
        Slider->setPageStep(SliderSteps / 10);
    }
    // If the smallest size were a tenth of the largest, the slider would begin at step 40.
    FSymbolSize->setMinimum(qRound(SliderSteps * TOpenGLRenderSettings::MinSymbolSize / MaxSymbolSize));

    auto* Quality = new QGroupBox(TranslateText("Quality"));
    auto* QualityRows = new QFormLayout(Quality);
    QualityRows->addRow(TranslateText("Anti aliasing"), FAntiAliasing = Named<QComboBox>("cbFSAA"));
    QualityRows->addRow(TranslateText("Rendering method"), FMethod = Named<QComboBox>("cbMethod"));
    // Unsupported modes are left out, so a position in the list is not a mode; each item carries
    // its mode as data.
    const TOpenGLSupport& Support = OpenGLSupportInstance();
    for (int Mode = 0; Mode < AAModeCount; ++Mode)
        if (Support.SupportedAA.Has(TAAModes(Mode)))
            FAntiAliasing->addItem(Mode == aaNone ? TranslateText("Off") : CaptionOf(TAAModes(Mode)), Mode);
    // Item i is hardware mode i + 1.
    FMethod->addItems({TranslateText("Combatibility mode (very slow)"),
                       TranslateText("Low medium speed, high memory use"),
                       TranslateText("Medium speed, low memory use"),
                       TranslateText("Above medium speed, high memory use")});
    // Being last, this item can be missing without shifting the modes of the others.
    if (Support.SupportVBO)
        FMethod->addItem(TranslateText("Fastest speed, low memory use "));
    return Stacked(new QWidget, {Sizes, Quality});
}

QWidget* TFrmSettingsDialog::CreateManipulationPage()
{
    FPan = Named<QRadioButton>("rbPan", TranslateText("Pan"));
    FRotate = Named<QRadioButton>("rbRotate", TranslateText("Rotate"));
    FMiddleSame = Named<QRadioButton>("rbMiddleSame", TranslateText("Same as left without selection"));
    FMiddleSwitches = Named<QRadioButton>("rbMiddleSwitches", TranslateText("Switch between pan and rotate"));
    // Radio buttons exclude each other within one parent, so each pair needs its own box. In a
    // shared one, choosing Pan would clear the choice for the middle button.
    return Stacked(new QWidget, {Stacked(new QGroupBox(TranslateText("Default action")), {FPan, FRotate}),
                                 Stacked(new QGroupBox(TranslateText("Middle mouse button")),
                                         {FMiddleSame, FMiddleSwitches})});
}

void TFrmSettingsDialog::AddOptionPages(QTabWidget& Pages)
{
    std::vector<std::pair<QString, std::vector<QWidget*>>> Boxes; // by page
    for (const TGlobalSettings::TRow& Row : TGlobalSettings::Rows()) {
        // An option without a caption gets no box and no entry in FOptions, so neither Apply nor
        // Cancel touches it.
        if (!Row.CaptionText)
            continue;
        // Only the last page is compared, so the rows of one page must follow each other; a page
        // that came back later would get a second tab.
        if (Boxes.empty() || Boxes.back().first != Row.Page())
            Boxes.emplace_back(Row.Page(), std::vector<QWidget*>());
        Boxes.back().second.push_back(FOptions[Row.Option] = Named<QCheckBox>(Row.Name, Row.Caption()));
    }
    for (const auto& [Page, Controls] : Boxes)
        Pages.addTab(Stacked(new QWidget, Controls), Page);
}

void TFrmSettingsDialog::SetOnApply(std::function<void()> OnApply)
{
    FOnApply = std::move(OnApply);
    ShowApply(bool(FOnApply));
}

void TFrmSettingsDialog::ShowApply(bool Visible)
{
    FApply->setVisible(Visible);
}

void TFrmSettingsDialog::LoadControls()
{
    FSymbolSize->setValue(qRound(SliderSteps * FOpenGLRenderSettings.SymbolSize() / MaxSymbolSize));
    FDiffuseShading->setValue(qRound(SliderSteps * FOpenGLRenderSettings.DiffuseFactor()));
    // findData gives -1 for a mode that is not in the list, and then the first item is chosen.
    FAntiAliasing->setCurrentIndex(std::max(0, FAntiAliasing->findData(int(FOpenGLRenderSettings.AAMode()))));
    // Mode 5 on a system without the last item gives 4, cut to 3, so the box shows mode 4.
    FMethod->setCurrentIndex(std::clamp(FOpenGLRenderSettings.HardwareMode() - 1, 0, FMethod->count() - 1));
    (ManipulatorSettings().PanDefault ? FPan : FRotate)->setChecked(true);
    (ManipulatorSettings().MiddleMouseInvertMan ? FMiddleSwitches : FMiddleSame)->setChecked(true);

    for (const auto& [Option, Box] : FOptions)
        Box->setChecked(GlobalSettings().IsOn(Option));
}

void TFrmSettingsDialog::OnApplyClick()
{
    FOpenGLRenderSettings.SetSymbolSize(FSymbolSize->value() * MaxSymbolSize / SliderSteps);
    // The cast matters: between integers every step below 400 would give 0.
    FOpenGLRenderSettings.SetDiffuseFactor(double(FDiffuseShading->value()) / SliderSteps);
    FOpenGLRenderSettings.SetAAMode(TAAModes(FAntiAliasing->currentData().toInt()));
    FOpenGLRenderSettings.SetHardwareMode(FMethod->currentIndex() + 1);
    ManipulatorSettings().PanDefault = FPan->isChecked();
    ManipulatorSettings().MiddleMouseInvertMan = FMiddleSwitches->isChecked();

    for (const auto& [Option, Box] : FOptions)
        GlobalSettings().Set(Option, Box->isChecked());
    // Set only when there is a callback, so the Cancel path in done can call it without a test.
    FHasApplied = bool(FOnApply);
    if (FOnApply)
        FOnApply();
}

// Qt also brings Escape and the close button of the window here, by way of reject.
void TFrmSettingsDialog::done(int Result)
{
    if (Result == Accepted) {
        OnApplyClick();
    } else if (FHasApplied) {
        FColorManager.Assign(FBackupColorManager);
        FColorManager.SetIsChanged(true);
        FOpenGLRenderSettings = FBackupRenderSettings;
        ManipulatorSettings() = FBackupManipulatorSettings;
        for (const auto& [Option, Box] : FOptions)
            GlobalSettings().Set(Option, FBackupOptions.IsOn(Option));
        FOnApply();
    }
    // Saved while the dialog is still on screen, for OK and Cancel alike; QDialog::done hides it.
    SaveFormPosition(*this);
    QDialog::done(Result);
}
