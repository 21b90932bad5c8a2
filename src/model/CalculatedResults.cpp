/*
 * Keeps the user's formulas, calculates them and stores them as XML. FItems, FNames, FPrograms and
 * FCosts run parallel by position. Formulas refer to each other by name, in the file by position.
 * Each change of the list ends in Compile, which renews the programs and withdraws those of
 * formulas that are circular or too costly; Evaluate and GetCalcContourTypes rely on this for
 * their recursion to end.
 */
#include "model/CalculatedResults.h"

#include "core/ValidIndex.h"
#include "core/program/FileTools.h"
#include "core/program/Toggles.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "model/DataModel.h"
#include "platform/HeldFiles.h"
#include "platform/SaveFile.h"
#include "platform/UserFolders.h"

#include <QDir>
#include <QFile>
#include <QXmlStreamReader>

#include <limits>

namespace {

// Both are negative, so that FindCost can tell them from a real cost, which is at least 1.
constexpr int NotKnown = -1, BeingAsked = -2;
constexpr int MaxCost = 1000; // formulas over formulas over formulas ...

bool IsFormula(const TExtendedContourType& Variable)
{
    return Variable.ContourType == ctCalcParameter;
}

// The element "Index" is the position of a formula in this list, or of a state parameter among those of the
// loaded step. Another project has others, so "StateParameter" names it, too. A position that the list or
// step lacks is kept in the place of a name.
int StoredIndexOf(const TExtendedContourType& Variable, const TCalculatedResults& Formulas,
                  const TStateParameters& Present)
{
    if (!IsFormula(Variable) && Variable.ContourType != ctStateParameter)
        return 0;
    const int Position = IsFormula(Variable) ? Formulas.PositionOf(Variable.Parameter)
                                             : Present.PositionOf(Variable.Parameter);
    bool IsPosition = false;
    const int Kept = Variable.Parameter.Name().toInt(&IsPosition);
    // A name such as "7" that is not found is written back as index 7, so loading and saving
    // without the right step does not lose it. Any other name that is not found gives -1.
    return Position < 0 && IsPosition ? Kept : Position;
}

TResultParameter ParameterAt(TContourType Quantity, int Index, const TStateParameters& Present)
{
    if (Index < 0 || (Quantity != ctCalcParameter && Quantity != ctStateParameter))
        return {};
    const TResultParameter State = Quantity == ctStateParameter ? Present.At(Index) : TResultParameter();
    // Index 2 of a formula always becomes the name "2", which LoadFromFile later exchanges for the
    // real one. A state parameter gets such a name only if the step has none at that position.
    return State ? State : TResultParameter(QString::number(Index));
}

TExtendedContourType ReadVariable(QXmlStreamReader& Reader, const TStateParameters& Present)
{
    TExtendedContourType Result;
    int Index = 0;
    while (Reader.readNextStartElement())
        if (Reader.name() == u"ContourType")
            // A number that is no quantity has no value, as ctNone.
            if (const int Number = Reader.readElementText().toInt(); Number >= 0 && Number < ContourTypeCount)
                Result.ContourType = TContourType(Number);
            else
                Result.ContourType = ctNone;
        else if (Reader.name() == u"StateParameter")
            Result.Parameter = TResultParameter(Reader.readElementText());
        else if (Reader.name() == u"Index")
            Index = Reader.readElementText().toInt();
        else
            Reader.skipCurrentElement();
    // Decided after the loop, as the elements may come in any order. A stored name takes
    // precedence over the index.
    if (!Result.Parameter)
        Result.Parameter = ParameterAt(Result.ContourType, Index, Present);
    return Result;
}

TCalculatedResult ReadFormula(QXmlStreamReader& Reader, const TStateParameters& Present)
{
    TCalculatedResult Result;
    while (Reader.readNextStartElement())
        if (Reader.name() == u"Description")
            Result.Description = Reader.readElementText();
        else if (Reader.name() == u"Units")
            Result.Units = Reader.readElementText();
        else if (Reader.name() == u"Formula")
            Result.Formula = Reader.readElementText();
        else if (Reader.name() == u"Variables")
            while (Reader.readNextStartElement())
                Result.Variables.push_back(ReadVariable(Reader, Present));
        else
            Reader.skipCurrentElement();
    return Result;
}

// Returns nullopt if the file is not a complete XML document.
std::optional<std::vector<TCalculatedResult>> ReadFormulas(const QString& FileName,
                                                           const TStateParameters& Present = {})
{
    QFile File(FileName);
    if (!OpenToRead(File))
        return std::nullopt;
    std::vector<TCalculatedResult> Result;
    QXmlStreamReader Reader(&File);
    if (Reader.readNextStartElement())
        while (Reader.readNextStartElement())
            Result.push_back(ReadFormula(Reader, Present));
    // Reads on past the root element, since an error or a cut-off end only shows when the whole
    // document has been parsed.
    while (!Reader.atEnd())
        Reader.readNext();
    if (Reader.hasError())
        return std::nullopt;
    return Result;
}

// Others keep their names, whatever becomes of this one.
TResultParameter NewName(const std::vector<TResultParameter>& Others, const QString& Description, int Number)
{
    const QString Text = Description.simplified();
    QString Name = Text;
    // With "Stress" taken and Number 2 the result is "Stress 2"; if that is taken too, "Stress 3".
    // An empty description always gets a number.
    for (; Name.isEmpty() || std::ranges::count(Others, TResultParameter(Name)) > 0; ++Number)
        Name = (Text.isEmpty() ? TranslateText(QStringLiteral("Calculated result")) : Text) + u' ' +
               QString::number(Number);
    return TResultParameter(Name);
}

// One that is only for others isn't appended if there is the same already.
TResultParameter AppendTo(TCalculatedResults& To, const TCalculatedResults& From, int Position,
                          bool IsForOthers)
{
    TCalculatedResult Copy = From[Position];
    // Formulas that this one uses are brought along first, and its variables take the names they
    // have in the target. The check for a problem keeps the recursion from running round a circle;
    // a formula with a problem is copied with its variables unchanged.
    for (TExtendedContourType& Variable : Copy.Variables)
        if (IsFormula(Variable) && From.Find(Variable.Parameter) &&
            From.ProblemOf(Position).isEmpty()) // others may use themselves
            Variable.Parameter = AppendTo(To, From, From.PositionOf(Variable.Parameter), true);
    // Compared only now, when the variables carry the target's names. For the formula asked for
    // itself the search is skipped, so it is appended even if there is an equal one.
    const auto Same = IsForOthers ? std::ranges::find(To.Items(), Copy) : To.Items().end();
    const int Place = int(Same - To.Items().begin());
    // The position after the last item is what makes Put append.
    if (Place == To.Count())
        To.Put(std::move(Copy), Place);
    return To.At(Place);
}

bool IsEditorOn()
{
    return IsToggleOn(QStringLiteral("FORMULA_EDITOR"));
}

} // namespace

TCalculatedResults::TCalculatedResults(std::vector<TCalculatedResult> Items) : FItems(std::move(Items))
{
    // Each name has to differ only from those before it, so the first of several equal
    // descriptions stays without a number.
    for (int Position = 0; Position < Count(); ++Position)
        FNames.push_back(NewName(FNames, FItems[Position].Description, Position + 1));
    Compile();
}

void TCalculatedResults::Put(TCalculatedResult Item, int Position)
{
    if (Position == Count()) {
        FItems.push_back(std::move(Item));
        FNames.push_back(NewName(FNames, FItems[Position].Description, Position + 1));
    } else if (std::swap(FItems[Position], Item); FItems[Position].Description != Item.Description) {
        // The name is cleared before the new one is sought, so that the formula's own former name
        // does not count as taken.
        const TExtendedContourType Former{ctCalcParameter, std::exchange(FNames[Position], {})};
        FNames[Position] = NewName(FNames, FItems[Position].Description, Position + 1);
        // Goes through all formulas, including the new one, which may refer to itself by the
        // former name.
        for (TCalculatedResult& User : FItems)
            std::ranges::replace(User.Variables, Former, TExtendedContourType{ctCalcParameter, At(Position)});
    }
    Compile();
}

void TCalculatedResults::Delete(int Position)
{
    // Position must be valid. Formulas that used the deleted one keep its name, and Evaluate then
    // passes NaN for that variable.
    FItems.erase(FItems.begin() + Position);
    FNames.erase(FNames.begin() + Position);
    Compile();
}

TResultParameter TCalculatedResults::Append(const TCalculatedResults& From, int Position)
{
    return AppendTo(*this, From, Position, false);
}

void TCalculatedResults::Compile()
{
    // Everything is compiled again, not just the changed formula, because one change can close or
    // open a circle through others. FNames must already match FItems, as FindCost looks up the
    // variables by name.
    FPrograms.clear();
    for (const TCalculatedResult& Item : FItems)
        FPrograms.push_back(TCalcExpress::Compile(Item.Formula, int(Item.Variables.size())));
    FCosts.assign(FItems.size(), NotKnown);
    for (int Position = 0; Position < Count(); ++Position)
        FindCost(Position, 0);
}

TResultParameter TCalculatedResults::At(int Position) const
{
    return IsPosition(Position) ? FNames[Position] : TResultParameter();
}

int TCalculatedResults::PositionOf(TResultParameter Formula) const
{
    const auto Found = std::ranges::find(FNames, Formula);
    return Found == FNames.end() ? -1 : int(Found - FNames.begin());
}

const TCalculatedResult* TCalculatedResults::Find(TResultParameter Formula) const
{
    const int Position = PositionOf(Formula);
    return Position < 0 ? nullptr : &FItems[Position];
}

// A formula that asks itself, or asks too much, loses its program.
void TCalculatedResults::FindCost(int Position, int Depth)
{
    // A cost already known is reused. A chain deeper than the limit stops here and counts as too
    // costly for the formula that asked, which also bounds the stack.
    if (FCosts[Position] != NotKnown || Depth > MaxCost)
        return;
    FCosts[Position] = BeingAsked;
    // Counts the formula evaluations that one call of Evaluate causes, itself included: a formula
    // that uses two simple ones costs 1 + 1 + 1 = 3. A formula used twice counts twice, as
    // Evaluate calculates it twice.
    std::int64_t Cost = 1;
    for (const TExtendedContourType& Variable : FItems[Position].Variables) {
        const int Used = PositionOf(Variable.Parameter);
        if (!IsFormula(Variable) || Used < 0)
            continue;
        FindCost(Used, Depth + 1);
        // A negative cost means that the formula is still being asked, so there is a circle, or
        // that the depth ran out. Adding MaxCost to the initial 1 gives 1001, which is over the
        // limit.
        Cost += FCosts[Used] < 0 ? MaxCost : FCosts[Used];
    }
    if (Cost > MaxCost)
        FPrograms[Position].reset();
    // The cap stays at 1000, so each formula that uses a spoiled one reaches at least 1001 and
    // loses its program as well.
    FCosts[Position] = int(std::min<std::int64_t>(Cost, MaxCost));
}

QString TCalculatedResults::ProblemOf(int Position) const
{
    return FPrograms[Position] ? QString() : TranslateText(QStringLiteral("Error in formula."));
}

double TCalculatedResults::Evaluate(TResultParameter Formula,
                                    const std::function<double(const TExtendedContourType&)>& ValueOf) const
{
    const int Position = PositionOf(Formula);
    // An unknown formula or one without a program gives NaN before its variables are looked at, so
    // a circle is never entered.
    if (Position < 0 || !FPrograms[Position])
        return std::numeric_limits<double>::quiet_NaN();
    std::array<double, TCalcExpress::MaxVariableCount> Values;
    const auto& Variables = FItems[Position].Variables;
    // Values are passed in the order of the variables. ValueOf is asked only for quantities;
    // formulas are worked out here, however deeply they are nested.
    for (std::size_t Variable = 0; Variable < Variables.size(); ++Variable)
        Values[Variable] = IsFormula(Variables[Variable]) ? Evaluate(Variables[Variable].Parameter, ValueOf)
                                                          : ValueOf(Variables[Variable]);
    return FPrograms[Position]->Evaluate(Values);
}

TContourTypeArray TCalculatedResults::GetCalcContourTypes(TResultParameter Formula) const
{
    TContourTypeArray Result;
    const int Position = PositionOf(Formula);
    if (Position < 0 || !FPrograms[Position])
        return Result;
    // Collects the quantities that Evaluate would ask for, through all nested formulas. One that
    // is used twice appears twice, and the parameter of a state parameter is not included.
    for (const TExtendedContourType& Variable : FItems[Position].Variables)
        if (IsFormula(Variable))
            std::ranges::copy(GetCalcContourTypes(Variable.Parameter), std::back_inserter(Result));
        else
            Result.push_back(Variable.ContourType);
    return Result;
}

TContourTypeArray TCalculatedResults::GetAllCalcContourTypes() const
{
    TContourTypeArray Result;
    for (int Position = 0; Position < Count(); ++Position)
        std::ranges::copy(GetCalcContourTypes(At(Position)), std::back_inserter(Result));
    return Result;
}

// --- The file

QString TCalculatedResults::GetGlobalFilename()
{
    return UserFolder() + "/Output/GlobalCalcDB.XML";
}

std::optional<TCalculatedResults> TCalculatedResults::LoadFromFile(const QString& FileName,
                                                                   const TStateParameters& Present)
{
    // With the editor off or no file there the list is simply empty; nullopt is kept for a file
    // that cannot be read.
    if (!IsEditorOn() || !QFile::exists(FileName))
        return TCalculatedResults();
    auto Items = ReadFormulas(FileName, Present);
    if (!Items)
        return std::nullopt;
    TCalculatedResults Formulas(*std::move(Items));
    // Needs the complete list, as a formula may use one that comes later in the file. A variable
    // read as "2" takes the name of the third formula; a position that does not exist keeps its
    // digits, which StoredIndexOf can write again.
    for (TCalculatedResult& Item : Formulas.FItems)
        for (TExtendedContourType& Variable : Item.Variables)
            if (IsFormula(Variable) && Variable.Parameter)
                if (const TResultParameter Used = Formulas.At(Variable.Parameter.Name().toInt()))
                    Variable.Parameter = Used;
    // The constructor compiled while the variables still held digits, so circles and costs are
    // only found now.
    Formulas.Compile();
    return Formulas;
}

bool TCalculatedResults::SaveToFile(const QString& FileName, const TStateParameters& Present) const
{
    // Counts as success, though nothing is written and an existing file stays as it is.
    if (!IsEditorOn())
        return true;
    QDir().mkpath(QFileInfo(FileName).path());
    // A file that cannot be read as formulas is copied to a backup before it is replaced. If the
    // copy fails, nothing is saved, so its contents are not lost.
    if (QFile::exists(FileName) && !ReadFormulas(FileName) &&
        !CopyFileTo(FileName, UnusedBackupName(FileName), true))
        return false;

    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.setAutoFormatting(true);
    Writer.writeStartDocument();
    Writer.writeStartElement(QStringLiteral("CalculatedResults"));
    for (const TCalculatedResult& Item : FItems) {
        Writer.writeStartElement(QStringLiteral("CalculatedResult"));
        Writer.writeTextElement(QStringLiteral("Description"), Item.Description);
        Writer.writeTextElement(QStringLiteral("Units"), Item.Units);
        Writer.writeTextElement(QStringLiteral("Formula"), Item.Formula);
        Writer.writeStartElement(QStringLiteral("Variables"));
        for (const TExtendedContourType& Variable : Item.Variables) {
            Writer.writeStartElement(QStringLiteral("Variable"));
            Writer.writeTextElement(QStringLiteral("ContourType"), QString::number(Variable.ContourType));
            const QString Index = QString::number(StoredIndexOf(Variable, *this, Present));
            Writer.writeTextElement(QStringLiteral("Index"), Index);
            // The name is left out if it is just the kept position: "7" with index 7 says nothing
            // more. Otherwise it lets the parameter be found again where the positions differ.
            if (const QString Name = Variable.Parameter.Name();
                Variable.ContourType == ctStateParameter && !Name.isEmpty() && Name != Index)
                Writer.writeTextElement(QStringLiteral("StateParameter"), XmlText(Name));
            Writer.writeEndElement();
        }
        Writer.writeEndElement();
        Writer.writeEndElement();
    }
    Writer.writeEndDocument();
    // QSaveFile writes to a temporary file until it is committed, so a failure to open or write
    // leaves the former file in place. The chain stops at the first step that fails.
    QSaveFile File(FileName);
    return File.open(QIODevice::WriteOnly) && WriteAll(File, Xml) && CommitFile(File);
}
