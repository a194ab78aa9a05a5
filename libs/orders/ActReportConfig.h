#pragma once

#include "libs/broker/gxconfig.h"
#include "libs/orders/Order.h"

// What windows and reports ask of a trade service's configuration, which never changes. Any thread.
class IActReportConfig {
public:
    enum ViewValue { ViewKind = 0, ViewMonths = 1, ViewText = 2, ViewHeight = 3, ViewParam = 4 };
    enum Action { LoginDB, LoginConfirm, TradeBar, QueryOrder, MatchOrder, Logout, WVUSDownload };

    explicit IActReportConfig(ITSConfig* config)
        : m_config(config)
    {
    }

    int GetViewSettingValue(int id, int kind) const; // -1: none, or a text
    CString GetViewSettingText(int id, int kind) const;
    BOOL GetExtraConfigValue(int action, CString& value) const;
    int GetPwdSetting(int& shortest, int& longest) const;

    int GetActReportInfoShow(int code) const;
    BOOL ApplyActReportInfo(COrder* order) const;

    bool FillMarketInfo(COrder* order, bool setsTradeType) const;
    bool FillExchangeName(COrder* order) const;
    bool FillCurrencyName(COrder* order) const;
    CString GetCurrencyName(const CString& code) const; // the code when it has no name
    bool LookupSource(const CString& key, CString& text) const;

private:
    CComPtr<ITSConfig> m_config;
};
using CActReportConfig = IActReportConfig;

// Taken at the first call and kept. Null for an unknown or empty id.
CActReportConfig* GetActReportConfig(const char* tsid);

// Gives an order to a foreign market what the active service knows of that: its name, currency and trade type.
void FillForeignMarket(COrder& order);
