#pragma once

#include "services/ProductCatalogue.h"
#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"

class CConnections;

// What a login brings: refreshed system files, and the products that the user has and that run out.
class CLoginSession : public CFrameMgrFeature, public ISessionHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool RunFirstRefresh(CWnd* owner) override;
    void RunRefreshDialog(CWnd* owner) override;
    void UpdateAppInitState() override;
    void LoadServerSettings() override;
    void LoadProductCatalogue() override;
    bool HasExpiredProducts() const override { return m_hasExpiredProducts; }
    void SetExpiredProducts(bool hasExpired) { m_hasExpiredProducts = hasExpired; }
    const CString& GetExpiredProductList() const { return m_expiredProducts; } // of exchanges: "7,8"

private:
    CConnections& Connections() const;
    void RemindExpiringProducts();
    void CheckExpiredProducts();

    CProductCatalogue m_catalogue;
    bool m_hasExpiredProducts = false;
    CString m_expiredProducts;
};
