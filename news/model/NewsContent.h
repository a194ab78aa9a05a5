#pragma once

#include "libs/market/rwtypes.h"
#include "platform/afx.h"

class CNewsItem;

// The texts of headlines as the feeds give them, mostly HTML. Empty: there is none, or the news manager has to fetch it
// first and tells when it has come (RWS_NewsDetail, RWS_SymbolNewsDetail).
CString GetNewsContent(const CNewsItem& item, const CString& symbol = {});
CString GetNewsContent(const RwStockNews& news);
