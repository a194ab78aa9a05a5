#pragma once

class CWnd;
struct CMatchReportShowItem;

// Leads to the reports of the customer, in the main frame around the window.
void OpenCustomerPage(const CWnd& window, const CMatchReportShowItem& item);
