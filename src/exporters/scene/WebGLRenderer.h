#pragma once

#include "exporters/scene/SceneExporter.h"

// Writes the triangle sets, line-piece sets and nodes of a scene as four scripts for a WebGL page:
//
//     NAME.variables.js   declares the buffers
//     NAME.data.js        initBuffers() fills them
//     NAME.render.js      renderdata() draws them
//     NAME.camera.js      eye, center, up and fov (horizontal, in degrees)
//
// The page provides gl, setMatrixUniforms() and shaderProgram, with vertexPositionAttribute and
// vertexColorAttribute.
class TWebGLRenderer : public TSceneExporter
{
public:
    TWebGLRenderer(const TRenderedView& View, QString AFilename)
        : TSceneExporter(View), Filename(std::move(AFilename))
    {
    }

    QString Filename; // its extension is replaced

    void Render() override;

private:
    class TScripts;

    void DrawTris(const TPlotRecTris& Tris) override;
    void DrawLinePieces(const TPlotRecLinePieces& Pieces) override;
    void DrawNodeCollection(const TPlotRecSymbolCollection& Nodes) override;

    TScripts* FScripts = nullptr; // valid during Render
};
