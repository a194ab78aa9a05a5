#pragma once

#include "platform/toolkit/dialogs/FlatControls.h"
#include "web/views/FixViewWnd.h"
#include "web/views/TelePages.h"
#include "web/views/TextWnd.h"

// The numbered pages of text of the Hong Kong service. A page without such a text shows as a fixed page.
class CTeleViewWnd : public CFixViewWnd {
public:
    DECLARE_DYNCREATE(CTeleViewWnd)

    bool GoToPage(const CString& text); // false: there is none; the user has been told
    const CTextWnd& GetGrid() const { return m_grid; }

    void OnInitialView() override;
    int AcceptsTyping() override { return 0; } // digits name a page
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    CString GetSymbol() const override { return m_page; }
    std::unique_ptr<CStockKey> MakeKey() const override;
    CString ReadBody() override;
    void OnDataNotify(const DataNotify& notify) override;
    void Layout(int width, int height) override;
    void PrintTo(CDC& dc) override;

private:
    std::optional<CString> FindAddressedPage() const; // nothing: the address names none, or a symbol without one
    bool ReadText(); // false: the page has none
    void PlaceContent();
    void ShowScrollBars();
    void Scroll(int bar, UINT code, UINT position);

    int OnCreate(const CREATESTRUCT* create);
    void OnPaint();
    void OnSetFocus(CWnd*) { m_pageEdit.SetFocus(); }
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    void OnHScroll(UINT code, UINT position, CScrollBar*) { Scroll(SB_HORZ, code, position); }
    void OnVScroll(UINT code, UINT position, CScrollBar*) { Scroll(SB_VERT, code, position); }
    LRESULT OnDataMessage(WPARAM kind, LPARAM payload);

    TelePages m_pages;
    CString m_page = TelePages::StartPage;
    bool m_isText = true;
    CTextWnd m_grid;
    CStatic m_label;
    CXTFlatEdit m_pageEdit;
    CSize m_labelSize;
    CSize m_content;
    CSize m_client;
    CPoint m_scroll;
    CBrush m_background;

    DECLARE_MESSAGE_MAP()
};
