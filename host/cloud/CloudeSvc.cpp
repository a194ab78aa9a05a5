/*
 * Keeps the user's lists equal to those that the broker stores, through requests that run one at a
 * time. A download or comparison asks for the broker's lists; OnGenAPIResult merges them with the
 * local ones against m_base, the state both last shared, and uploads the result if it differs. End
 * then starts what was put off meanwhile. KeepEdit writes unstored changes to a file per owner,
 * and ShowListsOfOwner brings them back. The window must exist before the first request, as
 * answers arrive as messages to it.
 */
#include "host/cloud/CloudeSvc.h"

#include "libs/files/ImportJudge.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeMessages.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"
#include "services/CloudListHost.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"

BEGIN_MESSAGE_MAP(CCloudeSvc, CWnd)
ON_MESSAGE(WM_ORDER_NOTICE, OnGenAPIResult)
END_MESSAGE_MAP()

namespace {

constexpr const char* PageName = "eSymbolList";

CString Escape(CString text)
{
    // The ampersand goes first, or those that the later replacements bring in would be escaped a
    // second time.
    constexpr std::pair<const char*, const char*> Signs[]
        = { { "&", "&amp;" }, { ">", "&gt;" }, { "<", "&lt;" }, { "\"", "&quot;" }, { "'", "&apos;" } };
    for (auto& [sign, reference] : Signs)
        text.Replace(sign, reference);
    return text;
}

// The program tells lists by their names, and a comma ends that of the group before it.
CString NameApart(CString name, const NamedLists& others)
{
    name.Replace(",", "，");
    if (name.IsEmpty())
        name = GetString(texts::OwnSymbols);
    auto numbered = name;
    for (int copy = 2; std::ranges::count(others, numbered, &NamedList::name) > 0; ++copy)
        numbered = FormatText("%s (%d)", name, copy);
    return numbered;
}

}

// Null: not logged in.
const AccInfo* CCloudeSvc::FindAccount(const Owner& owner)
{
    auto& logins = DealMgr()->GetLogins(owner.service);
    // An empty uid stands for the main account. The pointer leads into the logins' own data, so it
    // is for immediate use.
    if (owner.uid.IsEmpty())
        return logins.GetMainAccount();
    auto& accounts = logins.GetAccounts();
    auto found = std::ranges::find_if(accounts, [&](auto& account) { return owner.uid == account.uid; });
    return found == accounts.end() ? nullptr : &*found;
}

int CCloudeSvc::Create(CWnd* parent, UINT id)
{
    return GetSafeHwnd() || Create(nullptr, "", WS_CHILD, CRect(), parent, id);
}

void CCloudeSvc::SetSymbolListMgr(CQOSymbolListMgr* lists)
{
    // Clear still needs the former manager, from which it saves the open edit.
    Clear();
    m_lists = lists;
}

void CCloudeSvc::KeepEdit()
{
    if (!m_lists || m_owner == Owner())
        return;
    CloudEdit edit { m_base, ReadLocalLists(), m_sent };
    // The file is rewritten while the lists differ from m_base or an upload has no answer yet.
    // Otherwise it goes, since nothing is left to send.
    if (edit.lists != m_base || m_sent)
        edit.Write(m_editFile);
    else
        DeleteFile(m_editFile);
}

void CCloudeSvc::ChangeOwner()
{
    // Must come first: it writes the former owner's edit to the former file.
    KeepEdit();
    m_owner = m_asked;
    std::string name = (m_owner.service + m_owner.uid).Std();
    std::erase_if(name, [](unsigned char sign) { return !std::isalnum(sign); });
    m_editFile = m_getUserFolder() + "\\Cloud\\BrokerLists-" + CString(name) + ".xml";
}

// Nothing of the last one stays, for edits would go to him. Until the broker answers, only edits of his own are shown.
void CCloudeSvc::ShowListsOfOwner()
{
    auto edit = CloudEdit::Read(m_editFile).value_or(CloudEdit());
    m_groups.clear();
    m_base = edit.base;
    m_sent = edit.sent;
    Take(edit.lists);
}

void CCloudeSvc::Clear()
{
    // Comes first, since it reads the lists, base and owner that are emptied below.
    KeepEdit();
    m_request = 0; // its answer is too late
    m_isDownloadDue = m_isUploadDue = false;
    m_owner = {};
    m_groups.clear();
    m_base.clear();
    m_sent.reset();
    m_symbols = {};
    if (m_lists)
        m_lists->ClearCloudLists();
    TellListener(false, {});
}

// ---- Requests, one at a time --------------------------------------------------------------------------------------

void CCloudeSvc::OnListsChanged()
{
    KeepEdit();
    UpLoadSymbolList();
}

bool CCloudeSvc::DnLoadSymbolList()
{
    return Start(Step::Download);
}

bool CCloudeSvc::UpLoadSymbolList()
{
    return Start(Step::Compare);
}

bool CCloudeSvc::StoreLastChanges()
{
    bool isStoring = m_isUploadDue || (IsBusy() && m_step != Step::Download);
    // Starts one last attempt at most; further calls return true while a comparison or upload runs
    // or waits, then false. The order of the tests matters: an upload already running doesn't use
    // up the attempt, and m_lists is checked before ReadLocalLists needs it.
    if (isStoring || std::exchange(m_hasTriedLast, true) || !m_lists || m_owner == Owner()
        || ReadLocalLists() == m_base)
        return isStoring;
    return UpLoadSymbolList();
}

bool CCloudeSvc::Start(Step step)
{
    if (!m_lists)
        return false;
    // Requests made meanwhile fold into one flag for each kind, and End runs them.
    if (m_request) {
        (step == Step::Download ? m_isDownloadDue : m_isUploadDue) = true;
        return true;
    }
    return Ask(step, { "Q" });
}

// Edited lists go back to whose they are, also while the user trades with another service.
bool CCloudeSvc::Ask(Step step, const std::vector<CString>& parameters)
{
    auto owner = step == Step::Download ? Owner() : m_owner;
    auto* center = DealMgr()->GetTradeCenter();
    auto* account = FindAccount(owner);
    CComPtr<ITSParam> values;
    if (!center || !account || !GxPCreateTSParam(&values))
        return false;
    values->SetCount(static_cast<int>(parameters.size()));
    for (int i = 0; i < values->GetCount(); ++i)
        values->SetParam(i, parameters[i]);
    m_step = step;
    m_asked = { owner.service.IsEmpty() ? DealMgr()->GetActServiceTSID() : owner.service, account->uid };
    // The lists on show must belong to the new owner before his answer is merged with them.
    if (step == Step::Download && m_owner != m_asked) {
        ChangeOwner();
        ShowListsOfOwner();
    }
    m_request = center->QueryGenAPI(m_hWnd, PageName, values, account->kind, account->id);
    return m_request != 0;
}

LRESULT CCloudeSvc::OnGenAPIResult(WPARAM kind, LPARAM payload)
{
    if (kind != NoticeGenApi)
        return 0;
    // The message hands over the answer, so it is freed here even when it comes too late and its
    // id no longer matches.
    std::unique_ptr<CGenAPIResult> answer(reinterpret_cast<CGenAPIResult*>(payload));
    if (!m_request || answer->requestId != m_request)
        return 1;
    // Must be zero before End, or the request that follows there would be put off again.
    m_request = 0;
    if (answer->code != 0) {
        End(false, answer->data);
        return 1;
    }
    if (m_step == Step::Upload) {
        m_base = *std::exchange(m_sent, {});
        End(true);
        return 1;
    }
    auto theirs = ParseDownload(answer->data);
    if (!theirs) {
        End(false, "the lists can't be read");
        return 1;
    }
    // Happens when a comparison began without an owner. It must follow ParseDownload, which
    // compares the two itself to decide about m_groups.
    if (m_owner != m_asked)
        ChangeOwner();
    // Suppose the base is A, A and B were sent, and the user has deleted B since. Against the old
    // base, B would look like the broker's addition and come back.
    if (std::exchange(m_sent, {}) == theirs) // that upload had arrived
        m_base = *theirs;
    auto merged = MergeLists(m_base, ReadLocalLists(), *theirs);
    Take(merged);
    if (merged == *theirs) {
        m_base = merged;
        End(true);
        return 1;
    }
    m_sent = merged;
    // Stored before the request goes out, so that an upload cut short by the program's end can
    // still be recognised in a later answer.
    KeepEdit();
    if (!Ask(Step::Upload, { "U", BuildUploadXML(merged) }))
        End(false, "nobody is logged in");
    return 1;
}

void CCloudeSvc::End(bool isDone, const CString& reason)
{
    KeepEdit();
    if (isDone) {
        WriteProgramLog(LogInformation, "CCloudeSvc::ParseResult do %s Succ!", PageName);
    } else {
        WriteProgramLog(LogError, "CCloudeSvc::ParseResult do %s Fail! Reason: %s", PageName, reason);
        if (auto* notices = GetHost<INoticeHost>(); notices && m_step != Step::Download)
            notices->ShowCloudNotice(GetString(texts::OwnSymbols) + " " + GetString(texts::SyncFailed));
    }
    // A due download goes first and keeps the listener waiting for its own end; a due upload stays
    // marked until then.
    if (!m_isDownloadDue)
        TellListener(!isDone, reason);
    if (std::exchange(m_isDownloadDue, false))
        DnLoadSymbolList();
    else if (std::exchange(m_isUploadDue, false))
        UpLoadSymbolList();
}

bool CCloudeSvc::TellWhenEnded(HWND window)
{
    // False means that no message will come, as nothing is under way.
    m_listener = IsBusy() ? window : nullptr;
    return IsBusy();
}

void CCloudeSvc::TellListener(bool hasFailed, const CString& reason)
{
    // The listener is taken out first, so it is told once and its handler may register anew. The
    // text behind the LPARAM is valid during the call, and must be copied to be kept.
    if (auto listener = std::exchange(m_listener, nullptr); IsWindow(listener))
        ::SendMessage(listener, WM_CLOUD_LISTS_END, hasFailed, reinterpret_cast<LPARAM>(&reason));
}

// ---- The lists ----------------------------------------------------------------------------------------------------

NamedLists CCloudeSvc::ReadLocalLists()
{
    NamedLists lists;
    CString id, name, symbols;
    for (int i = 0; m_lists->GetSymbolListInfo(i, id, name, symbols, ListCloud); ++i) {
        CQOSymbolList* list = nullptr;
        if (!m_lists->GetSymbolList(id, list, ListCloud))
            continue;
        auto& entries = lists.emplace_back(NamedList { id, {} }).entries;
        for (auto& entry : list->entries) {
            // Compared in the shared form, so two ids that the broker notes alike leave one entry.
            auto symbol = m_symbols.ToSharedId(entry);
            bool isHeading = symbol.Find('#') == 0; // which may be there again
            if (isHeading || std::ranges::find(entries, symbol) == entries.end())
                entries.push_back(symbol);
        }
    }
    return lists;
}

void CCloudeSvc::Take(const NamedLists& lists)
{
    // Spares the windows a reload when nothing has changed.
    if (lists == ReadLocalLists())
        return;
    m_lists->ClearCloudLists();
    for (auto& list : lists)
        m_lists->SetCloudeList(list.name, list.name, JoinText(list.entries));
    QOSCall("", -1, QOSC_UserLists, "TSSymbolList"); // the windows read them anew
}

std::optional<NamedLists> CCloudeSvc::ParseDownload(const CString& reply)
{
    XmlDocument document;
    // An unreadable reply gives no value, so that it isn't merged as if the broker had no lists.
    if (!document.LoadText(reply.Std()) || !IsBounded(document))
        return {};
    NamedLists lists;
    std::map<CString, Group> groups;
    for (auto& group : document.SelectNodes("//Data/Group")) {
        if (!group.HasAttribute("grp") || !group.HasAttribute("gname") || !group.HasAttribute("src"))
            continue;
        Group own { group.GetAttribute("grp"), group.GetAttribute("gname"), group.GetAttribute("src") };
        // The list gets a name that is unique here, such as Tech (2) beside Tech, while own keeps
        // the broker's spelling for BuildUploadXML.
        NamedList list { NameApart(own.gname, lists), {} };
        groups[list.name] = std::move(own);
        for (auto& row : group.GetChildren()) {
            if (row.HasAttribute("sno"))
                list.entries.push_back(m_symbols.ToTerminalSymbol({ row.GetAttribute("sno"), row.GetAttribute("area"),
                    row.GetAttribute("mkt"), row.GetAttribute("type") }));
        }
        lists.push_back(std::move(list));
    }
    if (!groups.empty() || m_owner != m_asked) // else they are what the user still has here
        m_groups = std::move(groups);
    return lists;
}

CString CCloudeSvc::BuildUploadXML(const NamedLists& lists) const
{
    CString body = "<Result><Data>";
    for (auto& list : lists) {
        auto found = m_groups.find(list.name);
        // A list that came from no group goes out with its name alone, the other attributes empty.
        auto group = found == m_groups.end() ? Group { .gname = list.name } : found->second;
        body += CString(FormatText(
            "<Group grp='%s' gname='%s' src='%s' >", Escape(group.grp), Escape(group.gname), Escape(group.src)));
        bool followsText = false; // a symbol that has no row stands there as it is
        for (auto& id : list.entries) {
            auto row = m_symbols.ToServerRow(id);
            if (row)
                body += CString(FormatText("<Row sno='%s' area='%s' mkt='%s' type='%s' />", Escape(row->sno),
                    Escape(row->area), Escape(row->market), Escape(row->type)));
            else
                body += (followsText ? "," : "") + Escape(id);
            // Two neighbours without a row are joined by a comma, as x,y; a row between them
            // already keeps them apart.
            followsText = !row;
        }
        body += "</Group>";
    }
    return body + "</Data></Result>";
}
