/*
 * Builds a modal window with an icon beside one label, and updates the label synchronously so that
 * messages appear without a running event loop.
 */
#include "widgets/NotifyDialog.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QStyle>

TNotifyDialog::TNotifyDialog(QWidget* Parent) : QDialog(Parent), FNotification(new QLabel)
{
    setObjectName(QStringLiteral("NotifyDialog"));
    setWindowTitle(TranslateText(QStringLiteral("Busy...")));
    setWindowModality(Qt::ApplicationModal);

    auto* Icon = new QLabel;
    const int Size = style()->pixelMetric(QStyle::PM_LargeIconSize, nullptr, this);
    Icon->setPixmap(style()->standardIcon(QStyle::SP_MessageBoxInformation, nullptr, this).pixmap(Size));
    FNotification->setObjectName(QStringLiteral("mmoNotification"));
    FNotification->setTextFormat(Qt::PlainText);
    // With characters 7 pixels wide on average, this reserves 280 pixels.
    FNotification->setMinimumWidth(fontMetrics().averageCharWidth() * 40);

    auto* Layout = new QHBoxLayout(this);
    Layout->addWidget(Icon);
    Layout->addWidget(FNotification, 1);
}

void TNotifyDialog::PutMessage(const QString& Message)
{
    FNotification->setText(Message);
    show();
    LetAppear(*this);
    // From the second message on, the window is already exposed and LetAppear returns at once, so
    // the new text must be painted here.
    FNotification->repaint();
}
