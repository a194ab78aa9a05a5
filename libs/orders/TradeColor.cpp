/*
 * Keeps a table of colors by number: the constructor fills it with white and a few defaults,
 * SetColor overwrites single entries from XML, and the free GetColor reads the table that CDealMgr
 * holds.
 */
#include "libs/orders/TradeColor.h"

#include "libs/orders/DealMgr.h"
#include "platform/xml/dom.h"

namespace {

constexpr COLORREF White = RGB(255, 255, 255);

}

CTradeColor::CTradeColor()
{
    m_colors.fill(White);
    m_colors[QotColorBuy] = RGB(208, 0, 0);
    m_colors[QotColorSell] = RGB(0, 128, 0);
    m_colors[QotColorOther] = RGB(0, 0, 0);
    m_colors[QotColorBuyBase] = RGB(255, 228, 228);
    m_colors[QotColorSellBase] = RGB(226, 244, 226);
}

BOOL CTradeColor::SetColor(const CString& xml)
{
    XmlDocument document;
    if (!document.LoadText(xml))
        return FALSE;
    for (auto& color : document.SelectNodes("//color")) {
        int index = color.GetAttributeInt("ID", -1);
        BYTE red, green, blue;
        // Takes only a number from 0 to 66 with three parsed parts; a missing ID gives -1 and
        // leaves the table as it was.
        if (index >= 0 && index < QotColorCount
            && sscanf(color.GetAttribute("Value"), "%hhu,%hhu,%hhu", &red, &green, &blue) == 3)
            m_colors[index] = RGB(red, green, blue);
    }
    return TRUE;
}

COLORREF CTradeColor::GetColor(int index) const
{
    return index >= 0 && index < QotColorCount ? m_colors[index] : White;
}

COLORREF GetColor(ColorIndexQot index)
{
    return CDealMgr::oColor.GetColor(index);
}
