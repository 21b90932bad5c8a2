/*
 * Holds the fixed table of step variables and answers two questions about it: which entry has an
 * identifier, and which entries a kind of project offers. Both hand out pointers into the table,
 * which stay valid for the whole run and need no owner. An entry names its field in TCalcInfo, so
 * whoever reads a value needs no case per variable.
 */
#include "curves/CurveVariables.h"

#include "core/text/Translate.h"

namespace {

using enum TCurveVariable::TOffer;

// CurveVariablesOf keeps this order, so the step has to stay first. Identifiers must differ by
// more than case. SMDisp and SMDispX share a field, but their offers exclude each other.
constexpr TCurveVariable Variables[] = {
    {"Step", "Step", nullptr, utNone, Always},
    {"Time", "End time", &TCalcInfo::SMTime, utTime, Always},
    {"DynamicTime", "End dynamic time", &TCalcInfo::SMDynTime, utDynamicTime, WithDynamics},
    {"SMDisp", "@S#M_Disp#", &TCalcInfo::SMDisplX, utNone, In3D},
    {"SMDispX", "@S#M_DispX#", &TCalcInfo::SMDisplX, utNone, In2D},
    {"SMDispY", "@S#M_DispY#", &TCalcInfo::SMDisplY, utNone, In2D},
    {"SMLoadA", "@S#M_LoadA#", &TCalcInfo::SMLoadA, utNone, Deformation},
    {"SMLoadB", "@S#M_LoadB#", &TCalcInfo::SMLoadB, utNone, WithLoadB},
    {"SMWeight", "@S#M_Weight#", &TCalcInfo::SMWeight, utNone, Deformation},
    {"SMAccel", "@S#M_Accel#", &TCalcInfo::SMAccel, utNone, WithDynamics},
    {"SMSf", "@S#M_sf#", &TCalcInfo::SMSf, utNone, Deformation},
    {"SMArea", "@S#M_Area#", &TCalcInfo::SMArea, utNone, Deformation},
    {"SMStage", "@S#M_Stage#", &TCalcInfo::SMStage, utNone, Deformation},
    {"ForceX", "F_X#", &TCalcInfo::ForceX, utPointForce, Deformation},
    {"ForceY", "F_Y#", &TCalcInfo::ForceY, utPointForce, Deformation},
    {"ForceZ", "F_Z#", &TCalcInfo::ForceZ, utPointForce, In3D},
};

bool IsOffered(TCurveVariable::TOffer Offer, TProjectType Type)
{
    // Settles flow projects at once: they get the entries marked Always, which are the step and
    // the end time, and nothing else.
    if (Offer == Always || Type == ptSorvik2DFlow)
        return Offer == Always;
    const bool Is2D = InfoOf(Type).Is2D;
    switch (Offer) {
    case In2D:
        return Is2D;
    case In3D:
        return !Is2D;
    case WithLoadB:
        return Type != ptSorvik3DKanvo;
    case WithDynamics:
        return Type == ptSorvik2DVibra || Type == ptSorvik3DComplete;
    // Only Deformation gets here, as Always has returned above.
    default:
        return true;
    }
}

} // namespace

QString TCurveVariable::Caption() const
{
    return TranslateText(CaptionText);
}

const TCurveVariable* FindCurveVariable(const QString& Identifier)
{
    // Ignores case, so "smstage" finds SMStage.
    for (const TCurveVariable& Variable : Variables)
        if (Identifier.compare(QLatin1String(Variable.Identifier), Qt::CaseInsensitive) == 0)
            return &Variable;
    return nullptr;
}

std::vector<const TCurveVariable*> CurveVariablesOf(TProjectType ProjectType)
{
    std::vector<const TCurveVariable*> Result;
    for (const TCurveVariable& Variable : Variables)
        if (IsOffered(Variable.Offer, ProjectType))
            Result.push_back(&Variable);
    return Result;
}
