/*
 * Offers layouts with small previews in one list and kinds of panes in another, and keeps the
 * latest pick in m_choice. The two lists exclude each other: selecting in one clears the selection
 * in the other. Rows of the layout list are indexes into m_layouts, so AddLayout extends both
 * together.
 */
#include "pages/dialogs/PageNewDlg.h"

#include "libs/controls/ListTools.h"
#include "libs/controls/Pictures.h"
#include "pages/dialogs/FileTree.h"
#include "pages/dialogs/Texts.h"
#include "pages/Doc.h"
#include "pages/Layout.h"
#include "platform/win/painted.h"
#include "shell/PaneKinds.h"

namespace {

constexpr UINT PageNewTemplateId = 560;
constexpr int LayoutList = 1225;
constexpr int KindList = 1226;
constexpr CSize PreviewSize { 48, 34 };
constexpr int PreviewMargin = 2;
constexpr const char* BlankLayout = "Blank";
// Their titles follow that of the blank one.
constexpr const char* DeliveredLayouts[]
    = { "2_1.qos", "2_2.qos", "3_1.qos", "3_2.qos", "3_3.qos", "4.qos", "6_1.qos", "9.qos" };

// The blank layout has no file: it is just given the size of the preview, and the comma expression
// then yields true.
bool LoadLayout(const CPageNewDlg::Choice& choice, CLayout& layout)
{
    if (choice.layout == BlankLayout)
        return layout.SetSize(PreviewSize.cx, PreviewSize.cy), true;
    return choice.isSystemLayout ? LoadLayoutSysFile(choice.layout, layout) : LoadLayoutFile(choice.layout, layout);
}

}

BEGIN_MESSAGE_MAP(CPageNewDlg, CDialog)
ON_NOTIFY(LVN_ITEMCHANGED, LayoutList, OnLayoutSelected)
ON_NOTIFY(NM_DBLCLK, LayoutList, OnLayoutChosen)
ON_CONTROL(LBN_SELCHANGE, KindList, OnKindSelected)
ON_CONTROL(LBN_DBLCLK, KindList, OnKindChosen)
END_MESSAGE_MAP()

CPageNewDlg::CPageNewDlg(CWnd* parent)
    : CDialog(PageNewTemplateId, parent)
{
}

BOOL CPageNewDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_layoutList.SubclassDlgItem(LayoutList, this);
    m_kindList.SubclassDlgItem(KindList, this);
    m_layoutList.ModifyStyle(0, LVS_NOCOLUMNHEADER | LVS_SINGLESEL);
    m_previews.Create(PreviewSize.cx, PreviewSize.cy);
    m_layoutList.SetImageList(&m_previews, LVSIL_SMALL);
    PrepareList(m_layoutList, { { dialog_text::NameColumn, 0 } });

    UINT title = page_text::FirstLayout;
    AddLayout({ BlankLayout }, GetString(title));
    // The title number advances even if AddLayout leaves a layout out, so the later ones keep
    // their own titles.
    for (auto* name : DeliveredLayouts)
        AddLayout({ name, true }, GetString(++title));
    for (auto& file : ListUserFiles(UserFolder::Layouts().path, LayoutExtension)) {
        if (!file.isFolder)
            AddLayout({ file.path }, file.title);
    }
    // Modes that aren't offered are skipped, so a row number doesn't tell the mode; the item data
    // does.
    for (int mode = ModeTick; mode < PaneModeCount; ++mode) {
        if (IsPaneModeOffered(mode))
            m_kindList.SetItemData(m_kindList.AddString(GetModeName(mode)), static_cast<DWORD_PTR>(mode));
    }
    // Row 0 is the blank layout. Its selection is reported to OnLayoutSelected, which gives
    // m_choice its first value.
    SelectRow(m_layoutList, 0);
    return TRUE;
}

void CPageNewDlg::AddLayout(const Choice& choice, const CString& title)
{
    CLayout layout;
    // A layout that can't be loaded gets neither a row nor an entry in m_layouts.
    if (!LoadLayout(choice, layout))
        return;
    CRect rect({}, PreviewSize);
    // Leaves 44 by 30 of the 48 by 34 pixels for the drawing.
    rect.DeflateRect(PreviewMargin, PreviewMargin);
    CClientDC screen(this);
    CDC dc;
    CBitmap preview;
    dc.CreateCompatibleDC(&screen);
    preview.CreateCompatibleBitmap(&screen, PreviewSize.cx, PreviewSize.cy);
    {
        // The block ends the bitmap's selection into `dc` before the image list takes it, as a
        // bitmap still selected into a context can't be added.
        CContextObjHandler selected(&dc, &preview);
        PaintingFor dialog(m_hWnd);
        // The same colour is the mask in Add below, so whatever the preview doesn't cover becomes
        // transparent.
        dc.FillSolidRect(CRect({}, PreviewSize), StripMask);
        layout.DrawPreview(&dc, rect);
    }
    int image = m_previews.Add(&preview, StripMask);
    m_layouts.push_back(choice);
    m_layoutList.InsertItem(m_layoutList.GetItemCount(), title, image);
}

void CPageNewDlg::OnLayoutSelected(NMHDR*, LRESULT*)
{
    int row = GetSelectedRow(m_layoutList);
    // Clearing the selection from OnKindSelected is reported here too; returning early keeps the
    // kind just chosen.
    if (row < 0)
        return;
    m_choice = m_layouts[row];
    m_kindList.SetCurSel(-1);
}

void CPageNewDlg::OnLayoutChosen(NMHDR*, LRESULT*)
{
    if (GetSelectedRow(m_layoutList) >= 0)
        OnOK();
}

void CPageNewDlg::OnKindSelected()
{
    int row = m_kindList.GetCurSel();
    if (row < 0)
        return;
    // Assigns a whole new Choice, which also empties the layout left from an earlier pick. It is
    // stored before the row is cleared.
    m_choice = { .mode = static_cast<int>(m_kindList.GetItemData(row)) };
    SelectRow(m_layoutList, -1);
}
