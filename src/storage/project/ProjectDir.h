#pragma once

#include "storage/project/ProjectFiler.h"
#include "storage/quantities/SharedEnums.h"

#include <QDateTime>
#include <QTemporaryDir>

#include <memory>

// omSyncToTemp reads copies in a private temporary folder, for a project whose calculation is still running.
enum TOperationMode : std::uint8_t { omNormal, omReadonly, omSyncToTemp };

// Names every file of a project by what it is; TProjectFiler tells where it lies. What is asked for is looked
// up in a listing, whatever its letter case; the answer is the full name, also when there is no such file
// (ProjectFs::Exists tells cheaply). Opening a project or a working copy of one writes and deletes nothing.
class TProjectDir
{
public:
    enum TFileUse { fuRead, fuWrite };

    // Any letter case, with the point; ptUndefined and pmIntroductory for an extension of no kind.
    static TProjectType DetermineProjectTypeFromFileExtension(const QString& FileExtension);
    static TProjectMode DetermineProjectModeFromFileExtension(const QString& FileExtension);
    // By the extension of a data folder, such as "Dam.Q2DAT/"; ptUndefined for any other folder.
    static TProjectType DetermineProjectTypeFromDirectory(const QString& ProjectDirectory);
    // Takes any file of a project, such as Dam.Q2D, Dam.L03, Dam.005, or "Dam.Q2D|005" as the open dialog
    // writes it, and replaces it by the project file. False when there is no project.
    static bool CanGetProjectFile(QString& ProjectFileName, int& Step, TCallType& CallType);
    // How far a project has got.
    static TProjectStatus CheckProjectStatus(const QString& ProjectFileName, int Step, TCallType CallType);

    explicit TProjectDir(const QString& Project, TOperationMode OperationMode = omNormal);
    ~TProjectDir();
    TProjectDir(const TProjectDir&) = delete;
    TProjectDir& operator=(const TProjectDir&) = delete;

    TProjectType ProjectType() const { return FProjectType; }
    TProjectMode ProjectMode() const { return FProjectMode; }
    TOperationMode OperationMode() const { return FOperationMode; }
    bool Is2D() const { return InfoOf(FProjectType).Is2D; }
    // What a loader found inside the project.
    void ForceDynamics() { FProjectType = ptSorvik2DVibra; }
    void ForceSorvFlow() { FProjectType = ptSorvik2DFlow; }

    // The project file.
    QString Project() const { return File(FProjectExtension); }
    // The project as the user knows it, also when a working copy is open: "Dam", and the folder of Dam.Q2D.
    // Empty for a project that was never saved. A running calculation is at home where it writes.
    const QString& HomeProject() const { return FHomeProject; }
    const QString& HomeProjectDir() const { return FHomeProjectDir; }
    bool IsWorkingCopy() const { return FFiler.HasTempDir(); }

    // From now on the files that the calculation kept of its input come before those that may have changed
    // since.
    void ReadAfterCalculation() { FReadAfterCalculation = true; }

    // Files of the kernel and the input program.
    QString MSH() const { return File(".MSH"); } // mesh and input, 2D
    QString INP() const { return File(".INP"); }
    QString ZMS() const { return File(".ZMS"); } // mesh and input, 3D
    QString ZIN() const { return File(".ZIN"); }
    QString FSD() const { return File(".FSD"); }
    QString LOG() const { return File(".LOG"); }
    QString CXX() const { return File(".CXX"); }
    QString H00() const { return File(".H00"); }
    QString HXX() const { return File(".HXX"); }
    QString ITS() const { return File(".ITS"); }
    QString KG() const { return File(".KG"); }
    QString OPI() const { return File(".OPI"); } // project information
    QString SXX() const { return File(".SXX"); }
    QString XML() const { return File(".XML"); }

    // Files of a phase.
    QString CNN(int Phase) const { return File(".C", Phase); }
    QString LXX(int Phase) const;
    QString WXX(int Phase) const;
    QString EXX(int Phase) const;
    QString SNN(int Phase) const;
    QString MAT(int Phase) const;
    QString PhaseFile(int Phase) const { return FProjectType == ptSorvik2DFlow ? WXX(Phase) : LXX(Phase); }

    // Files of a step.
    QString XXX(int Step) const { return Step < 0 ? File(".XXX") : File(".", Step); }
    QString NXX(int Step) const { return File(".N", Step); }
    QString XXXCXX(int Phase, int Step) const;
    QString StepFile(int Step) const { return FProjectType == ptSorvik2DFlow ? NXX(Step) : XXX(Step); }
    bool HasStepFile(int Step) const;
    // All steps that have one, ascending. Much faster than testing a long range of steps one by one.
    std::vector<int> StepsWithFiles() const;

    // Files that this program writes. Read them by the name for fuRead and write them by the other: in a
    // working copy the two may differ.
    QString ANT(TFileUse Use = fuRead) const { return File(".ANT", Use); } // annotations
    QString GPV(TFileUse Use = fuRead) const { return File(".GPV", Use); }
    QString GXL(TFileUse Use = fuRead) const { return File(".GXL", Use); }
    QString GXX(TFileUse Use = fuRead) const { return File(".GXX", Use); }
    QString HIS(TFileUse Use = fuRead) const { return File(".HIS", Use); } // selected nodes
    QString NSL(TFileUse Use = fuRead) const { return File(".NSL", Use); } // curve points
    QString SIS(TFileUse Use = fuRead) const { return File(".SIS", Use); } // selected stress points
    QString SVS(TFileUse Use = fuRead) const { return File(".SVS", Use); } // stored views
    // Deletes such a file; in a working copy the project's own stays until the input program saves.
    void DeleteFile(const QString& FileName);

    // The phase that a running calculation works on; -1 when that is unknown.
    int PreviewIntermediateResultsPhaseID() const;

private:
    QString NameToWrite(const QString& Extension) const;
    QString File(const QString& Extension, TFileUse Use = fuRead) const;
    // ".L" with 3 is ".L03", "." with 3 is ".003".
    QString File(const QString& Stem, int Nr) const;
    // The first that exists, else the last; empty ones don't count.
    QString FirstOf(std::initializer_list<QString> Extensions) const;
    // An extension that only counts after a calculation.
    QString Calculated(const QString& Stem, int Phase) const;

    TOperationMode FOperationMode;
    QString FProjectExtension;
    TProjectType FProjectType;
    TProjectMode FProjectMode;
    TProjectFiler FFiler;
    bool FReadAfterCalculation = false;
    QString FHomeProject;
    QString FHomeProjectDir;
    QDateTime FOpened = QDateTime::currentDateTime();
    std::unique_ptr<QTemporaryDir> FTempDir;
};
