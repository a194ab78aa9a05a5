/*
 * Builds up to three child windows, a quote pane for the call, one for the put and the values
 * between them, and keeps them in step. The layout decides at construction which quote panes
 * exist, and GetQuotePanes yields just those, so the other methods loop over it without testing
 * for null. Symbols and fonts reach the quote panes as window messages.
 */
#include "panes/option/OptionContracts.h"

#include "pages/pane/PaneWnd.h"
#include "panes/option/grids/OptCallPutContractWnd.h"
#include "shell/Messages.h"
#include "ui/table/StripControls.h"

namespace {

// A tick page with nothing but its quotes. Null: not in this program.
std::unique_ptr<CPaneWnd> MakeQuotePane(CWnd& pane, UINT id)
{
    auto* kind = CRuntimeClass::FromName("CContractQuotePaneWnd");
    std::unique_ptr<CPaneWnd> quotes(kind ? static_cast<CPaneWnd*>(kind->CreateObject()) : nullptr);
    if (quotes)
        quotes->Create(nullptr, "", WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, CRect(), &pane, id);
    return quotes;
}

}

COptionContracts::COptionContracts(CWnd& pane, const COptionModeData& settings)
{
    // A layout of puts alone has no call pane and one of calls alone no put pane; other layouts
    // get both.
    if (settings.ShowType != COptionModeData::LayoutPuts)
        m_callPane = MakeQuotePane(pane, CallPaneId);
    if (settings.ShowType != COptionModeData::LayoutCalls)
        m_putPane = MakeQuotePane(pane, PutPaneId);
    m_values = std::make_unique<COptCallPutContractWnd>(settings.ShowType);
    m_values->Create(&pane, ContractWndId);
    ApplyFonts(settings);
    for (auto* quotes : GetQuotePanes())
        quotes->Initialize();
}

COptionContracts::~COptionContracts()
{
    // The windows go while their objects are still whole; the members are destroyed after this
    // body.
    for (auto* quotes : GetQuotePanes())
        quotes->DestroyWindow();
}

std::vector<CPaneWnd*> COptionContracts::GetQuotePanes() const
{
    std::vector<CPaneWnd*> panes;
    for (auto* pane : { m_callPane.get(), m_putPane.get() }) {
        if (pane)
            panes.push_back(pane);
    }
    return panes;
}

void COptionContracts::Place(const CRect (&places)[3])
{
    // The order matches that of places; a missing pane leaves its rectangle unused.
    CWnd* windows[] = { m_callPane.get(), m_values.get(), m_putPane.get() };
    for (std::size_t i = 0; i < std::size(windows); ++i) {
        if (windows[i])
            PlaceControl(*windows[i], places[i]);
    }
    FitLettersOfValues();
}

void COptionContracts::ShowContract(const CString& symbol, bool isCall)
{
    // The pointer is good only during this call, which is enough because SendMessage returns after
    // the message is handled.
    auto text = reinterpret_cast<WPARAM>(symbol.GetString());
    if (auto& pane = isCall ? m_callPane : m_putPane)
        pane->SendMessage(WM_PANE_SETSYMBOL, text);
    m_values->SendMessage(isCall ? WM_OPTION_SETCALL : WM_OPTION_SETPUT, text);
}

void COptionContracts::ApplyFonts(const COptionModeData& settings)
{
    for (auto* quotes : GetQuotePanes())
        quotes->SendMessage(WM_PANE_TAKEFONTS, reinterpret_cast<WPARAM>(&settings));
    // FitFontTo works on this copy, so the caller's settings keep their size.
    m_looks = settings;
    FitLettersOfValues();
}

// As the quotes beside them do: a number that is cut off would read as another.
void COptionContracts::FitLettersOfValues()
{
    CRect room;
    m_values->GetClientRect(room);
    m_looks.FitFontTo(room.Size());
    m_values->SetFonts(m_looks.GetFontRef(FontText), m_looks.GetFontRef(FontDigit));
}

void COptionContracts::Activate(bool isShown)
{
    for (auto* quotes : GetQuotePanes())
        quotes->Activate(isShown);
    m_values->Activate(isShown);
}

void COptionContracts::Send(UINT message)
{
    for (auto* quotes : GetQuotePanes())
        quotes->SendMessage(message);
    m_values->SendMessage(message);
}
