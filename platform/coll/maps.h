/*
 * Holds the pairs in a CList, in order of insertion, and a hash index from each key to its pair's
 * position there. Lookups go through the index, walks through the list. Each insertion and removal
 * must change both, or a lookup would reach a deleted node or miss a pair.
 */
#pragma once

#include "platform/coll/lists.h"

#include <unordered_map>
#include <utility>

// A map that keeps the order of insertion, with the names that our callers use.
template <class Key, class KeyArgument = const Key&, class Value = Key, class ValueArgument = const Value&> class CMap {
public:
    struct CPair {
        // Constant, because the index has its own copy of the key and the two must stay equal.
        const Key key;
        Value value;
    };

    int GetCount() const { return static_cast<int>(m_index.size()); }
    int GetSize() const { return GetCount(); }
    bool IsEmpty() const { return m_index.empty(); }
    BOOL Lookup(KeyArgument key, Value& value) const
    {
        auto* pair = PLookup(key);
        // When the key is missing, the caller's value is left as it was.
        if (!pair)
            return FALSE;
        value = pair->value;
        return TRUE;
    }
    const CPair* PLookup(KeyArgument key) const
    {
        auto found = m_index.find(key);
        return found == m_index.end() ? nullptr : &m_pairs.GetAt(found->second);
    }
    CPair* PLookup(KeyArgument key) { return const_cast<CPair*>(std::as_const(*this).PLookup(key)); }
    Value& operator[](KeyArgument key)
    {
        // A known key keeps its pair and its place in the order; a missing one is added at the end
        // with a default value, even if the caller only reads.
        if (auto* pair = PLookup(key))
            return pair->value;
        auto position = m_pairs.AddTail(CPair { key, Value() });
        m_index.emplace(key, position);
        return m_pairs.GetAt(position).value;
    }
    void SetAt(KeyArgument key, ValueArgument value) { (*this)[key] = value; }
    BOOL RemoveKey(KeyArgument key)
    {
        auto found = m_index.find(key);
        if (found == m_index.end())
            return FALSE;
        // Copied first, because erasing ends the iterator. The key argument is not used after the
        // search, so it may refer to the key of the very pair that is removed.
        auto position = found->second;
        m_index.erase(found);
        m_pairs.RemoveAt(position);
        return TRUE;
    }
    void RemoveAll()
    {
        m_index.clear();
        m_pairs.RemoveAll();
    }

    POSITION GetStartPosition() const { return m_pairs.GetHeadPosition(); }
    // Moves the position on; it is null behind the last. Removing the pair just returned is allowed.
    void GetNextAssoc(POSITION& position, Key& key, Value& value) const
    {
        // The position already names the following pair when the key and value are copied out, so
        // the returned pair may go, but the following one must stay.
        auto& pair = m_pairs.GetNext(position);
        key = pair.key;
        value = pair.value;
    }

private:
    CList<CPair> m_pairs;
    std::unordered_map<Key, POSITION> m_index;
};

using CMapStringToString = CMap<CString, const CString&, CString, const CString&>;
using CMapStringToPtr = CMap<CString, const CString&, void*, void*>;
using CMapWordToPtr = CMap<WORD, WORD, void*, void*>;
