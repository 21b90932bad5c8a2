/*
 * Compares picked items by kind and by element, chain and cluster numbers, and words hint texts
 * from the same data.
 */
#include "render/scene/PickedItem.h"

#include "core/text/Translate.h"

bool T3DElemSide::IsIdenticalTo(const T3DElemSide& Other) const
{
    // Elem may differ for the same item, except for generic links: Link() sets nothing but Side
    // and Elem, so without the last test all links would be identical.
    return Side == Other.Side && ElemNo == Other.ElemNo && ChainNo == Other.ChainNo &&
           ClusterID == Other.ClusterID && ClusterNo == Other.ClusterNo &&
           (Side != GenericLink || Elem == Other.Elem);
}

bool T3DElemSide::IsIdenticalTo(TElementType OtherSide, int OtherElemNo, int OtherChainNo) const
{
    return Side == OtherSide && ElemNo == OtherElemNo && ChainNo == OtherChainNo;
}

QString T3DElemSide::ShortDescription() const
{
    if (IsStructure())
        return FormatText(u"%s %d", CaptionOf(Side), ElemNo);
    if (!IsSoilSide())
        return {};
    const QString Caption = CaptionOf(Side);
    if (Side == esSoil_Triangle_2D)
        return TranslateFormat(QStringLiteral("%s %d (cluster %d)"), Caption, ElemNo, ClusterID);
    // For cluster 12 and sub-cluster 3 the text ends in "(cluster 12/3 )".
    if (IsWedge)
        return TranslateFormat(QStringLiteral("%s %d (cluster %d/%d )"), Caption, ElemNo, ClusterID,
                               ClusterNo);
    return TranslateFormat(QStringLiteral("%s %d (cluster %d )"), Caption, ElemNo, ClusterID);
}
