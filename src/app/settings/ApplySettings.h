#pragma once

class TKnvOutMainForm;

// Shows the settings dialog, hands its changes to all projects and views, and on OK saves them.
void EditSettings(TKnvOutMainForm& MainForm);
