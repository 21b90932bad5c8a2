#pragma once

#include <memory>

#include <objbase.h>

// What the reader and the writer of compound files share of Windows' structured storage.

struct TRelease
{
    void operator()(IUnknown* Object) const { Object->Release(); }
};
template <class T> using TComPointer = std::unique_ptr<T, TRelease>;

// For a file in memory. Throws std::bad_alloc.
TComPointer<ILockBytes> NewMemory();
