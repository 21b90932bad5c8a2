/*
 * Replaces texts by their translation where one exists, first in the object itself and then in its
 * children, down to the end of the tree. Tab captions and list items are no properties, so they
 * are walked by index.
 */
#include "widgets/TranslateComponent.h"

#include "core/text/Translate.h"

#include <QComboBox>
#include <QLineEdit>
#include <QTabWidget>
#include <QVariant>

void TranslateComponentTexts(QObject& Component)
{
    if (!IsTranslationActive())
        return;
    for (const char* Property :
         {"text", "title", "windowTitle", "toolTip", "statusTip", "whatsThis", "placeholderText"}) {
        // What stands in a line edit is input; its hints are still translated.
        if (qobject_cast<QLineEdit*>(&Component) && qstrcmp(Property, "text") == 0)
            continue;
        // A property that the object lacks reads as an empty text.
        const QString Text = Component.property(Property).toString();
        if (HasTranslation(Text))
            Component.setProperty(Property, TranslateText(Text));
    }
    if (auto* Tabs = qobject_cast<QTabWidget*>(&Component))
        for (int I = 0; I < Tabs->count(); ++I)
            if (HasTranslation(Tabs->tabText(I)))
                Tabs->setTabText(I, TranslateText(Tabs->tabText(I)));
    if (auto* Box = qobject_cast<QComboBox*>(&Component))
        for (int I = 0; I < Box->count(); ++I)
            if (HasTranslation(Box->itemText(I)))
                Box->setItemText(I, TranslateText(Box->itemText(I)));
    for (QObject* Child : Component.children())
        TranslateComponentTexts(*Child);
}
