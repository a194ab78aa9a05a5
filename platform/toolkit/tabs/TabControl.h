/*
 * Declares the tab strip as a window of its own, with CWnd for the messages and CXTPTabManager for
 * the tabs. The manager's callbacks are overridden to invalidate the window, swap the page windows
 * and notify the parent.
 */
#pragma once

#include "platform/ctl/tab.h"
#include "platform/toolkit/tabs/TabManager.h"

// A strip of tabs as a window. A tab with a window of its own sizes and shows it.
class CXTPTabControl : public CWnd, public CXTPTabManager {
public:
    DECLARE_DYNCREATE(CXTPTabControl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    CXTPTabManagerItem* InsertItem(int index, const char* caption, HWND window = nullptr, int image = -1);
    void DeleteItem(int index) override;
    // Only the pointer is kept and nothing here deletes the list, so the caller must keep it alive
    // while the tabs use it.
    void SetImageList(CImageList* images) { m_images = images; }
    CImageList* GetImageList() const { return m_images; }
    void SetPadding(CSize padding);
    CRect GetPageRect() const { return m_page; }

    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    void Reposition() override;
    void RedrawTabs(const CRect& rect) override;
    CImageList* GetTabImages() const override { return m_images; }

protected:
    void OnItemShown(CXTPTabManagerItem* previous) override;
    void OnSelectionChanged(CXTPTabManagerItem* previous) override; // sends TCN_SELCHANGE
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnPaint();
    // Draw covers both strip and page, so erasing first would only cause flicker.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnCancelMode();
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    void Draw(CDC* dc);

    CImageList* m_images = nullptr;
    // What the strip leaves of the client area; set only by Reposition.
    CRect m_page;
};

// The plain tab of dialogs.
class CXTTabCtrl : public CTabCtrl {
public:
    DECLARE_DYNCREATE(CXTTabCtrl)
};
