/*
 * Decides whether this program may open a project or serve a request from an input program, and
 * words the refusal. Both Check overloads turn a project kind into a product through one table,
 * each using its own column, and pass it with a version to CheckProductVersion. That method
 * applies the toggles, then judges the product, then the version range, and the first failing test
 * supplies the reason and the code shown to the user. Nothing is kept between calls.
 */
#include "storage/project/CompatibilityChecker.h"

#include "core/program/Toggles.h"
#include "core/text/Translate.h"
#include "storage/project/IOCommunicationData.h"
#include "storage/project/OutputProjectInformation.h"
#include "storage/project/ProjectDir.h"

#include <QCoreApplication>
#include <QFileInfo>

#include <array>

namespace {
using TProduct = TCompatibilityChecker::TProduct;
using enum TCompatibilityChecker::TProduct;

struct TProductInfo
{
    const char* Name;
    bool Supported;
    int MinCompatible, MaxCompatible;
};
// Indexed by TProduct, so the rows must stay in the order of that enum. The -1 ranges are never
// compared, because an unsupported product is refused before its version is looked at.
constexpr std::array<TProductInfo, 4> Products = {{
    {"Unsupported", false, -1, -1},
    {"SORVIK 2D", false, -1, -1},
    {"SORVIK 2DX", true, 1, 1},
    {"SORVIK 3D", true, 6, 6},
}};

// A project and a request of its input program are judged differently: the old kind 11 is still read, but its
// input program is not served.
struct TProductOfKind
{
    TProduct AsProject, AsRequest;
};
// Indexed by the project type, so the rows must follow its numbering. A row left out at the end
// would compile and be zero-filled, which means pUnsupported in both columns.
constexpr std::array<TProductOfKind, ProjectTypeCount> ProductOfKind = {{
    /* ptUndefined */ {pUnsupported, pUnsupported},
    /* ptSorvik3DVarmon */ {p3D, p3D},
    /* ptSorvik3DKanvo */ {p3D, p3D},
    /* ptSorvik2DVanilla */ {p2D, pUnsupported},
    /* ptSorvik2DVibra */ {p2D, pUnsupported},
    /* ptSorvik2DFlow */ {p2D, pUnsupported},
    /* ptSorvik3DR */ {p3D, p3D},
    /* ptSorvik3DComplete */ {p3D, p3D},
    /* ptSorvik3DMerla */ {p3D, p3D},
    /* ptSorvik3DQSMPM */ {pUnsupported, pUnsupported},
    /* ptSorvik3DDYNMPM */ {pUnsupported, pUnsupported},
    /* ptSorvik3DCompleteOld */ {p3D, pUnsupported},
    /* ptSorvik2DClassic */ {p2D, pUnsupported},
    /* ptSorvik2DX */ {p2DX, p2DX},
}};

constexpr auto ThisProgram = "Output";
constexpr auto NotSupported = "This project is not supported by this version of %s.";

TProduct ProductOfProgram(const QString& ProgramFile)
{
    // Only the file name counts, not its folder, and case matters. A name with neither mark gives
    // pUnsupported, which switches off the test for another product in CheckProductVersion.
    const QString Name = QFileInfo(ProgramFile).fileName();
    return Name.contains("2DX") ? p2DX : Name.contains("3D") ? p3D : pUnsupported;
}

QString ComposeMessage(const QStringList& Reasons, const QString& Code)
{
    const QString More =
        TranslateFormat("For more information, please check the Sorvik knowledge base article "
                        "about Output project compatibility (%s).",
                        Code);
    QString Message = TranslateText("Compatibility error.") + "\n\n";
    for (const QString& Reason : Reasons)
        Message += Reason + "\n\n";
    return Message + More + '\n';
}
} // namespace

bool TCompatibilityChecker::CheckProductVersion(TProduct Product, int Version, QString& ErrorMessage,
                                                const QString& ProgramFile)
{
    ErrorMessage.clear();
    const TProductInfo& Info = Products.at(Product);
    const auto Refuse = [&](const QString& Reason, const QString& Code) {
        ErrorMessage = ComposeMessage({Reason}, Code);
        return false;
    };
    // Format needs two %s, the first for the product and the second for this program.
    const auto CreatedUsing = [&](const char* Format) {
        return TranslateFormat(Format, Info.Name, ThisProgram);
    };

    // Tested before the failing toggle, so passing wins when both are on.
    if (IsToggleOn("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS"))
        return true;
    if (IsToggleOn("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_FAIL"))
        return Refuse(TranslateFormat(NotSupported, ThisProgram), "TOGGLE");
    if (Product == pUnsupported)
        return Refuse(TranslateFormat(NotSupported, ThisProgram), "UNSUPPORTED");

    const TProduct Own =
        ProductOfProgram(ProgramFile.isEmpty() ? QCoreApplication::applicationFilePath() : ProgramFile);
    // With a program named for 3D, a p2DX project is another product's. A p2D project is not
    // counted as one, since no row supports it, and so gets the code LEGACY.
    const bool IsOther = Info.Supported && Own != pUnsupported && Own != Product;
    if (!Info.Supported || IsOther)
        return Refuse(
            CreatedUsing(
                "This project has been created using %s and is not supported by this version of %s."),
            IsOther ? "OTHER_PRODUCT" : "LEGACY");
    // Both limits are inclusive: for 3D, where they are 6 and 6, version 5 is refused here with
    // CODE=5 and version 7 below with CODE=7.
    if (Version < Info.MinCompatible)
        return Refuse(
            CreatedUsing("This project has been created using an older version of %s and is not supported "
                         "by this version of %s."),
            QString("OLD_PROJECT; CODE=%1").arg(Version));
    if (Version > Info.MaxCompatible)
        return Refuse(
            CreatedUsing("This project has been created using a newer version of %s and is not supported "
                         "by this version of %s."),
            QString("NEW_PROJECT; CODE=%1").arg(Version));
    return true;
}

bool TCompatibilityChecker::Check(const TProjectDir& ProjectDir, QString& ErrorMessage)
{
    ErrorMessage.clear();
    // Repeated here because the test in CheckProductVersion comes too late: a project whose
    // information file cannot be loaded would be refused before reaching it.
    if (IsToggleOn("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS"))
        return true;
    TOutputProjectInformation Information;
    const QString FileName = ProjectDir.OPI();
    if (Information.Load(FileName))
        return CheckProductVersion(ProductOfKind.at(ProjectDir.ProjectType()).AsProject,
                                   Information.ProjectInformation.Version, ErrorMessage);
    ErrorMessage = ComposeMessage(
        {TranslateFormat(NotSupported, ThisProgram), TranslateFormat("%s could not be loaded.", FileName)},
        "OPI");
    return false;
}

bool TCompatibilityChecker::Check(const TIOCommunicationData& Request)
{
    // The message is dropped, so the caller learns only whether the request is accepted.
    QString ErrorMessage;
    return CheckProductVersion(ProductOfKind.at(Request.InputProductType).AsRequest,
                               Request.InputCompatibilityVersion, ErrorMessage);
}
