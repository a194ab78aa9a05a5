#pragma once

#include "libs/controls/IconButton.h"
#include "libs/login/VelProxy.h"
#include "pages/settings/ModePropertyPage.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/listctrl.h"

// The customers whose reports are shown. One joins them with his password, which the sales service checks; meanwhile
// Escape gives up waiting.
class CCustomerGroup : public CControlGroup {
public:
    using CControlGroup::CControlGroup;
    ~CCustomerGroup() override { EndVerification(); }

    void Exchange(CDataExchange* exchange) override;
    bool CheckChoices() override; // false while a customer who was typed is still to be verified
    void Show(CModeData& settings) override;
    void Write(CModeData& settings) override;
    void OnControl(int id, int notification) override;
    bool TakesKey(const MSG& message) override;

private:
    // Hears the verdicts of the sales service.
    class CCustomerList : public CListCtrl {
    public:
        explicit CCustomerList(CCustomerGroup& group)
            : m_group(group)
        {
        }
        void Start();

    private:
        void OnDestroy();
        LRESULT OnVerdict(WPARAM answer, LPARAM handle);
        void OnItemChanged(NMHDR*, LRESULT*) { m_group.EnableButtons(); }
        DECLARE_MESSAGE_MAP()

        CCustomerGroup& m_group;
    };

    void Add();
    void Delete();
    void OnVerdict(int answer);
    void Accept();
    void EndVerification();
    bool IsVerifying() const { return m_request != 0; }
    void EnableButtons();
    CString NormalizeInput();
    void Insert(const CString& account);
    void Tell(UINT text);

    CCustomerList m_list { *this };
    std::vector<CString> m_hidden; // whom he may not see at present
    CEdit m_account, m_password;
    CQOIconButton m_add, m_delete;
    unsigned long m_request = 0;
    CString m_verified; // the account in question
    bool m_wasRefused = false; // as it still stands there
};
