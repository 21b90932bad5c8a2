/*
 * Words the messages about stored things whose places are gone, and remembers in the user's
 * settings which lists were already reported. FirstLostPlacesMessage records a list as soon as it
 * returns the text, so the caller has to show it.
 */
#include "model/LostPlaces.h"

#include "core/text/Translate.h"
#include "platform/SettingsStore.h"

#include <QCryptographicHash>

QString LostPlacesMessage(int Count)
{
    return Count == 0 ? QString()
                      : TranslateFormat("The model has changed. What you stored for places that it no longer "
                                        "has is left out (%d).",
                                        Count);
}

QString FirstLostPlacesMessage(const QString& ProjectFileName, const QString& Mesh, const QStringList& Names)
{
    Q_ASSERT(!Names.isEmpty());
    constexpr qsizetype MaxKept = 200, MaxListed = 10;
    // The names are part of the key, so a changed list is reported again.
    const QByteArray Subject = (QStringList{ProjectFileName, Mesh} + Names).join('\n').toUtf8();
    const QString Key = QCryptographicHash::hash(Subject, QCryptographicHash::Sha1).toHex().first(16);
    bool IsKnown = false;
    TSettingsStore& Settings = TSettingsStore::User();
    Settings.Update([&] {
        // Keys are hex digits, so a space can separate them. New ones go to the end: with 200
        // known, the next makes 201 and the oldest is dropped.
        QStringList Known = Settings.ReadString("Output", "LostPlaces").split(' ', Qt::SkipEmptyParts);
        IsKnown = Known.contains(Key);
        if (!IsKnown)
            Settings.WriteString("Output", "LostPlaces",
                                 (Known << Key).last(std::min(Known.size(), MaxKept)).join(' '));
    });
    if (IsKnown)
        return {};
    QStringList Listed = Names.first(std::min(Names.size(), MaxListed));
    if (Names.size() > MaxListed)
        Listed += TranslateFormat("and %d more", int(Names.size() - MaxListed));
    return TranslateText(
               "The model has changed. What you stored for places that it no longer has is left out:") +
           "\n\n" + Listed.join('\n');
}
