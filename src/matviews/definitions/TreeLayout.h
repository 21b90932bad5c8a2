#pragma once

#include "matviews/definitions/TreeController.h"

// The notation in which SoilLayouts.cpp and StructureLayouts.cpp list the rows of every property tree.

// A property, or a group with its rows.
struct TLayoutRow
{
    TLayoutRow(TMatPropKind Kind, int Identification = -1)
        : Name(TMaterialTreeController::ParameterName(Kind)), Identification(Identification)
    {
    }
    explicit TLayoutRow(const QString& Name) : Name(Name) {}

    QString Name; // of the property, or the group's caption
    int Identification = -1;
    QString Reference; // the property that this one follows; empty to append it
    bool IsGroup = false;
    bool IsAdvanced = false;
    std::vector<TLayoutRow> Rows;
};
using TLayoutRows = std::vector<TLayoutRow>;

// A group that the base layout already has gets the rows added.
TLayoutRow Group(const QString& Caption, TLayoutRows Rows);
TLayoutRow Advanced(TLayoutRows Rows);
TLayoutRow After(TMatPropKind Reference, TMatPropKind Kind);
TLayoutRow CommentsRow();

struct TTreeLayout
{
    TControllerFamily Family;
    const TClassInfo* MaterialClass;
    TSoilModelValue SoilModel; // smvNone serves every soil
    // The earlier layout of the same family that this one extends; smvNone for none.
    TSoilModelValue BaseModel;
    TLayoutRows Rows;
};

// Printouts and copied texts follow the order of these lists.
const std::vector<TTreeLayout>& SoilLayouts();
const std::vector<TTreeLayout>& StructureLayouts();
// The caption of a family's page, untranslated.
QString FamilyCaption(TControllerFamily Family);
