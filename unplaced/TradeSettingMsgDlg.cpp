/*
 * Turns a price setting into two columns of text and shows them in a dialog that fits itself
 * around them. BuildSettingsSummary puts the click mappings on the left and the order options on
 * the right, without the markets that the support mask lacks. The dialog keeps these lines and
 * measures them in OnInitDialog. NormalizeOrderOptionWord stands apart and works on a bare option
 * word.
 */
#include "unplaced/TradeSettingMsgDlg.h"

namespace {

constexpr UINT NoticeTemplateId = 25720;
constexpr auto Indent = "   ";

struct Market {
    GX_DEAL kind;
    DWORD support;
    UINT textId;
};

CString Detail(UINT textId)
{
    return Indent + GetString(textId);
}

std::vector<CString> DescribeClicks(const CTradePriceSetting& setting, DWORD support)
{
    constexpr UINT SidesTitle = 52660, FirstMapping = 52661, TargetTitle = 52640;
    constexpr UINT targets[] = { 52641, 52642, 0, 52643 };
    constexpr Market markets[] = { { GX_DEAL_STOCK, GX_SUPPORT_STOCK, 52670 },
        { GX_DEAL_FUTURES, GX_SUPPORT_FUTURES, 52671 }, { GX_DEAL_FUTURES2, GX_SUPPORT_FUTURES, 52672 },
        { GX_DEAL_OPTION, GX_SUPPORT_OPTION, 52673 }, { GX_DEAL_OVERSEAS, GX_SUPPORT_OVERSEAS, 52675 } };
    std::vector<CString> lines;
    for (auto& market : markets) {
        auto mapping = static_cast<UINT>(setting.GetTPSettingType(market.kind)->GetRTBSType());
        if (market.support & support)
            lines.insert(lines.end(), { Detail(market.textId), Detail(FirstMapping + mapping) });
    }
    // The title and the blank line after the section appear when at least one market was listed.
    if (!lines.empty()) {
        lines.insert(lines.begin(), GetString(SidesTitle));
        lines.push_back(Indent);
    }
    // The cast turns a negative target into a huge index, so one comparison guards both ends of
    // the table.
    auto target = static_cast<std::size_t>(setting.QuoteToOrderTarget);
    lines.insert(lines.end(), { GetString(TargetTitle), Detail(target < std::size(targets) ? targets[target] : 0) });
    return lines;
}

std::vector<CString> DescribeOptions(const CTradePriceSetting& setting, DWORD support)
{
    constexpr UINT OptionsTitle = 52600, SyncTitle = 52650, Synced = 52651, NotSynced = 52652;
    constexpr UINT ClearsSide = 52604, ClearsLots = 52605, NoConfirm = 52606, ClearsShares = 52607, ClearsPrice = 52608;
    constexpr UINT ToOpposite = 6;
    constexpr Market markets[] = { { GX_DEAL_STOCK, GX_SUPPORT_STOCK, 52601 },
        { GX_DEAL_FUTURES, GX_SUPPORT_FUTURES, 52602 }, { GX_DEAL_OVERSEAS, GX_SUPPORT_OVERSEAS, 52603 } };
    std::vector<CString> lines;
    for (auto& market : markets) {
        if (!(market.support & support))
            continue;
        // The text for a bit that is off lies 6 ids after the one for a bit that is on:
        // OptionClearSide gives 52604 or 52610.
        auto line = [&](int bit, UINT id) {
            return Detail(setting.GetOrderOptions(market.kind) & bit ? id : id + ToOpposite);
        };
        lines.insert(lines.end(),
            { Detail(market.textId), line(OptionClearSide, ClearsSide),
                line(OptionClearQty, market.kind == GX_DEAL_OVERSEAS ? ClearsShares : ClearsLots),
                line(OptionClearPrice, ClearsPrice) });
        if (market.kind == GX_DEAL_FUTURES)
            lines.push_back(line(OptionNoConfirm, NoConfirm));
    }
    if (!lines.empty()) {
        lines.insert(lines.begin(), GetString(OptionsTitle));
        lines.push_back(Indent);
    }
    lines.insert(lines.end(), { GetString(SyncTitle), Detail(setting.GetPriceToOrder() ? Synced : NotSynced) });
    return lines;
}

}

SettingsSummary BuildSettingsSummary(const CTradePriceSetting& setting, DWORD support)
{
    return { DescribeClicks(setting, support), DescribeOptions(setting, support) };
}

bool NormalizeOrderOptionWord(int market, int& word, bool mends)
{
    constexpr int ClearsOrderType = 0x80;
    if (market != GX_DEAL_STOCK && market != GX_DEAL_FUTURES)
        return false;
    // The confirmation bit is copied from the word, so it doesn't sway the result and survives the
    // mending.
    int all = OptionClearAll | (market == GX_DEAL_STOCK ? ClearsOrderType : 0) | (word & OptionNoConfirm);
    if ((word & all) == all || !(word & ~OptionNoConfirm))
        return true;
    if (mends)
        word = all;
    // False also after mending, which tells the caller that the word was not in order.
    return false;
}

CTradeSettingMsgDlg::CTradeSettingMsgDlg(SettingsSummary lines, CWnd* parent)
    : CDialog(NoticeTemplateId, parent)
    , m_lines(std::move(lines))
{
}

BOOL CTradeSettingMsgDlg::OnInitDialog()
{
    constexpr int FirstColumn = 651, Gap = 6;
    CDialog::OnInitDialog();
    CClientDC dc(this);
    // The extents below have to be taken in the font of the columns, or the widths wouldn't fit
    // the text.
    CContextObjHandler font(&dc, GetDlgItem(FirstColumn)->GetFont());
    // Both columns get the height of the longer one.
    int height = dc.GetTextExtent(" ").cy * static_cast<int>(std::max(m_lines[0].size(), m_lines[1].size()));
    int right = 0;
    // The controls of the columns have consecutive ids from 651 on. Widths of 100 and 80 put them
    // at 6 to 106 and 112 to 192, and leave `right` at 192.
    for (int id = FirstColumn; auto& column : m_lines) {
        CString text;
        int width = 0;
        for (auto& line : column) {
            text += line + "\n";
            width = std::max<int>(width, dc.GetTextExtent(line).cx + 1);
        }
        SetDlgItemText(id, text);
        GetDlgItem(id++)->MoveWindow(right + Gap, Gap, width, height);
        right += Gap + width;
    }
    CRect button, window, client;
    GetDlgItem(IDOK)->GetWindowRect(&button);
    // The client area becomes right + 2 * Gap wide, so this is its middle: 102 of 204 for a
    // `right` of 192.
    int middle = right / 2 + Gap, top = height + 2 * Gap;
    GetDlgItem(IDOK)->MoveWindow(middle - Gap / 2 - button.Width(), top, button.Width(), button.Height());
    GetDlgItem(IDCANCEL)->MoveWindow(middle + Gap / 2, top, button.Width(), button.Height());
    GetWindowRect(&window);
    GetClientRect(&client);
    // The difference between window and client size adds the caption and the borders.
    MoveWindow(0, 0, right + 2 * Gap + window.Width() - client.Width(),
        top + button.Height() + Gap + window.Height() - client.Height());
    CenterWindow();
    GetDlgItem(IDOK)->SetFocus();
    // FALSE keeps the focus set above; TRUE would let the dialog choose the control.
    return FALSE;
}
