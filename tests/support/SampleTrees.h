/*
 * Makes a small tree in three columns with nested rows, marked-up texts and a comment whose length
 * the caller chooses, for tests of how such a tree is laid out.
 */
#pragma once

#include "tablekit/tree/TreeNodeInfo.h"

// A section with markup, and one with a comment of the words "w1" to "wN".
inline std::unique_ptr<TRootTreeNodeInfo> MakeSampleTree(const TPrintContext& Context, int CommentWords)
{
    auto Root = std::make_unique<TRootTreeNodeInfo>(
        "Dam information", Context,
        TTreeColumns{.Printed = {200, 300, 50}, .Window = {200, 250, 60}, .Stretched = 1});
    TTreeNodeInfo& Area = Root->AddChild({"Total area"});
    Area.AddChild({"Top_layer", "25.00*10^3#", "m^2#"}, {1, 2});
    Area.AddChild({"@S#M_stage#", "1.000"}, {0});
    QStringList Words;
    // Three words give "w1 w2 w3"; with 0 the comment's text is empty.
    for (int Word = 1; Word <= CommentWords; ++Word)
        Words << "w" + QString::number(Word);
    Root->AddChild({"Project"})
        .AddChild(std::make_unique<TCommentTreeNodeInfo>(QStringList{"Comments", Words.join(' ')}));
    return Root;
}
