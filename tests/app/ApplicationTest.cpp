/*
 * Sends a line edit the shortcut override of Ctrl+Alt presses and checks that it claims those with
 * printable text other than the key's own letter, provided the platform delivers AltGr as
 * Ctrl+Alt.
 */
#include "platform/Desktop.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>

TEST(Application, GivesTextFieldsWhatAltGrTypesBeforeTheCommands)
{
    const struct
    {
        quint32 Key;
        QString Text;
        bool IsTyped;
    } Cases[] = {{'M', "µ", true}, {'C', "ć", true}, {'Q', "@", true}, {'M', "M", false}, {'M', "\r", false}};
    QLineEdit Field;
    for (const auto& [Key, Text, IsTyped] : Cases) {
        QKeyEvent Event(QEvent::ShortcutOverride, int(Key), Qt::ControlModifier | Qt::AltModifier, 0, Key, 0,
                        Text);
        Event.ignore();
        QApplication::sendEvent(&Field, &Event);
        // Where IsAltGrCtrlAlt() is false, the field must leave all five to the commands.
        EXPECT_EQ(Event.isAccepted(), IsTyped && IsAltGrCtrlAlt()) << Text.toStdString();
    }
}
