#pragma once

#include "platform/afx.h"

class CqoDoc;
struct CPrintInfo;

// What a document shows inside its view: a page, a web page, a module. Deletes itself.
class CChildViewWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CChildViewWnd)

    virtual void OnInitialView() { } // once, after the creation
    // A PrintMode; orientation 1 upright, 2 across. Without `info`: for a picture.
    virtual void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) { }
    // A browser prints by itself; true: done.
    virtual bool PrintItself(bool isPreview) { return false; }
    virtual void OnBeginPrinting(CDC* dc, CPrintInfo* info) { }
    virtual void OnEndPrinting(CDC* dc) { }
    virtual int CancelTool(int key) { return 0; } // non-zero: Escape ended something
    virtual int BroadcastPageEvent(int event) { return 0; }
    virtual void OnActivateView(int active) { }
    virtual int HandleKeyCode(const CString& code) { return 0; }
    virtual int GetActiveSymbol(CString& symbol);
    virtual int GetActiveListName(CString& name);
    virtual int AcceptsTyping() { return 1; } // whether letters begin a symbol
    virtual int RefreshAll() { return 1; }
    virtual CString GetModuleParam() const { return {}; } // what it shows, as the history keeps it
    virtual int ExecuteKBCommand(int id) { return 0; }
    virtual int OnKeyCommand(UINT key) { return MapKeyToCommand(key); }
    virtual int MapKeyToCommand(UINT key);
    virtual int PostCommand(UINT id);

    // How the view around asks for more than a page offers; 1: the text can be used as it is.
    virtual int ResolveSymbolInput(const CString& text, CString& symbol) { return 1; }
    virtual int AcceptsSymbol(const CString& symbol, bool check) { return 0; }

    // A browser: false when it wants to be made anew.
    virtual bool Navigate(const CString& address) { return false; }
    enum PageState { Synchronised, FullScreen, Locked };
    virtual bool IsPageState(PageState state) const { return false; }

    CWnd* GetParentWnd() const { return GetSafeHwnd() ? GetParent() : nullptr; }
    CqoDoc* GetDocument() const;
    bool IsWorkspaceCurrent() const;
    int RouteKeyCommand(UINT id);

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { DeleteSelf(); }
    void OnPaint(); // the ground

    DECLARE_MESSAGE_MAP()
};
