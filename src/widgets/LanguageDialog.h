#pragma once

#include <QDialog>

// Asks for the language of the program: at the first start, and after the choice was reset.
class TFrmChooseLanguage : public QDialog
{
    Q_OBJECT

public:
    // Offers the first ten of these codes.
    TFrmChooseLanguage(const QStringList& Langs, const QString& Default, QWidget* Parent = nullptr);

    // The chosen code; empty until there is a choice.
    const QString& Choice() const { return FChoice; }

    // Returns the stored language. If there is none, or with ForceSelection, asks the user and stores the
    // choice.
    static QString GetLanguage(bool ForceSelection = false);
    // The next start asks again.
    static void ResetLanguage(bool NotifyUser);

private:
    QString FChoice;
};
