#pragma once

#include <QDialog>

class QLabel;
class QLineEdit;

// Asks what to look for in a column. exec returns Accepted for a search, or one of the two extremes.
class TTableSearchForm : public QDialog
{
    Q_OBJECT
public:
    static constexpr int MinValue = Accepted + 1, MaxValue = Accepted + 2;

    explicit TTableSearchForm(QWidget* Owner);
    ~TTableSearchForm() override;

    QString SearchString() const;
    void SetSearchString(const QString& Text);
    void SetCaptionText(const QString& Text) { setWindowTitle(Text); }
    void SetLabeltText(const QString& Text);
    // Refuses to search for any other text.
    void SetOnlyNumbers(bool OnlyNumbers) { FOnlyNumbers = OnlyNumbers; }

private:
    void Search();

    bool FOnlyNumbers = false;
    QLabel* FAskText;
    QLineEdit* FSearch;
};
