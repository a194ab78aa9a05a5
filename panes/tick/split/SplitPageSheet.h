#pragma once

#include "pages/settings/ControlGroups.h"
#include "pages/settings/ModePropertySheet.h"
#include "panes/tick/settings/PictureChoice.h"
#include "panes/tick/split/SplitPageSetting.h"
#include "panes/tick/TickModeData.h"

// How many symbols a split page shows at once, and what of them.
class CSplitContentGroup : public CControlGroup {
public:
    CSplitContentGroup(CModePropertyPage& page, CSplitPageSetting& setting)
        : CControlGroup(page)
        , m_setting(setting)
    {
    }

    void Exchange(CDataExchange* exchange) override;
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;

private:
    void ShowCount(int index);

    CSplitPageSetting& m_setting;
    CPictureChoice m_counts;
    CComboBox m_contents[2];
};

class CPagePP_Split_1 : public CModePropertyPage {
public:
    explicit CPagePP_Split_1(CSplitPageSetting& setting);

private:
    std::unique_ptr<CSplitContentGroup> m_content; // none for the nine-grid page
    CSymbolListGroup m_list { *this, { .name = 1122, .choose = 1102, .edit = 0 } };
    CFontGroup m_font { *this, { .size = 1277, .textFace = 1278, .digitFace = 1279 } };
};

// The settings sheet of a split page.
class CPagePS_Split : public CModePropertySheet {
public:
    CPagePS_Split(CWnd* parent, const CSplitPageSetting& setting);

    CSplitPageSetting GetSetting() const;
    CModeData& GetWorkingCopy() override { return m_carrier; }

private:
    CSplitPageSetting m_setting;
    CTickModeData m_carrier; // list and fonts, which the cells share
    CPagePP_Split_1 m_page;
};
