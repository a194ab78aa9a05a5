/*
 * Edits a split page's setting in a sheet of one page. The content group writes straight into the
 * sheet's m_setting through a reference, while list and fonts are lent to m_carrier, the working
 * copy that the sheet hands out. GetSetting joins the two again, so the caller's own setting stays
 * as it was until it takes the result.
 */
#include "panes/tick/split/SplitPageSheet.h"

namespace {

constexpr UINT SplitDialog = 248, NineGridDialog = 249, CaptionText = 63538, NineGridCaptionText = 63539;
constexpr int FirstCountButton = 1103, ContentBoxes[] = { 1275, 1276 };
constexpr UINT CountPictures = 26046, FirstCountTip = 63704;

}

void CSplitContentGroup::Exchange(CDataExchange* exchange)
{
    // The exchange can run repeatedly; a second pass would fill the boxes with the titles twice.
    if (m_contents[0].GetSafeHwnd())
        return;
    m_counts.Create(m_page, { CountPictures, FirstCountTip, FirstCountButton });
    for (int row = 0; auto& box : m_contents) {
        DDX_Control(exchange, ContentBoxes[row++], box);
        for (int type : CSplitPageSetting::Contents)
            box.AddString(GetTickChildTitle(type));
    }
}

void CSplitContentGroup::ShowCount(int index)
{
    m_counts.Select(index);
    // Counts 2 and 3 give two rows; with 4, 6 or 9 there is no second row to choose for.
    m_contents[1].EnableWindow(CSplitPageSetting { .SymbolCount = CSplitPageSetting::Counts[index] }.HasTwoRows());
}

void CSplitContentGroup::Show(CModeData&)
{
    auto& counts = CSplitPageSetting::Counts;
    ShowCount(static_cast<int>(std::ranges::find(counts, m_setting.SymbolCount) - counts));
    for (int row = 0; int type : { m_setting.SubChart1, m_setting.SubChart2 }) {
        auto& contents = CSplitPageSetting::Contents;
        auto place = std::ranges::find(contents, type) - contents;
        // Items stand in the order of Contents, so a place serves as the index. A type that isn't
        // offered leaves the box without a choice, and Write then keeps the stored type.
        m_contents[row++].SetCurSel(place < std::ssize(contents) ? static_cast<int>(place) : -1);
    }
}

void CSplitContentGroup::Write(CModeData&)
{
    m_setting.SymbolCount = CSplitPageSetting::Counts[m_counts.GetSelected()];
    for (int row = 0; int* type : { &m_setting.SubChart1, &m_setting.SubChart2 }) {
        if (int place = m_contents[row++].GetCurSel(); place >= 0)
            *type = CSplitPageSetting::Contents[place];
    }
}

void CSplitContentGroup::OnControl(int id, int notification)
{
    if (auto index = m_counts.IndexOf(id); notification == BN_CLICKED && index)
        ShowCount(*index);
}

CPagePP_Split_1::CPagePP_Split_1(CSplitPageSetting& setting)
    : CModePropertyPage(setting.IsNineGrid() ? NineGridDialog : SplitDialog, ModeTick)
    , m_content(setting.IsNineGrid() ? nullptr : std::make_unique<CSplitContentGroup>(*this, setting))
{
}

// m_setting has to be declared before m_page, whose constructor already reads it to pick the
// dialog.
CPagePS_Split::CPagePS_Split(CWnd* parent, const CSplitPageSetting& setting)
    : CModePropertySheet("CPagePS_Split", parent, ModeTick)
    , m_setting(setting)
    , m_page(m_setting)
{
    SetTitle(GetString(setting.IsNineGrid() ? NineGridCaptionText : CaptionText));
    ShowDefaultButtons(FALSE);
    CListID list;
    list.FromString(setting.WatchListID);
    m_carrier.SetListID(list);
    m_carrier.SetFontSize(setting.FontSize);
    m_carrier.SetTextFontFace(setting.TextFontFace);
    m_carrier.SetDigitFontFace(setting.DigitFontFace);
    AddPage(&m_page);
}

CSplitPageSetting CPagePS_Split::GetSetting() const
{
    auto setting = m_setting;
    setting.WatchListID = m_carrier.GetStoredListID().ToString();
    setting.FontSize = m_carrier.GetFontSize();
    setting.TextFontFace = m_carrier.GetTextFontFace();
    setting.DigitFontFace = m_carrier.GetDigitFontFace();
    return setting;
}
