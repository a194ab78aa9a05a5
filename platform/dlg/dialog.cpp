/*
 * Makes dialogs from templates and runs them, modal or modeless. Create, CreateIndirect and
 * DoModal all meet in CreateFrom, which makes the frame and controls, sends WM_INITDIALOG, and
 * then sees to place, focus and showing. OnOK and OnCancel lead to EndDialog, which keeps the
 * result and ends the modal run, or hide a modeless window. Handlers can end or destroy the dialog
 * while it is still being made, so m_isEnded and the window handle are tested again along the way.
 */
#include "platform/dlg/dialog.h"

#include "platform/win/adapt.h"
#include "platform/win/keyboardstays.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CDialog, CWnd)

BEGIN_MESSAGE_MAP(CDialog, CWnd)
ON_COMMAND(IDOK, OnOK)
ON_COMMAND(IDCANCEL, OnCancel)
ON_MESSAGE(WM_INITDIALOG, HandleInitDialog)
END_MESSAGE_MAP()

namespace {

constexpr const char* DialogClass = "#32770";

const bool isDialogRegistered = AfxRegisterClass({ .style = CS_DBLCLKS, .lpszClassName = DialogClass });

}

// The derived part is already gone here, so messages sent during this destruction reach CDialog's
// own virtuals. A class that needs its own handlers then must destroy the window earlier.
CDialog::~CDialog()
{
    if (m_hWnd)
        DestroyWindow();
}

BOOL CDialog::Create(UINT templateId, CWnd* parent)
{
    auto dialog = FindDialogTemplate(templateId);
    m_templateId = templateId;
    return dialog && CreateFrom(std::move(*dialog), parent ? parent : m_pParentWnd, false);
}

BOOL CDialog::CreateIndirect(const DialogTemplate& dialog, CWnd* parent)
{
    return CreateFrom(dialog, parent ? parent : m_pParentWnd, false);
}

void CDialog::InitModalIndirect(const DialogTemplate* dialog, CWnd* parent)
{
    // Only the pointer is kept; FindTemplate copies the template at each DoModal.
    m_indirect = dialog;
    m_pParentWnd = parent;
}

bool CDialog::CreateFrom(DialogTemplate dialog, CWnd* parent, bool isModal)
{
    // Comes first, because the units, the default button and the styles below are read from what
    // it leaves in the template. It changes this function's copy, not the caller's template.
    PreInitDialog(dialog);
    m_units = DialogUnits::ForFontSize(dialog.fontSize);
    m_isModal = isModal;
    m_isEnded = false;
    m_defaultId = IDOK;
    // The low four style bits hold the kind of button, and 1 is BS_DEFPUSHBUTTON. The last such
    // button wins; without one, IDOK stays the default.
    for (auto& control : dialog.controls) {
        if (control.windowClass == "BUTTON" && (control.style & 0xF) == 1)
            m_defaultId = static_cast<UINT>(control.id);
    }
    if (isModal)
        dialog.style = (dialog.style & ~WS_CHILD) | WS_POPUP | DS_MODALFRAME; // stays over its owner

    CRect client = m_units.ToPixels(dialog.rect);
    bool isChild = dialog.style & WS_CHILD;
    // WS_VISIBLE is held back so that the window does not appear before its controls, size and
    // place are settled.
    if (!CreateEx(dialog.exStyle | WS_EX_CONTROLPARENT, DialogClass, CString(dialog.title), dialog.style & ~WS_VISIBLE,
            client, parent, 0))
        return false;
    // Kept apart from m_hWnd, so that the tests below still ask about this window after handlers
    // have run.
    HWND window = m_hWnd;
    std::optional<KeyboardStays> elsewhere;
    if (isModal && ComesBesideUser(*this))
        elsewhere.emplace(*this);
    SetFont(GetDialogFont(dialog.fontFace, dialog.fontSize), FALSE);
    if (!CreateTemplateControls(*this, dialog)) {
        DestroyWindow();
        return false;
    }
    // The template speaks of the inside; the frame comes on top.
    CRect now, outside;
    // The window was made with the inner size as its outer one. If 300 x 200 was asked for and 294
    // x 175 is left inside, the window grows to 306 x 225.
    GetClientRect(&now);
    GetWindowRect(&outside);
    if (now.Size() != client.Size())
        SetWindowPos(nullptr, 0, 0, outside.Width() + client.Width() - now.Width(),
            outside.Height() + client.Height() - now.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);

    // Read after the resize and before WM_INITDIALOG, to see below whether the handler moved the
    // window. Only the corner is compared, so a dialog that merely changed its size is still
    // centred.
    GetWindowRect(&outside);
    auto* first = GetNextDlgTabItem(this, nullptr);
    bool setsFocus = SendMessage(WM_INITDIALOG, reinterpret_cast<WPARAM>(first ? first->GetSafeHwnd() : nullptr));
    if (!::IsWindow(window))
        return false;
    if (!isChild) {
        // Unless it chose a place itself.
        CRect placed;
        GetWindowRect(&placed);
        if (placed.TopLeft() == outside.TopLeft() && (isModal || dialog.style & DS_CENTER))
            CenterWindow(parent);
    }
    if (setsFocus && !isChild && (isModal || dialog.style & WS_VISIBLE)) { // else when it becomes active
        // Its controls may have changed since.
        first = GetNextDlgTabItem(this, nullptr);
        if (first)
            FocusDialogControl(first);
    }
    // Moving the focus runs handlers too, so the window is tested once more.
    if (!isModal && dialog.style & WS_VISIBLE && ::IsWindow(window))
        ShowWindow(SW_SHOW);
    return ::IsWindow(window);
}

std::optional<DialogTemplate> CDialog::FindTemplate() const
{
    return m_indirect ? std::optional(*m_indirect) : FindDialogTemplate(m_templateId);
}

INT_PTR CDialog::DoModal()
{
    auto dialog = FindTemplate();
    if (!dialog)
        return -1;
    auto* owner = m_pParentWnd ? m_pParentWnd : GetDefaultDialogOwner();
    // Taken before the dialog has a window, which therefore cannot be among them.
    auto windowsToDisable = TakeWindowsToDisable(owner);
    // Initialisation may have ended the dialog and destroyed its window; the code given to
    // EndDialog then counts, not -1.
    if (!CreateFrom(std::move(*dialog), owner, true))
        return m_isEnded ? m_result : -1;
    // A dialog that ended itself during initialisation but still has its window skips the modal
    // run.
    if (!m_isEnded)
        m_result = RunModal(*this, windowsToDisable);
    if (m_hWnd)
        DestroyWindow();
    return m_result;
}

void CDialog::EndDialog(int result)
{
    // Recorded before anything else, since EndDialog may be called from OnInitDialog, before
    // DoModal has reached RunModal. The call returns, so the caller's following lines still run.
    m_isEnded = true;
    m_result = result;
    if (m_isModal)
        EndModal(m_hWnd, result);
    else
        ShowWindow(SW_HIDE);
}

LRESULT CDialog::HandleInitDialog(WPARAM, LPARAM)
{
    return OnInitDialog();
}

BOOL CDialog::OnInitDialog()
{
    // Members bound by DDX_Control have their windows once this succeeds. If it fails, as when the
    // template lacks a control, DoModal returns -1.
    if (UpdateData(FALSE))
        return TRUE;
    EndDialog(-1);
    return FALSE;
}

void CDialog::OnOK()
{
    if (UpdateData(TRUE))
        EndDialog(static_cast<int>(IDOK));
}

void CDialog::OnCancel()
{
    if (m_isModal)
        EndDialog(static_cast<int>(IDCANCEL));
    else
        ShowWindow(SW_HIDE);
}

BOOL CDialog::PreTranslateMessage(MSG* message)
{
    if (CWnd::PreTranslateMessage(message))
        return TRUE;
    return message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST && IsDialogMessage(this, message);
}

BOOL CDialog::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // TRUE marks the notification as handled, so it does not reach the message map while the
    // controls are being filled.
    return IsFillingControls(this) || CWnd::OnCommand(wParam, lParam);
}

LRESULT CDialog::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    LRESULT result = 0;
    if (OnWndMsg(message, wParam, lParam, &result))
        return result;
    switch (message) {
    case WM_ERASEBKGND: {
        auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
        CRect client;
        GetClientRect(&client);
        auto brush = reinterpret_cast<HBRUSH>(SendMessage(WM_CTLCOLORDLG, wParam, reinterpret_cast<LPARAM>(m_hWnd)));
        if (!brush)
            dc->FillSolidRect(client, theme::Adapt(theme::Face));
        else {
            // The brush is only borrowed: Detach takes it back out before the destructor of fill
            // could delete it.
            CBrush fill;
            fill.Attach(brush);
            dc->FillRect(client, &fill);
            fill.Detach();
        }
        return TRUE;
    }
    case WM_CLOSE:
        // Sent as a command, so closing the window takes the same way as the Cancel button,
        // through OnCancel.
        SendMessage(WM_COMMAND, IDCANCEL);
        return 0;
    case WM_SETFOCUS:
        if (auto* first = GetNextDlgTabItem(this, nullptr))
            FocusDialogControl(first);
        return 0;
    case WM_NEXTDLGCTL:
        // With lParam set, wParam is the window to go to; otherwise it is a direction, where
        // nonzero means back.
        if (lParam)
            GotoDlgCtrl(FromHandle(reinterpret_cast<HWND>(wParam)));
        else
            wParam ? PrevDlgCtrl() : NextDlgCtrl();
        return 0;
    case DM_GETDEFID:
        return static_cast<LRESULT>(static_cast<DWORD>(MAKELONG(static_cast<int>(m_defaultId), DC_HASDEFID)));
    case DM_SETDEFID:
        // The new id is stored before the call, and exchange passes on the old one, whose button
        // loses the default look.
        MoveDefaultLook(this, std::exchange(m_defaultId, static_cast<UINT>(wParam)), static_cast<UINT>(wParam));
        return TRUE;
    }
    return DefWindowProc(message, wParam, lParam);
}

void CDialog::NextDlgCtrl() const
{
    auto* self = const_cast<CDialog*>(this);
    if (auto* next = GetNextDlgTabItem(self, GetFocus()))
        FocusDialogControl(next);
}

void CDialog::PrevDlgCtrl() const
{
    auto* self = const_cast<CDialog*>(this);
    if (auto* next = GetNextDlgTabItem(self, GetFocus(), true))
        FocusDialogControl(next);
}

void CDialog::GotoDlgCtrl(CWnd* control)
{
    if (control)
        FocusDialogControl(control);
}
