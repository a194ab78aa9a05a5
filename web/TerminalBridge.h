#pragma once

#include "web/QuoteBridge.h"

class CWnd;
class IMainFrame;

// What a page may do with the terminal around it. Nothing here sends an order, and whatever replaces the page's own
// window is posted, so that it happens after the call.
class CTerminalBridge : public CQuoteBridge {
public:
    int ExecCommand(const CString& name, const CString& parameter, const CString&) override;
    void GetAppValue(const CString& name, const CString& argument, const CString&, CString& value) override;

    void FindSymbol(const CString& query, const CString&, const CString&, CString& result) override;
    void GetSymbolText(const CString& symbol, CString& text) override;
    void GetSymbolLists(const CString&, CString& text) override;
    void GetTradeHoldings(const CString& account, CString& text) override;
    void AddToSymbolList(const CString& symbols, const CString&) override;
    void SetSymbolInput(const CString& text) override;

    void OpenSymbolPage(const CString& symbol, const CString& mode) override;
    void OpenSymbolChart(const CString& symbol, const CString&) override;
    void OpenUrlItem(const CString& text) override;
    void OpenSearchUrl(const CString& parameter) override;

    void SetFrameTexts(const CString& first, const CString& second, const CString& third) override;
    void GetFrameText(int index, CString& value) override;
    void SetFrameNamedText(const CString& name, const CString& value) override;
    void GetFrameNamedText(const CString& name, CString& value) override;
    void SaveHtmlData(const CString& name, const CString& value) override;
    void LoadHtmlData(const CString& name, CString& value) override;

    void GetPaneState(int* isActive) override;
    void ReadRegistry(const CString& path, int* exists) override;
    void DownloadFile(const CString&, const CString& address, const CString&, int* isDone) override;

    void ExecSymbolCommand(const CString& symbol, const CString& command); // "ExecTick", "ExecK", "ExecWarrant"
    void OpenFrameAddress(const CString& address);

protected:
    virtual CWnd* GetBridgeWnd() = 0;
    IMainFrame* GetFrame();
    bool IsInFront(); // in the workspace that the frame shows
    bool MayTakeFocus();
    void TrackSymbolMenu(const CString& symbol);

private:
    CString GetMenuSymbol();
    void OpenSymbolItem(int item, CString symbol);
    CString* GetFrameValue(char kind, const CString& name); // null without a frame
};
