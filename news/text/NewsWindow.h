#pragma once

#include "libs/market/rwtypes.h"
#include "shell/FrameFeature.h"

class CNewsItem;

// The floating window of a main frame that shows one news text whole.
class INewsWindow {
public:
    virtual void ShowNews(const CNewsItem& item, const CString& symbol = {}) = 0; // of a symbol's own news, if any
    virtual void ShowSymbolNews(const RwStockNews& news) = 0;
    virtual void Hide() = 0;
    virtual CString GetChosenStock() const = 0; // of a news, while that is the user's last choice

protected:
    ~INewsWindow() = default;
};

// Of the main frame around a window; null outside of one.
inline INewsWindow* GetNewsWindow(const CWnd* window)
{
    return FindFrameFeature<INewsWindow>(GetMainFrameOf(window));
}
