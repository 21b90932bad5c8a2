/*
 * Holds which section force a view shows, drops the value range when that choice changes, and
 * keeps the choice in the view's XML as an ordinal.
 */
#include "builders/forces/DisplayManagerSoilStructure.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/Xml.h"

TDisplayManagerSoilStructure::TDisplayManagerSoilStructure(const TDisplayManager* Source,
                                                           const TDisplayManProjectData& ProjectData)
    : TDisplayManagerModel(TFlagManager::TKind::Model, ReportCatalogue()[riForcesPlot], Source, ProjectData)
{
}

void TDisplayManagerSoilStructure::SetSectionForce(TSectionForce Value)
{
    FSectionForce = Value;
    // The limits held so far were found for the previous force.
    ResetMinMaxValues();
    SetChangedDisplaySettings(true);
}

void TDisplayManagerSoilStructure::SaveExtraToXML(QXmlStreamWriter& Writer) const
{
    WriteXmlInteger(Writer, "SectionForce", int(FSectionForce));
}

void TDisplayManagerSoilStructure::LoadExtraFromXML(const TXmlNode& Node)
{
    // The present force is passed as the fallback.
    FSectionForce = Node.Ordinal(u"SectionForce", FSectionForce);
}
