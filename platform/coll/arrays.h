/*
 * Keeps items in a std::vector and offers them by int positions and counts. Positions and counts
 * given by callers go through Checked, which throws for a value out of range and otherwise
 * converts it to the vector's unsigned type. GetData, begin and end hand out the storage directly,
 * so what they return is valid only until the array grows or shrinks.
 */
#pragma once

#include "platform/base/exception.h"
#include "platform/text/string.h"

#include <vector>

// Arrays with the names that our callers use, over std::vector. A position out of range throws CInvalidArgException.
template <class Type, class Argument = const Type&> class CArray {
public:
    int GetSize() const { return static_cast<int>(m_items.size()); }
    int GetCount() const { return GetSize(); }
    int GetUpperBound() const { return GetSize() - 1; }
    bool IsEmpty() const { return m_items.empty(); }
    // growBy has no effect, as the vector plans its own growth. Checked(size, size) can fail only
    // for a negative size.
    void SetSize(int size, int growBy = -1) { m_items.resize(Checked(size, size)); }
    void RemoveAll() { m_items.clear(); }

    const Type& GetAt(int index) const { return m_items[Checked(index, GetUpperBound())]; }
    Type& GetAt(int index) { return m_items[Checked(index, GetUpperBound())]; }
    void SetAt(int index, Argument item) { GetAt(index) = item; }
    void SetAtGrow(int index, Argument item)
    {
        // A negative index skips the growth and is refused by SetAt. Index 5 on 2 items makes 6,
        // with 2 to 4 default-valued.
        if (index >= GetSize())
            SetSize(index + 1);
        SetAt(index, item);
    }
    int Add(Argument item) { return m_items.push_back(item), GetUpperBound(); }
    int Append(const CArray& other)
    {
        auto first = GetSize();
        m_items.reserve(m_items.size() + other.m_items.size());
        // The count is fixed before the loop, so an array appended to itself is doubled and the
        // loop ends.
        for (int i = 0, count = other.GetSize(); i < count; ++i)
            m_items.push_back(other.m_items[i]);
        return first;
    }
    void Copy(const CArray& other) { m_items = other.m_items; }
    void InsertAt(int index, Argument item, int count = 1)
    {
        // Past the end, the array is first padded with default values up to index.
        if (index > GetSize())
            SetSize(index);
        m_items.insert(m_items.begin() + Checked(index, GetSize()), Checked(count, count), item);
    }
    void RemoveAt(int index, int count = 1)
    {
        Checked(index, GetSize());
        // The count may not reach past the end; index equal to the size passes only with count 0.
        Checked(count, GetSize() - index);
        m_items.erase(m_items.begin() + index, m_items.begin() + index + count);
    }

    Type* GetData() { return m_items.data(); }
    const Type* GetData() const { return m_items.data(); }
    const Type& operator[](int index) const { return GetAt(index); }
    Type& operator[](int index) { return GetAt(index); }
    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    static std::size_t Checked(int index, int last)
    {
        // For an empty array GetUpperBound passes -1 as last, so that every index fails.
        if (index < 0 || index > last)
            throw CInvalidArgException();
        return static_cast<std::size_t>(index);
    }

    std::vector<Type> m_items;
};

using CStringArray = CArray<CString>;
using CUIntArray = CArray<UINT, UINT>;
using CByteArray = CArray<BYTE, BYTE>;
using CPtrArray = CArray<void*, void*>;
// Base has no effect; items are stored as Type and need no cast.
template <class Base, class Type> using CTypedPtrArray = CArray<Type, Type>;
