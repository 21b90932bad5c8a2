/*
 * Builds the options dialog for printing, copying and exporting, and turns its controls into a
 * TPrintRecord. The constructor creates the controls first, then fills them in layers, each of
 * which may overwrite the one before: fixed defaults, what the view shows, the stored defaults and
 * finally LoadSettings. The enabled state matters as much as the check marks, since most getters
 * count a disabled box as off. On acceptance the logo is saved, the printer goes to
 * CurrentPrinterSetup and the defaults are stored if wanted; the caller fetches the rest with
 * PrintRecord and SaveSettings.
 */
#include "widgets/print/PrintCopyDialog.h"

#include "core/text/Translate.h"
#include "printing/Logos.h"
#include "widgets/FormDefaults.h"
#include "widgets/MessageBoxes.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"
#include "widgets/print/LogoBox.h"
#include "widgets/print/Printing.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QFileInfo>
#include <QGroupBox>
#include <QKeyEvent>
#include <QPrinterInfo>
#include <QPushButton>
#include <QRadioButton>

namespace {

// Object names on the left, setting names on the right. The left ones must equal the names given
// in the Create methods, or SettingName returns an empty string for that control.
constexpr std::pair<const char*, const char*> SettingNames[] = {
    {"chkPrintFrame", "DrawFrame"},
    {"chkPrintProjectDirectory", "WriteDirectory"},
    {"imgLogo", "Logo"},
    {"chkPrintTitle", "Title"},
    {"chkPrintLegend", "Legend"},
    {"chkPrintRulers", "Rulers"},
    {"edtTextScaling", "Factor"}};

QString SettingName(const QObject& Control)
{
    for (const auto& [ControlName, Name] : SettingNames)
        if (Control.objectName() == QLatin1String(ControlName))
            return Name;
    return {};
}

// The name of the mode's settings file, and its caption.
std::pair<QString, QString> ModeNames(TPrintCopyMode Mode)
{
    switch (Mode) {
    case pcPrint:
        return {"Print", TranslateText("Print")};
    case pcCopy:
        return {"Copy", TranslateText("Copy")};
    case pcExport:
        return {"Export", TranslateText("Export")};
    }
    // Reached only with a value outside the enumeration, as each enumerator returns above.
    throw ESvkException("TPrintCopyDialog unknown print and copy mode");
}

// The control is created without a parent. It gets one from the layout, at once if that is already
// installed in a widget, otherwise when the layout is added to one that is.
template <typename TControl, typename... T> TControl* Add(QLayout* Layout, const char* Name, const T&... Text)
{
    auto* Control = new TControl(Text...);
    Control->setObjectName(Name);
    Layout->addWidget(Control);
    return Control;
}

QGroupBox* NewGroup(const char* Name, const QString& Caption, QBoxLayout::Direction Direction)
{
    auto* Group = new QGroupBox(Caption);
    Group->setObjectName(Name);
    Group->setLayout(new QBoxLayout(Direction));
    return Group;
}

// A disabled box keeps its check mark but counts as off. isEnabled is also false while a parent,
// such as the group, is disabled.
bool IsOn(const QCheckBox* Box)
{
    return Box->isChecked() && Box->isEnabled();
}

} // namespace

TPrintCopyDialog::TPrintCopyDialog(QWidget* Owner, const TPrintCopyOptions& Options) : QDialog(Owner)
{
    setObjectName("PrintCopyDialog");
    // Must come before the groups and buttons are created, because they take captions from
    // windowTitle().
    setWindowTitle(ModeNames(Options.Mode).second);
    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    if (Options.Mode == pcPrint)
        Layout->addWidget(CreatePrinterGroup());
    auto* FrameRow = new QHBoxLayout;
    Layout->addLayout(FrameRow);
    FrameRow->addWidget(CreateFrameGroup(), 1);
    FrameRow->addWidget(CreateLogoGroup());
    Layout->addLayout(CreateOptionalGroups(Options));
    Layout->addLayout(CreateButtons(Options.Mode == pcPrint ? TranslateText("&Print") : windowTitle()));

    // Only now that they have a parent: a widget without one would open as a window.
    FLayoutGroup->setVisible(Options.Offered.Any());
    FRangeGroup->setVisible(Options.ShowPrintRange);
    FScaleGroup->setVisible(Options.ShowTextScale);
    FDirectory->setVisible(Options.HasProjectDirectory);
    // An element that is not offered is disabled, so its getter returns false even if the stored
    // defaults or the project's settings check its box.
    FTitle->setEnabled(Options.Offered.Title);
    FLegend->setEnabled(Options.Offered.Legend);
    FRulers->setEnabled(Options.Offered.Rulers);
    RestoreDefaults(Options);
    // The toggled signal comes only when the mark changes, so the enabled states are worked out
    // once explicitly.
    UpdateFrameOptions();
    // Fills FBeforeChanges, from which SaveSettings reads one entry for each box, even if the
    // caller never loads any settings.
    LoadSettings({});
}

// Defined here because the header only declares TFormDefaultsManager, and the unique_ptr needs the
// complete type to delete it.
TPrintCopyDialog::~TPrintCopyDialog() = default;

QGroupBox* TPrintCopyDialog::CreatePrinterGroup()
{
    QGroupBox* Group = NewGroup("gbPrinter", TranslateText("Printer"), QBoxLayout::LeftToRight);
    FPrinter = Add<QComboBox>(Group->layout(), "cbPrinter");
    FPrinter->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    FPrinter->setAccessibleName(Group->title());
    auto* Setup = Add<QPushButton>(Group->layout(), "btnSetup", TranslateText("&Setup..."));
    // Otherwise Setup would become the default button in place of Print while it has the focus.
    Setup->setAutoDefault(false);
    connect(Setup, &QPushButton::clicked, this, [this] {
        // A reference into the shared setup, so TakePrinter changes Current as well. Say the setup
        // holds A and the list shows B: the setup dialog opens for B, and ListPrinters then
        // selects whatever name is current. It has to run before Former is put back, so that after
        // a cancelled setup the list still shows B while the shared setup holds A again.
        QString& Current = CurrentPrinterSetup().PrinterName;
        const QString Former = Current;
        TakePrinter();
        const bool IsAccepted = Current.isEmpty() ? ShowPdfSetup(this) : ShowPrinterSetup(this);
        ListPrinters();
        if (!IsAccepted) // the choice in this dialog waits for its "Print"
            Current = Former;
    });
    ListPrinters();
    return Group;
}

QGroupBox* TPrintCopyDialog::CreateFrameGroup()
{
    QGroupBox* Group = NewGroup("gbFrameOptions", TranslateText("Frame options"), QBoxLayout::TopToBottom);
    QLayout* Layout = Group->layout();
    FFrame = Add<QCheckBox>(Layout, "chkPrintFrame", TranslateText("Draw frame"));
    FDescriptionLabel = Add<QLabel>(Layout, "lbProjectDescription", TranslateText("Project description"));
    FDescription = Add<QLineEdit>(Layout, "edProjectDescription", TranslateText("<NoName>"));
    FDescription->setMinimumWidth(fontMetrics().averageCharWidth() * 40);
    FDescriptionLabel->setBuddy(FDescription);
    FDirectory = Add<QCheckBox>(Layout, "chkPrintProjectDirectory", TranslateText("Write project directory"));
    // UpdateFrameOptions also uses FLogoGroup, so the mark of FFrame must not change before
    // CreateLogoGroup has run.
    connect(FFrame, &QCheckBox::toggled, this, &TPrintCopyDialog::UpdateFrameOptions);
    return Group;
}

QGroupBox* TPrintCopyDialog::CreateLogoGroup()
{
    FLogoGroup = NewGroup("gbCompanyLogo", TranslateText("Company logo"), QBoxLayout::TopToBottom);
    FLogo = Add<TLogoBox>(FLogoGroup->layout(), "imgLogo");
    FLogo->setAccessibleName(FLogoGroup->title());
    auto* Size = Add<QLabel>(FLogoGroup->layout(), "lbLogoSize");
    Size->setAlignment(Qt::AlignCenter);
    // The label has no text until the first ShowLogo, so this connection must exist before
    // RestoreDefaults shows the logo.
    connect(FLogo, &TLogoBox::LogoChanged, Size, [this, Size] {
        const QPixmap Logo = FLogo->pixmap();
        Size->setText(Logo.isNull() ? TranslateText("No logo selected")
                                    : TranslateFormat("%d x %d pixels", Logo.width(), Logo.height()));
    });
    return FLogoGroup;
}

QLayout* TPrintCopyDialog::CreateOptionalGroups(const TPrintCopyOptions& Options)
{
    FLayoutGroup = NewGroup("gbLayout", TranslateText("Plot layout"), QBoxLayout::LeftToRight);
    FTitle = Add<QCheckBox>(FLayoutGroup->layout(), "chkPrintTitle", TranslateText("Title"));
    FLegend = Add<QCheckBox>(FLayoutGroup->layout(), "chkPrintLegend", TranslateText("Legend"));
    FRulers = Add<QCheckBox>(FLayoutGroup->layout(), "chkPrintRulers", TranslateText("Rulers"));

    FRangeGroup =
        NewGroup("gbPrintRange", Options.Mode == pcPrint ? TranslateText("Print range") : windowTitle(),
                 QBoxLayout::LeftToRight);
    FActiveWindow =
        Add<QRadioButton>(FRangeGroup->layout(), "rbPrintActiveWindow", TranslateText("Active window"));
    FAllWindows = Add<QRadioButton>(FRangeGroup->layout(), "rbPrintAllWindows",
                                    Options.GraphsOrWindows ? TranslateText("All graphs")
                                                            : TranslateText("All windows"));
    // Both buttons have the group as their parent, which makes them exclusive: checking one clears
    // the other.
    FActiveWindow->setChecked(true);
    FAllWindows->setEnabled(Options.ShowPrintRange);

    FScaleGroup = NewGroup("gbTextScale", TranslateText("Text scale"), QBoxLayout::LeftToRight);
    auto* Factor = Add<QLabel>(FScaleGroup->layout(), "lbFactor", TranslateText("Factor"));
    FTextScale = Add<TSvkValueEdit>(FScaleGroup->layout(), "edtTextScaling");
    Add<QLabel>(FScaleGroup->layout(), "lbPercent", "%");
    Factor->setBuddy(FTextScale);
    FTextScale->setMaximumWidth(fontMetrics().averageCharWidth() * 12);
    FTextScale->SetPrecision(0);
    FTextScale->SetRange(25, 300);
    FTextScale->SetIncrement(10);
    FTextScale->SetValue(TPrintRecord().FontScaling);

    auto* Row = new QHBoxLayout;
    // The stretch keeps the controls of each group together at the left. The cast is valid because
    // NewGroup gives each group a QBoxLayout. The layout and range groups share the spare width,
    // and the scale group gets none.
    for (QGroupBox* Group : {FLayoutGroup, FRangeGroup, FScaleGroup}) {
        static_cast<QBoxLayout*>(Group->layout())->addStretch();
        Row->addWidget(Group, Group == FScaleGroup ? 0 : 1);
    }
    return Row;
}

QLayout* TPrintCopyDialog::CreateButtons(const QString& Action)
{
    auto* Row = new QHBoxLayout;
    FSetAsDefault = Add<QCheckBox>(Row, "chkSetAsDefault", TranslateText("Set as &default"));
    Row->addStretch();
    auto* Print = Add<QPushButton>(Row, "btnPrint", Action);
    auto* Cancel = Add<TCancelButton>(Row, "btnCancel", TranslateText("&Cancel"));
    Print->setDefault(true);
    // accept is virtual, so the click runs the override below with its checks, not just the one in
    // QDialog.
    connect(Print, &QPushButton::clicked, this, &QDialog::accept);
    connect(Cancel, &QPushButton::clicked, this, &QDialog::reject);
    return Row;
}

void TPrintCopyDialog::RestoreDefaults(const TPrintCopyOptions& Options)
{
    // The order sets the priority: program defaults first, then what the view shows, then the
    // user's stored defaults over both.
    CheckFrameOptionsControls(true, true);
    CheckLayoutControls(Options.Shown);
    FDefaults = std::make_unique<TFormDefaultsManager>(
        *this,
        TFormDefaultsManager::TSettingsFile{Options.ApplicationIdentifier, ModeNames(Options.Mode).first},
        SettingName);
    FDefaults->InitializeControlsFromSettings();

    // Frames print the logo file, so that is what the dialog shows. Merely opening it never replaces the
    // file.
    const QString LogoFile = GetCompanyBitmapFileName();
    // Only a missing file is written, with the logo that the stored defaults have put into the box
    // or else with SvkLogo. If that fails the box stays empty, because there is no file that a
    // frame could print. ShowLogo is used rather than ChooseLogo, so this does not count as a
    // choice of the user.
    if (!QFileInfo::exists(LogoFile) &&
        !WriteCompanyLogo(FLogo->pixmap().isNull() ? SvkLogo() : FLogo->Logo()))
        FLogo->ShowLogo({});
    else
        FLogo->ShowLogo(ReadLogo(LogoFile));
}

void TPrintCopyDialog::ListPrinters()
{
    FPrinter->clear();
    for (const QString& Name : QPrinterInfo::availablePrinterNames())
        FPrinter->addItem(Name, Name);
    // The PDF entry carries an empty name, which the setup button also takes to mean PDF. Being
    // last, it is the fallback for a printer that is no longer listed: with two printers the count
    // is 3 and index 2 is chosen.
    FPrinter->addItem(TranslateText("PDF file"), QString());
    const int Current = FPrinter->findData(CurrentPrinterSetup().PrinterName);
    FPrinter->setCurrentIndex(Current >= 0 ? Current : FPrinter->count() - 1);
}

void TPrintCopyDialog::TakePrinter()
{
    // There is no printer list when copying or exporting, and the shared setup then stays as it
    // is.
    if (FPrinter)
        CurrentPrinterSetup().PrinterName = FPrinter->currentData().toString();
}

void TPrintCopyDialog::UpdateFrameOptions()
{
    // With Frame on, the directory and the description follow its check mark. With Frame off and
    // only Directory on, FFrame is greyed but checked, the directory box can be used and the
    // description cannot. The logo needs a frame box that is both checked and enabled, so it is
    // off in that case.
    const auto [Frame, Directory, Description] = FFrameControls;
    FFrame->setEnabled(Frame);
    FDirectory->setEnabled(PrintFrame() && (Frame || Directory));
    FDescription->setEnabled(PrintFrame() && (Frame || Description));
    FDescriptionLabel->setEnabled(FDescription->isEnabled());
    FLogoGroup->setEnabled(IsOn(FFrame));
}

QString TPrintCopyDialog::ProjectDescription() const
{
    return FDescription->text();
}

void TPrintCopyDialog::SetProjectDescription(const QString& Description)
{
    FDescription->setText(Description);
}

bool TPrintCopyDialog::PrintFrame() const
{
    // Not IsOn: a disabled box that is checked means that the frame is drawn without the user
    // having a say.
    return FFrame->isChecked();
}

void TPrintCopyDialog::SetPrintFrame(bool PrintFrame)
{
    FFrame->setChecked(PrintFrame);
}

TPrintRange TPrintCopyDialog::PrintRange() const
{
    return FActiveWindow->isChecked() ? prActiveWindow : prAllWindows;
}

void TPrintCopyDialog::SetPrintRange(TPrintRange Range)
{
    // A range that the user can neither see nor change must not come from another dialog's settings.
    (Range == prAllWindows && ShowPrintRange() ? FAllWindows : FActiveWindow)->setChecked(true);
}

int TPrintCopyDialog::TextScale() const
{
    return qRound(FTextScale->Value());
}

void TPrintCopyDialog::SetTextScale(int Percent)
{
    FTextScale->SetValue(Percent);
}

void TPrintCopyDialog::SetCompanyLogo(const QImage& Logo)
{
    // SaveChoice writes only after ChooseLogo, so ShowLogo would not do here. The file is replaced
    // at once, whether or not the dialog is accepted later.
    FLogo->ChooseLogo(Logo);
    std::ignore = FLogo->SaveChoice(); // it has told the user
}

bool TPrintCopyDialog::PrintTitle() const
{
    return IsOn(FTitle);
}

bool TPrintCopyDialog::PrintLegend() const
{
    return IsOn(FLegend);
}

bool TPrintCopyDialog::PrintRulers() const
{
    return IsOn(FRulers);
}

bool TPrintCopyDialog::PrintProjectDirectory() const
{
    return IsOn(FDirectory);
}

bool TPrintCopyDialog::PrintCompanyLogo() const
{
    return IsOn(FFrame) && !FLogo->pixmap().isNull();
}

TPrintRecord TPrintCopyDialog::PrintRecord() const
{
    // The text scale applies to the active window only; for all windows the record keeps its
    // default scaling.
    return {.PrintFrame = PrintFrame(),
            .PrintProjectDirectory = PrintProjectDirectory(),
            .PrintTitle = PrintTitle(),
            .PrintLegend = PrintLegend(),
            .PrintRulers = PrintRulers(),
            .PrintCompanyLogo = PrintCompanyLogo(),
            .FontScaling = PrintRange() == prActiveWindow ? TextScale() : TPrintRecord().FontScaling,
            .ProjectDescription = ProjectDescription()};
}

bool TPrintCopyDialog::ShowPlotLayout() const
{
    // isHidden tells whether the group itself was hidden. isVisible would be false until the
    // dialog is on the screen, and the constructor already depends on this kind of test through
    // SetPrintRange.
    return !FLayoutGroup->isHidden();
}

bool TPrintCopyDialog::ShowPrintRange() const
{
    return !FRangeGroup->isHidden();
}

bool TPrintCopyDialog::ShowTextScaling() const
{
    return !FScaleGroup->isHidden();
}

void TPrintCopyDialog::EnablePrintRangeControls(bool ActiveWindow, bool AllWindows)
{
    FActiveWindow->setEnabled(ActiveWindow);
    FAllWindows->setEnabled(AllWindows);
}

void TPrintCopyDialog::CheckLayoutControls(TPlotElements Checked)
{
    FTitle->setChecked(Checked.Title);
    FLegend->setChecked(Checked.Legend);
    FRulers->setChecked(Checked.Rulers);
}

void TPrintCopyDialog::EnableFrameOptionsControls(TFrameControls Enabled)
{
    // Stored before the box is checked, because that may call UpdateFrameOptions through the
    // signal. The call at the end covers a box that was checked already.
    FFrameControls = Enabled;
    if (!Enabled.Frame)
        FFrame->setChecked(true);
    UpdateFrameOptions();
}

void TPrintCopyDialog::CheckFrameOptionsControls(bool Frame, bool ProjectDirectory)
{
    FFrame->setChecked(Frame);
    FDirectory->setChecked(ProjectDirectory);
}

void TPrintCopyDialog::ShowDefaultCheckBox(bool Show)
{
    FSetAsDefault->setVisible(Show);
    // accept looks at the mark and the enabled state, not at visibility, so a hidden box must be
    // disabled too.
    FSetAsDefault->setEnabled(Show);
}

// Ties a check box to its getter and setter in TPrintSettings, so that loading and saving go
// through the same list. An empty optional means that the settings hold no choice for the box.
struct TPrintCopyDialog::TRememberedBox
{
    QCheckBox* Box;
    std::optional<bool> (TPrintSettings::*Get)() const;
    void (TPrintSettings::*Set)(std::optional<bool>);
};

std::array<TPrintCopyDialog::TRememberedBox, 5> TPrintCopyDialog::RememberedBoxes() const
{
    using T = TPrintSettings;
    // FBeforeChanges is matched to these entries by position.
    return {{{FFrame, &T::DrawFrame, &T::SetDrawFrame},
             {FDirectory, &T::WriteProjectDirectory, &T::SetWriteProjectDirectory},
             {FTitle, &T::DrawTitle, &T::SetDrawTitle},
             {FLegend, &T::DrawLegend, &T::SetDrawLegend},
             {FRulers, &T::DrawRulers, &T::SetDrawRulers}}};
}

void TPrintCopyDialog::LoadSettings(const TPrintSettings& Settings)
{
    SetPrintRange(Settings.PrintAllWindows() ? prAllWindows : prActiveWindow);
    FBeforeChanges.clear();
    for (const auto& [Box, Get, Set] : RememberedBoxes()) {
        // Without a stored choice the box keeps the mark from the defaults. The mark is recorded
        // after that, so a later change by code would look to SaveSettings like one made by the
        // user.
        Box->setChecked((Settings.*Get)().value_or(Box->isChecked()));
        FBeforeChanges.push_back(Box->isChecked());
    }
}

void TPrintCopyDialog::SaveSettings(TPrintSettings& Settings) const
{
    // A range that was not offered leaves the stored one alone.
    if (ShowPrintRange())
        Settings.SetPrintAllWindows(PrintRange() == prAllWindows);
    auto Before = FBeforeChanges.begin();
    for (const auto& [Box, Get, Set] : RememberedBoxes())
        if (Box->isChecked() != *Before++)
            (Settings.*Set)(Box->isChecked());
}

void TPrintCopyDialog::accept()
{
    // Either failure keeps the dialog open. The text is applied first, so the logo file is not
    // touched while the scale is refused; a hidden scale is not checked at all.
    if ((ShowTextScaling() && !FTextScale->ApplyText()) || !FLogo->SaveChoice())
        return;
    TakePrinter();
    try {
        if (IsOn(FSetAsDefault))
            FDefaults->SaveControlsToSettings();
    } catch (const ESvkException& Error) {
        // Failing to store the defaults is reported but does not stop the job, as the dialog is
        // accepted all the same.
        ShowErrorMessage(Error.Message(), windowTitle());
    }
    QDialog::accept();
}

// A button with the focus takes Enter itself.
void TPrintCopyDialog::keyPressEvent(QKeyEvent* Event)
{
    // QDialog would press the default button on Enter, so typing a description and confirming it
    // would start the job. Here Enter moves on to the next control.
    if (Event->key() == Qt::Key_Return || Event->key() == Qt::Key_Enter)
        focusNextChild();
    else
        QDialog::keyPressEvent(Event);
}

void TPrintCopyDialog::showEvent(QShowEvent* Event)
{
    QDialog::showEvent(Event);
    // A spontaneous event comes from the window system, for example when a minimized window is
    // restored; the focus then stays where the user left it.
    if (FDescription->isEnabled() && !Event->spontaneous())
        FDescription->setFocus();
}
