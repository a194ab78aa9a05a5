#pragma once

#include "libs/mini/MiniSettings.h"
#include "libs/mini/MiniWV.h"
#include "libs/mini/WindowDrag.h"
#include "platform/afx.h"

#include <memory>
#include <vector>

class CStockKey;

// A list of the user with its prices. A click shows the symbol's chart beside it, a double click its page in the
// program; the rest is in the menu. It deletes itself when it ends.
class MiniWindow : public CWnd, public IMiniWindow {
public:
    DECLARE_DYNAMIC(MiniWindow)

    static MiniWindow* Create(const mInitParameter& parameter);

    HWND GetWindow() override { return m_hWnd; }
    void Show(BOOL show) override { ShowWindow(show ? SW_SHOW : SW_HIDE); }
    void Release() override { DestroyWindow(); }
    HWND GetMainWindow() override { return m_parameter.mainWindow; }
    void Attach(const mInitParameter* parameter) override { m_parameter = *parameter; }
    const CListID& GetListID() override { return m_listId; }
    void SetFading(int alpha) override;
    void OnChartHidden() override;

private:
    struct Row {
        CString id;
        std::unique_ptr<CStockKey> key;
        CString name;
        CString price;
        CString change;
        CString ratio;
        int direction = 0;
    };

    explicit MiniWindow(const mInitParameter& parameter);
    ~MiniWindow() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void PostNcDestroy() override { DeleteSelf(); }

    void LoadList();
    int MeasureWidth();
    void PlaceWindow(int height);
    void ReadQuotes();
    void Paint();
    CRect GetCloseRect() const;
    const Row* FindRow(CPoint point) const;
    void Scroll(int rows);

    LRESULT Ask(MiniRequest request, const void* payload = nullptr);
    void ToggleChart(const Row& row, CPoint onScreen);
    void ShowMenu(CPoint onScreen);
    void RunMenuItem(UINT item, const std::vector<CString>& lists);
    void SaveSettings();

    mInitParameter m_parameter;
    MiniSettings m_settings;
    CListID m_listId;
    std::vector<Row> m_rows;
    int m_firstRow = 0;
    int m_width = 0; // with room for the whole names: an option's ends in its strike
    WindowDrag m_drag;
    CString m_chartSymbol; // empty: no chart
    int m_fadeAlpha = 255;
    bool m_isStale = false;
};
