/*
 * Declares the MFC property pages on which a user states an outlook on the market and gets a
 * strategy for it. One way is a single page that has its own outlook buttons. The other is a
 * wizard, whose trend, detail and result pages work on one set of answers by reference. The two
 * pages that give advice share a base class, which leaves it to them how the advice is found.
 * Answers and rule are held by reference, so both have to outlive the pages.
 */
#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/SpinBox.h"
#include "libs/controls/ToolTip.h"
#include "platform/ctl/listctrl.h"
#include "platform/ctl/static.h"
#include "platform/dlg/sheet.h"
#include "platform/gdi/imagelist.h"
#include "trade/strategy/OutlookAdvice.h"

// The wizard keeps what the user has answered on its pages.
class C3VPropertySheet : public CPropertySheet {
public:
    explicit C3VPropertySheet(CWnd* parent);

    WizardOutlook answers;
};

// A picture of the strategy wizard, named by its tip.
class CStrategyPicture : public CStatic {
public:
    void Show(const Picture& picture, const CString& name, CQOToolTip& tips);

private:
    IconData m_icon;
};

// Buttons with a picture and a caption, of which one stays pressed.
class COutlookButtons {
public:
    void Attach(CWnd& page, UINT firstId, UINT strip, CSize cell, std::span<const int> images);
    void Select(int index);
    int GetSelected() const { return m_selected; } // -1: none

private:
    // Held by pointer because a window object can't be copied or moved: the vector may grow while
    // each button keeps its address.
    std::vector<std::unique_ptr<CXTButton>> m_buttons;
    int m_selected = -1;
};

// Shows the strategy for what the user has chosen, and leaves its legs with the rule.
class CAdvicePage : public CPropertyPage {
public:
    CAdvicePage(UINT templateId, CRuleBase& rule, UINT pictureId, UINT nameId, UINT firstVolatilityId);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;

protected:
    // Without this override a page can't be created; the base knows the rule and the volatility
    // buttons, but not where the rest of the outlook comes from.
    virtual StrategyAdvice FindAdvice() const = 0;
    virtual void ShowAdvice(const StrategyAdvice& advice, const CString& name);
    void Recompute();
    int GetCheckedOf(UINT firstId, int count) const; // `count`: none
    // NoVolatilityOutlook is both the number of buttons to look at and the answer when none is
    // checked, so its value has to follow that of the last real choice.
    int GetVolatility() const { return GetCheckedOf(m_firstVolatilityId, NoVolatilityOutlook); }

    void OnRefresh();
    // Whichever button was clicked, the advice is worked out anew, so the id isn't needed.
    void OnChoice(UINT) { Recompute(); }
    void OnDestroy();
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM payload);
    DECLARE_MESSAGE_MAP()

    CRuleBase& m_rule;
    CQOToolTip m_tips;
    CStrategyPicture m_picture;

private:
    void MarkSuggestedVolatility();

    UINT m_pictureId, m_nameId, m_firstVolatilityId;
    CQOIconButton m_refresh;
};

// Asks for the next five days, and advises at once.
class C3VStrategySetting : public CAdvicePage {
public:
    explicit C3VStrategySetting(CRuleBase& rule);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;

private:
    StrategyAdvice FindAdvice() const override;
    // Replaces the way the base shows an advice; the result page keeps the base's.
    void ShowAdvice(const StrategyAdvice& advice, const CString& name) override;
    void OnOutlook(UINT id);

    COutlookButtons m_outlook;
    CListCtrl m_legs;

    DECLARE_MESSAGE_MAP()
};

class CTrendPropertyPage : public CPropertyPage {
public:
    explicit CTrendPropertyPage(WizardOutlook& answers);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    BOOL OnKillActive() override;
    LRESULT OnWizardNext() override;

private:
    void OnTrend(UINT id);

    WizardOutlook& m_answers;
    COutlookButtons m_trend;

    DECLARE_MESSAGE_MAP()
};

// The trend in detail, with the prices and days that belong to it.
class CTDetailPropertyPage : public CPropertyPage {
public:
    CTDetailPropertyPage(WizardOutlook& answers, CRuleBase& rule);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    LRESULT OnWizardBack() override;
    LRESULT OnWizardNext() override;

private:
    void FillDetailList();
    void LayoutInputRows();
    void SetDefaults(OutlookInput input);
    bool ValidateInputs();
    bool CheckSupportResistance();
    bool Refuse(const CString& text, CQOSpinBox& field);
    int GetSelectedDetail() const;
    int GetIndexPrice() const;
    void OnDetailChanged(NMHDR* header, LRESULT* result);

    WizardOutlook& m_answers;
    CRuleBase& m_rule;
    CQOToolTip m_tips;
    CStrategyPicture m_picture;
    CListCtrl m_list;
    CImageList m_icons;
    CQOSpinBox m_value, m_low, m_high;
    int m_filledTrend = NoTrend;
    // Starts at a value that no list row can have.
    int m_shownDetail = -1;

    DECLARE_MESSAGE_MAP()
};

// Gets the wizard's answers besides the rule, so that its advice can rest on the earlier pages.
// Choosing a volatility and recomputing come from the base.
class C3VResultPropertyPage : public CAdvicePage {
public:
    C3VResultPropertyPage(WizardOutlook& answers, CRuleBase& rule);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    LRESULT OnWizardBack() override;

private:
    StrategyAdvice FindAdvice() const override;
    void ShowOutlookSummary();

    WizardOutlook& m_answers;
    CStrategyPicture m_trend, m_detail;

    DECLARE_MESSAGE_MAP()
};
