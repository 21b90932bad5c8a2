/*
 * Puts text or a picture on the clipboard, but first waits for it to be free. If another program
 * still holds it, an error message gives the reason and the window handles, and nothing is copied.
 */
#include "widgets/Clipboard.h"

#include "core/text/Translate.h"
#include "platform/Clipboard.h"
#include "widgets/MessageBoxes.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QWidget>

namespace {

bool IsClipboardFree()
{
    // An empty result means that the clipboard is free; otherwise it describes who holds it.
    const auto Held = WaitForClipboard();
    if (!Held)
        return true;
    const QWidget* Window = TopAppWindow();
    const QString Details =
        TranslateFormat("Clipboard OSError %s Owner %s Self %s", Held->Reason,
                        QString::number(Held->Owner, 16), QString::number(Window ? Window->winId() : 0, 16));
    ShowErrorMessage(TranslateText("Nothing was copied, because another program uses the clipboard.") +
                         u'\n' + Details,
                     TranslateText("Error"));
    return false;
}

} // namespace

bool PutOnClipboard(const QString& Text)
{
    if (!IsClipboardFree())
        return false;
    QGuiApplication::clipboard()->setText(Text);
    return true;
}

bool PutOnClipboard(const QImage& Picture)
{
    if (!IsClipboardFree())
        return false;
    QGuiApplication::clipboard()->setImage(Picture);
    return true;
}
