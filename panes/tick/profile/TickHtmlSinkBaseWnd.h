#pragma once

#include "panes/tick/TickChildWnd.h"

class CTickHtmlSink;

// A tab that shows a page of the web server about the symbol.
class CTickHtmlSinkBaseWnd : public CTickChildWnd {
public:
    DECLARE_DYNCREATE(CTickHtmlSinkBaseWnd)

    void OnShowChild(bool isShown) override;
    void OnSymbolChange() override;
    void OnRwDataNotify(const DataNotify&, bool) override { } // the view hears them itself
    void OnReload() override;
    void OnFontChange() override;
    void OnColorChange() override;
    void Print(CDC* dc, int scale) override;

private:
    void OnSize(UINT type, int width, int height);
    void OnDestroy();

    CTickHtmlSink* m_sink = nullptr; // the page's, while this is the tab shown

    DECLARE_MESSAGE_MAP()
};
