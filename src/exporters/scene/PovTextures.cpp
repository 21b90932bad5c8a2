/*
 * Gathers drawn objects per texture and turns each texture into scene text: a declaration named T_
 * and its ID, and a union of objects that refers to that name. GetTexture finds or adds the
 * texture of a key, and AddObject appends to it.
 */
#include "exporters/scene/PovTextures.h"

#include "exporters/ExportFile.h"
#include "render/scene/PlotSets.h"

void TTexture::AddObject(const QString& Object)
{
    FObjects.append(u"  ").append(Object).append(u"\r\n");
}

QString TTexture::BuildTexture() const
{
    constexpr double Filter = 0.85;
    const TSvkPoint RGB = ColorFractions(FKey ? FKey->Color : 0);
    const QString Color = FKey && FKey->IsTransparent ? FormatPoints(u"rgbf <%g,%g,%g,%g>", RGB, Filter)
                                                      : FormatPoints(u"rgb <%g,%g,%g>", RGB);
    // Mesh lines and labels are unlit.
    const double Reflection = !FKey || FKey->RecordType == typeid(TPlotRecLinePieces) ? 0 : 0.5;
    return FormatText(u"texture{pigment{%s} finish {ambient %s diffuse %g specular %g}}", Color, Color,
                      Reflection, Reflection);
}

QString TTexture::ToDefinitionString() const
{
    return FKey || !FObjects.isEmpty() ? FormatText(u"#declare T_%d = %s", ID, BuildTexture()) : QString();
}

QString TTexture::ToString() const
{
    return FObjects.isEmpty() ? QString() : FormatText(u"union{ \r\n%s texture {T_%d}}", FObjects, ID);
}

TTexture& TTexturelist::GetTexture(const TTextureKey& Key)
{
    // The size before adding is the index at which a new texture will land. The black texture
    // holds index 0, so the first key gets index 1 and ID 2.
    const auto [Found, IsNew] = FIndices.try_emplace(Key, FTextures.size());
    if (IsNew)
        FTextures.emplace_back(int(FTextures.size()) + 1, Key);
    return FTextures[Found->second];
}
