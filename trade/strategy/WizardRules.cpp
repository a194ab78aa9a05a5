/*
 * These rules get their legs from a dialog instead of working them out themselves. RunWizard shows
 * the pages that the derived rule makes and notes how the dialog ended; BuildSuggestedPack only
 * reports that, so it has to come second.
 */
#include "libs/program/Common.h"
#include "trade/strategy/OutlookPages.h"

namespace {

constexpr int NoOrderView = -1;

// Its legs are those that the user has accepted last.
class CWizardRule : public CRuleBase {
public:
    BOOL BuildSuggestedPack(int) override { return m_isFinished; }

    BOOL RunWizard(CWnd* parent, CWnd* owner, int orderView) override
    {
        if (!owner || orderView == NoOrderView)
            return FALSE;
        // The sheet owns the answers that the pages refer to. Declared before them, it is
        // destroyed after them.
        C3VPropertySheet sheet(parent);
        auto pages = MakePages(sheet.answers);
        for (auto& page : pages)
            sheet.AddPage(page.get());
        m_isFinished = qoDoModal_PropertySheet(&sheet) == ID_WIZFINISH;
        // TRUE means that the dialog was shown. After a cancelled one it is BuildSuggestedPack
        // that returns FALSE.
        return TRUE;
    }

protected:
    using Pages = std::vector<std::unique_ptr<CPropertyPage>>;
    virtual Pages MakePages(WizardOutlook& answers) = 0;

private:
    bool m_isFinished = false;
};

class CRule33 : public CWizardRule {
    DECLARE_DYNCREATE(CRule33)

    Pages MakePages(WizardOutlook& answers) override
    {
        Pages pages;
        pages.push_back(std::make_unique<CTrendPropertyPage>(answers));
        pages.push_back(std::make_unique<CTDetailPropertyPage>(answers, *this));
        pages.push_back(std::make_unique<C3VResultPropertyPage>(answers, *this));
        return pages;
    }
};

class CRule34 : public CWizardRule {
    DECLARE_DYNCREATE(CRule34)

    Pages MakePages(WizardOutlook&) override
    {
        Pages pages;
        pages.push_back(std::make_unique<C3VStrategySetting>(*this));
        return pages;
    }
};

IMPLEMENT_DYNCREATE(CRule33, CRuleBase)
IMPLEMENT_DYNCREATE(CRule34, CRuleBase)

}
