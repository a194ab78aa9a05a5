#pragma once

#include "pages/pane/PaneWnd.h"
#include "web/user/UserPaneModeData.h"

class CUserHtmlSink;

// A pane that shows the web page of the user's choice.
class CUserPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNCREATE(CUserPaneWnd)

    CUserPaneModeData* GetSettings() const { return static_cast<CUserPaneModeData*>(GetModeData(ModeUser)); }
    CUserHtmlSink* GetSink() const { return m_sink; }
    void NavigateToAddress();
    bool IsShowingMainPage() const;

    void Initialize() override;
    void Activate(bool isShown) override;
    void OnViewVisible(bool isVisible) override;
    void Paint(CDC* dc, int scale) override;
    bool GetSymbolID(CString& symbol) override; // a search has that of the list that it fills
    bool CanEditSettings(bool hasModeData) override { return hasModeData && !IsShowingMainPage(); }
    void OnModeDataChanged(CModeData* edited) override;
    bool CopySelection() override;

    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* old);
    void OnContextMenu(CWnd* window, CPoint point);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);
    void OnSettings();

    CUserHtmlSink* m_sink = nullptr; // a child window; deletes itself

    DECLARE_MESSAGE_MAP()
};
