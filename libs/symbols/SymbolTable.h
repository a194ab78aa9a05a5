#pragma once

#include "libs/market/Feed.h"
#include "platform/coll/arrays.h"

#include <set>
#include <utility>

// Looks symbols up by code or id, and their attributes by field number. Symbols of default exchanges go without suffix.
class CSymbolTableMgr {
public:
    // "2330" gives (2330, ""), "2330.TW" gives (2330, TW); upper case, without blanks.
    static std::pair<CString, CString> GetSymbolAndExchID(const CString& text);

    // Non-zero when the symbol and the field are known. Field 1: the normalised id.
    int LookUpSymbolGetString(int field, const char* symbol, const char* exchange, CString& text) const;
    int LookUpSymbolGetString(int field, const char* symbol, CString& text) const
    {
        return LookUpSymbolGetString(field, symbol, "", text);
    }
    int LookUpSymbolGetInt(int field, const char* symbol, const char* exchange, int& value) const;
    int LookUpSymbolGetInt(int field, const char* symbol, int& value) const
    {
        return LookUpSymbolGetInt(field, symbol, "", value);
    }
    int LookUpSymbolGetValue(int field, const char* symbol, const char* exchange, long& value) const;
    int LookUpSymbolGetExAttr(int kind, const char* symbol, CString& text) const;

    std::vector<CString> GetSymbolIDs(int exchange) const; // all of it
    CString FindExchID(int exchange) const; // the suffix of its ids
    CString HandleDefaultExchangeSymbol(const CString& id) const; // the code alone, if that leads back to the id
    CString MapExchIDsToExchName(const CString& ids) const;
    bool IsDefaultExchange(int exchange) const;
    void SetDefaultExchanges(const std::vector<int>& exchanges) { m_defaultExchanges = exchanges; }
    const std::vector<int>& GetDefaultExchanges() const { return m_defaultExchanges; }
    // In which searches offer what they find: these, or the default exchanges, and then all others.
    void SetSearchOrder(std::vector<int> exchanges) { m_searchOrder = std::move(exchanges); }
    std::vector<int> GetSearchOrder() const;

    bool IsAuthorizedExch(const char* suffix) const;
    void InitAuthorizedExch(); // from the login

private:
    const market::Symbol* Find(
        const std::shared_ptr<const market::SymbolTable>& symbols, const char* symbol, const char* exchange) const;

    std::vector<int> m_defaultExchanges { 1, 2, 3 };
    std::vector<int> m_searchOrder;
    std::set<CString> m_authorized;
};
