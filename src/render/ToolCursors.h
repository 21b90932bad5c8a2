#pragma once

#include <QCursor>
#include <QPixmap>

#include <vector>

// The cursors of the mouse tools: the arrow with the tool's icon below it. They have the numbers 401 and up.
class TToolCursors
{
public:
    static constexpr int FirstNumber = 401;

    // One cursor per icon, in order.
    explicit TToolCursors(const std::vector<QPixmap>& ManipulatorIcons);

    int Count() const { return int(FCursors.size()); }
    // The arrow for a number without a tool.
    QCursor Cursor(int Number) const;

private:
    std::vector<QCursor> FCursors;
};
