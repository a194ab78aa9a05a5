#pragma once

#include "libs/addons/WVQTHelper.h"
#include "libs/orders/BrokerCalls.h"

#include <array>
#include <map>

struct GXP_NOTIFY;

// The quick-trade windows of the plug-in: brings them quotes, and the orders and positions of their accounts.
class CWVQTHelperImp : public CWnd, public IWVQTHelper {
public:
    ~CWVQTHelperImp() override { Term(); }

    BOOL Create(CWnd* parent, UINT id);
    void Term();

    int RegisterWnd(IWVQTWnd* window) override;
    int UnregisterWnd(IWVQTWnd* window, int* isLast) override;
    int CanRegister() override;
    void SetQuoteListener(IWVQTWnd* listener) override { m_listener = listener; }
    int IsAccountSigned(AccInfo* account) override;
    int HasSignedAccount() override;
    int GetSharedValue() override { return m_sharedValue; }
    void SetSharedValue(int value) override { m_sharedValue = value; }
    int CanHedge(const CString& symbol, AccInfo* account) override;
    CString GetOrderSource() override { return "7"; }
    CString GetTradeID(const CString& symbol) override;
    int Broadcast(int command) override;
    int Query(IWVQTWnd* window, int market, int type, AccInfo* account, const CString& symbol, int isAutomatic,
        CWnd* parent) override;
    CString GetDefAccount(const CString& kindKey) override;
    void SetLastTradeID(int kind, const CString& account) override;
    CString GetTradeIDOfSymbol(const CString& symbol) override;

private:
    static constexpr int MostWindows = 10;

    struct CQTReqInfo {
        IWVQTWnd* window = nullptr;
        int type = QTOrders;
        int market = QTStock;
        CString service, account, symbol;
        int isAutomatic = 0;
        CString oid; // of an order that a notice names: only that one
        int hasFill = 0;
        bool isOutdated = false; // more has happened since: a whole list follows
        CComPtr<ITSRequest> request;
    };

    // The positions that a window shows are old until a list holds all fills that were reported, or has been asked for
    // often enough.
    struct GivenPositions {
        static constexpr int MostQuestions = 5;

        CString account, symbol;
        int held = 0; // as CountHeld tells it
        std::optional<int> expected; // with all fills; none: they can't be counted
        int questions = 0; // that are left until a list is right, whatever it has

        bool AreComplete() const { return expected == held; }
        bool AreOld() const { return expected && !AreComplete() && questions < MostQuestions; }
    };

    std::vector<IWVQTWnd*> GetWindows() const;
    bool Has(IWVQTWnd* window) const;

    CComPtr<ITSRequest> MakeRequest(ITSObject& service, const CQTReqInfo& query) const;
    bool Send(CQTReqInfo query);
    bool LeavesToNext(const CQTReqInfo& query);
    CQTReqInfo Take(UINT_PTR id);
    void OnReply(CQTReqInfo& query, ITSResult& result);
    void TellFailure(const CQTReqInfo& query, QTErrorKind kind, void* argument);
    void AskAgainSoon();
    static std::optional<AccInfo> FindAccount(const CQTReqInfo& query); // none: the window shows something else by now
    int Deliver(const CQTReqInfo& query, std::vector<COrder> orders);
    void GivePositions(const CQTReqInfo& query, std::vector<COrder> positions);
    GivenPositions& Given(const CQTReqInfo& query);
    void UpdateOrder(const CQTReqInfo& query, std::vector<COrder> orders);
    static bool GiveUpdates(
        const CQTReqInfo& query, const AccInfo& account, std::vector<COrder> orders, int& hasChanged);
    void Ask(const CQTReqInfo& query, int type); // for all that the window shows

    void OnQuoteNotice(WPARAM kind, LPARAM payload);
    void OnTradeNotice(const GXP_NOTIFY* notice);
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::array<IWVQTWnd*, MostWindows> m_windows {}; // null: a free place
    IWVQTWnd* m_listener = nullptr;
    std::map<UINT_PTR, CQTReqInfo> m_queries;
    UINT_PTR m_lastId = 0;
    std::map<IWVQTWnd*, GivenPositions> m_given;
    LagPause m_lagPause;
    bool m_isLagging = false; // what is behind or didn't come is asked for again in a moment
    int m_sharedValue = 1;
};
