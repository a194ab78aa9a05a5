/*
 * Fills a combo box with one entry per ticker speed when the dialog data is first exchanged, and
 * turns speed values into positions in that list.
 */
#include "pages/settings/TickerSpeedGroup.h"

#include "libs/text/Texts.h"
#include "pages/settings/ControlGroups.h"

void CTickerSpeedGroup::Exchange(CDataExchange* exchange)
{
    // Later exchanges return here, so the user's choice isn't reset to medium.
    if (m_box.GetSafeHwnd())
        return;
    DDX_Control(exchange, m_id, m_box);
    m_box.ResetContent();
    for (int speed = Fast; speed <= Slow; ++speed)
        m_box.AddString(GetString(texts::FirstSpeed + static_cast<UINT>(speed - Fast)));
    SetSpeed(Medium);
}

void CTickerSpeedGroup::SetSpeed(int speed)
{
    m_box.SetCurSel((speed < Fast || speed > Slow ? Medium : speed) - Fast);
}
