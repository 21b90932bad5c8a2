#pragma once

#include "catalogue/DisplayVocabulary.h"
#include "storage/project/ProjectTypes.h"
#include "storage/quantities/ContourTypes.h"

#include <functional>
#include <span>

// What choosing an entry of the catalogue produces.
enum TOutputType : std::uint8_t { otNone, otImage, otTable, otNameValuePair, otMetafile, otCustomForm };
using TOutputTypeSet = TEnumSet<TOutputType, 6>;

using TProjectTypeSet = TEnumSet<TProjectType, ProjectTypeCount>;

// A node of the result menus.
struct TReportCategory
{
    const TReportCategory* Parent = nullptr;
    const char* DescriptionText = "";
    const char* CaptionText = "";
    int SortOrder = 0;
    bool IsMainMenuItem = false; // a top-level menu of a view
    // Whether it has its own submenu; otherwise its contents appear in the parent's menu.
    bool IsChildMenuSpawner = true;

    QString Description() const;
    QString MenuText() const; // "&" marks the mnemonic
};

// One thing that a view can show or a table can list: its quantities, its texts and where it is offered.
struct TReportInformation
{
    int ID = 0; // stored views refer to it
    const TReportCategory* ReportCategory = nullptr;
    const char* DescriptionText = "";
    const char* CaptionText = "";
    int SortOrder = 0;
    const char* Shortcut = ""; // "Ctrl+1"

    TOutputType OutputType = otNone;
    // An image: the vector's components when it has one, then the scalars. A table: its columns.
    TContourTypeArray ContourTypes;
    bool HasVector = false;
    TScaleGroup ScaleGroup = sgUndefined;
    TNSPType DefaultNSPType = nspNode; // where it is shown by default
    TNSPTypeSet NSPTypeSet;            // where it can be shown
    // Switched on or off in a view while it shows this image.
    TGeometryFlagSet EnabledGeometryFlags;
    TViewFlagSet DisabledViewFlags;
    // Flags that the entry declares fixed.
    TGeometryFlagSet ReadOnlyGeometryFlags;
    TViewFlagSet ReadOnlyViewFlags;
    // A related entry for where this one can't be shown, such as the stress of an interface for one of the
    // soil.
    const TReportInformation* AlternativeReportInformation = nullptr;

    // Where it is offered.
    bool IsStepDependent = true; // only these entries depend on the structure type
    bool IsAxissymetricDependent = false;
    TProjectTypeSet ProjectTypeSet;
    TCallTypeSet CallTypeSet;
    TStructureTypeSet StructureTypeSet; // fsSoil for results in the soil
    TSoilModelTypeSet SoilModelSet;
    TCrossSectionSet CrossSectionModeSet; // cstNone for views that are no cross section
    TTestableCalculationTypeSet TestableCalculationTypeSet;

    // Translated markup texts.
    QString Description() const;
    QString MenuText() const;
    // The same followed by the symbol of the quantity when there is one.
    QString DescriptionWithUnits() const;
    QString MenuTextWithUnits() const;

    // The quantity that identifies the entry: the first scalar, else the first of all; ctNone without any.
    TContourType PrimaryContourType() const;
    // The scalars of an image; empty for any other entry.
    std::span<const TContourType> ScalarContours() const;
    bool HasScalar() const { return !ScalarContours().empty(); }
    // The x, y and z component of an image with a vector.
    TContourVectorType VectorContour() const;
    bool HasPlasticPoints() const;

    bool IsAvailable(TProjectType ProjectType, TCallType CallType) const;
    // The first entry that satisfies Suits in the chain of this entry and its alternatives; null if none
    // does.
    const TReportInformation*
    FindAlternative(const std::function<bool(const TReportInformation&)>& Suits) const;
};
