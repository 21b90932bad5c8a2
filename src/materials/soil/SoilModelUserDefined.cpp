/*
 * Lets a soil take its model from an installed library: the chosen library fills the list of
 * models, and the chosen model names the numbered ppUser parameters and gives them units.
 * UpdateParameters drives this whenever a property changes. It compares both texts with FLibrary
 * and FModel, which hold the choice last handled, and calls ShowUserParameters only if one of them
 * differs or the set is being initialized. SetModelDefaults offers the libraries beforehand, since
 * the list of models follows from that choice.
 */
#include "core/text/Translate.h"
#include "materials/soil/SoilStrategies.h"
#include "materials/soil/UserLibraries.h"

// Soils whose model lies in a library of its user.
namespace {

// How library authors write units, in capitals and without markup.
constexpr std::pair<const char*, TUnit> UnitTexts[] = {{"F/L2", unPressure},
                                                       {"FL2/L", unBendingStiffnessPerLength},
                                                       {"L", unLength},
                                                       {"/L", unPerLength},
                                                       {"F/L", unLinload},
                                                       {"FL/L", unBendingMomentPerLength},
                                                       {"F", unForce},
                                                       {"L/T", unSpeed},
                                                       {"F/L3", unVolumetricWeight},
                                                       {"F/L2/L", unPressurePerLength},
                                                       {"F/L/L", unLinloadPerLength},
                                                       {"L2", unArea},
                                                       {"L4", unLength4},
                                                       {"L2/T", unKinematicViscosity},
                                                       {"DEG", unAngle}};

// Strips the markup first and then compares whole texts, so the order of the table doesn't matter:
// "F/L^2" becomes "F/L2" and gives unPressure, not unPressurePerLength. A text outside the table,
// such as "kPa", gives unDummy.
TUnit UnitOf(QString Text)
{
    for (const char Markup : {'_', '@', '#', ' ', '^'})
        Text.remove(QLatin1Char(Markup));
    for (const auto& [Known, Unit] : UnitTexts)
        if (Text.compare(QLatin1String(Known), Qt::CaseInsensitive) == 0)
            return Unit;
    return unDummy;
}
} // namespace

void TMatSoilUserDefinedStrategy::Assign(const TMatSoilStrategy& Source)
{
    TMatSoilStrategy::Assign(Source);
    // Throws std::bad_cast for a source of another model. The two names go along with FUserModel,
    // as an update that finds them different from the soil's texts sets the user parameters to
    // zero.
    const auto& Other = dynamic_cast<const TMatSoilUserDefinedStrategy&>(Source);
    FUserModel = Other.FUserModel;
    FLibrary = Other.FLibrary;
    FModel = Other.FModel;
}

void TMatSoilUserDefinedStrategy::SetModelDefaults()
{
    TMatSoilStrategy::SetModelDefaults();
    SetValue(ppUDPRef, DefaultPref);
    QStringList Libraries;
    for (const TUserDLL& Library : TUserDLLs::Installed().Libraries())
        Libraries << Library.Name;
    SetTextChoices(ppUserDLLName, Libraries);
}

QString TMatSoilUserDefinedStrategy::GetFullyQualifiedUserModelName() const
{
    return QStringLiteral("%1 - %2").arg(Soil().Text(ppUserDLLName), Soil().Text(ppUserModel));
}

void TMatSoilUserDefinedStrategy::UpdateParameters(TMatPropKind Trigger)
{
    // The interface takes its stiffness from an oedometer modulus with a ratio of its own.
    constexpr double Nu = 0.45, EoedPerG = 2 * (1 - Nu) / (1 - 2 * Nu);
    // EoedPerG is 2 * 0.55 / 0.1 = 11, so a shear modulus of 1000 gives 11000. On initialization
    // the shear modulus leads.
    if (Trigger == ppInitialize || Trigger == ppGRef)
        SetValue(ppEOedRef, EoedPerG * Value(ppGRef));
    else if (Trigger == ppEOedRef)
        SetValue(ppGRef, Value(ppEOedRef) / EoedPerG);

    const QString Library = Soil().Text(ppUserDLLName), Model = Soil().Text(ppUserModel);
    SetEditable(ppUserModel, !Library.isEmpty());
    // A library that isn't found gives an empty list, and then the name of the model stays as it
    // is. Given a list, a model that isn't in it is cleared.
    if (Library != FLibrary) {
        QStringList Models;
        if (const TUserDLL* Known = TUserDLLs::Installed().FindUserDLL(Library))
            for (const TUserModel& Candidate : Known->Models)
                Models << Candidate.Name;
        SetTextChoices(ppUserModel, Models);
        if (!Models.isEmpty() && !Models.contains(Model, Qt::CaseInsensitive))
            ClearText(ppUserModel);
    }
    if (Trigger == ppUserModel) {
        const auto Choice =
            Soil().GetParameter(ppUserModel)->TextChoices().indexOf(Model, Qt::CaseInsensitive);
        // A name outside the list has index -1, which becomes 0 here.
        SetValue(ppUserDefinedIndex, double(std::max<qsizetype>(Choice, 0)));
    }
    // Read anew, since the text may have been cleared above.
    const QString Chosen = Soil().Text(ppUserModel);
    const bool KeepValues = Trigger == ppInitialize;
    // Initialization passes here even with unchanged names, to look up the model and describe its
    // parameters, but it keeps their values. FLibrary must not be renewed before this point, as
    // both comparisons need the old name.
    if (KeepValues || Library != FLibrary || Chosen != FModel) {
        FUserModel = TUserDLLs::Installed().UserModel(Library, Chosen);
        FLibrary = Library;
        FModel = Chosen;
        ShowUserParameters(KeepValues);
    }
}

void TMatSoilUserDefinedStrategy::ShowUserParameters(bool KeepValues)
{
    const std::size_t Count = FUserModel ? FUserModel->Parameters.size() : 0;
    // Visits the places beyond the model's own parameters too, so that what a longer model left
    // behind is hidden and, unless values are kept, set to zero. Indexer counts from 1, the list
    // of the model from 0.
    for (int Indexer = 1; Indexer <= TMatSoil::UserParameterCount; ++Indexer) {
        const bool Exists = std::size_t(Indexer) <= Count;
        SetVisible(ppUser, Exists, Indexer);
        if (Exists) {
            const auto& [Name, Units] = FUserModel->Parameters[std::size_t(Indexer) - 1];
            DescribeUserParameter(Indexer, Name, UnitOf(Units), Units);
        }
        if (!KeepValues)
            SetValue(ppUser, 0, Indexer);
    }
}

void TMatSoilUserDefinedStrategy::Validate(TSvkMaterial::TValidation& Validation) const
{
    TMatSoilStrategy::Validate(Validation);
    // The modulus tested here follows from the shear modulus, hence the advice in the message.
    Validation.Error(Validation.Value(ppEOedRef) < 1e-5,
                     TranslatedLines({"Interface stiffness is zero!", "Enter proper shear modulus."}),
                     ppEOedRef);
    CheckInterfaceStrength(Validation);
    // A name of blanks only counts as no choice.
    Validation.Error(Soil().Text(ppUserDLLName).trimmed().isEmpty(),
                     TranslatedLines({"User DLL not selected."}), ppUserDLLName);
    Validation.Error(Soil().Text(ppUserModel).trimmed().isEmpty(),
                     TranslatedLines({"User model not selected."}), ppUserModel);
}
