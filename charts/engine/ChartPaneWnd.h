#pragma once

#include "pages/pane/PaneWnd.h"
#include "services/StockList.h"

class CToolPaneBase;

// A pane whose charts are about one symbol: how it follows the page, goes through its list and takes other settings.
class CChartPaneWnd : public CPaneWnd {
public:
    DECLARE_DYNAMIC(CChartPaneWnd)

    void StepSymbol(bool isForward, bool follows = true); // through its list; `follows`: the page goes along

    // ---- CPaneWnd
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool GetSymbolID(CString& symbol) override;
    CStockList* GetListHolder() override;
    int CancelTool(int key) override;

protected:
    struct Rotation {
        bool isOn = false;
        int seconds = 0;
        bool operator==(const Rotation&) const = default;
    };

    // What each kind brings along.
    virtual CModeData* GetSettings() const = 0; // null outside a page
    virtual CToolPaneBase* GetChart() = 0; // null until it is made
    virtual Rotation GetRotation() const = 0;
    virtual void RotateSymbol() = 0;
    virtual void ShowSettings(const CModeData& old, bool hasOtherSymbol) = 0; // which were `old` until now

    void ReleaseList() { m_list.reset(); } // the next use makes it anew
    void ReleaseChangedList(const DataNotify& notify);
    void StartRotation();

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnDestroy();
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

private:
    std::unique_ptr<CModeData> CopySettings() const;
    void TakeSettings(const CModeData& edited);

    void OnTimer(UINT_PTR id);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnForceSymbol(WPARAM parameter, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);

    std::unique_ptr<CStockList> m_list; // made when it is first needed

    DECLARE_MESSAGE_MAP()
};
