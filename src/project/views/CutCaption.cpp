#include "project/views/CutCaption.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

QString CutCaption(const TOutputProjectManager& Project, QChar Letter, const QString& Subject)
{
    const QString Call = CaptionOf(Project.CallType()), Name = EscapeMarkupText(Letter),
                  Step = EscapeMarkupText(Project.GetPhaseStepDescription());
    return Step.isEmpty()
               ? TranslateFormat("%s, cross section %s-%s*, %s", Call, Name, Name, Subject)
               : TranslateFormat("%s, cross section %s-%s*, %s, %s", Call, Name, Name, Step, Subject);
}
