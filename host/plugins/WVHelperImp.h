/*
 * Declares the helper through which add-ons reach the host's quotes, trading settings and dialogs.
 * The sub-helpers are members, so the pointers handed out live exactly as long as this object and
 * aren't the caller's to delete. The host itself uses two more methods: it sets the plug-in's
 * version first and then has it checked against the broker's, since without a version the check
 * finds nothing to report.
 */
#pragma once

#include "host/plugins/WVStockPool.h"
#include "host/plugins/WVSymbleHelperImp.h"
#include "web/AnnounceDlg.h"

class CWVHelperImp : public IWVHelper {
public:
    // ---- For the host: the smart-order plug-in, of which the broker may have a newer version.
    void SetPluginVersion(double version) { m_dPluginVersion = version; }
    // Tells the user of it, once while he may go on with the old one. Non-zero: he may not.
    int CheckPluginUpdate(CWnd* parent);

    IWVSymbleHelper* GetSymbolHelper() override { return &m_symbolHelper; }
    IWVSagelotLogHelper* GetSagelotLog() override { return &m_log; }
    IWVStockPool* GetStockPool() override { return &m_stockPool; }
    CWnd* GetMainWnd() override;

    // The reader may be null here, in which case a temporary one is used; GetQuoteText2 can't do
    // without one.
    CString GetQuoteText(
        IWVQuoteFormatter* formatter, int field, IWVQuoteObject* quote, IWVFieldReader* reader) override;
    CString GetQuoteText2(
        IWVQuoteFormatter* formatter, int a, int b, IWVQuoteObject* quote, IWVFieldReader* reader) override;
    CString GetSpotID(IWVOrder* order) override;
    bool MakeFutureMProdID(const CString& leg1, const CString& leg2, CString& out) override;
    bool FutureMID2TwoID(const CString& id, CString& leg1, CString& leg2) override;
    // 0 means that there is no price to offer, so it can't be taken for a real one.
    int GetBarPriceValue(IWVOrder* order, int side, int* decimals, int dealKind) override;
    // An empty mode steps by the symbol's own price steps and keeps to its limits; otherwise the
    // step is 1.
    double StepPrice(CString symbol, CString mode, BOOL up, double price) override;
    CString GetFieldText(CString symbol, int field) override;
    double GetPriceNow(const char* symbol, CString* text) override;
    // The dealKind has no influence on the result.
    double GetSpreadPrice(
        const char* symbol1, const char* symbol2, int side1, int side2, int dealKind, CString* text) override;
    double GetSymbolMultiplier(const CString& symbol) override;
    CString FormatNumber(double value) override;
    CString GetActiveUserID() override;
    bool IsNumeric(CString text) override;

    int ShowHtmlDialog(CString url, CString html, HWND parent, int width, int height) override;
    bool ShowHtmlConfirm(CString url, CString html, HWND parent) override;
    int ShowQuickTradeHelp(unsigned kind, HWND parent, int, int) override;
    int Reserved21(int, int) override { return 1; }
    CString GetTradeID(CString symbol) override;
    bool PickSymbol(CWnd* owner, CString text, CString* code, CString* name) override;
    int GetDecimalBase(const CString& symbol) override;
    void Reserved25(int, int, int) override { }
    int GetSymbolList(int mode, void* argument, CString* out) override;
    bool DblEqual(double a, double b) override;
    // Both comparisons let the tolerance of DblEqual count as equal, so two numbers that differ by
    // less than it satisfy each of them.
    bool DblGreaterEqual(double a, double b) override { return a > b || DblEqual(a, b); }
    bool DblLessEqual(double a, double b) override { return a < b || DblEqual(a, b); }
    bool IsValidFieldValue(int value, int kind, int flag) override;
    void SetFilterHwnd(HWND window, int flag) override;
    void RemoveFilterHwnd(HWND window) override;
    long GetServerTime() override;
    int ShowMessage(CWnd* parent, const char* text, unsigned style) override;
    void ShowOrderSettings() override;
    void OpenTradeSettings(CWnd* parent) override;
    int NoConfirmLogUseCASignCheck(CString text) override;
    int IsTradeSimType(int type) override;
    CString GetOffsetString(int offset) override;
    CString GetCondString(int condition) override;
    int ScaleByDpi(int size) override;
    int IsTibPsbProd(CString symbol) override;

private:
    // Shared end of both quote texts: gives "--" for a value that the quote's attributes rule out.
    CString FormatValue(IWVQuoteFormatter& formatter, IWVQuoteObject& quote, int value);

    CWVSymbleHelperImp m_symbolHelper;
    CWVSagelotLogImp m_log;
    CWVStockPool m_stockPool;
    double m_dPluginVersion = 0; // 0: unknown
    // Set with the first notice shown, forced or not; holds back later optional ones.
    bool m_bUpdateShown = false;
    // Null until the first notice.
    std::unique_ptr<CAnnounceDlg> m_updateNotice;
};
