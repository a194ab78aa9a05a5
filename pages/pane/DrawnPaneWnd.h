#pragma once

#include "pages/pane/PaneWnd.h"

class CModePropertySheet;

// A pane that paints all its content by itself, in the font of its settings. It holds data only while it is shown.
class CDrawnPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNAMIC(CDrawnPaneWnd)

    void Initialize() override;
    void Activate(bool isShown) override;
    void Refresh() override;
    void OnModeDataChanged(CModeData* edited) override;

protected:
    // What each kind brings along.
    virtual UINT GetMenuId() const = 0;
    virtual void ExtendMenu(CMenu& menu) { }
    virtual std::unique_ptr<CModePropertySheet> CreateSettingsSheet() = 0;
    virtual int GetShowTitle() const = 0;
    virtual void SetShowTitle(int isShown) = 0;
    virtual void LoadData() = 0; // for the present settings; those of before are still held
    virtual void ReleaseData() = 0;
    virtual void ReloadData() = 0; // the user doubts what he sees

    static int GetNameColor(const char* symbol); // grey where the user gets no data of it
    void Repaint(const RECT* area = nullptr); // for new data: put off while a splitter is dragged
    void ChangeSettings(); // they have changed: loads, repaints and marks the page
    void OnExchangeChanged(int exchange) override;

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnContextMenu(CWnd* window, CPoint point);

private:
    void ApplySettings(const CModeData& edited);
    void OnSize(UINT, int, int) { Invalidate(); }
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSettingsCommand();
    void OnFontSizeCommand(UINT id);
    void OnToggleTitle();
    void OnUpdateToggleTitle(CCmdUI* command);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReloadMessage(WPARAM, LPARAM);

    DECLARE_MESSAGE_MAP()
};
