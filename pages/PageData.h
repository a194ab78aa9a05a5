#pragma once

#include "pages/PageOmissions.h"
#include "platform/afx.h"

#include <memory>
#include <vector>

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

    CPageData();
    explicit CPageData(const CLayout& layout);
    CPageData(const CPageData& other);
    CPageData& operator=(CPageData&& other) noexcept;
    ~CPageData();

    void Init(); // the settings of the shown tabs count as never set
    void ApplyLayout(const CLayout& layout); // new cells have no content yet
    void GetLayout(CLayout& layout) const;
    CSize GetSize() const { return m_size; } // for which the rectangles of the cells hold
    void SetSize(CSize size) { m_size = size; }

    CString Name;
    int ShowCrossLine = 0; // the inspector follows the mouse without a button
    int Zoom = 0; // the active cell is shown alone
    CPageRule Rule;

    int GetCellCount() const { return static_cast<int>(m_cells.size()); }
    int GetActiveCell() const { return m_activeCell; }
    void SetActiveCell(int cell) { m_activeCell = cell; }
    CMultiPaneDataSet* GetCell(int cell) const; // null outside
    CMultiPaneDataSet* AddCell(const CRect& rect); // without content; null when the page is full
    void InsertCell(int cell, std::unique_ptr<CMultiPaneDataSet> record);
    std::unique_ptr<CMultiPaneDataSet> DeleteCell(int cell); // for whoever wants to keep it
    CPaneData* GetActiveCellRecord(int cell) const; // its shown tab
    CPaneData* GetActivePaneData() const { return GetActiveCellRecord(m_activeCell); }
    std::vector<CPaneData*> GetTabs() const; // of all cells
    bool IsEmptyPage() const; // no cell, or one without content
    CString GetPageType() const { return Rule.Content; }

    // Takes what makes sense, and at most `paneLimit` tabs. A delivered page gives way to the user's defaults.
    void Read(IAttrSet* element, int version, bool isDelivered, int paneLimit, PageOmissions& omissions);
    bool Write(IAttrSet* element, int version) const;

private:
    CSize m_size;
    int m_activeCell = 0;
    std::vector<std::unique_ptr<CMultiPaneDataSet>> m_cells;
};

bool IsComRule(const CPageData* page); // every symbol reaches every pane
bool IsWarrantRule(const CPageData* page);
bool IsPreferredRule(const CPageData* page);

// The pages of a document.
class CMultiPageData {
public:
    static constexpr int Version = 116;
    static constexpr int MaximumPanes = 64;

    CMultiPageData();
    CMultiPageData(const CMultiPageData& other);

    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    CPageData* GetPage(int index) const;
    CPageData* GetActivePage() const { return GetPage(m_activeIndex); }
    int GetActiveIndex() const { return m_activeIndex; }
    void SetActiveIndex(int index) { m_activeIndex = index; }
    void AddPage(int index, std::unique_ptr<CPageData> page); // -1: at the end
    BOOL RemovePage(int index); // not the last one
    void OrderPages(const std::vector<int>& oldPlaces); // the current page stays the current one
    CString GetPageName(int index) const; // its own, else one from its number
    BOOL IsEmpty() const;
    void InitPages();
    int CountPanes() const;
    bool CheckPaneLimit(int adding) const; // true: too many, and the user has been told

    BOOL ReadRoot(IAttrSet* root) const;
    BOOL Read(IAttrSet* root, BOOL system); // false: no page could be read
    BOOL Write(IAttrSet* root) const;

    int System = 0; // a delivered page
    int Lock = 0;
    int ShowTab = 1;
    int SyncSymbol = 0;
    int Rotate = 0;
    int RotateTime = 3;
    CString Symbol; // in memory only
    int SystemForm = 0; // the next Write makes a page to be delivered
    int FileDate = 0; // of a delivered page; an update replaces copies that are not newer
    PageOmissions Omissions; // of the last Read

private:
    std::vector<std::unique_ptr<CPageData>> m_pages;
    int m_activeIndex = 0;
};
