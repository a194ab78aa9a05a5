#pragma once

#include "platform/ctl/edit.h"
#include "platform/toolkit/bars/Control.h"

// How the text of a field on a bar looks.
struct XTPEDITFORMAT {
    COLORREF text = 0;
    COLORREF background = 0;
};

class CXTPControlEditCtrl;

// What a control with a text field has in common: the field's window comes and goes with the bar's.
class CXTPControlFieldOwner {
public:
    virtual ~CXTPControlFieldOwner() = default;
    virtual void OnFieldFocus(BOOL hasFocus, HWND other) = 0; // who had it, who gets it
    virtual void OnFieldChanged() = 0;
    virtual void OnFieldDestroyed() = 0;
};

// The field itself; deletes itself with its window. While an input method composes, its keys are left alone.
class CXTPControlEditCtrl : public CEdit {
public:
    DECLARE_DYNCREATE(CXTPControlEditCtrl)

    BOOL CreateOn(CXTPControl* control, CXTPControlFieldOwner* owner, const CString& text);
    CXTPControl* GetControl() const { return m_control; }
    CXTPControlFieldOwner* GetFieldOwner() const { return m_owner; }
    BOOL IsComposing() const { return m_isComposing; }
    // Without the bar's hearing of it.
    void Destroy();

protected:
    void OnSetFocus(CWnd* old);
    void OnKillFocus(CWnd* next);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnStartComposition(WPARAM, LPARAM);
    LRESULT OnEndComposition(WPARAM, LPARAM);
    void PostNcDestroy() override;
    DECLARE_MESSAGE_MAP()

    CXTPControl* m_control = nullptr;
    CXTPControlFieldOwner* m_owner = nullptr;
    BOOL m_isComposing = FALSE;
};

// A text field on a bar. Enter executes it, Escape brings the old text back.
class CXTPControlEdit : public CXTPControl, public CXTPControlFieldOwner {
public:
    DECLARE_DYNCREATE(CXTPControlEdit)

    ~CXTPControlEdit() override;

    XTPControlType GetType() const override { return xtpControlEdit; }

    CString GetEditText() const;
    void SetEditText(const char* text);
    CXTPControlEditCtrl* GetEditCtrl() const { return m_edit; } // null until the bar has a window
    BOOL IsLabelVisible() const { return m_showsLabel; }
    int GetLabelWidth() const { return m_labelWidth; }
    void SetLabelWidth(int width) { m_labelWidth = width; }
    void SetReadOnly(BOOL readOnly);

    BOOL IsFocused() const override;
    BOOL ActsOnPress(CPoint) const override { return TRUE; }
    void OnCalcDynamicSize(DWORD mode) override;
    CSize GetSize(CDC* dc) override;
    void Draw(CDC* dc) override;
    void SetRect(CRect rect) override;
    void SetHideFlags(DWORD flags) override;
    void SetEnabled(BOOL enabled) override;
    void OnClick(BOOL isKeyboard = FALSE, CPoint point = CPoint()) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void OnAdded() override;
    void OnRemoved() override;
    void Copy(const CXTPControl* source, BOOL isRecursive) override;

    virtual CXTPControlEditCtrl* CreateEditControl() { return new CXTPControlEditCtrl; }
    virtual void OnEditChanged() { }
    virtual void OnSetFocus();
    virtual void OnKillFocus();

    void OnFieldFocus(BOOL hasFocus, HWND other) override
    {
        if (hasFocus)
            m_focusBefore = other;
        hasFocus ? OnSetFocus() : OnKillFocus();
    }
    void OnFieldChanged() override;
    void OnFieldDestroyed() override { m_edit = nullptr; }

private:
    void PlaceEdit();

    CXTPControlEditCtrl* m_edit = nullptr;
    CString m_text;
    CString m_textBefore; // when the focus came
    HWND m_focusBefore = nullptr;
    BOOL m_showsLabel = FALSE;
    BOOL m_isReadOnly = FALSE;
    int m_labelWidth = 0;
};
