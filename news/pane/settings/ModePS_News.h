/*
 * Gives the sheet a settings object of its own to work on, apart from the pane's, and the two
 * pages that show and change it.
 */
#pragma once

#include "news/pane/NewsModeData.h"
#include "news/pane/settings/NewsPages.h"
#include "pages/settings/ModePropertySheet.h"

// The settings sheet of a news pane.
class CModePS_News : public CModePropertySheet {
public:
    explicit CModePS_News(CWnd* parent);

    CNewsModeData& GetWorkingCopy() override { return m_settings; }

private:
    CNewsModeData m_settings;
    CNewsContentPage<CModePropertyPage> m_general { 324, ModeNews };
    CNewsFilterPage<CModePropertyPage> m_filters { 325, ModeNews };
};
