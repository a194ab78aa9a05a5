#include "pages/pane/CompanionCharts.h"

#include "libs/market/Fields.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoUtil/ExchAuth.h"
#include "shell/IFrameMgr.h"

bool OffersCompanionCharts(CStockKey& key)
{
    auto* companion = GetFrameMgr() ? GetFrameMgr()->GetCompanionBridge() : nullptr;
    return companion && CExchAuthUtil::IsEOD(key.GetExchID(), key.GetField(market::FieldEntitlement))
        && !companion->CheckEOD(key.GetExchID());
}
