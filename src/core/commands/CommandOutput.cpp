/*
 * Builds the texts of a command's outcome line by line, putting the separator before a new line
 * unless the text is still empty.
 */
#include "core/commands/CommandOutput.h"

#include "core/text/Translate.h"

namespace {
void AddLine(QString& Text, const QString& Line)
{
    Text += Text.isEmpty() ? Line : "\r\n" + Line;
}
} // namespace

void TCommandOutput::AddAdditionalInfoLine(const QString& Line)
{
    AddLine(AdditionalInfo, Line);
}

void TCommandOutput::AddAdditionalCommentLine(const QString& Line)
{
    if (!Line.isEmpty())
        AddLine(AdditionalComments, TranslateFormat("@@ %s", Line));
}
