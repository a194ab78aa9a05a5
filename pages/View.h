#pragma once

#include "pages/Doc.h"
#include "platform/doc/view.h"

class CPaneWnd;
class CQOPrintDialog;

enum PrintMode : int { PrintCancelled, PrintWhole, PrintSomePages, PrintActivePart };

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
    int GetPrintMode() const { return m_printMode; } // a PrintMode
    void SetPrintMode(int mode) { m_printMode = mode; }
    bool IsPageViewFullScreen() const;
    std::unique_ptr<CQOPrintDialog> MakePrintDialog(CWnd* parent); // with the choices that make sense here
    bool PrintSpecialPane(bool preview); // true: the pane has done it all
    bool SavePicture(const CString& path, PrintMode mode); // the user is told why not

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
    CRect GetContentRect() const;
    CPaneWnd* GetPrintedPane(int mode) const; // null when more than one pane is printed
    CSize GetPrintedSize(int mode) const;
    std::optional<int> GetOwnPrintScale() const; // of a pane that lays itself out on the paper
    void PrintContent(CDC& dc, int scale, CPrintInfo* info);
    void ApplyPrintFlags(CQOPrintDialog& dialog, int mode) const;
    void SetPaneModeFlag(CQOPrintDialog& dialog) const;
    bool CanPrint() const;
    void OnPrintCommand();
    void OnPreviewCommand();
    void OnPictureCommand();
    void OnUpdatePicture(CCmdUI* command);
    void OnUpdatePrint(CCmdUI* command) { command->Enable(CanPrint()); }

    CChildViewWnd* m_content = nullptr; // a child window; deletes itself
    bool m_isPreview = false;
    int m_printMode = PrintWhole;

    DECLARE_MESSAGE_MAP()
};
