#pragma once

#include "platform/afx.h"

#include <map>

class CPageData;
class CPaneWnd;

// Carries out the rules of the pages of one view.
class CPageRuleMgr {
public:
    // True: the rule of the page has dealt with the symbol, and sync groups stay out of it.
    bool TakeSymbol(const CPageData& page, const CString& symbol, CPaneWnd* source);
    static void ShowSymbols(const CPageData& page, const CString& symbols); // in the lists that show what is related
    static CPaneWnd* FindRelatedList(const CPageData& page); // the first of them; null: none
    void Forget(const CPageData* page) { m_underlyings.erase(page); }

private:
    static void ShowRelatedSymbols(const CPageData& page, const CString& underlying);

    std::map<const CPageData*, CString> m_underlyings; // whose related symbols are shown
};
