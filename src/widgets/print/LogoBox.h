#pragma once

#include "widgets/Commands.h"

#include <QLabel>

// Shows the company logo, and a crossed box while there is none. A click or its menu chooses another.
class TLogoBox : public QLabel
{
    Q_OBJECT
public:
    explicit TLogoBox(QWidget* Parent = nullptr);

    QImage Logo() const { return pixmap().toImage(); }
    // Only shows it.
    void ShowLogo(const QImage& Logo);
    // As the user does. It becomes his logo file with SaveChoice.
    void ChooseLogo(const QImage& Logo);
    // Tells the user and shows the former logo when that fails.
    [[nodiscard]] bool SaveChoice();

    QSize sizeHint() const override { return {190, 76}; }
    QSize minimumSizeHint() const override { return sizeHint(); }
    bool hasHeightForWidth() const override { return false; }

Q_SIGNALS:
    void LogoChanged();

protected:
    void keyPressEvent(QKeyEvent* Event) override;
    void mouseReleaseEvent(QMouseEvent* Event) override;
    void paintEvent(QPaintEvent* Event) override;

private:
    void OpenLogo();

    TCommands FCommands{*this};
    bool FIsChosen = false;
};
