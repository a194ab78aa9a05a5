#pragma once

#include "platform/dlg/ddx.h"
#include "platform/dlg/navigation.h"
#include "platform/dlg/template.h"
#include "platform/win/modal.h"

// A dialog from a template. Modal with DoModal, modeless with Create; the object is never deleted by the layer.
class CDialog : public CWnd {
public:
    DECLARE_DYNCREATE(CDialog)

    CDialog() = default;
    explicit CDialog(UINT templateId, CWnd* parent = nullptr)
        : m_templateId(templateId)
        , m_pParentWnd(parent)
    {
    }
    ~CDialog() override;

    using CWnd::Create;
    virtual BOOL Create(UINT templateId, CWnd* parent = nullptr);
    BOOL CreateIndirect(const DialogTemplate& dialog, CWnd* parent = nullptr);
    void InitModalIndirect(const DialogTemplate* dialog, CWnd* parent = nullptr); // the template must outlive DoModal

    bool IsDialog() const override { return true; }

    // The code that EndDialog was given; -1 when the dialog could not be made.
    virtual INT_PTR DoModal();
    void EndDialog(int result);

    // TRUE: the layer sets the focus to the first control that takes it.
    virtual BOOL OnInitDialog();
    virtual void OnOK(); // exchanges the data and ends with IDOK; stays open when that fails
    virtual void OnCancel(); // ends with IDCANCEL; a modeless dialog is only hidden

    void NextDlgCtrl() const;
    void PrevDlgCtrl() const;
    void GotoDlgCtrl(CWnd* control);
    void SetDefID(UINT id) { SendMessage(DM_SETDEFID, id); }
    UINT GetTemplateId() const { return m_templateId; }

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    // Before the window exists; where a class may change what its template says.
    virtual void PreInitDialog(DialogTemplate&) { }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

    UINT m_templateId = 0;
    CWnd* m_pParentWnd = nullptr;

private:
    friend class CPropertySheet; // makes its pages

    std::optional<DialogTemplate> FindTemplate() const;
    bool CreateFrom(DialogTemplate dialog, CWnd* parent, bool isModal);

    const DialogTemplate* m_indirect = nullptr;
    DialogUnits m_units;
    UINT m_defaultId = IDOK;
    LRESULT HandleInitDialog(WPARAM wParam, LPARAM lParam);

    bool m_isModal = false;
    bool m_isEnded = false;
    int m_result = -1;

    DECLARE_MESSAGE_MAP()
};
