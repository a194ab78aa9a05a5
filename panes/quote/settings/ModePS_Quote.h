/*
 * Declares a property sheet that owns one working copy of the quote settings and three pages to
 * edit it. The pages declare no settings of their own: their control groups, built on the page,
 * show the settings and write them back.
 */
#pragma once

#include "pages/settings/ModePropertySheet.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/settings/QuoteCategoryGroup.h"
#include "panes/quote/settings/QuoteGroups.h"
#include "panes/quote/settings/QuoteSignalGroup.h"

class CModePP_Quote_1 : public CModePropertyPage {
public:
    CModePP_Quote_1();

private:
    CQuoteListGroup m_list;
    CQuoteTableGroup m_table;
    CQuoteLookGroup m_look;
};

class CModePP_Quote_2 : public CModePropertyPage {
public:
    CModePP_Quote_2();

private:
    CQuoteCategoryGroup m_categories { *this };
};

class CModePP_Quote_3 : public CModePropertyPage {
public:
    CModePP_Quote_3();

private:
    CQuoteSignalGroup m_signals { *this };
};

// The settings sheet of a quote pane.
class CModePS_Quote : public CModePropertySheet {
public:
    explicit CModePS_Quote(CWnd* parent);

    CQuoteModeData& GetWorkingCopy() override { return m_settings; }

protected:
    void TidyTemplate(CModeData& defaults) override;
    void TidyRestored(CModeData&) override { m_settings.GetColumnWidths().clear(); }

private:
    // Declared before the pages, so it is constructed before them and outlives them.
    CQuoteModeData m_settings;
    CModePP_Quote_1 m_general;
    CModePP_Quote_2 m_categories;
    CModePP_Quote_3 m_signals;
};
