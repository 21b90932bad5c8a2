#pragma once

class TKnvOutMainForm;
struct TOpenProject;

// Changes the step with a loading notice, and asks the user what to do when that fails; the project may be
// closed afterwards. Step is -1 for a phase: its last step, or its preview.
void ChangeStepWithNotice(TKnvOutMainForm& MainForm, TOpenProject& Project, int Step, int Phase);
