#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "news/text/NewsTextView.h"
#include "pages/ChildPaneSplitWnd.h"
#include "platform/ctl/edit.h"

class CNewsPaneWnd;

// The lower part of a news pane: one headline with its text. While it is pinned, only a click on another headline
// changes it.
class CNewsDetailWnd : public CChildPaneSplitWnd {
public:
    DECLARE_DYNCREATE(CNewsDetailWnd)

    CNewsDetailWnd();

    void ShowItem(const CNewsItem* item); // null: none
    const CNewsItem* GetItem() const { return m_item ? &*m_item : nullptr; }
    bool IsPinned() const { return m_isPinned; }
    void UpdateLook(); // font or colors have changed
    void UpdateStrip(); // or the focus
    CNewsTextView& GetText() { return m_text; }
    void Draw(CDC& dc);

private:
    enum Control : UINT {
        CloseButton = 9077,
        PinButton = 9078,
        Text = 9081,
        MailButton = 9085,
        Copy = 9561,
        SelectAll
    };

    int GetStripHeight() const;
    int GetStripColor() const;
    CRect GetTitleRect() const;
    void PlaceTip();
    void DrawStrip(CDC& dc) const;

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSetFocus(CWnd*) { m_text.SetFocus(); }
    BOOL PreTranslateMessage(MSG* message) override;
    void OnContextMenu(CWnd* window, CPoint point);
    void OnClose();
    void OnPin();
    void OnMail();
    void OnCopy() { m_text.GetText().Copy(); }
    void OnSelectAll() { m_text.GetText().SendMessageToDescendants(EM_SETSEL, 0, -1, TRUE, TRUE); }

    CNewsPaneWnd* m_pane = nullptr;
    std::optional<CNewsItem> m_item;
    CNewsTextView m_text;
    CQOTwoStateBtn m_close, m_pin, m_mail;
    CQOToolTip m_toolTip;
    bool m_isPinned = false;

    DECLARE_MESSAGE_MAP()
};
