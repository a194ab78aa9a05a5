/*
 * Shows the user's colors as a table, with a row for each name and a column for each color style,
 * and hands them back as text. The constructor reads the text into the flat m_colors, ShowColors
 * copies that into the list, and OnOK reads the cells back, so that GetColors can write the text
 * after the dialog has closed. The two derived dialogs supply the rows.
 */
#include "app/frame/options/ColorTableDlg.h"

#include "app/frame/menus/MenuBuilder.h"
#include "libs/controls/ListTools.h"
#include "libs/files/AttrSet.h"
#include "libs/market/DataSets.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/Title.h"
#include "shell/FrameCommands.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT ColorTableTemplateId = 575;
constexpr int DefaultsButton = 1101;
constexpr int ColorList = 1225;

}

BEGIN_MESSAGE_MAP(CColorTableDlg, CDialog)
ON_BN_CLICKED(DefaultsButton, OnDefaults)
END_MESSAGE_MAP()

CColorTableDlg::CColorTableDlg(CWnd* parent, UINT titleId, std::vector<Row> rows, const CString& colors)
    : CDialog(ColorTableTemplateId, parent)
    , m_titleId(titleId)
    , m_rows(std::move(rows))
{
    // Rows must come in rising order of place, since the last one sets the size: a last place of 9
    // makes ten times ColorStyleCount entries. Text that can't be read or has another length is
    // dropped as a whole for the defaults.
    auto size = static_cast<std::size_t>(m_rows.empty() ? 0 : (m_rows.back().place + 1) * ColorStyleCount);
    if (!attr_text::Read(colors, m_colors) || m_colors.size() != size)
        m_colors.assign(size, ColorRuleDefault);
}

CString CColorTableDlg::GetColors() const
{
    return attr_text::Write(m_colors);
}

int& CColorTableDlg::ColorAt(const Row& row, int style)
{
    // The styles of one place lie side by side: place 2, style 1 is entry 2 * ColorStyleCount + 1.
    // OnOK leaves the entries of places without a row as they are.
    return m_colors[row.place * ColorStyleCount + style];
}

BOOL CColorTableDlg::OnInitDialog()
{
    constexpr int NameWidth = 120;
    constexpr int TitleMargins = 16;
    CDialog::OnInitDialog();
    SetWindowText(GetCommandCaption(m_titleId));
    m_list.SubclassDlgItem(ColorList, this);
    m_list.InsertColumn(0, CString(dialog_text::NameColumn), LVCFMT_LEFT, NameWidth);
    CClientDC dc(this);
    dc.SelectObject(GetFont());
    for (int style = 0; style < ColorStyleCount; ++style) {
        auto title = GetCommandCaption(FirstColorStyle + static_cast<UINT>(style));
        m_list.InsertColumn(style + 1, title, LVCFMT_LEFT, dc.GetTextExtent(title).cx + TitleMargins);
        m_list.SetColumnEditable(style + 1);
    }
    // The list must keep this order, as ShowColors and OnOK match its items to the rows by
    // counting.
    for (auto& row : m_rows)
        m_list.InsertItem(m_list.GetItemCount(), row.name);
    ShowColors();
    return TRUE;
}

void CColorTableDlg::ShowColors()
{
    for (int item = 0; auto& row : m_rows) {
        for (int style = 0; style < ColorStyleCount; ++style)
            m_list.SetCellValue(item, style + 1, ColorAt(row, style));
        ++item;
    }
    m_list.Invalidate();
}

void CColorTableDlg::OnDefaults()
{
    // Unlike OnOK, this also changes the places that have no row.
    std::ranges::fill(m_colors, ColorRuleDefault);
    ShowColors();
}

void CColorTableDlg::OnOK()
{
    for (int item = 0; auto& row : m_rows) {
        for (int style = 0; style < ColorStyleCount; ++style)
            ColorAt(row, style) = m_list.ParseValue(m_list.GetItemText(item, style + 1));
        ++item;
    }
    CDialog::OnOK();
}

CSelectSymbolColorDlg::CSelectSymbolColorDlg(CWnd* parent, const CString& colors)
    : CColorTableDlg(parent, SymbolColors, ListKinds(), colors)
{
    CColorSet styles;
    for (int style = 0; style < ColorStyleCount; ++style)
        m_list.SetDefaultColor(style + 1, styles.GetStyleColor(ColorSymbolDefault, style));
}

std::vector<CColorTableDlg::Row> CSelectSymbolColorDlg::ListKinds()
{
    std::vector<Row> rows;
    auto* kinds = CStockKey::GetInfoArray(market::InfoSymbolKinds);
    for (int row = 0; kinds && row < kinds->GetSize(); ++row) {
        auto& kind = *kinds->GetAt(row);
        // A kind without a name still gets a row, with an empty name, so that each row number
        // stays the place of its kind.
        rows.push_back({ kind.GetSize() > 1 ? kind[1] : CString(), row });
    }
    return rows;
}

CSelectFieldColorDlg::CSelectFieldColorDlg(CWnd* parent, const CString& colors)
    : CColorTableDlg(parent, FieldColors, ListFields(), colors)
{
}

// The list has a row for every field number, with or without a name.
std::vector<CColorTableDlg::Row> CSelectFieldColorDlg::ListFields()
{
    constexpr int FieldCount = 1024;
    std::vector<Row> rows;
    char name[CQOTitleMgr::FieldNameSize] = {};
    for (int field = 0; field < FieldCount; ++field) {
        // A field without a name gets no row, but its place stays reserved: if only fields 0 and 5
        // have names, there are two rows and six places.
        if (CQOTitleMgr::GetFieldName(field, name))
            rows.push_back({ name, field });
    }
    return rows;
}
