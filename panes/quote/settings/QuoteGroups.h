#pragma once

#include "pages/settings/ColumnSetGroup.h"
#include "pages/settings/ControlGroups.h"

// The settings of a quote pane in three groups: the sheet shows them on one page, the wizard on one each.

// The list and its two locks.
class CQuoteListGroup : public CSymbolListGroup {
public:
    struct Ids {
        CSymbolListGroup::Ids list;
        int lockSymbol, lockGroup;
    };
    CQuoteListGroup(CModePropertyPage& page, Ids ids)
        : CSymbolListGroup(page, ids.list)
        , m_ids(ids)
    {
    }

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    Ids m_ids;
};

// Columns, arrangement, what the cells show, and sections.
class CQuoteTableGroup : public CControlGroup {
public:
    struct Ids {
        int header, upDownSigns, priceSigns, hideCursor, subTitles;
    };
    CQuoteTableGroup(CModePropertyPage& page, Ids ids);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void EnableSortScope();

    Ids m_ids;
    CColumnSetGroup m_columnSet;
    CNumberGroup m_rows, m_columns;
    bool m_hasSubTitles = false;
};

// Font, title, rotation and the background of names.
class CQuoteLookGroup : public CControlGroup {
public:
    CQuoteLookGroup(CModePropertyPage& page, CFontGroup::Ids fontIds);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    CFontGroup m_font;
    CSecondsGroup m_rotation;
};
