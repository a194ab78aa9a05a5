/*
 * Turns one field of a symbol's odd-lot quote into a cell with text, colour and, where it applies,
 * a mark or direction. ReadOddLotValue formats the field once and then chooses by field: odd-lot
 * prices go on to ReadOddLotPrice, which adds the mark, and the board-lot price goes to
 * QuoteCells. Nothing is kept between calls, so each one reads the key afresh.
 */
#include "panes/tick/quotes/OddLotCells.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/quotes/QuoteCells.h"
#include "panes/tick/tables/TableColors.h"

using namespace market;

static MarkedCell ReadOddLotPrice(CStockKey& key, int field)
{
    MarkedCell cell { QuotePriceCell(key, field, PriceLimits::OfOddLots(key)) };
    int price = key.GetField(field);
    char deferral = GetDeferralMark(key.GetField(FieldOddLotDeferral));
    // A trial price carries the deferral mark alone, as the next test lets only the last price
    // reach the states below.
    if (field == FieldOddLotTrialPrice && key.HasPrice(price))
        cell.mark = deferral;
    if (field != FieldOddLotPrice || !key.HasPrice(price))
        return cell;
    // The order decides: closed hides a suspension, and either hides a deferral. Only when none
    // applies does the previous price count, so 1000 after 995 gets MarkedCell::Rising.
    if (key.GetField(FieldOddLotState) == StateClosed)
        cell.mark = 's';
    else if (key.GetField(FieldOddLotState) == StateSuspended)
        cell = { cell.value, '!', ColorSuspended };
    else if (deferral)
        cell = { cell.value, '*', ColorTrialMark };
    else
        cell.mark = GetTickMark(price, key.GetField(FieldOddLotPreviousPrice));
    return cell;
}

MarkedCell ReadOddLotValue(CStockKey& key, const CColorSet& colors, int field)
{
    constexpr int WithoutSign = 1;
    MarkedCell cell { { .color = table_color::Label, .field = field } };
    int value = key.GetFieldString(field, cell.value.text, field == FieldOddLotChange ? WithoutSign : 0);
    // INT_MIN means there is no value, so it must not count as a fall.
    int sign = value == INT_MIN ? 0 : (value > 0) - (value < 0);
    switch (field) {
    case FieldPrice:
        return QuoteCells(key, colors).GetFieldValue(field);
    case FieldOddLotPrice:
    case FieldOddLotTrialPrice:
    case FieldOddLotHigh:
    case FieldOddLotLow:
    case FieldOddLotReference:
        return ReadOddLotPrice(key, field);
    case FieldOddLotLastVolume:
    case FieldOddLotTrialVolume:
        cell.value.color
            = GetSideColor(key.GetField(field == FieldOddLotLastVolume ? FieldOddLotSide : FieldOddLotTrialSide));
        break;
    case FieldOddLotVolume:
        cell.value.color = ColorValue;
        break;
    case FieldOddLotDifference:
        // The plus is added only where the formatted text lacks one.
        if (sign > 0 && cell.value.text.Find('+') < 0)
            cell.value.text.Insert(0, "+");
        break;
    case FieldOddLotChange:
        // The direction goes into the cell as well, and the fall through gives the change the same
        // colouring as its ratio.
        cell.change = sign;
        [[fallthrough]];
    case FieldOddLotChangeRatio:
        if (sign != 0)
            cell.value.color = GetDirectionColor(sign);
        break;
    }
    return cell;
}
