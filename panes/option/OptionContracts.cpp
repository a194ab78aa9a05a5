#include "panes/option/OptionContracts.h"

#include "panes/option/OptionPane.h"
#include "shell/Messages.h"

COptionContracts::COptionContracts(CWnd& pane, const COptionModeData& settings)
    : m_values(settings.ShowType)
{
    auto create = [&](UINT id) {
        auto window = std::make_unique<CContractQuotePaneWnd>();
        window->SetModeFont(settings);
        if (!window->Create(&pane, id))
            return std::unique_ptr<CContractQuotePaneWnd>();
        window->Initialize();
        return window;
    };
    if (settings.ShowType != COptionModeData::LayoutPuts)
        m_call = create(CallPaneId);
    if (settings.ShowType != COptionModeData::LayoutCalls)
        m_put = create(PutPaneId);
    m_values.Create(&pane, ContractWndId);
    ApplyFonts(settings);
}

COptionContracts::~COptionContracts()
{
    for (auto* window : { m_call.get(), m_put.get() })
        if (window && window->GetSafeHwnd())
            window->DestroyWindow();
    if (m_values.GetSafeHwnd())
        m_values.DestroyWindow();
}

void COptionContracts::Place(const CRect (&places)[3])
{
    CWnd* windows[] = { m_call.get(), &m_values, m_put.get() };
    for (int i = 0; i < 3; ++i) {
        if (!windows[i])
            continue;
        windows[i]->MoveWindow(&places[i]);
        windows[i]->ShowWindow(places[i].IsRectEmpty() ? SW_HIDE : SW_SHOWNA);
    }
}

void COptionContracts::ShowContract(const CString& symbol, bool isCall)
{
    auto text = reinterpret_cast<WPARAM>(static_cast<const char*>(symbol));
    if (auto* window = (isCall ? m_call : m_put).get())
        window->SendMessage(WM_PANE_SETSYMBOL, text);
    m_values.SendMessage(isCall ? WM_OPTION_SETCALL : WM_OPTION_SETPUT, text);
}

void COptionContracts::ApplyFonts(const COptionModeData& settings)
{
    for (auto* window : { m_call.get(), m_put.get() })
        if (window)
            window->SetModeFont(settings);
    m_values.SetFonts(settings.GetFontRef(FontText), settings.GetFontRef(FontDigit));
}

void COptionContracts::Activate(bool isShown)
{
    for (auto* window : { m_call.get(), m_put.get() })
        if (window)
            window->Activate(isShown);
    m_values.Activate(isShown);
}

void COptionContracts::Send(UINT message)
{
    for (auto* window : { static_cast<CWnd*>(m_call.get()), static_cast<CWnd*>(m_put.get()), static_cast<CWnd*>(&m_values) })
        if (window)
            window->SendMessage(message);
}
