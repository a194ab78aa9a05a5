#pragma once

#include "libs/orders/AccountChoice.h"
#include "libs/orders/forms/QotViewInterface.h"
#include "platform/doc/view.h"

class CXTPPropExchange;
class IActReportConfig;

// The base of every trade page. A page overrides what concerns it.
class CViewBase : public CFormView {
public:
    DECLARE_DYNAMIC(CViewBase)

    explicit CViewBase(UINT templateId)
        : CFormView(templateId)
    {
    }

    // Before the window exists.
    void SetFooterID(int id) { m_footerId = id; }
    int GetFooterID() const { return m_footerId; }
    void EnableIndicator(BOOL enable) { m_hasIndicator = enable; }
    BOOL IsIndicatorEnabled() const { return m_hasIndicator; }
    void SetPlace(const TradePlace& place) { m_place = place; }
    const TradePlace& GetPlace() const { return m_place; } // the same when the page is made anew

    // Either may be null.
    void SetQotViewFace(CQotViewInterface* host) { m_host = host; }
    CQotViewInterface* GetQotViewFace() const { return m_host; }
    void SetActiveConfigFace(IActReportConfig* config) { m_config = config; }
    IActReportConfig* GetActiveConfigFace() const { return m_config; }

    virtual void SetViewData(int data) { m_viewData = data; }
    int GetViewData() const { return m_viewData; }
    virtual void DoPropExchange(CXTPPropExchange*) { }
    virtual void EnableDeal(const char* /*tsid*/, BOOL /*enable*/) { }
    virtual void ResetView() { }
    virtual void ResetQuest() { }
    virtual void SetOrder(COrderArray*) { } // they stay the caller's
    virtual COrder* GetRecordData(int /*row*/) { return nullptr; }
    virtual void SetQueryData(const CString& /*text*/, int /*flag*/) { }
    virtual void SetQueryData(COrder*) { }

protected:
    int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    void OnCancel();

    DECLARE_MESSAGE_MAP()

private:
    CQotViewInterface* m_host = nullptr;
    IActReportConfig* m_config = nullptr;
    TradePlace m_place;
    int m_viewData = -1;
    int m_footerId = 0;
    BOOL m_hasIndicator = TRUE;
};
