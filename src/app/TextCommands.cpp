#include "app/MainWindow.h"
#include "core/text/CheckedValues.h"
#include "core/text/Translate.h"
#include "forces/ElementStresses.h"

#include <QProcess>

// The text commands of the main window and of a project. Their words and fixed answers are not translated.

namespace {

void AddCrossSectionView(TViewFactory& Factory, TOutputProjectManager& Project, const QString& Text,
                         QString& Result)
{
    try {
        const TCrossSectionPoints Points = StrToCrossSectionPoints(Text, Project.DataModel().GenInfo);
        Factory.AddCrossSectionView(Project, Factory.ActiveDisplayManager(Project), Points);
    } catch (const ECrossSection& Error) {
        Result = Error.Message();
    }
}

void AddForcesView(TViewFactory& Factory, TOutputProjectManager& Project, QString& Result)
{
    if (HasStresses(Project.ResultData()))
        Factory.AddForcesView(Project);
    else
        Result = TranslateText("The step has no stresses, so there are no forces to show.");
}

void HandleProjectCommand(TViewHost& Host, TOutputProjectManager& Project, const QString& Command,
                          QString& Result)
{
    const QStringList Words = QProcess::splitCommand(Command);
    const QString Verb = Words.value(0).toUpper();
    TViewFactory& Factory = Host.ViewFactory();
    const auto Is = [&](const char* Name, TViewKind Kind) { return Verb == Name && Factory.Offers(Kind); };

    if (Is("ADDMODELVIEW", TViewKind::Model))
        Factory.AddModelView(Project);
    else if (Is("ADDFORCESVIEW", TViewKind::Forces))
        AddForcesView(Factory, Project, Result);
    else if (Is("ADDSTRUCTURESVIEW", TViewKind::Structures))
        Factory.AddStructuresView(Project, Factory.ActiveDisplayManager(Project));
    else if (Is("ADDCROSSSECTIONVIEW", TViewKind::CrossSection))
        AddCrossSectionView(Factory, Project, Words.value(1), Result);
    else
        Result = "Unknown Command";
}

} // namespace

void TKnvOutMainForm::HandleCommand(const QString& Command, QString& Result)
{
    const QStringList Words = QProcess::splitCommand(Command);
    const QString First = Words.value(0).toUpper();
    if (First == "OPENPROJECT") {
        FOpener.OpenProjectFile({Words.value(1), CheckedInteger(Words.value(3), 0, INT_MIN, INT_MAX),
                                 StrToCallType(Words.value(2))});
        return;
    }
    if (!First.contains('.')) {
        Result = "Unknown command";
        return;
    }

    const auto After = [&](const QString& Prefix) {
        return Command.mid(Command.indexOf(Prefix, 0, Qt::CaseInsensitive) + Prefix.size());
    };
    // Tables and charts take no text commands.
    if (First.contains("ACTIVEVIEW.") && ActiveView() && ActiveView()->IsPlot())
        ActiveView()->HandleCommand(After("ACTIVEVIEW."), Result);
    else if (First.contains("ACTIVEPROJECT.") && ActiveProject())
        HandleProjectCommand(*this, ActiveProject()->Manager, After("ACTIVEPROJECT."), Result);
}
