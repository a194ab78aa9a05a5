#include "charts/tools/BrokersPage.h"
#include "libs/login/QOSProxy.h"
#include "news/bars/NoticeBar.h"
#include "news/bars/SectionBar.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "shell/FrameFeature.h"
#include "shell/FrameMessages.h"

namespace {

// The windows of a main frame that show pages unasked: a broker's notice, and the brokers of a period.
class CWebBars : public CFrameFeature, public IBrokersPageFeature {
public:
    using CFrameFeature::CFrameFeature;

    void DestroyWindows() override;
    void OnLogout() override;
    void OnColorStyleChosen() override { m_section.FollowColors(); }
    void OnSystemParametersChanged() override { m_section.FollowColors(); }
    void ShowBrokersPage(const CString& symbol, const CString& start, const CString& end) override
    {
        m_section.ShowSection(symbol, start, end);
    }

private:
    LRESULT OnRestore(WPARAM stage, LPARAM);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    DECLARE_MESSAGE_MAP()

    CQoNoticeBar m_notice { Frame() };
    CQoSectionBar m_section { Frame() };
};

}

REGISTER_FEATURE(CWebBars)

BEGIN_MESSAGE_MAP(CWebBars, CFrameFeature)
ON_MESSAGE(WM_FRAME_RESTORE, OnRestore)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

// The notice is for the broker's client.
LRESULT CWebBars::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    auto* state = kind == QOS_TradeService ? reinterpret_cast<const QosTSState*>(payload) : nullptr;
    if (state && !state->on && GetMgrGx2() && GetMgrGx2()->GetTSID(0) == state->tsid)
        m_notice.Hide();
    return 0;
}

void CWebBars::DestroyWindows()
{
    m_notice.Hide();
    m_notice.DestroyWindow();
    m_section.DestroyWindow();
}

void CWebBars::OnLogout()
{
    m_notice.Hide();
    m_section.Hide();
}

LRESULT CWebBars::OnRestore(WPARAM stage, LPARAM)
{
    if (auto* trade = GetMgrGx2(); trade && stage == RestoreNotice)
        m_notice.ShowNotice(trade->GetTradeServiceText(0, "Notice"), trade->GetTradeServiceText(0, "NoticeCookie"));
    return 1;
}
