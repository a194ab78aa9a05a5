#pragma once

#include "libs/orders/Order.h"

#include <optional>

// A report in the user's words.
struct ReportContent {
    CString title; // what happened
    CString order; // account and order number
    CString detail;
};

inline bool HasFailed(const COrder& report)
{
    return report.m_dwOFT & OFT_FAILED;
}
bool IsUnexpected(const COrder& report); // the user believes it done

CString GetTimeLine(const COrder& report); // of a former day with its date; empty when the report tells no time
std::optional<ReportContent> GetReportContent(const COrder& report); // none for an unknown market

enum class ReportType { Unknown, Order, Fill };

// How a report of this kind and side is marked.
struct ReportLook {
    ReportType type = ReportType::Unknown;
    UINT icon = 0;
    COLORREF title = RGB(0, 0, 0);
    COLORREF background = RGB(255, 255, 255);
};

constexpr UINT DeleteMarkIcon = 26127;

ReportLook GetReportLook(const COrder& report);
