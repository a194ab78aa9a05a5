#pragma once

#include "libs/market/rwtypes.h"
#include "modules/NewsDepot/NewsDepot.h"
#include "platform/afx.h"

class CNewsItem;

// The text of a headline as the feed gives it, mostly HTML. When the news manager has to fetch it first, it tells how
// that has ended (RWS_NewsDetail, RWS_SymbolNewsDetail).
struct NewsContent {
    CString text;
    NewsText state = NewsText::Found;
};

NewsContent GetNewsContent(const CNewsItem& item, const CString& symbol = {});
NewsContent GetNewsContent(const RwStockNews& news);
