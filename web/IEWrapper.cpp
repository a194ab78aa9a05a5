#include "web/IEWrapper.h"

bool CIEWrapper::Open(const CString& address)
{
    Close(false);
    m_window = CBrowserWnd::Show("", false);
    if (!m_window)
        return false;
    m_window->onLoaded = [this] {
        if (m_client)
            m_client->OnDocumentComplete(&m_window->GetBrowser());
    };
    m_window->onClosed = [this] {
        m_window = nullptr;
        if (m_client)
            m_client->OnQuit();
    };
    return m_window->GetBrowser().Navigate(address);
}

void CIEWrapper::Close(bool quits)
{
    auto* window = std::exchange(m_window, nullptr);
    if (!window)
        return;
    window->onLoaded = window->onClosed = nullptr;
    if (quits)
        window->DestroyWindow();
}
