/*
 * Lets the user pick lights from one market at a time and put them in order. Items are positions
 * in GetLights(); Show turns the stored codes into items, and Write turns the choices back into
 * codes. The combo box of markets only filters what is offered, through IsOffered.
 */
#include "panes/bar/settings/LightGroups.h"

#include "panes/bar/LightCatalog.h"
#include "shell/AppValues.h"

namespace {

constexpr int Markets = 1275;
constexpr UINT NoneChosenText = 43502, NoneTickedText = 43503;

}

CLightsGroup::CLightsGroup(CModePropertyPage& page)
    : CChosenListGroup(page, { .offered = 1225, .chosen = 1226, .add = 1101, .remove = 1102, .up = 1103, .down = 1104 })
{
}

void CLightsGroup::Exchange(CDataExchange* exchange)
{
    CChosenListGroup::Exchange(exchange);
    DDX_Control(exchange, Markets, m_markets);
}

bool CLightsGroup::CheckChoices()
{
    auto choices = GetChoices();
    // Refuse is reached only when nothing is ticked; its text tells an empty list from one without
    // ticks.
    return std::ranges::any_of(choices, &Choice::isTicked) || Refuse(choices.empty() ? NoneChosenText : NoneTickedText);
}

void CLightsGroup::Show(CModeData& settings)
{
    auto& own = dynamic_cast<CBarModeData&>(settings);
    auto& lights = GetLights();
    m_markets.ResetContent();
    for (int market = 0; market < LightMarketCount; ++market)
        m_markets.AddString(GetLightMarketName(market));
    // IsOffered reads this selection, so it is made before the items are set.
    m_markets.SetCurSel(0);

    std::vector<CString> names;
    for (auto& light : lights)
        names.push_back(light.name);
    std::vector<Choice> choices;
    for (auto code : own.BarID) {
        // A code that FindLight doesn't know is left out, and so is gone after the next Write. The
        // item is the distance from the start of the list: code 101 is item 13, after the 13
        // lights of the first market.
        if (auto* light = FindLight(code))
            choices.push_back(
                { static_cast<std::size_t>(light - lights.data()), std::ranges::count(own.Select, code) > 0 });
    }
    SetItems(std::move(names), choices);
}

void CLightsGroup::Write(CModeData& settings)
{
    auto& own = dynamic_cast<CBarModeData&>(settings);
    own.BarID.clear();
    own.Select.clear();
    for (auto [item, isTicked] : GetChoices()) {
        auto code = GetLights()[item].code;
        own.BarID.push_back(code);
        if (isTicked)
            own.Select.push_back(code);
    }
}

void CLightsGroup::OnControl(int id, int notification)
{
    if (id == Markets && notification == CBN_SELCHANGE)
        UpdateOffered();
    else
        CChosenListGroup::OnControl(id, notification);
}

bool CLightsGroup::IsOffered(std::size_t item) const
{
    // The selection equals a market number only while the combo box keeps the order in which Show
    // added the names.
    return GetLights()[item].market == m_markets.GetCurSel();
}
