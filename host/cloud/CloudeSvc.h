#pragma once

#include "host/cloud/CloudEdit.h"
#include "host/cloud/CloudSymbols.h"
#include "platform/afx.h"
#include "services/ServiceHost.h"

#include <functional>

struct AccInfo;

// The lists that the broker keeps for all of his programs. They come with each trade login; what the user changes goes
// back. Another program may have changed them since, so an upload first reads them again and merges both.
class CCloudeSvc : public CWnd, public ICloudListService {
public:
    explicit CCloudeSvc(std::function<CString()> getUserFolder)
        : m_getUserFolder(std::move(getUserFolder))
    {
    }
    ~CCloudeSvc() override { DestroyWindow(); }

    using CWnd::Create;
    int Create(CWnd* parent, UINT id) override;
    void SetSymbolListMgr(CQOSymbolListMgr* lists) override;
    void OnListsChanged() override;

    bool DnLoadSymbolList(); // false: nobody is logged in to a broker
    bool UpLoadSymbolList();
    bool IsBusy() const { return m_request != 0; }
    bool StoreLastChanges(); // also those that failed before, once; false: nothing more can be done
    bool TellWhenEnded(HWND window); // with WM_CLOUD_LISTS_END; false: nothing is on its way
    void Clear(); // the user has logged out

private:
    struct Group {
        CString grp; // the server's own, which go back unchanged
        CString gname;
        CString src;
    };
    struct Owner {
        CString service; // empty: the active one
        CString uid; // empty: its first
        bool operator==(const Owner&) const = default;
    };
    enum class Step { Download, Compare, Upload };

    void KeepEdit(); // for its owner's next login, until it is stored
    void ChangeOwner();
    void ShowListsOfOwner();
    bool Start(Step step);
    static const AccInfo* FindAccount(const Owner& owner);
    bool Ask(Step step, const std::vector<CString>& parameters);
    void Take(const NamedLists& lists);
    NamedLists ReadLocalLists();
    std::optional<NamedLists> ParseDownload(const CString& reply);
    CString BuildUploadXML(const NamedLists& lists) const;
    void End(bool isDone, const CString& reason = {});
    void TellListener(bool hasFailed, const CString& reason);
    LRESULT OnGenAPIResult(WPARAM kind, LPARAM payload);
    DECLARE_MESSAGE_MAP()

    CQOSymbolListMgr* m_lists = nullptr;
    CloudSymbols m_symbols;
    std::map<CString, Group> m_groups; // by name
    Owner m_owner; // whose lists these are
    Owner m_asked;
    NamedLists m_base; // as server and program last had them both
    std::optional<NamedLists> m_sent; // without an answer so far
    std::function<CString()> m_getUserFolder;
    CString m_editFile; // of the owner
    Step m_step = Step::Download;
    int m_request = 0; // that runs; 0: none
    HWND m_listener = nullptr;
    bool m_isDownloadDue = false;
    bool m_isUploadDue = false;
    bool m_hasTriedLast = false;
};
