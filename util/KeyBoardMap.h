#pragma once

#include "platform/text/string.h"

#include <map>

// The short codes that users type ("*21", "/05") for one kind of window. What an index means is its owner's affair.
class CKeyBoardMap {
public:
    enum Kind { PageView = 1, MainFrame, KChartPane, TickPane, BidAskPane, TypedText };
    enum Style { AsteriskCodes, SlashCodes }; // the system parameter KeyBoardType; only charts and ticks have both

    CKeyBoardMap() = default;
    explicit CKeyBoardMap(int kind, int style = AsteriskCodes) { Reset(kind, style); }

    void Reset(int kind, int style);
    bool Lookup(const CString& code, int& index) const;
    // The page number that a short form stands for.
    bool TranslateCode(const CString& code, CString& result) const;

private:
    void AddRun(char prefix, int firstNumber, int lastNumber, int firstIndex);
    void AddChartCodes(int style);
    void AddTickCodes(char prefix);

    std::map<CString, int> m_indices;
};
