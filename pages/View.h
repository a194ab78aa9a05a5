#pragma once

#include "pages/Doc.h"
#include "platform/doc/view.h"

struct PRINTDLG;

// The view of every document. Shows one content window, chosen by the document's kind.
class CqoView : public CView {
public:
    DECLARE_DYNCREATE(CqoView)

    CqoDoc* GetDocument() const { return static_cast<CqoDoc*>(m_pDocument); }
    CChildViewWnd* GetContentWnd() const { return m_content; } // null when the document has none
    virtual void ShowContent(BOOL show);

    // 1: the text can be used as it is typed.
    int ResolveSymbolInput(const CString& text, CString& symbol);
    int AcceptsSymbol(const CString& symbol, bool check);

    bool IsPrintPreview() const { return m_isPreview; }
    void SetPrintPreview(bool isPreview) { m_isPreview = isPreview; }
    int GetPrintMode() const { return m_printMode; } // 1 whole view, 2 range of pages, 3 active part, 0 cancelled
    void SetPrintMode(int mode) { m_printMode = mode; }
    bool IsPageViewFullScreen() const;

    void OnInitialUpdate() override;
    BOOL OnPreparePrinting(CPrintInfo* info) override;
    void OnBeginPrinting(CDC* dc, CPrintInfo* info) override;
    void OnPrint(CDC* dc, CPrintInfo* info) override;
    void OnEndPrinting(CDC* dc, CPrintInfo* info) override;
    void OnEndPrintPreview(CDC* dc, CPrintInfo* info, POINT point, CPreviewView* preview) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnDraw(CDC* dc) override;

    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnDestroy();
    LRESULT OnSetSymbol(WPARAM wParam, LPARAM lParam);
    LRESULT OnListChanged(WPARAM wParam, LPARAM lParam);

    CRuntimeClass* GetContentClass() const;
    void ApplyPrintFlags(PRINTDLG& dialog, int mode) const;
    bool CanPrint() const;
    void OnPrintCommand();
    void OnPreviewCommand();
    void OnUpdatePrint(CCmdUI* command) { command->Enable(CanPrint()); }

    CChildViewWnd* m_content = nullptr; // a child window; deletes itself
    bool m_isPreview = false;
    int m_printMode = 1;

    DECLARE_MESSAGE_MAP()
};
