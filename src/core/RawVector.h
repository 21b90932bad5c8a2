#pragma once

#include "platform/LargeMemory.h"

#include <memory>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

// An allocator that leaves new numbers uninitialised and puts large arrays in huge pages.
template <typename T> class TRawAllocator : public std::allocator<T>
{
public:
    template <typename U> struct rebind
    {
        using other = TRawAllocator<U>;
    };
    T* allocate(std::size_t Count)
    {
        if (Count < LargeMemorySize / sizeof(T))
            return std::allocator<T>::allocate(Count);
        if (Count > static_cast<std::size_t>(-1) / sizeof(T))
            throw std::bad_array_new_length();
        return static_cast<T*>(AllocateLargeMemory(Count * sizeof(T)));
    }
    void deallocate(T* Memory, std::size_t Count)
    {
        if (Count < LargeMemorySize / sizeof(T))
            std::allocator<T>::deallocate(Memory, Count);
        else
            FreeLargeMemory(Memory);
    }

    template <typename U, typename... TArgs> void construct(U* Place, TArgs&&... Args)
    {
        if constexpr (sizeof...(TArgs) == 0 && std::is_trivially_default_constructible_v<U>)
            ::new (static_cast<void*>(Place)) U;
        else
            ::new (static_cast<void*>(Place)) U(std::forward<TArgs>(Args)...);
    }
};

// A std::vector for millions of numbers that are read or computed right after resize().
template <typename T> using TRawVector = std::vector<T, TRawAllocator<T>>;
