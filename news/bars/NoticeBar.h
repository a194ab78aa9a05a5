#pragma once

#include "news/bars/FloatingPage.h"
#include "platform/ctl/button.h"

// Shows the page that a broker announces at the login, until the user has seen enough of it.
class CQoNoticeBar : public CFloatingPage {
public:
    DECLARE_DYNAMIC(CQoNoticeBar)

    explicit CQoNoticeBar(IFeatureFrame& frame);

    // The cookie tells one notice of an address from the next. False: there is none, or the user wants to see it no
    // more.
    bool ShowNotice(const CString& address, const CString& cookie);
    void Hide(); // keeps what the user has ticked

private:
    CRect GetPageRect(CSize client) const override;
    void OnSize(UINT type, int width, int height) override;
    void OnClose() override { Hide(); }

    CButton m_noMore;
    CString m_address;
    CString m_cookie;
};
