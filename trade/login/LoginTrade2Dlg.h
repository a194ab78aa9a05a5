#pragma once

#include "libs/broker/gxconfig.h"
#include "libs/controls/Balloon.h"
#include "libs/web/HtmlMessageWnd.h"
#include "platform/sec/secret.h"
#include "platform/toolkit/dialogs/FlatControls.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/login/LoginPress.h"

class ChannelPermits;
class CMgrGx2;

// An id number as others may see it: K209847365 shows as K20****365.
CString MaskID(CString id);

// Logs in to one trade service, and in trade-login mode to the login service with it. IDOK: logged in.
class CLoginTrade2Dlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CLoginTrade2Dlg)

    explicit CLoginTrade2Dlg(CWnd* parent = nullptr);
    void SetTradeService(int index, ITSConfig* config);

    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

private:
    // The form
    bool LoadBrokerInfo();
    bool ApplyAllowedLoginKinds();
    void ShowLoginKind(int kind);
    int GetSelectedKind() const; // 0: none
    void RestoreChoices();
    void ShowID(const CString& id);
    CString GetTypedAccount() const;
    void ArrangeBanner();
    void ReadSimSetting();
    void FocusFirstEmpty();
    CString GetTrimmedText(int id) const;
    bool HasCredentials();
    bool CheckAndStoreInput();
    bool Refuse(UINT textId, int field);
    void AppendProgress(const CString& text);

    void OnLoginKind(UINT id);
    void OnRememberAccount();
    void OnRememberPassword();
    void OnMultiMarket();
    void OnAccountChange();
    void OnLink(UINT id);
    void OnNetworkSettings();
    void OnCheckEnvironment();
    void OnMove(int x, int y);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    void OnDestroy();

    // The sequence
    void SetBusy(bool isIdle);
    void BeginTradeLogin();
    void OnTradeLoginFailed();
    void AbortLogin();
    void GiveUp(const CString& reason);
    bool GoesOn();
    void LoginOtherUID();
    void QueryChannelPermissions();
    void FinishLogin();
    LRESULT OnLoginServiceNotify(WPARAM kind, LPARAM result);
    LRESULT OnSystemRefreshResult(WPARAM state, LPARAM);

    CMgrGx2& m_manager;
    int m_index = -1;
    CComPtr<ITSConfig> m_config;
    ChannelPermits* m_permits = nullptr; // while it asks
    int m_simSetting = 0;
    CString m_realID; // while the box shows the masked one
    CString m_rememberedAccount;
    CSecret m_rememberedPassword; // of that account
    bool m_isRemembered = true; // the account that stands there
    bool m_keepsPassword = false; // as he had it when he typed another one over it
    LoginPress m_press;
    bool m_isBusy = false;
    bool m_ignoresNotifications = false;
    bool m_isAccepted = false; // by the login service too
    bool m_isFinished = false;

    CEdit m_progress;
    CBalloonEdit m_password;
    CXTFlatComboBox m_branches;
    CBitmap m_picture;
    CHtmlMessageWnd m_pages[2];

    DECLARE_MESSAGE_MAP()
};
