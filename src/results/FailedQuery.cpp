/*
 * Keeps a description of the last failed query until a crash report asks for it. The text is
 * composed from the arguments before the lock is taken, so the lock only covers the exchange of
 * the string.
 */
#include "results/FailedQuery.h"

#include <mutex>
#include <utility>

namespace {

std::mutex Lock;
QString LastFailure;

// From the question alone: what it refers to may be what is broken.
QString ContextOf(const TResultEntity& Entity)
{
    // Indexed by Entity.Kind, so the order has to match the first four kinds. Later kinds get no
    // line for a point.
    constexpr const char* Points[] = {"Node", "StressPoint", "Node", "StressPoint"};
    const bool IsStructure = Entity.Kind == nspStructureNode || Entity.Kind == nspStructureStressPoint ||
                             Entity.Kind == nspStructureElement;
    QString Lines;
    // Soil elements are shown counting from 1, so element 0 reads GlobalID=1; structures keep
    // their number.
    if (Entity.Element >= 0)
        Lines += IsStructure ? QString("\tStructure [GlobalID=%1]\n").arg(Entity.Element)
                             : QString("\tSoilElem [GlobalID=%1]\n").arg(Entity.Element + 1);
    // Without an element, Local is a number in the whole model and is shown counting from 1 as
    // well.
    if (Entity.Kind < std::ssize(Points))
        Lines += QString("\t%1 [%2=%3]\n")
                     .arg(Points[Entity.Kind], Entity.Element >= 0 ? "Index" : "GlobalID")
                     .arg(Entity.Element >= 0 ? Entity.Local : Entity.Local + 1);
    return Lines;
}

} // namespace

void RememberFailedQuery(TContourType Quantity, const TResultEntity& Entity, const TQueryOptions& Options)
{
    const QString Text = "Data-query failed for " + IdentifierOf(Quantity) + "\n\nData context:\n" +
                         ContextOf(Entity) +
                         QString("\nCommon settings:\n\tParameter=%1\n\tNoStateParameterDefaultResult="
                                 "%2\n\tUseDataSmoothing=%3")
                             .arg(Options.Parameter.Name())
                             .arg(Options.NoStateParameterResult)
                             .arg(int(Options.IsSmoothed));
    const std::lock_guard Guard(Lock);
    LastFailure = Text;
}

QString TakeFailedQuery()
{
    const std::lock_guard Guard(Lock);
    // Emptied on reading, so that a failure is handed out once.
    return std::exchange(LastFailure, {});
}
