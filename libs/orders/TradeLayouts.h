#pragma once

#include "platform/toolkit/xml/PropExchange.h"

// The layout texts of a trade service; empty for an unknown one.
class CLayoutBuilder {
public:
    static CString GetMenuXML(DWORD support, const char* tsid); // `TradeMenu2007` with the items that these kinds have
    static CString GetTradeBookXML(const char* tsid);
    static CString GetTradeViewSetXML(const char* tsid);
    static CString GetTradeTypeBarXML(const char* tsid);
};

// The section `GroupDocs` of a trade service, loading.
class CQotAppProp : public CXTPPropExchangeXMLNode {
public:
    CQotAppProp();
    BOOL InitAppData(DWORD support, const char* tsid);
    DWORD GetSupportTrade() const { return m_support; } // what the layout has of that

private:
    DWORD m_support = 0;
};
