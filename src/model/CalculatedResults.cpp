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

constexpr int NotKnown = -1, BeingAsked = -2;
constexpr int MaxCost = 1000; // formulas over formulas over formulas ...

bool IsFormula(const TExtendedContourType& Variable)
{
    return Variable.ContourType == ctCalcParameter;
}

// The element "Index" is the position of a formula in this list, or of a state parameter among those of the
// loaded step. Another project has others, so "StateParameter" names it, too. A position that the step lacks
// is kept in the place of a name.
int StoredIndexOf(const TExtendedContourType& Variable, const TCalculatedResults& Formulas,
                  const TStateParameters& Present)
{
    if (IsFormula(Variable))
        return Formulas.PositionOf(Variable.Parameter.FormulaIndex());
    if (Variable.ContourType != ctStateParameter)
        return 0;
    bool IsPosition = false;
    const int Position = Variable.Parameter.StateName().toInt(&IsPosition);
    return IsPosition ? Position : Present.PositionOf(Variable.Parameter);
}

TResultParameter ParameterAt(TContourType Quantity, int Index, const TStateParameters& Present)
{
    if (Quantity == ctCalcParameter)
        return TResultParameter::Formula(Index);
    if (Quantity != ctStateParameter || Index < 0)
        return {};
    const TResultParameter State = Present.At(Index);
    return State ? State : TResultParameter::State(QString::number(Index));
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
            Result.Parameter = TResultParameter::State(Reader.readElementText());
        else if (Reader.name() == u"Index")
            Index = Reader.readElementText().toInt();
        else
            Reader.skipCurrentElement();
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
    while (!Reader.atEnd())
        Reader.readNext();
    if (Reader.hasError())
        return std::nullopt;
    return Result;
}

bool IsEditorOn()
{
    return IsToggleOn(QStringLiteral("FORMULA_EDITOR"));
}

} // namespace

TCalculatedResults::TCalculatedResults(std::vector<TCalculatedResult> Items) : FItems(std::move(Items))
{
    for (int Position = 0; Position < Count(); ++Position)
        FKnown.push_back({Position, {}});
    Compile();
}

void TCalculatedResults::Put(TCalculatedResult Item, int Position)
{
    if (Position == Count()) {
        FItems.emplace_back();
        FKnown.push_back({Position, {}});
    }
    FItems[Position] = std::move(Item);
    Compile();
}

void TCalculatedResults::Delete(int Position)
{
    const QString Definition = DefinitionOf(IndexAt(Position));
    for (TKnown& Known : FKnown)
        if (Known.Position == Position)
            Known = {-1, Definition};
        else if (Known.Position > Position)
            --Known.Position;
    FItems.erase(FItems.begin() + Position);
    Compile();
}

void TCalculatedResults::Compile()
{
    FPrograms.clear();
    for (const TCalculatedResult& Item : FItems)
        FPrograms.push_back(TCalcExpress::Compile(Item.Formula, int(Item.Variables.size())));
    FCosts.assign(FItems.size(), NotKnown);
    for (int Position = 0; Position < Count(); ++Position)
        FindCost(Position, 0);
    for (TKnown& Known : FKnown)
        for (int Position = 0; Known.Position < 0 && Position < Count(); ++Position)
            if (DefinitionOf(IndexAt(Position)) == Known.Definition) {
                Known.Position = Position;
                return Compile(); // others may use it
            }
}

int TCalculatedResults::IndexAt(int Position) const
{
    return int(std::ranges::find(FKnown, Position, &TKnown::Position) - FKnown.begin());
}

// A file may refer to a position that its list does not have.
int TCalculatedResults::PositionOf(int Index) const
{
    return IsValidIndex(Index, std::ssize(FKnown)) ? FKnown[Index].Position : Index;
}

const TCalculatedResult* TCalculatedResults::Find(int Index) const
{
    const int Position = PositionOf(Index);
    return IsPosition(Position) ? &FItems[Position] : nullptr;
}

QString TCalculatedResults::DefinitionOf(int Index) const
{
    const TCalculatedResult* Item = Find(Index);
    if (!Item)
        return IsValidIndex(Index, std::ssize(FKnown)) ? FKnown[Index].Definition : QString();
    QString Text = Item->Description.simplified() + '\n' + Item->Units + '\n' + Item->Formula;
    for (const auto& [Quantity, Parameter] : Item->Variables) {
        const QString State = Parameter.StateName();
        if (Quantity == ctCalcParameter && FPrograms[PositionOf(Index)]) // others may use themselves
            Text += "\n(" + DefinitionOf(Parameter.FormulaIndex()) + ')';
        else
            Text += '\n' + QString::number(Quantity) + ',' + (State.isEmpty() ? "0" : State);
    }
    return XmlText(Text);
}

int TCalculatedResults::IndexOf(const QString& Definition) const
{
    if (Definition.isEmpty())
        return -1;
    int Index = 0;
    while (Index < std::ssize(FKnown) && DefinitionOf(Index) != Definition)
        ++Index;
    if (Index == std::ssize(FKnown))
        FKnown.push_back({-1, Definition});
    return Index;
}

// A formula that asks itself, or asks too much, loses its program.
void TCalculatedResults::FindCost(int Position, int Depth)
{
    if (FCosts[Position] != NotKnown || Depth > MaxCost)
        return;
    FCosts[Position] = BeingAsked;
    std::int64_t Cost = 1;
    for (const TExtendedContourType& Variable : FItems[Position].Variables) {
        const int Used = PositionOf(Variable.Parameter.FormulaIndex());
        if (!IsFormula(Variable) || !IsPosition(Used))
            continue;
        FindCost(Used, Depth + 1);
        Cost += FCosts[Used] < 0 ? MaxCost : FCosts[Used];
    }
    if (Cost > MaxCost)
        FPrograms[Position].reset();
    FCosts[Position] = int(std::min<std::int64_t>(Cost, MaxCost));
}

QString TCalculatedResults::ProblemOf(int Position) const
{
    return FPrograms[Position] ? QString() : TranslateText(QStringLiteral("Error in formula."));
}

double TCalculatedResults::Evaluate(int Index,
                                    const std::function<double(const TExtendedContourType&)>& ValueOf) const
{
    const int Position = PositionOf(Index);
    if (!IsPosition(Position) || !FPrograms[Position])
        return std::numeric_limits<double>::quiet_NaN();
    std::array<double, TCalcExpress::MaxVariableCount> Values;
    const auto& Variables = FItems[Position].Variables;
    for (std::size_t Variable = 0; Variable < Variables.size(); ++Variable)
        Values[Variable] = IsFormula(Variables[Variable])
                               ? Evaluate(Variables[Variable].Parameter.FormulaIndex(), ValueOf)
                               : ValueOf(Variables[Variable]);
    return FPrograms[Position]->Evaluate(Values);
}

TContourTypeArray TCalculatedResults::GetCalcContourTypes(int Index) const
{
    TContourTypeArray Result;
    const int Position = PositionOf(Index);
    if (!IsPosition(Position) || !FPrograms[Position])
        return Result;
    for (const TExtendedContourType& Variable : FItems[Position].Variables)
        if (IsFormula(Variable))
            std::ranges::copy(GetCalcContourTypes(Variable.Parameter.FormulaIndex()),
                              std::back_inserter(Result));
        else
            Result.push_back(Variable.ContourType);
    return Result;
}

TContourTypeArray TCalculatedResults::GetAllCalcContourTypes() const
{
    TContourTypeArray Result;
    for (int Position = 0; Position < Count(); ++Position)
        std::ranges::copy(GetCalcContourTypes(IndexAt(Position)), std::back_inserter(Result));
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
    if (!IsEditorOn() || !QFile::exists(FileName))
        return TCalculatedResults();
    auto Formulas = ReadFormulas(FileName, Present);
    return Formulas ? std::optional(TCalculatedResults(*std::move(Formulas))) : std::nullopt;
}

bool TCalculatedResults::SaveToFile(const QString& FileName, const TStateParameters& Present) const
{
    if (!IsEditorOn())
        return true;
    QDir().mkpath(QFileInfo(FileName).path());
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
            if (const QString State = Variable.Parameter.StateName(); !State.isEmpty() && State != Index)
                Writer.writeTextElement(QStringLiteral("StateParameter"), XmlText(State));
            Writer.writeEndElement();
        }
        Writer.writeEndElement();
        Writer.writeEndElement();
    }
    Writer.writeEndDocument();
    QSaveFile File(FileName);
    return File.open(QIODevice::WriteOnly) && WriteAll(File, Xml) && CommitFile(File);
}
