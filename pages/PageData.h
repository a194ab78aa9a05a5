#pragma once

#include "platform/afx.h"
#include "platform/xml/dom.h"

class CLayout;
class CMultiPaneDataSet;
class CPaneData;
class IAttrSet;

// What a page does beside showing its cells.
struct CPageRule {
    CString Content; // "SplitPage", "Warrant", "Preferred", "Com"
    CString WLinkAddrs;
    CString SplitData;

    bool IsEmpty() const { return Content.IsEmpty() && WLinkAddrs.IsEmpty() && SplitData.IsEmpty(); }
};

// A page: a split area of cells.
class CPageData {
public:
    static constexpr int MaximumCells = 32;

    CPageData() = default;
    explicit CPageData(const CLayout& layout) { ApplyLayout(layout); }
    CPageData(const CPageData& other) { *this = other; }
    CPageData& operator=(const CPageData& other);

    void Init() { }
    void ApplyLayout(const CLayout& layout); // new cells have no content yet
    void GetLayout(CLayout& layout) const;
    CSize GetSize() const { return m_size; }
    void SetSize(CSize size) { m_size = size; }

    CString Name;
    int ShowCrossLine = 0;
    int Zoom = 0; // the active cell is shown alone
    CPageRule Rule;

    int GetCellCount() const { return static_cast<int>(m_cells.size()); }
    int GetActiveCell() const { return m_activeCell; }
    void SetActiveCell(int cell) { m_activeCell = cell; }
    CMultiPaneDataSet* GetCell(int cell) const; // null outside
    CMultiPaneDataSet* FindCellByWindow(const CWnd* window) const;
    CMultiPaneDataSet* FindCellByPaneData(const CPaneData* tab) const;
    CPaneData* GetActiveCellRecord(int cell) const; // its shown tab
    CPaneData* GetActivePaneData() const { return GetActiveCellRecord(m_activeCell); }
    bool IsEmptyPage() const; // no cell, or one without content
    CString GetPageType() const { return Rule.Content; }

    bool Read(const XmlNode& element);
    void Write(XmlNode element) const;

private:
    // The content is kept as it is stored.
    struct Cell {
        CRect rect;
        XmlDocument content;
    };

    CSize m_size;
    int m_activeCell = 0;
    std::vector<Cell> m_cells;
};

bool IsWarrantRule(const CPageData* page);
bool IsPreferredRule(const CPageData* page);

// The pages of a document.
class CMultiPageData {
public:
    CMultiPageData();
    CMultiPageData(const CMultiPageData& other);

    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    CPageData* GetPage(int index) const;
    CPageData* GetActivePage() const { return GetPage(m_activeIndex); }
    int GetActiveIndex() const { return m_activeIndex; }
    void SetActiveIndex(int index) { m_activeIndex = index; }
    BOOL AddPage(int index, CPageData* page); // takes it over; -1: at the end
    BOOL RemovePage(int index); // not the last one
    BOOL IsEmpty() const;
    void InitPages();
    int CountPanes() const;
    bool CheckPaneLimit(int adding) const; // true: too many, and the user has been told

    BOOL ReadRoot(IAttrSet* root) const;
    BOOL Read(IAttrSet* root, BOOL system);
    BOOL Write(IAttrSet* root) const;

    int System = 0; // a delivered page
    int Lock = 0;
    int ShowTab = 1;
    int SyncSymbol = 0;
    int Rotate = 0;
    int RotateTime = 3;
    CString Symbol; // in memory only
    int SystemForm = 0; // the next Write is for the store of system files

private:
    std::vector<std::unique_ptr<CPageData>> m_pages;
    int m_activeIndex = 0;
};
