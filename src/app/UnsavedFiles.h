#pragma once

class TOutputProjectManager;

// Asks what to do when the user's files of a project cannot be saved: try again, save copies elsewhere, close
// all the same, or stay open. Returns false for the last.
bool AskAboutUnsavedFiles(TOutputProjectManager& Project);
