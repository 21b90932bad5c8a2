#pragma once

#include "storage/project/OutputProjectInformation.h"
#include "storage/project/ProjectDir.h"

#include <QDateTime>
#include <QFile>

#include <gtest/gtest.h>

#include <algorithm>

// What kernel and input program do to a phase while its project is open elsewhere. The new calculation gives
// every step of the phase the results of the project's last one.
class TKernelAtWork
{
public:
    TKernelAtWork(const QString& ProjectFile, int Phase) : FFiles(ProjectFile), FPhase(Phase)
    {
        const TOPIPhase Calculated = Information().PhaseList.at(Phase);
        for (int Step = Calculated.StartStep; Step <= Calculated.EndStep; ++Step)
            Steps.push_back(Step);
        FResults = Read(FFiles.XXX(FFiles.StepsWithFiles().back()));
    }

    // Its own copy of what is to be calculated, which comes first.
    void WriteInput() const
    {
        QString Name = FFiles.LXX(FPhase);
        const QByteArray Definition = Read(Name);
        Write(Name.insert(Name.lastIndexOf('.'), ".CALC"), Definition);
    }
    // What the user saves, which a calculation has no copy of.
    void EditInput() const { Write(FFiles.LXX(FPhase), Read(FFiles.LXX(FPhase))); }
    // Index counts within Steps.
    void Replace(std::size_t First, std::size_t Last) const
    {
        for (std::size_t Index = First; Index < Last; ++Index)
            Write(FFiles.XXX(Steps[Index]), FResults);
    }
    void Calculate() const
    {
        WriteInput();
        Replace(0, Steps.size());
    }
    // Takes another number of steps, and leaves no others.
    void CalculateInSteps(int Count) const
    {
        const QString First = FFiles.XXX(Steps.front()), Stem = First.left(First.lastIndexOf('.'));
        for (const int Step : Steps)
            QFile::remove(FFiles.XXX(Step));
        WriteInput();
        for (int Index = 0; Index < Count; ++Index)
            Write(Stem + QString::asprintf(".%03d", Steps.front() + Index), FResults);
        ChangePhase([&](TOPIPhase& Phase) { Phase.EndStep = Phase.StartStep + Count - 1; });
    }
    // Takes fewer steps, and leaves the files of the others.
    void CalculateFewerSteps(int Count) const
    {
        Calculate();
        Replace(0, Count);
        ChangePhase([&](TOPIPhase& Phase) { Phase.EndStep = Phase.StartStep + Count - 1; });
    }
    // Each step takes as long as two former ones.
    void CalculateInLargerSteps() const
    {
        std::vector<QByteArray> Results;
        for (std::size_t Index = 1; Index < Steps.size(); Index += 2)
            Results.push_back(Read(FFiles.XXX(Steps[Index])));
        CalculateInSteps(int(Results.size()));
        for (std::size_t Index = 0; Index < Results.size(); ++Index)
            Write(FFiles.XXX(Steps[Index]), Results[Index]);
    }
    // The phase is to be calculated again.
    void Empty() const
    {
        for (const int Step : Steps)
            QFile::remove(FFiles.XXX(Step));
        ChangePhase([](TOPIPhase& Phase) { Phase.StartStep = Phase.EndStep = -1; });
    }
    void Rename(const QString& Name) const
    {
        ChangePhase([&](TOPIPhase& Phase) { Phase.Description = Name; });
    }
    void AddPhase() const
    {
        TOutputProjectInformation Project = Information();
        TOPIPhase& New = Project.PhaseList.emplace_back();
        New.ID = int(Project.PhaseList.size()) - 1;
        New.PreviousPhase = FPhase;
        Project.Save(FFiles.OPI());
    }

    std::vector<int> Steps;

private:
    TOutputProjectInformation Information() const
    {
        TOutputProjectInformation Project;
        EXPECT_TRUE(Project.Load(FFiles.OPI()));
        return Project;
    }
    template <typename F> void ChangePhase(F Change) const
    {
        TOutputProjectInformation Project = Information();
        Change(Project.PhaseList.at(FPhase));
        Project.Save(FFiles.OPI());
    }
    static QByteArray Read(const QString& Name)
    {
        QFile File(Name);
        EXPECT_TRUE(File.open(QIODevice::ReadOnly)) << Name.toStdString();
        return File.readAll();
    }
    static void Write(const QString& Name, const QByteArray& Bytes)
    {
        static int Count = 0; // as if each file took a while
        QFile File(Name);
        EXPECT_TRUE(File.open(QIODevice::WriteOnly) && File.write(Bytes) == Bytes.size() && File.flush() &&
                    File.setFileTime(QDateTime::currentDateTime().addSecs(120 * ++Count),
                                     QFileDevice::FileModificationTime));
    }

    const TProjectDir FFiles;
    const int FPhase;
    QByteArray FResults;
};
