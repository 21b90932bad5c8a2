#pragma once

// What sorvik-udsm writes about a library of soil models: LibraryLine, then a line of JSON for each model,
// [name, parameters, state variables], of which each is [name, unit], then LastLine. Texts that the library
// doesn't declare are null; the characters of others are its bytes.
constexpr char LibraryLine[] = "library", LastLine[] = "end";

// Defaults for a library that does not declare these.
constexpr int DefaultModels = 10, DefaultParameters = 50;
