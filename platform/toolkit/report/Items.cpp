/*
 * Implements the cells of a report record: what they show, how they are drawn and sorted, and how
 * an edited text becomes a value. The base class does the drawing and the generic comparison by
 * caption, and the derived ones replace the caption, the comparison and the editing with rules for
 * their kind of value. An explicit caption hides the value, so the value types clear it when an
 * edit is accepted. The in-place editor calls the validating and changing methods; drawing gets
 * its fonts and colors from the paint manager, then lets record and control alter them.
 */
#include "platform/toolkit/report/Items.h"

#include "platform/gdi/readable.h"
#include "platform/text/number.h"
#include "platform/toolkit/core/ImageManager.h"
#include "platform/toolkit/report/ReportControl.h"
#include "platform/win/adapt.h"

#include <cmath>
#include <cstdlib>

IMPLEMENT_DYNAMIC(CXTPReportHyperlink, CObject)
IMPLEMENT_DYNCREATE(CXTPReportRecordItem, CObject)
IMPLEMENT_DYNCREATE(CXTPReportRecordItemText, CXTPReportRecordItem)
IMPLEMENT_DYNCREATE(CXTPReportRecordItemNumber, CXTPReportRecordItem)
IMPLEMENT_DYNCREATE(CXTPReportRecordItemDateTime, CXTPReportRecordItem)
IMPLEMENT_DYNCREATE(CXTPReportRecordItemVariant, CXTPReportRecordItem)
IMPLEMENT_DYNCREATE(CXTPReportRecordItemPreview, CXTPReportRecordItemText)

namespace {

constexpr int CheckSize = 13;
constexpr int RowIconSize = 16;
constexpr int Gap = 3;

// Needs nothing but operator<; values of which neither is less count as equal.
template <class Value> int CompareValues(const Value& a, const Value& b)
{
    return a < b ? -1 : b < a ? 1 : 0;
}

// Reads year, month, day and optionally hour, minute, second, in that order: "2024-3-5 14:30"
// gives 2024, 3, 5, 14, 30, 0. Parts after the sixth are not read.
std::optional<COleDateTime> ParseTypedDate(const CString& text)
{
    int fields[6] = {};
    int count = 0;
    for (int start = 0; count < 6;) {
        CString part = text.Tokenize("/-: ", start);
        // Tokenize makes the position negative once no part is left.
        if (start < 0)
            break;
        // atoi would turn a word into 0, so a part that does not begin with a digit rejects the
        // whole text.
        if (part.FindOneOf("0123456789") != 0)
            return {};
        fields[count++] = std::atoi(part);
    }
    COleDateTime value;
    // SetDateTime refuses impossible values such as month 13.
    if (count < 3
        || value.SetDateTime(fields[0], fields[1], fields[2], fields[3], fields[4], fields[5]) != COleDateTime::valid)
        return {};
    return value;
}

}

// ---- Edit options -----------------------------------------------------------------------------------------------

const CXTPReportRecordItemConstraint* CXTPReportRecordItemEditOptions::FindConstraint(const CString& text) const
{
    // With equal texts the first choice wins. The pointer leads into m_constraints and is good
    // until that list changes.
    auto found
        = std::find_if(m_constraints.begin(), m_constraints.end(), [&](auto& choice) { return choice.text == text; });
    return found == m_constraints.end() ? nullptr : &*found;
}

const CXTPReportRecordItemConstraint* CXTPReportRecordItemEditOptions::FindConstraint(DWORD_PTR value) const
{
    auto found
        = std::find_if(m_constraints.begin(), m_constraints.end(), [&](auto& choice) { return choice.value == value; });
    return found == m_constraints.end() ? nullptr : &*found;
}

// ---- Every cell -------------------------------------------------------------------------------------------------

CXTPReportRecordItem::~CXTPReportRecordItem() = default;

int CXTPReportRecordItem::GetIndex() const
{
    return m_record ? m_record->IndexOf(this) : -1;
}

CString CXTPReportRecordItem::GetCaption(CXTPReportColumn*)
{
    return m_caption;
}

void CXTPReportRecordItem::AddHyperlink(CXTPReportHyperlink* link)
{
    m_hyperlinks.emplace_back(link);
}

CXTPReportHyperlink* CXTPReportRecordItem::GetHyperlinkAt(int index) const
{
    return index >= 0 && index < GetHyperlinksCount() ? m_hyperlinks[index].get() : nullptr;
}

int CXTPReportRecordItem::HitTestHyperlink(CPoint point) const
{
    // Where rectangles overlap, the link added first wins.
    for (int i = 0; i < GetHyperlinksCount(); ++i) {
        if (m_hyperlinks[i]->m_rect.PtInRect(point))
            return i;
    }
    return -1;
}

// Creates the options on first use, and from then on they hide those of the column. To merely
// look, call FindEditOptions.
CXTPReportRecordItemEditOptions* CXTPReportRecordItem::GetEditOptions()
{
    if (!m_editOptions)
        m_editOptions = std::make_unique<CXTPReportRecordItemEditOptions>();
    return m_editOptions.get();
}

CXTPReportRecordItemEditOptions* CXTPReportRecordItem::FindEditOptions(CXTPReportColumn* column)
{
    // The item's own options replace the column's as a whole; the two are not merged.
    if (m_editOptions)
        return m_editOptions.get();
    return column && column->HasEditOptions() ? column->GetEditOptions() : nullptr;
}

CRect CXTPReportRecordItem::GetCheckBoxRect(const CRect& cell, CXTPReportColumn* column)
{
    int alignment = m_alignment >= 0 ? m_alignment : column ? column->GetAlignment() : 0;
    // Centred just when there is no caption to make room for. A cell 100 wide and 19 high then has
    // its box 43 from the left and 3 from the top; otherwise it is 3 from the left.
    bool isCentred = (alignment & (DT_CENTER | DT_RIGHT)) == DT_CENTER && GetCaption(column).IsEmpty();
    int left = isCentred ? cell.left + (cell.Width() - CheckSize) / 2 : cell.left + Gap;
    return { CPoint(left, cell.top + (cell.Height() - CheckSize) / 2), CSize(CheckSize, CheckSize) };
}

// Settles the colors first, then paints the ground, expand box, check box, icon and caption from
// left to right. Each part moves args->rect.left past itself, so the caption gets what remains.
int CXTPReportRecordItem::Draw(XTP_REPORTRECORDITEM_DRAWARGS* args)
{
    auto* control = args->control;
    auto* look = control->GetPaintManager();
    auto* record = args->row->GetRecord();
    if (!look || !record)
        return 0;

    XTP_REPORTRECORDITEM_METRICS metrics {
        .text = GetCaption(args->column),
        .font = look->GetTextFont(),
        .foreground = look->m_textColor,
    };
    // The record changes the defaults first and the control's notification comes after it, so the
    // latter has the last word.
    record->GetItemMetrics(args, &metrics);
    control->NotifyItemMetrics(*args, metrics);
    if (metrics.background != CLR_NONE) {
        auto ground = metrics.keepsGround ? metrics.background : theme::AdaptGround(metrics.background);
        // The exchange stores the adapted ground and yields the one before. If the ground changed
        // or the text has the default color, the text is adapted to match. A text color of its own
        // on an unchanged ground is altered only if keepsGround is set, and then just to be
        // readable.
        if (std::exchange(metrics.background, ground) != ground || metrics.foreground == look->m_textColor)
            metrics.foreground = theme::AdaptText(metrics.foreground, ground);
        else if (metrics.keepsGround)
            metrics.foreground = MakeReadable(metrics.foreground, ground);
    }

    // The colors of selected rows may have been set just now.
    if (args->row->IsSelected()) {
        // Set after the adaptation, so selection overrides the item's own colors.
        metrics.foreground = look->m_highlightTextColor;
        metrics.background = look->m_highlightColor;
    }
    // CLR_NONE leaves what has been painted underneath.
    if (metrics.background != CLR_NONE)
        args->dc->FillSolidRect(args->rect, metrics.background);

    // Kept to restore args->rect for the caller, and because the expand box is placed in the whole
    // cell.
    CRect cell = args->rect;
    if (int indent = args->row->GetIndent(args->column)) {
        if (args->row->HasChildren())
            look->DrawExpandBox(args->dc, args->row->GetExpandBoxRect(cell), args->row->IsExpanded());
        // Limited to the right edge here and below, so that the rectangle cannot turn inside out.
        // In a cell 0..40 with indent 16, a left-hand check box ends at 32; an icon would lead to
        // 51 and stops at 40.
        args->rect.left = std::min(args->rect.left + indent, args->rect.right);
    }
    if (m_hasCheckbox) {
        CRect box = GetCheckBoxRect(args->rect, args->column);
        theme::OnGround ground(metrics.background);
        // The box looks enabled only if both the grid's window and the item allow a change.
        look->DrawCheckBox(args->dc, box, m_isChecked, control->IsWindowEnabled() && m_isEditable);
        args->rect.left = std::min<int>(box.right, args->rect.right);
    }
    if (m_icon >= 0) {
        auto* images = control->GetImageManager();
        if (auto* image = images ? images->GetImage(static_cast<UINT>(m_icon), RowIconSize) : nullptr)
            image->Draw(args->dc,
                CPoint(args->rect.left + Gap, args->rect.top + (args->rect.Height() - image->GetSize().cy) / 2));
        // The space is taken even if no image was found, so captions with an icon number stay
        // aligned.
        args->rect.left = std::min(args->rect.left + Gap + RowIconSize, args->rect.right);
    }
    OnDrawCaption(args, &metrics);
    args->rect = cell;
    return 0;
}

void CXTPReportRecordItem::OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    args->control->GetPaintManager()->DrawItemCaption(args, metrics);
}

void CXTPReportRecordItem::GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    // CLR_DEFAULT means not set, and what the metrics already hold stays.
    if (m_textColor != CLR_DEFAULT)
        metrics->foreground = m_textColor;
    if (m_backgroundColor != CLR_DEFAULT)
        metrics->background = m_backgroundColor;
    // A font of its own wins over the bold flag.
    if (m_font)
        metrics->font = m_font;
    else if (m_isBold && args->control && args->control->GetPaintManager())
        metrics->font = args->control->GetPaintManager()->GetBoldFont();
}

int CXTPReportRecordItem::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    // Compares what is shown, ignoring case; derived classes fall back on this when the other item
    // is of another kind.
    return MbCompareNoCase(GetCaption(column), other->GetCaption(column));
}

void CXTPReportRecordItem::OnBeginEdit(XTP_REPORTRECORDITEM_ARGS* args)
{
    args->control->GetEditor()->Open(*args);
}

void CXTPReportRecordItem::OnConstraintChanged(
    XTP_REPORTRECORDITEM_ARGS* args, const CXTPReportRecordItemConstraint& choice)
{
    // The value is stored first, so that an override of OnEditChanged can already read it. The
    // text then takes the same way as a typed one.
    SetItemData(choice.value);
    OnEditChanged(args, choice.text);
}

// ---- Texts ------------------------------------------------------------------------------------------------------

CString CXTPReportRecordItemText::GetCaption(CXTPReportColumn*)
{
    if (!m_caption.IsEmpty())
        return m_caption;
    // Without a format the value is shown as it is.
    return m_format.IsEmpty() ? m_value : CString(FormatText(m_format, m_value));
}

// ---- Numbers ----------------------------------------------------------------------------------------------------

CString CXTPReportRecordItemNumber::GetCaption(CXTPReportColumn*)
{
    return m_caption.IsEmpty() ? CString(FormatText(m_format, m_value)) : m_caption;
}

int CXTPReportRecordItemNumber::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    auto* number = DYNAMIC_DOWNCAST(CXTPReportRecordItemNumber, other);
    // By value, 9 comes before 10; by caption, "10" would come before "9".
    return number ? CompareValues(m_value, number->m_value) : CXTPReportRecordItem::Compare(column, other);
}

BOOL CXTPReportRecordItemNumber::OnValidateEdit(XTP_REPORTRECORDITEM_ARGS*, CString& text)
{
    // Accepts just what OnEditChanged can read, as both use ReadNumber.
    return ReadNumber(text).has_value();
}

void CXTPReportRecordItemNumber::OnEditChanged(XTP_REPORTRECORDITEM_ARGS*, const CString& text)
{
    // Tested again because a choice from the list arrives here without validation; an unreadable
    // text leaves the old value.
    if (auto value = ReadNumber(text)) {
        SetValue(*value);
        // An explicit caption would go on hiding the new value.
        m_caption.Empty();
    }
}

// ---- Dates ------------------------------------------------------------------------------------------------------

CString CXTPReportRecordItemDateTime::GetCaption(CXTPReportColumn*)
{
    // An invalid date shows the caption, which may be empty.
    return m_caption.IsEmpty() && m_value.GetStatus() == COleDateTime::valid ? m_value.Format(m_format) : m_caption;
}

int CXTPReportRecordItemDateTime::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    auto* date = DYNAMIC_DOWNCAST(CXTPReportRecordItemDateTime, other);
    if (!date)
        return CXTPReportRecordItem::Compare(column, other);
    // Unknown dates come first.
    bool isKnown = m_value.GetStatus() == COleDateTime::valid,
         isOtherKnown = date->m_value.GetStatus() == COleDateTime::valid;
    // With a date missing, the two flags are compared: false is less than true, and two unknown
    // dates are equal.
    return isKnown && isOtherKnown ? CompareValues(m_value.m_dt, date->m_value.m_dt)
                                   : CompareValues(isKnown, isOtherKnown);
}

BOOL CXTPReportRecordItemDateTime::OnValidateEdit(XTP_REPORTRECORDITEM_ARGS*, CString& text)
{
    // Expects the year first, whatever order m_format displays.
    return ParseTypedDate(text).has_value();
}

void CXTPReportRecordItemDateTime::OnEditChanged(XTP_REPORTRECORDITEM_ARGS*, const CString& text)
{
    if (auto value = ParseTypedDate(text)) {
        SetValue(*value);
        m_caption.Empty();
    }
}

// ---- Either -----------------------------------------------------------------------------------------------------

CString CXTPReportRecordItemVariant::GetCaption(CXTPReportColumn*)
{
    if (!m_caption.IsEmpty())
        return m_caption;
    if (!m_number)
        return m_text;
    // %g drops trailing zeros: 2.50 shows as 2.5.
    return FormatText(m_format.IsEmpty() ? "%g" : m_format.GetString(), *m_number);
}

int CXTPReportRecordItemVariant::Compare(CXTPReportColumn* column, CXTPReportRecordItem* other)
{
    auto* variant = DYNAMIC_DOWNCAST(CXTPReportRecordItemVariant, other);
    // Two texts are compared by caption; from here on at least one of the two is a number.
    if (!variant || !(m_number || variant->m_number))
        return CXTPReportRecordItem::Compare(column, other);
    // Numbers before texts.
    return m_number && variant->m_number ? CompareValues(*m_number, *variant->m_number) : m_number ? -1 : 1;
}

void CXTPReportRecordItemVariant::OnEditChanged(XTP_REPORTRECORDITEM_ARGS*, const CString& text)
{
    m_caption.Empty();
    // What reads as a number is stored as one, and the rest as text, so an edit can change the
    // kind of the cell and with it its place in the sort order.
    if (auto number = ReadNumber(text))
        SetValue(*number);
    else
        SetValue(text);
}
