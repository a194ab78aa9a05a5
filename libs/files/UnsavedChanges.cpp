/*
 * Two flags carry the state: one says the file is behind memory, the other that a save has been
 * asked for and OnSaved hasn't answered yet.
 */
#include "libs/files/UnsavedChanges.h"

#include "libs/program/Common.h"

void UnsavedChanges::Add()
{
    m_exist = true;
    // The flag is set before the callback runs, so one that saves at once and reports to OnSaved
    // leaves it cleared.
    if (!std::exchange(m_isSaveAwaited, true) && m_saveLater)
        m_saveLater();
}

void UnsavedChanges::OnSaved(bool isSaved)
{
    m_exist = m_exist && !isSaved;
    m_isSaveAwaited = false;
}

void UnsavedChanges::Forget()
{
    m_exist = m_isSaveAwaited = false;
}

void UnsavedChanges::SaveNow(const std::function<bool()>& save, UINT failureText, const CString& path)
{
    while (m_exist && !path.IsEmpty() && !save()
        && qoShowMessage(nullptr, failureText, MB_RETRYCANCEL | MB_ICONWARNING, path) == IDRETRY) { }
}
