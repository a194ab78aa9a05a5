#pragma once

#include "platform/ctl/listbox.h"
#include "platform/toolkit/barcontrols/ControlEdit.h"
#include "platform/toolkit/bars/ControlPopup.h"
#include "platform/toolkit/popup/PopupBar.h"

class CXTPControlComboBox;

class CXTPControlComboBoxEditCtrl : public CXTPControlEditCtrl {
public:
    DECLARE_DYNCREATE(CXTPControlComboBoxEditCtrl)

    CXTPControlComboBox* GetControlComboBox() const;
};

// The list that drops from a combo box: a pop-up bar whose window is a list box. It never takes the keyboard from the
// field. It also holds the rows while it is closed.
class CXTPControlComboBoxList : public CXTPPopupBar {
public:
    DECLARE_DYNCREATE(CXTPControlComboBoxList)

    CXTPControlComboBox* GetComboBox() const;
    CFont* GetListFont() const; // that of the bars

    // The window, hidden. Overrides make one with a style of their own: class "LISTBOX", WS_POPUP, WS_EX_NOACTIVATE.
    // With WS_THICKFRAME and a hit test that answers HTBOTTOM the user makes it taller.
    virtual BOOL CreateListBox();
    BOOL EnsureListBox() { return m_hWnd || CreateListBox(); }
    BOOL Popup(CXTPControlPopup* control, BOOL selectFirst = FALSE) override;
    void SetTrackingMode(BOOL on) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    BOOL SharesKeyboard() const override;
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void Copy(const CXTPCommandBar* source) override;
    void OnRecalcLayout() override { }

    // Below the combo box, above it when there is no room.
    void ShowAtComboBox(CXTPControlComboBox* combo, CSize size);
    // Its lower edge is being dragged; the list stays open although the field loses the focus.
    BOOL IsSizing() const { return m_isSizing; }

protected:
    int FindRow(CPoint point) const; // -1: none there
    BOOL CreatePopupWindow() override { return EnsureListBox(); }
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT, CPoint) { }
    void OnLButtonUp(UINT flags, CPoint point);
    void OnNcLButtonDown(UINT hitTest, CPoint point);
    void OnNcLButtonUp(UINT, CPoint) { Default(); }
    void OnSizing(UINT, RECT*) { Default(); }
    DECLARE_MESSAGE_MAP()

    BOOL m_isSizing = FALSE;

private:
    void MoveTo(int row);
    void SizeTo(int screenY);

    int m_sizingGrip = 0;
};

// A field with a list. Choosing a row and Enter execute it.
class CXTPControlComboBox : public CXTPControlPopup, public CXTPControlFieldOwner {
public:
    DECLARE_DYNCREATE(CXTPControlComboBox)

    CXTPControlComboBox();
    ~CXTPControlComboBox() override;

    XTPControlType GetType() const override { return xtpControlComboBox; }

    // Whether the user types into it.
    void SetDropDownListStyle(BOOL isEditable = TRUE);
    BOOL IsEditable() const { return m_isEditable; }

    // ---- Rows
    int AddString(const char* text) { return Ask(LB_ADDSTRING, 0, text); }
    int InsertString(int index, const char* text) { return Ask(LB_INSERTSTRING, index, text); }
    void DeleteItem(int index) { Ask(LB_DELETESTRING, index); }
    void ResetContent() { Ask(LB_RESETCONTENT); }
    int GetCount() const { return Ask(LB_GETCOUNT); }
    CString GetText(int index) const; // of the row
    DWORD_PTR GetItemData(int index) const;
    void SetItemData(int index, DWORD_PTR data);
    int FindString(int after, const char* prefix) const { return Ask(LB_FINDSTRING, after, prefix); }
    int FindStringExact(int after, const char* text) const { return Ask(LB_FINDSTRINGEXACT, after, text); }
    int GetCurSel() const { return Ask(LB_GETCURSEL); }
    void SetCurSel(int index); // shows its text; executes nothing

    CString GetEditText() const;
    void SetEditText(const char* text);
    CXTPControlComboBoxEditCtrl* GetEditCtrl() const { return m_edit; } // null for a box without a field

    int GetDropDownWidth() const { return m_dropDownWidth; }
    void SetDropDownWidth(int width) { m_dropDownWidth = width; }
    int GetDropDownItemCount() const { return m_dropDownItemCount; }
    void SetDropDownItemCount(int count) { m_dropDownItemCount = count; }
    int GetThumbWidth() const;
    int GetLabelWidth() const; // caption and icon at the left of the field
    BOOL IsLabelVisible() const { return GetStyle() == xtpButtonCaption || GetStyle() == xtpButtonIconAndCaption; }
    CRect GetFieldRect() const; // in the bar; with the thumb

    CXTPControlComboBoxList* GetList() const { return static_cast<CXTPControlComboBoxList*>(GetCommandBar()); }
    // Another list object; the old one is freed with its rows.
    void SetList(CXTPControlComboBoxList* list) { SetCommandBar(list); }
    BOOL IsDropped() const { return IsPoppedUp(); }

    void RestoreBefore();
    // The keyboard back to where it was before the box took it.
    void LeaveField();
    // The user decided for a row: shows it, closes the list, executes.
    void Choose(int index);

    // ---- What the layer calls
    virtual CXTPControlComboBoxEditCtrl* CreateEditControl() { return new CXTPControlComboBoxEditCtrl; }
    virtual void OnEditChanged(); // the user typed
    virtual void OnSetFocus();
    virtual void OnKillFocus();
    virtual void GetDefaultCharFormat(XTPEDITFORMAT* format) const { }
    virtual void DrawEditText(CDC* dc, CRect rect);

    BOOL IsFocused() const override;
    void OnCalcDynamicSize(DWORD mode) override;
    CSize GetSize(CDC* dc) override;
    void Draw(CDC* dc) override;
    void SetRect(CRect rect) override;
    void SetHideFlags(DWORD flags) override;
    void SetEnabled(BOOL enabled) override;
    void OnClick(BOOL isKeyboard = FALSE, CPoint point = CPoint()) override;
    void OnMouseHover() override { }
    BOOL OnSetPopup(BOOL open) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void OnAdded() override { CreateEdit(); }
    void OnRemoved() override;
    void Copy(const CXTPControl* source, BOOL isRecursive) override;

    // Makes the field's window now, when the bar has one.
    BOOL CreateEdit();
    void OnFieldFocus(BOOL hasFocus, HWND other) override;
    void OnFieldChanged() override;
    void OnFieldDestroyed() override { m_edit = nullptr; }

private:
    int Ask(UINT message, int wParam = 0, const char* text = nullptr) const;
    void PlaceEdit();

    CXTPControlComboBoxEditCtrl* m_edit = nullptr;
    CString m_text;
    CString m_textBefore;
    int m_selectionBefore = -1;
    HWND m_focusBefore = nullptr;
    int m_dropDownWidth = 0;
    int m_dropDownItemCount = 12;
    BOOL m_isEditable = FALSE;
    bool m_isSettingText = false;
};
