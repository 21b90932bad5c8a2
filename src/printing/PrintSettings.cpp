/*
 * Copies settings through the virtual getters and setters, so a derived class that redirects an
 * option to another object also does so here and in Reset.
 */
#include "printing/PrintSettings.h"

void TPrintSettings::Assign(const TPrintSettings& Source)
{
    SetDescription(Source.Description());
    SetDrawCompanyLogo(Source.DrawCompanyLogo());
    SetPrintAllWindows(Source.PrintAllWindows());
    SetDrawFrame(Source.DrawFrame());
    SetDrawLegend(Source.DrawLegend());
    SetDrawRulers(Source.DrawRulers());
    SetDrawTitle(Source.DrawTitle());
    SetWriteProjectDirectory(Source.WriteProjectDirectory());
}
