#pragma once

#include "core/Colours.h"

#include <QString>

#include <deque>
#include <map>
#include <optional>
#include <typeindex>

// What the objects of one texture of a ray-tracer scene have in common.
struct TTextureKey
{
    std::type_index RecordType;
    int SymbolType; // 0 for other records than symbols
    TColor Color;
    bool IsTransparent;

    friend auto operator<=>(const TTextureKey&, const TTextureKey&) = default;
};

// One texture and the objects that are drawn with it.
class TTexture
{
public:
    // Without a key it is black.
    TTexture(int AID, const std::optional<TTextureKey>& Key) : ID(AID), FKey(Key) {}

    const int ID; // from 1

    void AddObject(const QString& Object);
    // The "#declare" line; empty for an unused texture without a key.
    QString ToDefinitionString() const;
    // The union of its objects; empty without objects.
    QString ToString() const;

private:
    QString BuildTexture() const;

    std::optional<TTextureKey> FKey;
    QString FObjects;
};

// The textures of a scene, in the order of their first use. References stay valid.
class TTexturelist
{
public:
    // Texture 1, for labels and cuts, which have no colour of their own.
    TTexture& BlackTexture() { return FTextures.front(); }
    // Adds the texture on first use.
    TTexture& GetTexture(const TTextureKey& Key);

    const std::deque<TTexture>& Textures() const { return FTextures; }

private:
    std::deque<TTexture> FTextures{TTexture(1, std::nullopt)};
    std::map<TTextureKey, std::size_t> FIndices;
};
