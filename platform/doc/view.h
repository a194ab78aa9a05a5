#pragma once

#include "platform/doc/document.h"
#include "platform/doc/frame.h"

class CPreviewView;
struct CPrintInfo; // doc/print.h
struct CPrintPreviewState;

// Shows a document inside a frame. Deletes itself.
class CView : public CWnd {
public:
    DECLARE_DYNAMIC(CView)

    ~CView() override;

    CDocument* GetDocument() const { return m_pDocument; }
    void ForgetDocument() { m_pDocument = nullptr; }

    // Once, when frame and document are complete.
    virtual void OnInitialUpdate() { OnUpdate(nullptr, 0, nullptr); }
    virtual void OnUpdate(CView* sender, LPARAM hint, CObject* object) { Invalidate(); }
    virtual void OnActivateView(BOOL activate, CView* activated, CView* deactivated);
    virtual void OnActivateFrame(UINT state, CFrameWnd* frame) { }
    // Before OnDraw, on the screen and on paper.
    virtual void OnPrepareDC(CDC* dc, CPrintInfo* info = nullptr);

    // Printing, in this order; FALSE from the first ends it. OnPrint comes once a page.
    virtual BOOL OnPreparePrinting(CPrintInfo* info) { return DoPreparePrinting(info); }
    virtual void OnBeginPrinting(CDC* dc, CPrintInfo* info) { }
    virtual void OnPrint(CDC* dc, CPrintInfo* info);
    virtual void OnEndPrinting(CDC* dc, CPrintInfo* info) { }
    virtual void OnEndPrintPreview(CDC* dc, CPrintInfo* info, POINT point, CPreviewView* preview);
    // Shows the print dialog, unless the preview asks.
    BOOL DoPreparePrinting(CPrintInfo* info);
    void OnFilePrint();
    // The state belongs to the preview when that has begun, else it stays the caller's.
    BOOL DoPrintPreview(UINT toolBarId, CView* printed, CRuntimeClass* previewClass, CPrintPreviewState* state);

    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

protected:
    virtual void OnDraw(CDC* dc) = 0;
    void PostNcDestroy() override { DeleteSelf(); }

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnPaint();
    int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    LRESULT OnInitialUpdateMessage(WPARAM, LPARAM);

    CDocument* m_pDocument = nullptr;

private:
    BOOL PrintPages(CPrintInfo& info);

    DECLARE_MESSAGE_MAP()
};

// A view on something larger than itself.
class CScrollView : public CView {
public:
    DECLARE_DYNAMIC(CScrollView)

    // A zero page or line: a tenth of the size, a tenth of the page.
    void SetScrollSizes(int mapMode, SIZE total, SIZE page = {}, SIZE line = {});
    CPoint GetScrollPosition() const { return m_position; }
    CSize GetTotalSize() const { return m_total; }
    void ScrollToPosition(POINT position);
    void OnPrepareDC(CDC* dc, CPrintInfo* info = nullptr) override;

protected:
    void OnSize(UINT type, int width, int height);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT keys, short delta, CPoint screen);
    void UpdateBars();

    CSize m_total;
    CSize m_page;
    CSize m_line;
    CPoint m_position;

private:
    void Scroll(int bar, UINT code);

    DECLARE_MESSAGE_MAP()
};

// A view made from a dialog template.
class CFormView : public CScrollView {
public:
    DECLARE_DYNAMIC(CFormView)

    explicit CFormView(UINT templateId)
        : m_templateId(templateId)
    {
    }

    BOOL Create(const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
        void* context = nullptr) override;
    void OnInitialUpdate() override;
    BOOL PreTranslateMessage(MSG* message) override;
    UINT GetTemplateId() const { return m_templateId; }

protected:
    void OnDraw(CDC*) override { } // the controls do it
    int OnCreate(CREATESTRUCT* create);
    void OnSetFocus(CWnd* old);
    BOOL OnEraseBkgnd(CDC* dc);

    UINT m_templateId;
    CSize m_formSize;

    DECLARE_MESSAGE_MAP()
};
