#pragma once

#include "libs/orders/TradeSetting.h"
#include "platform/ctl/button.h"
#include "platform/dlg/sheet.h"

// A page of one of the two trade sheets. It reads the sheet's settings when it is first shown.
class CTradeSettingTabBase : public CPropertyPage {
public:
    DECLARE_DYNAMIC(CTradeSettingTabBase)

    // A check box that stands for a bit, and the controls that go with it.
    struct FlagBox {
        int id;
        int bit;
        std::vector<int> dependants = {};
    };

    using CPropertyPage::CPropertyPage;

    BOOL OnInitDialog() override;
    virtual void ReloadSettings() = 0;
    virtual bool Check() { return true; } // false, when the user has been told what to correct

protected:
    virtual void OnClick(int /*id*/) { }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

    CTradePriceSetting& Setting() const;
    CString FindClient() const; // whose wish for no confirmation it shows; empty: he is signed out
    bool IsChecked(int id) const { return IsDlgButtonChecked(id) != 0; }
    CString GetText(int id) const;
    int GetWhole(int id) const { return static_cast<int>(GetDlgItemInt(id)); } // 0 for any other text
    void ShowFlags(const std::vector<FlagBox>& boxes, int flags);
    int ReadFlags(const std::vector<FlagBox>& boxes) const;
    void EnableDependants(const std::vector<FlagBox>& boxes);
    BOOL Refuse(UINT textId, int controlId); // FALSE, when the user has been told
};
using CTradeSafeTab = CTradeSettingTabBase;

// Edits the settings that it is given: a copy, which the caller keeps after IDOK.
class CTradeSheet : public CPropertySheet {
public:
    DECLARE_DYNAMIC(CTradeSheet)
    static constexpr UINT ResetId = 5052, ResetText = 62892;

    CTradePriceSetting& GetSetting() const { return m_setting; }
    BOOL OnInitDialog() override;

protected:
    CTradeSheet(UINT captionId, CWnd* parent, UINT firstPage, CTradePriceSetting& setting);

    // With a key, Alt and that key turns to it.
    void Add(std::unique_ptr<CTradeSettingTabBase> page, char key = 0);
    virtual void Reset() = 0;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    struct Page {
        std::unique_ptr<CTradeSettingTabBase> page;
        char key;
        std::unique_ptr<CButton> keyButton;
    };

    CTradePriceSetting& m_setting;
    std::vector<Page> m_ownPages;
};
