#pragma once

#include "libs/orders/StockMgr2.h"
#include "libs/orders/StrategyPack.h"

#include <optional>

enum ContractChoice : int { NearMonth = 0, FarMonth = 1, ShortDated = 2 };

// How long a contract still trades.
enum ExpiryBand : int { LongBand = 0, MiddleBand = 1, ShortBand = 2, UnknownBand = 3 };

constexpr double NoPrice = -2147483648.0;

// Turns one named strategy into legs on the index options. Made by the class name that the layouts of the trade service
// give. Its answers go by the quotes of this moment; what they need and don't find makes them FALSE. UI thread.
class CRuleBase : public CCmdTarget {
public:
    DECLARE_DYNCREATE(CRuleBase)

    virtual BOOL HasStrikeInterval() const { return FALSE; }
    // Refills the pack round the current price. TRUE when it has all its legs.
    virtual BOOL BuildSuggestedPack(int /*contract*/) { return FALSE; }
    // Appends a pack for each strike, of which at most one is the suggested one.
    virtual BOOL BuildPacks(int /*strikeInterval*/, CStrategyPackVector* /*packs*/, int /*contract*/) { return FALSE; }
    // Asks the user. TRUE when he was asked; BuildSuggestedPack then tells whether he has finished.
    virtual BOOL RunWizard(CWnd* /*parent*/, CWnd* /*owner*/, int /*orderView*/) { return FALSE; }

    const CStrategyPack& GetSuggestedPack() const { return m_suggested; }
    void SetSuggestedPack(const CStrategyPack& pack) { m_suggested = pack; }

    void SetSymbols(const CString& optionTarget, const CString& nearFutures, const CString& farFutures);
    BOOL RefreshQuotes();
    CStockKey* GetReferenceKey(int contract) const;
    // The nearest month of the choice; with `second` also the one behind it.
    bool GetMonthLists(int contract, COptSymbolList** first, COptSymbolList** second = nullptr) const;
    double GetAtmStrike(int contract) const; // nearest to the reference price; NoPrice for none
    double GetLastPrice() const; // of the option target; NoPrice for none
    int GetRemainingDays(int contract) const; // INT_MIN: unknown
    ExpiryBand GetExpiryBand(int contract) const;
    static int GetVolatilitySuggestion(); // 0 it will grow, 1 it will shrink, 2 unknown

protected:
    CStrikeMonth* GetOptionChain() const;

    CStrategyPack m_suggested;

private:
    PooledKey m_optionTarget, m_nearFutures, m_farFutures;
};

// Index options have strikes 50 apart below 3,000, 100 below 10,000 and 200 above.
double StepStrike(double strike, int steps);
// The contract of that choice; 0 when there is none.
int FindFuturesIndex(int contract, const std::vector<CSymbolInfoFutOpt>& contracts);
