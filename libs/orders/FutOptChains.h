#pragma once

#include "libs/broker/gxtypes.h"
#include "platform/text/string.h"

#include <deque>
#include <vector>

// The contracts of every futures and option product. Pointers into the chains hold until they are filled anew, which
// happens at a login and at sunrise, after the windows have been told.

struct CSymbolInfoFutOpt {
    static constexpr int Futures = 6, Option = 9;

    CString symbol, name;
    int kind = Futures;
    bool isCall = false;
    CString strike;
    int month1 = 0; // yyyymm
    CString series; // "W2"; empty for a monthly one
    int expiry = 0; // yyyymmdd

    double GetStrike() const { return atof(strike); }
};

// One month of options, by ascending strike, each call before its put.
class COptSymbolList {
public:
    int month1 = 0;
    CString series;
    int expiry = 0;
    std::vector<CSymbolInfoFutOpt> contracts;

    CString GetTitle() const; // "202601W2"
    int GetSize() const { return static_cast<int>(contracts.size()); }
    CSymbolInfoFutOpt* GetAt(int index) { return index >= 0 && index < GetSize() ? &contracts[index] : nullptr; }
    CSymbolInfoFutOpt* GetOptSymbolInfo(double strike, BOOL isCall);
};

// One product.
class CStrikeMonth {
public:
    CString product; // "TXO", "FITX"
    CString name;
    CString underlying; // "TSE.TW"
    CString targetId; // "TXO00.TF"
    int chainFactor = 1; // money for a point
    std::vector<COptSymbolList> months; // of options, the nearest first
    std::vector<CSymbolInfoFutOpt> futures; // the nearest first

    COptSymbolList* GetStrikeListOnMonth(int month1, const CString& series);
    // The nearest month whose strikes reach round the price, else the nearest.
    COptSymbolList* GetNearestStrikeList(double price);
    CSymbolInfoFutOpt* GetOptSymbolInfo(double strike, int month1, const CString& series, BOOL isCall);
    CSymbolInfoFutOpt* Find(const CString& symbol);
};

class CFutOptSymbolArray {
public:
    void Fill(int kind); // from the symbol table
    void Clean() { m_chains.clear(); }

    int GetSize() const { return static_cast<int>(m_chains.size()); }
    CStrikeMonth* GetAt(int index) { return index >= 0 && index < GetSize() ? &m_chains[index] : nullptr; }
    auto begin() { return m_chains.begin(); }
    auto end() { return m_chains.end(); }
    CStrikeMonth* LookupFromTargetID(const CString& targetId);
    CStrikeMonth* GetStrikeMonth(const CString& symbol);
    CSymbolInfoFutOpt* GetFutOptSymbolInfo(const CString& symbol);

private:
    std::deque<CStrikeMonth> m_chains;
};
