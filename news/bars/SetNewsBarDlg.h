#pragma once

#include "news/bars/NewsBarModeData.h"
#include "news/pane/settings/NewsPages.h"
#include "pages/settings/ModePropertySheet.h"

// How many headlines the news bar shows, and of which news.
class CSetNewsBarDlg : public CModePropertySheet {
public:
    CSetNewsBarDlg(CWnd* parent, const CNewsBarModeData& settings);

    CNewsBarModeData& GetWorkingCopy() override { return m_settings; }
    const CNewsBarModeData& GetSettings() const { return m_settings; }

private:
    class CRowsGroup : public CControlGroup {
    public:
        using CControlGroup::CControlGroup;

        void Exchange(CDataExchange* exchange) override;
        void Show(CModeData& settings) override;
        void Write(CModeData& settings) override;

    private:
        CComboBox m_rows;
    };
    class CGeneralPage : public CNewsContentPage<CModePropertyPage> {
    public:
        using CNewsContentPage::CNewsContentPage;

    private:
        CRowsGroup m_rows { *this };
    };

    CNewsBarModeData m_settings;
    CGeneralPage m_general { 348, ModeNews };
    CNewsFilterPage<CModePropertyPage> m_filters { 349, ModeNews };
};
