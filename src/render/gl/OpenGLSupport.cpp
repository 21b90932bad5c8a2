/*
 * Asks the driver through a temporary offscreen context what it can do, and turns the stored
 * answers into a drawing level or an antialiasing mode. OpenGLSupportInstance runs Probe once, on
 * the first call with a QGuiApplication, and hands out that same object afterwards. ShaderRefused
 * clears flags in the object it is called on, so a level obtained from it earlier may no longer be
 * supported and has to be asked for again.
 */
#include "render/gl/OpenGLSupport.h"

#include "render/gl/OffscreenContext.h"

#include <QGuiApplication>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QStringList>

#include <algorithm>

TAAModes TOpenGLSupport::NearestAAMode(TAAModes Mode) const
{
    // Steps down one enumerator at a time, so it needs TAAModes to ascend in quality without gaps.
    // aaNone ends the search even if the set lacks it.
    while (Mode > aaNone && !SupportedAA.Has(Mode))
        Mode = TAAModes(Mode - 1);
    return Mode;
}

int TOpenGLSupport::NearestHardwareMode(int Level) const
{
    Level = std::clamp(Level, 1, 6);
    // The order matters: 6 first falls to 5, and 5 falls to 3 without SupportVBO. With neither
    // flag set, 6 therefore ends at 3, while 4 stays 4.
    if (Level == 6 && !SupportShading)
        Level = 5;
    return Level >= 5 && !SupportVBO ? 3 : Level;
}

void TOpenGLSupport::ShaderRefused(const QString& Log)
{
    // Without SupportVBO levels 5 and 6 both become 3. A second refusal replaces a log that nobody
    // has taken yet.
    SupportVBO = SupportShading = false;
    FRefusal = Log;
}

QString TOpenGLSupport::GetOpenGlSupportList() const
{
    QStringList Lines;
    const auto Add = [&](const char* Label, const QString& Value) {
        Lines << QString::fromLatin1(Label) + QStringLiteral("  ") + Value;
    };
    const auto Text = [](bool Value) { return Value ? QStringLiteral("True") : QStringLiteral("False"); };
    Add("SupportVBO", Text(SupportVBO));
    Add("VBOViaARB", Text(VBOViaARB));
    Add("MaxElements", QString::number(MaxElements));
    Add("MaxIndices", QString::number(MaxIndices));
    Add("MultiSample", Text(MultiSample));
    Add("NVMultiSample", Text(NVMultiSample));
    Add("NVMultiSampleCoverage", Text(NVMultiSampleCoverage));
    Add("ShadingSupport", Text(SupportShading));
    Add("ShadingSupportViaARB", Text(ShadingSupportViaARB));
    Add("FBOSupport", Text(SupportFBO));
    Add("FBOMultiSample", Text(FBOMultiSample));
    QStringList Modes;
    SupportedAA.ForEach([&](TAAModes Mode) { Modes << CaptionOf(Mode); });
    Add("AAModes", QStringLiteral(" ") + Modes.join(QLatin1Char(' ')));
    return Lines.join(QStringLiteral("\r\n"));
}

TOpenGLSupport TOpenGLSupport::Probe()
{
    TOpenGLSupport Result;
    const std::unique_ptr<QOpenGLContext> Context = MakeOffscreenContext();
    if (!Context)
        return Result;
    const std::unique_ptr<QOffscreenSurface> Surface = MakeOffscreenSurface(Context->format());
    // Declared last, so it is destroyed before the surface and the context that it refers to.
    const TCurrentContext Current(*Context, *Surface);
    if (!Current.IsCurrent())
        return Result;
    QOpenGLFunctions& GL = *Context->functions();

    // Pairs compare the major number first: 4.0 passes a test for 3.3, but 3.2 does not.
    const auto Version = Context->format().version();
    const auto Has = [&](const char* Extension) { return Context->hasExtension(Extension); };
    const auto HasFunction = [&](const char* Name) { return Context->getProcAddress(Name) != nullptr; };
    constexpr GLenum MaxElementsVertices = 0x80E8, MaxElementsIndices = 0x80E9, MaxSamples = 0x8D57;

    // Our shaders need GLSL 1.50, our unit shapes instanced arrays.
    Result.SupportVBO = Version >= qMakePair(3, 3);
    Result.VBOViaARB =
        !HasFunction("glGenBuffers") && HasFunction("glGenBuffersARB") && Has("GL_ARB_vertex_buffer_object");
    if (HasFunction("glGenBuffers")) {
        GL.glGetIntegerv(MaxElementsVertices, &Result.MaxElements);
        GL.glGetIntegerv(MaxElementsIndices, &Result.MaxIndices);
    }
    Result.SupportShading = HasFunction("glCreateShader") && Version >= qMakePair(2, 0);
    Result.ShadingSupportViaARB = HasFunction("glCreateShaderObjectARB") && Has("GL_ARB_shader_objects");
    Result.SupportFBO =
        Version >= qMakePair(3, 0) || Has("GL_ARB_framebuffer_object") || Has("GL_EXT_framebuffer_object");
    // The older extensions count only together, since samples that cannot be blitted to a plain
    // framebuffer could not be shown.
    Result.FBOMultiSample = Version >= qMakePair(3, 0) || Has("GL_ARB_framebuffer_object") ||
                            (Has("GL_EXT_framebuffer_multisample") && Has("GL_EXT_framebuffer_blit"));
    Result.NVMultiSample = Has("GL_NV_multisample_filter_hint");
    Result.NVMultiSampleCoverage = Result.FBOMultiSample && Has("GL_NV_framebuffer_multisample_coverage");
    // The sample limit is a valid query only with multisampled framebuffers. A limit of 8 admits
    // the modes of up to 8 samples and leaves out 16x.
    if (Result.FBOMultiSample) {
        int Samples = 0;
        GL.glGetIntegerv(MaxSamples, &Samples);
        Result.MultiSample = Samples >= 2;
        for (TAAModes Mode : {aa2x, aa4x, aa8x, aa16x})
            if (SampleCount(Mode) <= Samples)
                Result.SupportedAA.Include(Mode);
    }
    return Result;
}

TOpenGLSupport& OpenGLSupportInstance()
{
    // Returned while there is no GUI application. Instance is not initialized by such a call, so a
    // later one can still probe.
    static TOpenGLSupport Nothing;
    if (!qobject_cast<QGuiApplication*>(QCoreApplication::instance()))
        return Nothing;
    static TOpenGLSupport Instance = TOpenGLSupport::Probe();
    return Instance;
}
