#pragma once

#include "libs/qoUI/HtmlCtrl.h"
#include "pages/ChildViewWnd.h"
#include "util/FontSize.h"

class CStockKey;
class DataNotify;

// A module that shows a text of the quote service about one symbol, in the colours of its frame. The text comes from a
// feed, so it runs no scripts.
class CSymbolTextViewWnd : public CChildViewWnd {
public:
    CSymbolTextViewWnd();
    ~CSymbolTextViewWnd() override;

    void OnActivateView(int active) override;
    bool PrintItself(bool isPreview) override;
    void OnPrint(CDC* dc, int, int, CPrintInfo*) override { m_control.Printing(dc); }

protected:
    virtual std::unique_ptr<CStockKey> MakeKey() const = 0; // null for an unknown symbol
    virtual CString ReadBody() = 0;
    virtual void OnDataNotify(const DataNotify& notify) = 0; // there is a key
    virtual void Layout(int width, int height) { m_control.MoveWindow(0, 0, width, height); }

    void Subscribe();
    void Refresh();
    int OnCreate(const CREATESTRUCT* create);

    CQOHtmlCtrl m_control;
    CFontSize m_font;
    std::unique_ptr<CStockKey> m_key;

private:
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    LRESULT OnDataMessage(WPARAM kind, LPARAM payload);
    LRESULT OnLoginMessage(WPARAM kind, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    void OnFontCommand(UINT id);
    void OnUpdateFontCommand(CCmdUI* command) { m_font.UpdateSizeCommandUI(command); }
    void Restyle();

    CString m_html; // as it is shown

    DECLARE_MESSAGE_MAP()
};
