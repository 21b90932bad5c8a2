#pragma once

#include "builders/PlotContext.h"

class QXmlStreamWriter;
class TXmlNode;

// The automatic scale of the diagrams and arrows on a cut. It stays while the cut moves, so that larger
// values are drawn larger. It is chosen anew for another quantity or step, and when values would outgrow the
// plot.
class TCutScale
{
public:
    // Hands the range of what the cut shows now to the view's display manager.
    void SetRange(const TPlotContext& Context, TDisplayManager& Display, TDisplayedRange Range);

    // The element "DiagramScale". A stored view has the same picture again, though its cut had moved.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // Display shows the stored quantity already.
    void LoadFromXML(const TXmlNode& Root, const TDisplayManager& Display);

private:
    struct TKey
    {
        int Phase, Step;
        TContourType Quantity;
        int Parameter;
        bool operator==(const TKey&) const = default;
    };
    std::optional<TKey> FKey;
    double FLargest = 0; // of the values that the scale was chosen for, in storage units
};
