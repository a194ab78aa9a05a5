/*
 * Provides the common base of the settings pages and the sheet that owns them. Pages load
 * themselves when their window is created and reach the shared setting through their parent sheet.
 * On OK the sheet first lets the opened pages check their input, and only then passes the command
 * on so that they are applied. A reset changes the setting and reloads the opened pages.
 */
#include "trade/settings/TradeSheet.h"

#include "libs/orders/DealMgr.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"

namespace {

constexpr UINT FirstKeyId = 1115;

}

IMPLEMENT_DYNAMIC(CTradeSettingTabBase, CPropertyPage)
IMPLEMENT_DYNAMIC(CTradeSheet, CPropertySheet)

BOOL CTradeSettingTabBase::OnInitDialog()
{
    CPropertyPage::OnInitDialog();
    // A page's window is created when the page is first shown, so a page opened after a reset
    // loads the reset values by itself.
    ReloadSettings();
    return TRUE;
}

BOOL CTradeSettingTabBase::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // Only controls send a window handle in lParam; commands from menus and accelerators have 0
    // there and are no clicks.
    if (lParam && HIWORD(wParam) == BN_CLICKED)
        OnClick(LOWORD(wParam));
    return CPropertyPage::OnCommand(wParam, lParam);
}

CTradePriceSetting& CTradeSettingTabBase::Setting() const
{
    // Works only while the page has its window within a CTradeSheet, as the cast is not checked.
    return static_cast<CTradeSheet*>(GetParentSheet())->GetSetting();
}

CString CTradeSettingTabBase::FindClient() const
{
    auto& accounts = DealMgr()->GetLogins().GetAccounts();
    auto found = std::ranges::find_if(accounts, [&](auto& account) { return Setting().Follows(account.uid); });
    // The first signed-in account that the setting follows, or an empty string if there is none.
    return found == accounts.end() ? CString() : CString(found->uid);
}

CString CTradeSettingTabBase::GetText(int id) const
{
    CString text;
    GetDlgItemText(id, text);
    // Trimming makes a field with nothing but blanks count as empty.
    return text.Trim();
}

void CTradeSettingTabBase::ShowFlags(const std::vector<FlagBox>& boxes, int flags)
{
    for (auto& box : boxes)
        CheckDlgButton(box.id, (flags & box.bit) != 0);
    // Has to follow the loop, because it reads the state of the boxes just set.
    EnableDependants(boxes);
}

int CTradeSettingTabBase::ReadFlags(const std::vector<FlagBox>& boxes) const
{
    int flags = 0;
    for (auto& box : boxes)
        flags |= IsChecked(box.id) ? box.bit : 0;
    return flags;
}

void CTradeSettingTabBase::EnableDependants(const std::vector<FlagBox>& boxes)
{
    for (auto& box : boxes) {
        for (int id : box.dependants)
            GetDlgItem(id)->EnableWindow(IsChecked(box.id));
    }
}

BOOL CTradeSettingTabBase::Refuse(UINT textId, int controlId)
{
    // The page must be in front before one of its controls can take the focus.
    GetParentSheet()->SetActivePage(this);
    qoShowMessageStr(this, GetString(textId), MB_OK | MB_ICONWARNING);
    GotoDlgCtrl(GetDlgItem(controlId));
    return FALSE;
}

CTradeSheet::CTradeSheet(UINT captionId, CWnd* parent, UINT firstPage, CTradePriceSetting& setting)
    : CPropertySheet(captionId, parent, firstPage)
    , m_setting(setting)
{
    // Removes the Apply button, so changes are taken over by OK alone.
    m_psh.dwFlags |= PSH_NOAPPLYNOW;
}

void CTradeSheet::Add(std::unique_ptr<CTradeSettingTabBase> page, char key)
{
    // The sheet keeps just a pointer to the page, while m_ownPages owns it. Both lists grow
    // together, so a position in one is the page index in the other.
    AddPage(page.get());
    m_ownPages.push_back({ std::move(page), key });
}

BOOL CTradeSheet::OnInitDialog()
{
    auto result = CPropertySheet::OnInitDialog();
    for (UINT id = FirstKeyId; auto& [page, key, button] : m_ownPages) {
        if (key) {
            button = std::make_unique<CButton>();
            // The empty rectangle keeps the button out of sight; it is there for its mnemonic, so
            // that Alt with the letter sends its command.
            button->Create(FormatText("(&%c)", key).c_str(), WS_CHILD | WS_VISIBLE, CRect(), this, id);
        }
        // Counts pages without a key too, so that an id always gives the page index: the third
        // page has 1117, and 1117 - 1115 is index 2.
        ++id;
    }
    return result;
}

BOOL CTradeSheet::OnCommand(WPARAM wParam, LPARAM lParam)
{
    UINT id = LOWORD(wParam);
    if (id >= FirstKeyId && id < FirstKeyId + m_ownPages.size())
        return SetActivePage(static_cast<int>(id - FirstKeyId)), TRUE;
    // What a page tells the broker can't be taken back when a later one is wrong.
    auto isRight = [](auto& own) { return !own.page->m_hWnd || own.page->Check(); };
    // Pages never opened have no window and no changed input, so they are passed over. A page that
    // fails has shown its own message, and the sheet stays open.
    if (id == IDOK && !std::ranges::all_of(m_ownPages, isRight))
        return TRUE;
    if (id != ResetId)
        return CPropertySheet::OnCommand(wParam, lParam);
    if (qoShowMessage(this, texts::AreYouSure, MB_YESNO | MB_ICONQUESTION, GetString(ResetText)) != IDYES)
        return TRUE;
    // Only opened pages need reloading, and whatever was typed in them but not applied is lost.
    Reset();
    for (auto& own : m_ownPages) {
        if (own.page->m_hWnd)
            own.page->ReloadSettings();
    }
    return TRUE;
}
