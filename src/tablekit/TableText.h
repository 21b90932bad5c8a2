#pragma once

#include "tablekit/TableManager.h"

#include <string_view>

// A table as text: a header line and a line per visible row, each cell right-aligned in a field as wide as
// the longest text of its column, with a tab between fields. Hidden columns are left out, fixed ones always
// written.

// Grid columns and visible rows, both ends included. The default is the whole table.
struct TTableBlock
{
    int ColStart = 0, ColEnd = INT_MAX, RowStart = 0, RowEnd = INT_MAX;
};

struct TTableTextOptions
{
    TTableBlock Block{};
    bool Formatted = false;                  // numbers as the grid shows them, instead of with 15 digits
    TTextConversionFunction ConvertHeader{}; // to plain text by default
    TTableProgress Progress{};
};

// Hands out the text in pieces of whole lines: UTF-8, each line ended by CR LF.
void WriteTableText(const TTableManager& Table, const TTableTextOptions& Options,
                    const std::function<void(std::string_view)>& Write);
// Streams the text to a file, which is replaced only when it is complete: UTF-8 with signature. Throws
// ETextFile.
void SaveTableText(const TTableManager& Table, const QString& FileName, const TTableTextOptions& Options);
// The same for spreadsheets, which expect the code page of the system if there is no signature.
void ExportTableText(const TTableManager& Table, const QString& FileName, const TTableTextOptions& Options);
// About the number of bytes of the text with 15 digits; judged by the first rows.
std::int64_t EstimateTableText(const TTableManager& Table, const TTableBlock& Block);

// The lines in memory, for small tables.
QStringList GetContentAsText(const TTableManager& Table, const TTableBlock& Block = {},
                             const TTextConversionFunction& ConvertHeader = {});
QStringList GetContentAsFormattedText(const TTableManager& Table, const TTableBlock& Block = {},
                                      const TTextConversionFunction& ConvertHeader = {});
