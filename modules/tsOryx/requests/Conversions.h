#pragma once

#include "modules/tsOryx/requests/ParserEngine.h"

// What the tables of replies turn texts into. Each gets the attribute that the table names; some look at others, which
// their comment tells.

namespace oryx {

std::optional<CString> SideNumber(std::string_view text, const ReplyRow& row); // 1 to 6
std::optional<CString> ConditionNumber(std::string_view text, const ReplyRow& row); // 0 to 2, 99
std::optional<CString> SessionNumber(std::string_view text, const ReplyRow& row); // 0, 1, 999
std::optional<CString> ProductNumber(std::string_view text, const ReplyRow& row); // FS, PT, BD: 1 to 3
std::optional<CString> YesNumber(std::string_view text, const ReplyRow& row); // "1" for Y, else "0"
std::optional<CString> ZeroWhenEmpty(std::string_view text, const ReplyRow& row);
std::optional<CString> AlwaysZero(std::string_view text, const ReplyRow& row);

// Moments: "yyyymmdd hhmmss", with milliseconds or without. What can't be read is left out.
std::optional<CString> DateOf(std::string_view text, const ReplyRow& row);
std::optional<CString> TimeOf(std::string_view text, const ReplyRow& row);
std::optional<CString> ExactDateOf(
    std::string_view text, const ReplyRow& row); // these three also read a time without a date
std::optional<CString> ExactTimeOf(std::string_view text, const ReplyRow& row);
std::optional<CString> MillisecondsOf(std::string_view text, const ReplyRow& row); // "hhmmss.mmm"
std::optional<CString> TimeOrText(std::string_view text, const ReplyRow& row); // what isn't a moment stays as it is
std::optional<CString> TimeOrDigits(std::string_view text, const ReplyRow& row); // or gives its first six digits
std::optional<CString> ClockTime(std::string_view text, const ReplyRow& row); // "hhmmssmmm": the first six digits
std::optional<CString> ClockMilliseconds(std::string_view text, const ReplyRow& row);

// States of orders.
std::optional<CString> FailureFlag(std::string_view state, const ReplyRow& row);
std::optional<CString> ConditionalFlag(
    std::string_view state, const ReplyRow& row); // of a conditional order: "0" while it lives
std::optional<CString> SlicedFlag(std::string_view state, const ReplyRow& row); // of a time-sliced order
std::optional<CString> ReachFlag(std::string_view type, const ReplyRow& row); // whether a condition was met
std::optional<CString> EventAction(std::string_view text, const ReplyRow& row);
std::optional<CString> SlicedAction(std::string_view text, const ReplyRow& row);
std::optional<CString> OrderKind(
    std::string_view type, const ReplyRow& row); // "1" for a pre-order; IsPreOrder when there's no Type
std::optional<CString> Permissions(std::string_view canCancel, const ReplyRow& row); // CanModify, CanHigh: 1, 2, 4
std::optional<CString> StandingPermissions(
    std::string_view canCancel, const ReplyRow& row); // CanExecute, CanSuspend: 1, 2, 4

// How an order was answered.
bool IsSuccess(std::string_view code); // empty, or zeros only
std::optional<CString> SuccessFlag(std::string_view code, const ReplyRow& row);
std::optional<CString> RowStatus(
    std::string_view errCode, const ReplyRow& row); // ErrMsg: "8200" for a refused row, else "0"

// Quantities. An order's row counts units in the board-lot and fixed-price sessions; records count shares.
CString InShares(std::string_view quantity, std::string_view tradeType, std::string_view stockId);
std::optional<CString> Shares(std::string_view quantity, const ReplyRow& row); // TT, StockID, as the next two
std::optional<CString> ReducedShares(std::string_view original, const ReplyRow& row); // Qnext, Qcurrent, State
std::optional<CString> OpenShares(std::string_view current, const ReplyRow& row); // Qmatched
std::optional<CString> ReducedQuantity(std::string_view original, const ReplyRow& row); // the same without units
std::optional<CString> OpenQuantity(std::string_view current, const ReplyRow& row); // Qmatched
std::optional<CString> WholeNumber(std::string_view text, const ReplyRow& row);
std::optional<CString> Amount(std::string_view price, const ReplyRow& row); // Qmatched

// Orders of rows.
int CompareCreateTime(XmlElement a, XmlElement b);
int CompareMatchTime(XmlElement a, XmlElement b); // TDate first; the time may repeat it
int CompareStockId(XmlElement a, XmlElement b);
int CompareProduct(XmlElement a, XmlElement b); // futures before options, each by CommID

}
