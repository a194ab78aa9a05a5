/*
 * Describes the cells of a report grid: their text, look, checkbox, links and editing rules. The
 * base item holds what is common to cells, and the derived items add a typed value and override
 * how it becomes a caption, how it is compared or how typed text is taken back. The grid's control
 * reaches a cell through its virtual methods: clicks go to OnClick and OnDblClick, and an edit
 * begins at OnBeginEdit. OnValidateEdit can refuse or change the typed text, and OnEditChanged
 * stores it. Setters change the item alone and do not repaint the grid.
 */
#pragma once

#include "platform/ctl/edit.h"
#include "platform/text/time.h"
#include "platform/toolkit/report/ReportDefs.h"

// A link inside a cell's text.
class CXTPReportHyperlink : public CObject {
public:
    DECLARE_DYNAMIC(CXTPReportHyperlink)

    CXTPReportHyperlink(int start, int length)
        : m_start(start)
        , m_length(length)
    {
    }

    // Bytes of the caption.
    int m_start;
    int m_length; // 0 or less: to the end
    // Where it was drawn last.
    CRect m_rect;
};

// One choice of an editor's list: the text shown for it and the number that stands for it.
struct CXTPReportRecordItemConstraint {
    CString text;
    DWORD_PTR value = 0;
};

// What an editor offers besides typing.
class CXTPReportRecordItemEditOptions {
public:
    void AddComboButton() { m_hasComboButton = true; }
    // Choices keep the order in which they were added, and equal texts or values are not filtered
    // out.
    void AddConstraint(const CString& text, DWORD_PTR value) { m_constraints.push_back({ text, value }); }
    const std::vector<CXTPReportRecordItemConstraint>& GetConstraints() const { return m_constraints; }
    const CXTPReportRecordItemConstraint* FindConstraint(const CString& text) const;
    const CXTPReportRecordItemConstraint* FindConstraint(DWORD_PTR value) const;

    bool m_allowsEdit = false; // texts besides the choices
    bool m_selectsText = true; // all of it when editing starts
    bool m_opensList = true; // at once
    int m_maximumLength = 0; // Big5 units, 0: free

private:
    // Adding a choice may move the others in memory, so references taken from GetConstraints must
    // not be kept across AddConstraint.
    std::vector<CXTPReportRecordItemConstraint> m_constraints;
    bool m_hasComboButton = false;
};

// One cell of a record.
class CXTPReportRecordItem : public CObject {
public:
    DECLARE_DYNCREATE(CXTPReportRecordItem)

    ~CXTPReportRecordItem() override;

    // Null until the item is handed to a record by AddItem or SetPreviewItem.
    CXTPReportRecord* GetRecord() const { return m_record; }
    int GetIndex() const;

    // Passes no column, so an override of the virtual overload has to cope with null.
    CString GetCaption() { return GetCaption(nullptr); }
    virtual CString GetCaption(CXTPReportColumn* column);
    // Stores the text and nothing more. Whoever changes an item in sight has to ask the grid for a
    // redraw.
    void SetCaption(const CString& caption) { m_caption = caption; }

    void SetTextColor(COLORREF color) { m_textColor = color; }
    COLORREF GetTextColor() const { return m_textColor; }
    void SetBackgroundColor(COLORREF color) { m_backgroundColor = color; }
    void SetFont(CFont* font) { m_font = font; } // which must outlive the item
    CFont* GetFont() const { return m_font; }
    void SetBold(BOOL isBold) { m_isBold = isBold; }
    BOOL IsBold() const { return m_isBold; }
    void SetAlignment(int alignment) { m_alignment = alignment; }
    int GetAlignment() const { return m_alignment; } // -1: the column's
    int GetIconIndex() const { return m_icon; }
    void SetIconIndex(int icon) { m_icon = icon; }

    BOOL IsEditable() const { return m_isEditable; }
    void SetEditable(BOOL on) { m_isEditable = on; }
    BOOL IsCheckboxShown() const { return m_hasCheckbox; }
    void SetCheckboxShown(BOOL on) { m_hasCheckbox = on; }
    BOOL IsChecked() const { return m_isChecked; }
    // Sends no notification. The XTP_NM_REPORT_CHECKED message comes from the control when the
    // user toggles the box, after this call.
    void SetChecked(BOOL isChecked) { m_isChecked = isChecked; }

    DWORD_PTR GetItemData() const { return m_data; }
    void SetItemData(DWORD_PTR data) { m_data = data; }
    // Compared before the values; -1: none.
    int GetSortPriority() const { return m_sortPriority; }
    void SetSortPriority(int priority) { m_sortPriority = priority; }
    const CString& GetTooltip() const { return m_tooltip; }
    void SetTooltip(const CString& text) { m_tooltip = text; }

    void AddHyperlink(CXTPReportHyperlink* link); // which belongs to the item from then on
    int GetHyperlinksCount() const { return static_cast<int>(m_hyperlinks.size()); }
    CXTPReportHyperlink* GetHyperlinkAt(int index) const;
    int HitTestHyperlink(CPoint point) const; // -1: none there

    // Own ones; made when there are none.
    CXTPReportRecordItemEditOptions* GetEditOptions();
    // Own ones or the column's; null when neither has any.
    CXTPReportRecordItemEditOptions* FindEditOptions(CXTPReportColumn* column);

    // In the cell, without the place of the tree marks.
    CRect GetCheckBoxRect(const CRect& cell, CXTPReportColumn* column);

    // The whole cell. Answers how many columns it took; 0: its own.
    virtual int Draw(XTP_REPORTRECORDITEM_DRAWARGS* args);
    // The text and what belongs to it.
    virtual void OnDrawCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics);
    // Reached through the record's GetItemMetrics, so a record that overrides that method decides
    // whether the item is asked at all.
    virtual void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics);
    // Below 0: this one comes first.
    virtual int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other);
    virtual CString GetGroupCaption(CXTPReportColumn* column) { return GetCaption(column); }

    // TRUE: handled, the grid does nothing more.
    virtual BOOL OnClick(XTP_REPORTRECORDITEM_CLICKARGS* args) { return FALSE; }
    // FALSE lets the control try the checkbox next. NM_DBLCLK follows after either answer, unless
    // the handler rebuilt the rows or ended the window.
    virtual BOOL OnDblClick(XTP_REPORTRECORDITEM_CLICKARGS* args) { return FALSE; }
    // Called while the mouse is over the cell, but not while a column or rows are being dragged.
    virtual void OnMouseMove(UINT flags, CPoint point, XTP_REPORTRECORDITEM_CLICKARGS* args) { }

    // The place where an editor gets opened. EditItem calls it after its own checks and then looks
    // whether an editor is open, so an override that opens none makes EditItem answer FALSE.
    virtual void OnBeginEdit(XTP_REPORTRECORDITEM_ARGS* args);
    // FALSE refuses; the editor stays open. May change the text.
    virtual BOOL OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text) { return TRUE; }
    // Takes the text over.
    virtual void OnEditChanged(XTP_REPORTRECORDITEM_ARGS* args, const CString& text) { SetCaption(text); }
    virtual void OnConstraintChanged(XTP_REPORTRECORDITEM_ARGS* args, const CXTPReportRecordItemConstraint& choice);
    virtual void OnCancelEdit(XTP_REPORTRECORDITEM_ARGS* args, const CString& text) { }
    // What the editor starts with.
    virtual CString GetEditText(CXTPReportColumn* column) { return GetCaption(column); }
    virtual DWORD GetEditStyle() const { return 0; } // ES_*

protected:
    CString m_caption;
    // Filled by the number and date items in their constructors; the base leaves it empty.
    CString m_format;

private:
    // The record writes m_record when it takes an item over.
    friend class CXTPReportRecord;

    // Not owned. The record owns the item, so while the item is in a record this pointer stays
    // good.
    CXTPReportRecord* m_record = nullptr;
    std::vector<std::unique_ptr<CXTPReportHyperlink>> m_hyperlinks;
    std::unique_ptr<CXTPReportRecordItemEditOptions> m_editOptions;
    CString m_tooltip;
    CFont* m_font = nullptr;
    DWORD_PTR m_data = 0;
    // CLR_DEFAULT stands for no color of its own, here and for the background.
    COLORREF m_textColor = CLR_DEFAULT;
    COLORREF m_backgroundColor = CLR_DEFAULT;
    int m_alignment = -1;
    int m_icon = -1;
    int m_sortPriority = -1;
    BOOL m_isBold = FALSE;
    // TRUE is not enough to open an editor: the control, the column and the record must allow it
    // as well.
    BOOL m_isEditable = TRUE;
    // A cell with a checkbox gets no text editor, since EditItem turns it down; a click or the
    // space key toggles the box instead.
    BOOL m_hasCheckbox = FALSE;
    BOOL m_isChecked = FALSE;
};

// A text kept apart from the inherited caption, so that the value and what was set by SetCaption
// can differ.
class CXTPReportRecordItemText : public CXTPReportRecordItem {
public:
    // Creation by runtime class needs a constructor that can be called without arguments; the
    // default text makes the one below fit.
    DECLARE_DYNCREATE(CXTPReportRecordItemText)

    CXTPReportRecordItemText(const CString& text = "")
        : m_value(text)
    {
    }

    const CString& GetValue() const { return m_value; }
    void SetValue(const CString& text) { m_value = text; }
    // This override hides the overload without arguments, and the using declaration brings it
    // back. The other typed items do the same.
    CString GetCaption(CXTPReportColumn* column) override;
    using CXTPReportRecordItem::GetCaption;
    void OnEditChanged(XTP_REPORTRECORDITEM_ARGS* args, const CString& text) override
    {
        // A caption set earlier goes away with the old value, so it cannot stand beside the text
        // that the user has just typed.
        m_caption.Empty(), SetValue(text);
    }

protected:
    CString m_value;
};

class CXTPReportRecordItemNumber : public CXTPReportRecordItem {
public:
    DECLARE_DYNCREATE(CXTPReportRecordItemNumber)

    CXTPReportRecordItemNumber(double value = 0, const CString& format = "%g")
        : m_value(value)
    {
        // The format is a member of the base class, so it cannot stand in the initializer list.
        m_format = format;
    }

    double GetValue() const { return m_value; }
    void SetValue(double value) { m_value = value; }
    CString GetCaption(CXTPReportColumn* column) override;
    using CXTPReportRecordItem::GetCaption;
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;
    BOOL OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text) override;
    void OnEditChanged(XTP_REPORTRECORDITEM_ARGS* args, const CString& text) override;
    DWORD GetEditStyle() const override { return ES_DECIMAL; }

protected:
    double m_value;
};

// An invalid date shows the caption.
class CXTPReportRecordItemDateTime : public CXTPReportRecordItem {
public:
    DECLARE_DYNCREATE(CXTPReportRecordItemDateTime)

    CXTPReportRecordItemDateTime() { m_value.SetStatus(COleDateTime::null); }
    explicit CXTPReportRecordItemDateTime(const COleDateTime& value, const CString& format = "%Y/%m/%d %H:%M:%S")
        : m_value(value)
    {
        // Set in the body for the same reason as in the number item. A date item made without
        // arguments keeps an empty format.
        m_format = format;
    }

    const COleDateTime& GetValue() const { return m_value; }
    void SetValue(const COleDateTime& value) { m_value = value; }
    CString GetCaption(CXTPReportColumn* column) override;
    using CXTPReportRecordItem::GetCaption;
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;
    BOOL OnValidateEdit(XTP_REPORTRECORDITEM_ARGS* args, CString& text) override;
    void OnEditChanged(XTP_REPORTRECORDITEM_ARGS* args, const CString& text) override;

protected:
    // Set to null by the default constructor. Otherwise a new item would hold a valid date,
    // midnight of 30 December 1899.
    COleDateTime m_value;
};

// A number or a text.
class CXTPReportRecordItemVariant : public CXTPReportRecordItem {
public:
    DECLARE_DYNCREATE(CXTPReportRecordItemVariant)

    CXTPReportRecordItemVariant() = default;
    explicit CXTPReportRecordItemVariant(double number)
        : m_number(number)
    {
    }
    explicit CXTPReportRecordItemVariant(const CString& text)
        : m_text(text)
    {
    }

    // The number decides what the item is; the text is not looked at.
    bool IsNumber() const { return m_number.has_value(); }
    // A text answers 0 as well, so ask IsNumber first where 0 and no number must be told apart.
    double GetNumber() const { return m_number.value_or(0); }
    CString GetValue() const { return m_text; }
    // Each setter clears the other member, so after SetValue(5.0) the text is empty, and after
    // SetValue of a text there is no number.
    void SetValue(double number) { m_number = number, m_text.Empty(); }
    void SetValue(const CString& text) { m_number.reset(), m_text = text; }
    CString GetCaption(CXTPReportColumn* column) override;
    using CXTPReportRecordItem::GetCaption;
    int Compare(CXTPReportColumn* column, CXTPReportRecordItem* other) override;
    void OnEditChanged(XTP_REPORTRECORDITEM_ARGS* args, const CString& text) override;

protected:
    std::optional<double> m_number;
    CString m_text;
};

// The lines under a record in preview mode.
class CXTPReportRecordItemPreview : public CXTPReportRecordItemText {
public:
    // Given to a record by SetPreviewItem, it stands outside the numbered items: GetItem and
    // IndexOf of the record do not find it.
    DECLARE_DYNCREATE(CXTPReportRecordItemPreview)

    CXTPReportRecordItemPreview(const CString& text = "")
        : CXTPReportRecordItemText(text)
    {
    }
};
