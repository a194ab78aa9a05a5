#pragma once

#include "platform/backend/printer.h"

#include <QPageLayout>

// The print server may be slow or far away, so each of these may take long: none is for the user-interface thread.

struct PrinterSheet {
    CString printer; // empty: there is none
    QPageLayout layout;
};
PrinterSheet AskForSheet(const CString& printer); // of the default one when empty

std::vector<CString> AskForPrinters();
CString AskForDefaultPrinter();

struct PrintedFile {
    CString path, title;
    int copies = 1;
    bool collates = true;
};
// Takes the file away, also when it fails.
bool HandToPrinter(const CString& printer, const PrintedFile& file);
