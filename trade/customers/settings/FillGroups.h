/*
 * Declares the two control groups that the fill-report dialogs are put together from. The look
 * group has a type group of its own, while a page without the choice of table or ticker can use
 * the type group alone.
 */
#pragma once

#include "pages/settings/ControlGroups.h"
#include "pages/settings/TickerSpeedGroup.h"
#include "trade/customers/MatchReportModeData.h"

// Which kinds of reports are shown; none ticked means all.
class CFillTypeGroup : public CControlGroup {
public:
    // Given by the page, because the boxes have other numbers in other dialogs: 1199 and 1200 in
    // the look group, 1198 and 1199 on the bar's page.
    struct Ids {
        int securities, futures;
    };
    CFillTypeGroup(CModePropertyPage& page, Ids ids)
        : CControlGroup(page)
        , m_ids(ids)
    {
    }

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;

private:
    Ids m_ids;
};

// Table or ticker, and the font.
class CFillLookGroup : public CControlGroup {
public:
    explicit CFillLookGroup(CModePropertyPage& page);

    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    CTickerSpeedGroup m_speed;
    CFillTypeGroup m_types;
    CFontAndTitleGroup<CMatchReportModeData> m_font;
};
