/*
 * Keeps the HTML beside the text field, so that GetHtml returns what Show was given rather than
 * what is displayed.
 */
#pragma once

#include "platform/afx.h"
#include "platform/ctl/richedit.h"

// HTML as readable text, without scripts: what a reader needs of news, notices and messages.
class PlainHtmlView : public CWnd {
public:
    // Both must be set: they are called unchecked, and an empty std::function throws.
    struct Events {
        std::function<void(const CString& address)> onLink;
        std::function<void()> onActivated;
    };

    PlainHtmlView(CWnd& parent, Events events);
    ~PlainHtmlView() override;

    void Show(const CString& html);
    const CString& GetHtml() const { return m_html; }
    CSize GetDocumentSize() const;
    bool HasSelection() const;
    void Copy() { m_text.Copy(); }
    void ScrollToTop() { m_text.SetSel(0, 0); }
    void SetColors(int colorStyle);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    Events m_events;
    CRichEditCtrl m_text;
    CString m_html;
    // Its handle is returned for painting, so the brush must outlast the call that returns it.
    CBrush m_back;
    COLORREF m_backColor = 0;
    COLORREF m_textColor = 0;
};
