#pragma once

#include "pages/pane/PaneWnd.h"
#include "pages/pane/ToolMgr.h"
#include "pages/settings/ModeData.h"

// In the tests of this library a probe stands in for the tick pane and the K chart.

// Stores "SymbolID", "List" and "Lock".
class ProbeModeData : public CModeData {
public:
    void CopyFrom(const CModeData& other) override { *this = static_cast<const ProbeModeData&>(other); }
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplySymbolParam(const CString& text) override { symbol = text; }

    CListID* GetListID(BOOL) override { return &list; }
    void SetListID(const CListID& id) override { list = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL GetActiveSymbol(CString& out) override { return !(out = symbol).IsEmpty(); }
    BOOL SetActiveSymbol(const CString& text, BOOL, BOOL) override { return symbol = text, TRUE; }
    void ClearActiveSymbol() override { symbol.Empty(); }
    BOOL IsActiveSymbolValid(const CString&) override { return TRUE; }
    BOOL GetLockSymbol() const override { return isLocked; }

    CString symbol;
    CListID list;
    bool isLocked = false;
};

// Takes symbols and lists and announces them again, as real panes do, and writes down what happens to it.
class ProbePane : public CPaneWnd, public IToolTarget {
public:
    ProbeModeData& Settings() const { return *static_cast<ProbeModeData*>(GetCurrentModeData()); }

    void Initialize() override;
    void Activate(bool isShown) override { events += isShown ? "shown " : "hidden "; }
    CString GetDefaultTitle(bool withSymbol) override;
    bool GetSymbolID(CString& symbol) override { return Settings().GetActiveSymbol(symbol); }

    CWnd* GetToolTarget() override { return target; }
    bool AcceptsTool(int tool) const override { return tool <= ToolInspector; }
    void OnToolChanged() override { events += "tool "; }
    void ReleaseTool() override { }

    CString events; // "init shown hidden <symbol> all:<symbol> <list> command:<id> "
    CWnd* target = this; // of drawing tools
    static inline bool failsToCreate = false;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;
};
