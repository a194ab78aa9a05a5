#pragma once

#include "platform/backend/surface.h"
#include "platform/text/string.h"

#include <memory>
#include <vector>

// Paper. Pages are drawn by gdi/ as pictures in the printer's resolution. Implemented in qt/.

struct PrinterSettings {
    CString printer; // empty: the default one
    CString file; // when not empty: a PDF file in place of paper
    bool isLandscape = false;
    int copies = 1;
    bool collates = true;
};

// In dots.
struct PrinterPage {
    int dotsPerInch = 0;
    CSize paper;
    CSize margin; // left and top, where the printer cannot draw
    CSize printable;
};

class PrintJob {
public:
    // Without Finish the job is cancelled.
    virtual ~PrintJob() = default;
    virtual bool AddPage(const Surface& printable) = 0;
    virtual bool Finish() = 0;
};

class PrinterBackend {
public:
    virtual ~PrinterBackend() = default;
    virtual std::vector<CString> GetPrinters() = 0;
    virtual CString GetDefaultPrinter() = 0; // empty: none
    // No resolution when there is no such printer.
    virtual PrinterPage GetPage(const PrinterSettings& settings) = 0;
    virtual std::unique_ptr<PrintJob> StartJob(const PrinterSettings& settings, const CString& title) = 0;
};

PrinterBackend& GetPrinterBackend();
