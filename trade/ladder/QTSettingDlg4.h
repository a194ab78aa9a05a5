#pragma once

#include "platform/dlg/sheet.h"
#include "trade/ladder/OrderOptionsForm.h"
#include "util/ColorListCtrl.h"

class CQTSettingDlg4;

// A page of the ladder's settings.
class CQTModePP4 : public CPropertyPage {
public:
    using CPropertyPage::CPropertyPage;

    BOOL OnInitDialog() override;

protected:
    virtual void LoadSettings() = 0;
    virtual void RestoreDefaults() = 0;
    void OnDefaultsButton() { RestoreDefaults(); }
    CQTModeData4& Edited() const;
    DECLARE_MESSAGE_MAP()
};

// Quantities, clicks, spread orders and touch-price orders.
class CQTModePP4_1 : public CQTModePP4 {
public:
    CQTModePP4_1();

    void ShowSpread(); // after the keyboard was switched
    BOOL OnKillActive() override;

protected:
    void LoadSettings() override { Show(Edited()); }
    void RestoreDefaults() override;
    void OnPaint();
    void OnSpreadBox() { m_form.EnableSpread(); }
    void OnTouchBox();
    void OnCheckWindowConfirmCheck();
    DECLARE_MESSAGE_MAP()

private:
    void Show(const CQTModeData4& settings);

    OrderOptionsForm m_form { *this };
};

// Orders by keys.
class CQTModePP4_2 : public CQTModePP4 {
public:
    CQTModePP4_2();

    void OnOK() override;

protected:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void LoadSettings() override;
    void RestoreDefaults() override;
    void OnKeyboardBox();
    DECLARE_MESSAGE_MAP()

private:
    void SwitchKeyboard(bool isOn);

    CListCtrl m_list;
};

// The colors of the ladder, each with the one it had at first.
class CSelectFieldColorListCtrl4 : public CColorListCtrl {
public:
    CSelectFieldColorListCtrl4();
    BOOL GetCellColors(int row, int column, int& count, const COLORREF*& colors, COLORREF& standard) const override;

private:
    std::array<COLORREF, 64> m_colors {};
};

class CQTModePP4_3 : public CQTModePP4 {
public:
    CQTModePP4_3();

    void OnOK() override;

protected:
    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void LoadSettings() override;
    void RestoreDefaults() override;

private:
    CSelectFieldColorListCtrl4 m_list;
};

// All settings of a quick-trade window. They change with OK; whoever opened the sheet then hands them to the ladder.
class CQTSettingDlg4 : public CPropertySheet {
public:
    DECLARE_DYNAMIC(CQTSettingDlg4)

    CQTSettingDlg4(const char* caption, CWnd* parent, CQTModeData4& settings, UINT firstPage = 0);

    INT_PTR DoModal() override;
    CQTModeData4& GetEdited() { return m_edited; }
    void OnKeyboardSwitched() { m_general.ShowSpread(); }

private:
    CQTModeData4& m_settings;
    CQTModeData4 m_edited;
    CQTModePP4_1 m_general;
    CQTModePP4_2 m_keyboard;
    CQTModePP4_3 m_colors;
};
