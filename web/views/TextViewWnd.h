#pragma once

#include "pages/ChildViewWnd.h"
#include "ui/StyledTextWnd.h"
#include "util/FontSize.h"

class CStockKey;
class DataNotify;

// A module that shows a text of the quote service about one symbol, in the colors of its frame. The text comes from a
// feed, so it runs no scripts.
class CTextViewWnd : public CChildViewWnd {
public:
    CTextViewWnd();
    ~CTextViewWnd() override;

    void OnActivateView(int active) override;
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override;

protected:
    virtual std::unique_ptr<CStockKey> MakeKey() const = 0; // null for an unknown symbol
    virtual CString ReadBody() = 0;
    virtual void OnDataNotify(const DataNotify& notify) = 0; // there is a key
    virtual void Layout(int width, int height) { m_body.MoveWindow(0, 0, width, height); }
    virtual void PrintTo(CDC& dc); // as it is on the screen

    void Subscribe();
    void Refresh();
    int OnCreate(const CREATESTRUCT* create);
    LRESULT OnDataMessage(WPARAM kind, LPARAM payload);

    CStyledTextWnd m_body;
    CFontSize m_font;
    std::unique_ptr<CStockKey> m_key;

private:
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnKeyDown(UINT key, UINT, UINT) { m_body.ScrollByKey(key); }

    LRESULT OnLoginMessage(WPARAM kind, LPARAM);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    void OnFontCommand(UINT id);
    void OnUpdateFontCommand(CCmdUI* command) { m_font.UpdateSizeCommandUI(command); }
    void Restyle();

    CString m_html; // as it is shown

    DECLARE_MESSAGE_MAP()
};
