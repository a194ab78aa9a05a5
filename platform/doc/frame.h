#pragma once

#include "platform/coll/lists.h"
#include "platform/win/accel.h"
#include "platform/win/menu.h"

class CControlBar;
class CDocTemplate;
class CDocument;
class CFrameWnd;
class CView;

// What a new window of a document needs to know; travels behind lpCreateParams.
struct CCreateContext {
    CRuntimeClass* m_pNewViewClass = nullptr;
    CDocument* m_pCurrentDoc = nullptr;
    CDocTemplate* m_pNewDocTemplate = nullptr;
    CView* m_pLastView = nullptr;
    CFrameWnd* m_pCurrentFrame = nullptr;
};

constexpr DWORD FWS_ADDTOTITLE = 0x8000;
constexpr DWORD FWS_PREFIXTITLE = 0x4000;
constexpr UINT AFX_IDW_CONTROLBAR_FIRST = AFX_IDW_TOOLBAR;
constexpr UINT AFX_IDW_CONTROLBAR_LAST = 0xE8FF;
constexpr UINT AFX_IDW_PANE_LAST = 0xE9FF;

// Sent to the bars of a frame, in their order: each one takes its side off the free area and moves there.
constexpr UINT WM_SIZEPARENT = 0x361;
struct SizeParentRequest {
    CRect freeArea;
    bool isMeasuring = false; // takes its part but stays where it is
};

// A top-level window with bars at its sides and one view in the middle. Deletes itself.
class CFrameWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CFrameWnd)

    CFrameWnd();
    ~CFrameWnd() override;

    using CWnd::Create;
    BOOL Create(const char* className, const char* title, DWORD style = WS_OVERLAPPEDWINDOW,
        const RECT& rect = DefaultRect, CWnd* parent = nullptr, UINT menuId = 0, DWORD exStyle = 0,
        CCreateContext* context = nullptr);
    // Title, menu, keys and icon of that number.
    virtual BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, CWnd* parent = nullptr,
        CCreateContext* context = nullptr);
    BOOL LoadAccelTable(UINT id);
    static constexpr RECT DefaultRect { 40, 40, 1064, 808 };

    CMenu* GetMenu() { return &m_menu; }
    HACCEL GetAcceleratorTable() const { return m_hAccelTable; }
    void SetAcceleratorTable(HACCEL table); // is deleted with the frame

    // The view that commands go to first. Null: none.
    virtual CView* GetActiveView() const { return m_pViewActive; }
    void SetActiveView(CView* view, BOOL notify = TRUE);
    virtual CDocument* GetActiveDocument();
    // Of an MDI frame: the active child.
    virtual CFrameWnd* GetActiveFrame() { return this; }

    virtual void RecalcLayout(BOOL notify = TRUE);
    void RepositionBars(CRect* freeArea = nullptr); // with a rectangle: only measured
    virtual void ActivateFrame(int showCommand = -1);
    void InitialUpdateFrame(CDocument* document, BOOL makeVisible);
    virtual void OnUpdateFrameTitle(BOOL addToTitle);
    void UpdateFrameTitleForDocument(const char* documentName);
    CString GetTitle() const { return m_strTitle; }
    void SetTitle(const char* title) { m_strTitle = title; }

    // The explanation of a command for the status bar.
    virtual void GetMessageString(UINT id, CString& message) const;
    void SetMessageText(const char* text) { SendMessage(WM_SETMESSAGESTRING, 0, reinterpret_cast<LPARAM>(text)); }
    void SetMessageText(UINT id) { SendMessage(WM_SETMESSAGESTRING, id); }
    virtual CWnd* GetMessageBar() { return GetDescendantWindow(AFX_IDW_STATUS_BAR); }

    // Bars
    void AddControlBar(CControlBar* bar) { m_listControlBars.push_back(bar); }
    void RemoveControlBar(CControlBar* bar) { std::erase(m_listControlBars, bar); }
    const std::vector<CControlBar*>& GetControlBars() const { return m_listControlBars; }
    void ShowControlBar(CControlBar* bar, BOOL show, BOOL delay);

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

protected:
    virtual BOOL OnCreateClient(CREATESTRUCT* create, CCreateContext* context);
    virtual HACCEL GetDefaultAccelerator() { return m_hAccelTable; }
    CWnd* CreateView(CCreateContext* context, UINT id = AFX_IDW_PANE_FIRST);
    void PostNcDestroy() override { DeleteSelf(); }

    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnClose();
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    void OnActivate(UINT state, CWnd* other, BOOL minimized);
    BOOL OnEraseBkgnd(CDC* dc);
    void OnInitMenuPopup(CMenu* menu, UINT index, BOOL isSystemMenu);
    LRESULT OnSetMessageString(WPARAM id, LPARAM text);
    LRESULT OnIdleUpdateCmdUI(WPARAM, LPARAM);

    CMenu m_menu;
    HACCEL m_hAccelTable = nullptr;
    CString m_strTitle;
    CView* m_pViewActive = nullptr;

private:
    std::vector<CControlBar*> m_listControlBars;
    bool m_isInRecalc = false;

    DECLARE_MESSAGE_MAP()
};

// With a small caption, out of the task bar.
class CMiniFrameWnd : public CFrameWnd {
public:
    DECLARE_DYNCREATE(CMiniFrameWnd)

    BOOL CreateEx(DWORD exStyle, const char* className, const char* title, DWORD style, const RECT& rect, CWnd* parent);
    BOOL Create(const char* className, const char* title, DWORD style, const RECT& rect, CWnd* parent)
    {
        return CreateEx(0, className, title, style, rect, parent);
    }
};
