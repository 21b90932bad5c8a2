#pragma once

#include "printing/PrintSettings.h"

#include <QDialog>

#include <array>
#include <memory>
#include <vector>

class QCheckBox;
class QComboBox;
class QGroupBox;
class QLabel;
class QLineEdit;
class QRadioButton;
class TFormDefaultsManager;
class TLogoBox;
class TSvkValueEdit;

enum TPrintCopyMode : std::uint8_t { pcPrint, pcCopy, pcExport };
enum TPrintRange : std::uint8_t { prActiveWindow, prAllWindows };

constexpr TPrintCopyMode PrintCopyModeOf(TCopyDestination Destination)
{
    return Destination == cdClipBoard ? pcCopy : Destination == cdExport ? pcExport : pcPrint;
}

struct TPrintCopyOptions
{
    TPrintCopyMode Mode = pcPrint;
    TPlotElements Offered{}; // the boxes of the plot layout; without any there is no such group
    TPlotElements Shown{};   // by the view
    bool HasProjectDirectory = true;
    bool ShowPrintRange = false;
    bool ShowTextScale = false;
    bool GraphsOrWindows = false; // "All graphs" in place of "All windows"
    QString ApplicationIdentifier = "Output";
};

// Asks for the page options before a view is printed, copied or exported. For printing it also offers the
// printers and the PDF file; that choice goes to CurrentPrinterSetup, where RunPrintJob finds it.
//
// Each option starts with the first of: what the user chose before in this project (LoadSettings), what he
// has set as default, what the view shows, the program's own default.
class TPrintCopyDialog : public QDialog
{
    Q_OBJECT
public:
    struct TFrameControls
    {
        bool Frame = false, ProjectDirectory = false, Description = false;
    };

    explicit TPrintCopyDialog(QWidget* Owner, const TPrintCopyOptions& Options = {});
    ~TPrintCopyDialog() override;

    QString ProjectDescription() const;
    void SetProjectDescription(const QString& Description);
    bool PrintFrame() const;
    void SetPrintFrame(bool PrintFrame);
    TPrintRange PrintRange() const;
    void SetPrintRange(TPrintRange Range);
    int TextScale() const;
    void SetTextScale(int Percent);
    // Also replaces the user's logo file.
    void SetCompanyLogo(const QImage& Logo);

    // Each is true only when its box is checked and enabled.
    bool PrintTitle() const;
    bool PrintLegend() const;
    bool PrintRulers() const;
    bool PrintProjectDirectory() const;
    bool PrintCompanyLogo() const;
    // All of the above.
    TPrintRecord PrintRecord() const;

    bool ShowPlotLayout() const;
    bool ShowPrintRange() const;
    bool ShowTextScaling() const;

    void EnablePrintRangeControls(bool ActiveWindow, bool AllWindows);
    void CheckLayoutControls(TPlotElements Checked);
    // While "Draw frame" is enabled, the other two follow its check mark instead. Else a frame is drawn.
    void EnableFrameOptionsControls(TFrameControls Enabled);
    void CheckFrameOptionsControls(bool Frame, bool ProjectDirectory);
    void ShowDefaultCheckBox(bool Show);

    // Takes over the choices of former dialogs. To be called last, before the dialog is shown.
    void LoadSettings(const TPrintSettings& Settings);
    // Adds what the user has changed since. So a box that is not offered leaves the choice for others alone.
    void SaveSettings(TPrintSettings& Settings) const;

    void accept() override;

protected:
    void keyPressEvent(QKeyEvent* Event) override;
    void showEvent(QShowEvent* Event) override;

private:
    QGroupBox* CreatePrinterGroup();
    QGroupBox* CreateFrameGroup();
    QGroupBox* CreateLogoGroup();
    QLayout* CreateOptionalGroups(const TPrintCopyOptions& Options);
    QLayout* CreateButtons(const QString& Action);
    void RestoreDefaults(const TPrintCopyOptions& Options);
    void ListPrinters();
    void TakePrinter();
    struct TRememberedBox;
    std::array<TRememberedBox, 5> RememberedBoxes() const;
    void UpdateFrameOptions();

    QComboBox* FPrinter = nullptr; // only for printing
    QGroupBox *FLayoutGroup, *FRangeGroup, *FScaleGroup, *FLogoGroup;
    QCheckBox *FFrame, *FDirectory, *FTitle, *FLegend, *FRulers, *FSetAsDefault;
    QLabel* FDescriptionLabel;
    QLineEdit* FDescription;
    QRadioButton *FActiveWindow, *FAllWindows;
    TSvkValueEdit* FTextScale;
    TLogoBox* FLogo;
    TFrameControls FFrameControls{.Frame = true};
    std::vector<bool> FBeforeChanges; // of the remembered boxes
    std::unique_ptr<TFormDefaultsManager> FDefaults;
};
