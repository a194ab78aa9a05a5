#pragma once

#include "platform/text/string.h"

// Kinds of symbol lists, as they are stored.
enum SymbolListType {
    ListDefault = 0,
    ListUser = 1,
    ListGroup = 2,
    ListSpecial = 3,
    ListAll = 4,
    ListExplicit = 5, // comma-joined ids
    ListHolding = 6,
    ListFeatureGroup = 7,
    ListCloud = 8,
};

// Names a symbol list: its kind and an id text. Stored lists also carry a name and their symbols.
class CListID {
public:
    CListID() = default;
    CListID(int type, const CString& id)
        : m_type(type)
        , m_id(id)
    {
    }

    int GetType() const { return m_type; }
    const CString& GetID() const { return m_id; }
    void SetData(int type, const CString& id);
    CString ToString() const; // "1,name"
    bool FromString(const CString& text); // false without a digit and a comma
    // "2330.TW|1,name", as addresses take it: a name's "&" and ";" would end it there. FromString reads such a name.
    static CString Join(const CString& symbol, CString listText);
    bool IsEqualGroup(const CListID& other) const; // the same before the first comma of the id
    bool operator==(const CListID& other) const { return m_type == other.m_type && m_id == other.m_id; }

    void SetNameAndList(const CString& name, const CString& symbols);
    const CString& GetName() const { return m_name; }
    const CString& GetSymbols() const { return m_symbols; }
    // The list itself, for exported packages: "1,<name>|<symbols>".
    CString ToStringForList() const { return "1," + m_name + "|" + m_symbols; }

private:
    int m_type = ListDefault;
    CString m_id;
    CString m_name;
    CString m_symbols;
};
