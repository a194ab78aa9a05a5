#pragma once

#include "platform/toolkit/core/XtDefs.h"

#include <optional>
#include <span>

// No notice lies over a visible window with this extended style: the user orders there, or follows his orders.
constexpr DWORD WS_EX_KEEPSCLEAR = 0x10000000;

// The lower right corner for a pop-up that covers none of the others: up from the corner of the area, then to the left
// of one after the other. None when there is no room.
std::optional<CPoint> PlacePopup(CSize size, const CRect& area, std::span<const CRect> shown);

CRect GetPlaceInUse(); // of the window with the keyboard
// Where there is no room: the corner, or its present place, that hides least of them and of the window in use.
CRect FindFreestPlace(const CWnd& window, CSize size, const CRect& area, const std::vector<CRect>& kept);

std::vector<CRect> ListKeptClear(
    const CWnd* except = nullptr); // those windows, and the dialogs that wait for an answer
std::vector<CRect> ListPopups(const CWnd& except); // notices, menus and lists
void HideNotices(bool areHidden); // as long as the program hides; those that come meanwhile wait, too
bool AreNoticesHidden();
// One that comes by itself moves off the others, as long as there is room elsewhere, if need be for a lower one.
void GiveWay(CWnd& window, const std::vector<CRect>& others);
void SetDialogOwner(CWnd& dialog, CWnd& owner); // it stays when the old one goes
// One that was closed opens where it is asked for: its place is kept on that monitor only.
void BringDialogTo(CWnd& dialog, CWnd* frame);
