#pragma once

#include "libs/market/rwtypes.h"
#include "util/ColorSet.h"
#include "util/Values.h"

// What the cells of a trade need to know of its symbol.
class MatchSymbol {
public:
    explicit MatchSymbol(const CString& id);

    const CString& GetID() const { return m_id; }
    CString GetLabel(int field) const; // its code or one of its names; the code where it has no such name
    const CString& GetMarket() const { return m_market; }
    int GetType() const { return m_type; }
    int GetSubType() const { return m_subType; }
    int GetDecimals() const { return m_decimals; }
    int GetLotSize() const;
    bool IsValid(int price) const { return IsValidFieldValue(price, m_type, m_subType); }

    CString FormatPrice(int price) const;
    // Whole trading units, and for emerging stocks the shares beyond them.
    CString FormatVolume(int volume, int oddVolume, int field) const;

private:
    CString m_id;
    CString m_code;
    CString m_market;
    int m_type = 0;
    int m_subType = 0;
    int m_exchange = 0;
    int m_decimals = 0;
    int m_spreadRule = 0;
    int m_lotSize = 1;
    long m_sharesPerUnit = 0;
};

struct MatchCell {
    CString GetTextBesideTriangle() const { return trend < 0 ? text.Mid(1) : text; }

    CString text;
    int color = ColorPlain; // numbers of the color set
    int backColor = -1; // -1: none
    int trend = 0; // of a change
};

// Of currencies the trade tells no price; their bid stands for it.
int GetTradePrice(const MatchSymbol& symbol, const RwTradeTS::Trade& trade);
// One field of a quote as the trade tells it.
MatchCell FormatMatchCell(const MatchSymbol& symbol, const RwTradeTS::Trade& trade, int field);
