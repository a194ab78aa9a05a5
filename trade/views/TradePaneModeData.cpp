/*
 * Lets the user choose in a wizard whether a trade pane lists orders or fills. The page takes the
 * choice from the settings, shows it as a pair of radio buttons and writes it back. Settings
 * arrive as the base type, so both directions check the class first and leave an object of another
 * class untouched.
 */
#include "pages/settings/ModeData.h"
#include "pages/wizard/WizardStepPage.h"

// The settings of a trade pane. Nothing of them is stored.
class CWVTradePaneModeData : public CModeData {
public:
    DECLARE_DYNCREATE(CWVTradePaneModeData)

    enum ListKind { Orders, Fills };

    CWVTradePaneModeData() { m_mode = ModeWVTrade; }
    // The cast is unchecked, so the caller must pass an object of this very class.
    void CopyFrom(const CModeData& sameClass) override { *this = static_cast<const CWVTradePaneModeData&>(sameClass); }

    int m_listKind = Orders;
};
IMPLEMENT_DYNCREATE(CWVTradePaneModeData, CModeData)

// Its page in the wizard: orders or fills.
class CWizardPP_WVTrade_1 : public CWizardStepPage {
public:
    DECLARE_DYNCREATE(CWizardPP_WVTrade_1)

    CWizardPP_WVTrade_1()
        : CWizardStepPage(ModeWVTrade, { .dialog = 298, .title = 47140, .description = 47239 })
    {
    }

    void ReadModeData(CModeData& settings) override
    {
        if (auto* own = dynamic_cast<CWVTradePaneModeData*>(&settings))
            m_listKind = own->m_listKind;
    }

    void WriteModeData(CModeData& settings) override
    {
        if (auto* own = dynamic_cast<CWVTradePaneModeData*>(&settings))
            own->m_listKind = m_listKind;
    }

    // The list kind is the offset from the first button, so the enum and the button ids must keep
    // the same order: Fills, 1, checks 1178 + 1 = 1179.
    void LoadControls() override { CheckRadioButton(OrdersButton, FillsButton, OrdersButton + m_listKind); }
    // With neither button checked this gives 0, which is Orders.
    void StoreValues() override { m_listKind = IsDlgButtonChecked(FillsButton) ? FillsButton - OrdersButton : 0; }

private:
    static constexpr int OrdersButton = 1178, FillsButton = 1179;

    int m_listKind = CWVTradePaneModeData::Orders;
};
IMPLEMENT_DYNCREATE(CWizardPP_WVTrade_1, CWizardStepPage)
