/*
 * Asks Qt about printers and hands finished PDF files to CUPS. The three questions share one lock;
 * handing over doesn't take it. CUPS is loaded at the first hand-over, so the program also starts
 * without it.
 */
#include "platform/qt/printserver.h"

#include "platform/qt/application.h"

#include <QFile>
#include <QPrinter>
#include <QPrinterInfo>

#include <dlfcn.h>
#include <mutex>

namespace {

std::mutex theQuestionLock; // Qt's part asks for one thing at a time

}

PrinterSheet AskForSheet(const CString& printer)
{
    std::lock_guard lock(theQuestionLock);
    auto info = printer.IsEmpty() ? QPrinterInfo::defaultPrinter() : QPrinterInfo::printerInfo(ToQt(printer));
    if (info.isNull())
        return {};
    // Returns the name that was found, so a caller who asked with an empty one learns which
    // printer is the default.
    return { FromQt(info.printerName()), QPrinter(info, QPrinter::HighResolution).pageLayout() };
}

std::vector<CString> AskForPrinters()
{
    std::lock_guard lock(theQuestionLock);
    std::vector<CString> names;
    for (auto& name : QPrinterInfo::availablePrinterNames())
        names.push_back(FromQt(name));
    return names;
}

CString AskForDefaultPrinter()
{
    std::lock_guard lock(theQuestionLock);
    return FromQt(QPrinterInfo::defaultPrinterName());
}

bool HandToPrinter(const CString& printer, const PrintedFile& file)
{
    struct Option {
        const char *name, *value;
    };
    using PrintFile = int(const char* printer, const char* file, const char* title, int count, const Option* options);
    // Looked up once: if the library or function is missing, this stays null and each hand-over
    // fails.
    static auto* print = [] {
        auto* spooler = dlopen("libcups.so.2", RTLD_LAZY); // the display's printers are its own
        return reinterpret_cast<PrintFile*>(spooler ? dlsym(spooler, "cupsPrintFile") : nullptr);
    }();
    // Must outlive the options, which point into it. A count of 0 becomes "1".
    auto copies = std::to_string(std::max(1, file.copies));
    Option options[] { { "copies", copies.c_str() }, { "Collate", file.collates ? "True" : "False" } };
    // The result is the job's number, or 0 on failure.
    bool isTaken = print && print(printer, file.path, file.title, std::ssize(options), options) > 0;
    QFile::remove(ToQt(file.path));
    return isTaken;
}
