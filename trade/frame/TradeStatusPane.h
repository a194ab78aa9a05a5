#pragma once

#include "platform/toolkit/dialogs/Button.h"
#include "platform/toolkit/status/StatusBar.h"

// The buttons of trading in the status bar. Each is a command of the main frame, and looks as the frame says.
class CQOTradePane : public CXTPStatusBarPaneWnd {
public:
    DECLARE_DYNAMIC(CQOTradePane)

    ~CQOTradePane() override { DestroyWindow(); }

    bool CreateTradeSection(CXTPStatusBar& bar, bool hasChooser);
    void UpdateChooserCaption(const CString& service);
    CPoint GetChooserCorner() const; // upper left, on the screen
    void UpdateButtons();

private:
    void AddButton(UINT command, const CString& caption, const char* widthSample);
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnSize(UINT type, int width, int height);
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message);
    LRESULT OnIdleUpdate(WPARAM, LPARAM);

    struct Button {
        std::unique_ptr<CXTButton> window;
        int width;
    };
    std::vector<Button> m_buttons;

    DECLARE_MESSAGE_MAP()
};
