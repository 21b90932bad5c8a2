#include "render/TestView.h"

#include "render/gl/OpenGLSupport.h"

// A driver may claim a version whose shaders it refuses. The test runs in a process of its own, where Mesa
// reads the variables. They would not pass through Wine.
TEST(OpenGLRenderer, DrawsWithoutShadersWhenTheDriverRefusesThem)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    qputenv("MESA_GL_VERSION_OVERRIDE", "4.5COMPAT");
    qputenv("MESA_GLSL_VERSION_OVERRIDE", "120");
    qputenv("MESA_SHADER_CACHE_DISABLE", "true"); // it may have the shaders, which other tests compile
    const auto Draw = [] {
        TTestView<TPlotWorld2D> View;
        View.Data.AddPlotRecTris(layerMain, false, true)
            .AddQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, 0);
        View.Fit();
        const bool IsDrawn = View.Draw().pixelColor(100, 100).red() == 0;
        const bool IsSaid = !OpenGLSupportInstance().TakeRefusal().isEmpty();
        std::_Exit(IsDrawn && IsSaid ? 0 : 1);
    };
    EXPECT_EXIT(Draw(), testing::ExitedWithCode(0), "");
    qunsetenv("MESA_GL_VERSION_OVERRIDE");
    qunsetenv("MESA_GLSL_VERSION_OVERRIDE");
    qunsetenv("MESA_SHADER_CACHE_DISABLE");
}
