#pragma once

#include "storage/project/ProjectFiler.h"
#include "storage/project/UserFilePlace.h"
#include "storage/quantities/SharedEnums.h"

#include <QTemporaryDir>

#include <memory>

class QLockFile;

// omSyncToTemp reads copies in a private temporary folder, for a project whose calculation is still running.
enum TOperationMode : std::uint8_t { omNormal, omReadonly, omSyncToTemp };

// The file names of a project by role (docs/glossary.md describes the files); TProjectFiler finds their
// folder. Lookups are case-insensitive and return a full path even if the file does not exist (test with
// ProjectFs::Exists). Opening a project or its working copy writes and deletes nothing.
class TProjectDir
{
public:
    enum TFileUse { fuRead, fuWrite };

    // The extension includes the dot and is case-insensitive. An unknown one gives ptUndefined and
    // pmIntroductory.
    static TProjectType DetermineProjectTypeFromFileExtension(const QString& FileExtension);
    static TProjectMode DetermineProjectModeFromFileExtension(const QString& FileExtension);
    // By the extension of a data folder, such as "Dam.Q2DAT/"; ptUndefined for any other folder.
    static TProjectType DetermineProjectTypeFromDirectory(const QString& ProjectDirectory);
    // Takes any file of a project, such as Dam.Q2D, Dam.L03, Dam.005, or "Dam.Q2D|005" from the open dialog,
    // and replaces it by the project file. Returns false if there is no project.
    static bool CanGetProjectFile(QString& ProjectFileName, int& Step, TCallType& CallType);
    // Whether the name is that of a file with the user's own work, which this program writes.
    static bool IsOfTheUser(const QString& FileName);
    // How far the project has progressed, from geometry to calculated.
    static TProjectStatus CheckProjectStatus(const QString& ProjectFileName, int Step, TCallType CallType);

    explicit TProjectDir(const QString& Project, TOperationMode OperationMode = omNormal);
    ~TProjectDir();
    TProjectDir(const TProjectDir&) = delete;
    TProjectDir& operator=(const TProjectDir&) = delete;

    TProjectType ProjectType() const { return FProjectType; }
    TProjectMode ProjectMode() const { return FProjectMode; }
    TOperationMode OperationMode() const { return FOperationMode; }
    // Of its older texts, as it was when the project was opened. Read them with a TCodePageInUse.
    const QByteArray& CodePage() const { return FCodePage; }
    bool Is2D() const { return InfoOf(FProjectType).Is2D; }
    // Refine the project type from what a loader found in the project.
    void ForceDynamics() { FProjectType = ptSorvik2DVibra; }
    void ForceSorvFlow() { FProjectType = ptSorvik2DFlow; }

    // The project file.
    QString Project() const { return File(FProjectExtension); }
    // The project as the user knows it, also when a working copy is open: "Dam", and the folder of Dam.Q2D.
    // Empty for a project that was never saved. For a running calculation it is the folder that the kernel
    // writes to.
    QString HomeProject() const { return FTempDir ? FRunningProject : FFiler.GetProjectName(); }
    QString HomeProjectDir() const { return FTempDir ? FRunningProjectDir : FFiler.GetProjectFolder(); }
    bool IsWorkingCopy() const { return FFiler.HasTempDir(); }
    // The working copy that was opened has gone, or belongs to another project by now. This is the project as
    // it was saved.
    bool HasLeftCopy() const { return FFiler.HasLeftCopy(); }

    // From now on, prefer the copies of the input that the calculation kept over files that may have been
    // edited since.
    void ReadAfterCalculation() { FReadAfterCalculation = true; }

    // --- One per project, written by the kernel and the input program
    QString MSH() const { return File(".MSH"); } // 2D mesh
    QString INP() const { return File(".INP"); } // 2D input: counts, element type, general data
    QString ZMS() const { return File(".ZMS"); } // 3D mesh
    QString ZIN() const { return File(".ZIN"); } // 3D input
    QString H00() const { return File(".H00"); } // takes the place of LXX for a generated 3D mesh
    QString FSD() const { return File(".FSD"); } // frame polygons, 3D
    QString KG() const { return File(".KG"); }   // the times of all groundwater-flow steps
    QString OPI() const { return File(".OPI"); } // project information: title, units, phases
    QString LOG() const { return File(".LOG"); } // step count of a running calculation
    // Files that a project may have, but that this program does not read.
    QString CXX() const { return File(".CXX"); }
    QString HXX() const { return File(".HXX"); }
    QString ITS() const { return File(".ITS"); }
    QString SXX() const { return File(".SXX"); }
    QString XML() const { return File(".XML"); }

    // --- One per phase. XX and NN stand for the number: LXX(3) is ".L03", or ".CALC.L03" after
    // ReadAfterCalculation.
    QString LXX(int Phase) const; // what is active, loads, fixities
    QString WXX(int Phase) const; // water conditions
    QString EXX(int Phase) const; // the tree of the model explorer
    QString SNN(int Phase) const; // calculation settings: ".CALC.S03", else ".SF4"
    QString MAT(int Phase) const; // material sets: ".CALC.M03", else ".SVKMAT", else ".MAT"
    QString CNN(int Phase) const { return File(".C", Phase); } // ".C03"; not read
    QString PhaseFile(int Phase) const { return FProjectType == ptSorvik2DFlow ? WXX(Phase) : LXX(Phase); }

    // --- One per step
    // Results: ".007".
    QString XXX(int Step) const { return Step < 0 ? File(".XXX") : File(".", Step); }
    // Results of a groundwater-flow step: ".N07".
    QString NXX(int Step) const { return File(".N", Step); }
    // Names the phase of a running calculation: ".007.C03", else ".007.CXX".
    QString XXXCXX(int Phase, int Step) const;
    QString StepFile(int Step) const { return FProjectType == ptSorvik2DFlow ? NXX(Step) : XXX(Step); }
    bool HasStepFile(int Step) const;
    // All steps that have one, ascending. Much faster than testing a long range of steps one by one.
    std::vector<int> StepsWithFiles() const;

    // --- Written by this program: the user's own work. Pass fuWrite for the name to write to, which may
    // differ in a working copy: its project gets the work at once, because the copy may end without being
    // saved. HIS and SIS are input of the kernel, and stay in the copy.
    QString ANT(TFileUse Use = fuRead) const { return File(".ANT", Use); } // annotations
    QString HIS(TFileUse Use = fuRead) const { return File(".HIS", Use); } // selected nodes
    QString SIS(TFileUse Use = fuRead) const { return File(".SIS", Use); } // selected stress points
    QString NSL(TFileUse Use = fuRead) const { return File(".NSL", Use); } // curve points
    QString SVS(TFileUse Use = fuRead) const { return File(".SVS", Use); } // stored views
    QString Charts(TFileUse Use = fuRead) const { return File(".GXL.xml", Use); }
    // Also named by this rule, but not read or written so far.
    QString GPV(TFileUse Use = fuRead) const { return File(".GPV", Use); }
    QString GXL(TFileUse Use = fuRead) const { return File(".GXL", Use); }
    QString GXX(TFileUse Use = fuRead) const { return File(".GXX", Use); }
    // All that has to be known to load and save the list with this extension.
    TUserFilePlace PlaceOf(const QString& Extension) const;
    // Deletes such a file. In a working copy the project's own file stays until the input program saves.
    void DeleteFile(const QString& FileName);

    // The phase that a running calculation works on; -1 when that is unknown.
    int PreviewIntermediateResultsPhaseID() const;

private:
    QString NameToWrite(const QString& Extension) const;
    QString File(const QString& Extension, TFileUse Use = fuRead) const;
    // ".L" with 3 is ".L03", "." with 3 is ".003".
    QString File(const QString& Stem, int Nr) const;
    // The first of these files that exists, else the last. Empty extensions are skipped.
    QString FirstOf(std::initializer_list<QString> Extensions) const;
    // The extension of a file that is used only after ReadAfterCalculation; empty otherwise.
    QString Calculated(const QString& Stem, int Phase) const;

    const QByteArray FCodePage;
    TOperationMode FOperationMode;
    QString FProjectExtension;
    TProjectType FProjectType;
    TProjectMode FProjectMode;
    TProjectFiler FFiler;
    bool FReadAfterCalculation = false;
    QString FRunningProject, FRunningProjectDir; // of a running calculation
    QString FStemWhenOpened;                     // of the project file in use
    std::unique_ptr<QTemporaryDir> FTempDir;
    std::unique_ptr<QLockFile> FTempDirLock;
};
