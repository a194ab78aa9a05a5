/*
 * Prints by drawing each page as a picture into a PDF, which either stays as the file the settings
 * name or is made in the runtime folder and handed to a printer. Questions to the print server go
 * through AskAside, and an empty value stands in for an answer that doesn't come. GetPage stores
 * the sheet it learns under the printer's name, and StartJob builds on it, so a printer has to be
 * measured before a job can start for it.
 */
#include "platform/backend/printer.h"

#include "platform/file/path.h"
#include "platform/qt/application.h"
#include "platform/qt/printserver.h"
#include "platform/text/format.h"
#include "platform/text/time.h"
#include "platform/win/aside.h"

#include <QPainter>
#include <QPdfWriter>
#include <QSaveFile>

#include <map>

namespace {

// Pages are pictures: twice as fine, each would take over a second to pack, while quotes wait.
constexpr int DotsPerInch = 300;

// Writes a PDF file. A printer gets it when it is whole.
class QtPrintJob : public PrintJob {
public:
    QtPrintJob(const QPageLayout& sheet, const CString& printer, const PrintedFile& printed)
        : m_printer(printer)
        , m_printed(printed)
        , m_file(ToQt(printed.path))
        , m_writer(&m_file)
    {
        m_writer.setResolution(DotsPerInch);
        m_writer.setPageLayout(sheet);
        m_writer.setTitle(ToQt(printed.title));
    }

    ~QtPrintJob() override
    {
        // A job dropped before Finish ends its painter here, while the writer still exists. The
        // QSaveFile was never committed, so it discards what was written.
        if (m_painter.isActive())
            m_painter.end();
    }

    // The file must be open first, as beginning to paint already writes to it.
    bool Start() { return m_file.open(QIODevice::WriteOnly) && m_painter.begin(&m_writer); }

    bool AddPage(const Surface& printable) override
    {
        // Beginning to paint has opened the first page, so a new one is needed only from the
        // second on.
        if (m_hasPage && !m_writer.newPage())
            return false;
        m_hasPage = true;
        // Without this hint Qt may store the pictures as JPEG, which blurs text.
        m_painter.setRenderHint(QPainter::LosslessImageRendering);
        m_painter.drawImage(QRect(0, 0, printable.DeviceWidth(), printable.DeviceHeight()), ViewSurface(printable));
        return m_file.error() == QFileDevice::NoError;
    }

    bool Finish() override
    {
        constexpr DWORD EndWaitsMs = 10'000;
        // Ending the painter writes the rest of the PDF, so it must come before the commit, which
        // puts the file in its place.
        if (!m_painter.end() || !m_file.commit())
            return false;
        // Holds copies, so the call needs nothing of this job while it runs.
        auto hand = [printer = m_printer, printed = m_printed] { return HandToPrinter(printer, printed); };
        // Without a printer the file itself was the goal. No answer from AskAside counts as
        // failure.
        return m_printer.IsEmpty() || AskAside(hand, INFINITE, EndWaitsMs).value_or(false);
    }

private:
    CString m_printer;
    PrintedFile m_printed;
    // The writer points to the file and the painter to the writer, so this order matters:
    // destruction runs backwards.
    QSaveFile m_file;
    QPdfWriter m_writer;
    QPainter m_painter;
    bool m_hasPage = false;
};

class QtPrinters : public PrinterBackend {
public:
    std::vector<CString> GetPrinters() override
    {
        EnsureApplication();
        return AskAside(AskForPrinters).value_or(std::vector<CString>());
    }

    CString GetDefaultPrinter() override
    {
        EnsureApplication();
        return AskAside(AskForDefaultPrinter).value_or(CString());
    }

    PrinterPage GetPage(const PrinterSettings& settings) override
    {
        EnsureApplication();
        if (settings.file.IsEmpty()) {
            auto ask = [printer = settings.printer] { return AskForSheet(printer); };
            // A failed question also replaces the older sheet, whose layout then is invalid, and
            // the page comes out empty.
            m_sheets[settings.printer] = AskAside(ask).value_or(PrinterSheet());
        }
        auto layout = GetLayout(settings);
        if (!layout.isValid())
            return {};
        auto paper = layout.fullRectPixels(DotsPerInch);
        auto inner = layout.paintRectPixels(DotsPerInch);
        return { DotsPerInch, { paper.width(), paper.height() }, { inner.x(), inner.y() },
            { inner.width(), inner.height() } };
    }

    std::unique_ptr<PrintJob> StartJob(const PrinterSettings& settings, const CString& title) override
    {
        auto layout = GetLayout(settings);
        auto folder = GetRuntimeFolder(); // a page may show accounts
        if (!layout.isValid() || (settings.file.IsEmpty() && folder.IsEmpty()))
            return nullptr;
        PrintedFile printed { settings.file, title, settings.copies, settings.collates };
        if (printed.path.IsEmpty())
            printed.path = folder + FormatText("/%u-page.pdf", GetTickCount());
        // The name found when the sheet was measured, so for the default printer the job goes
        // where its layout came from. Empty means that the PDF stays a file.
        auto printer = settings.file.IsEmpty() ? m_sheets[settings.printer].printer : CString();
        auto job = std::make_unique<QtPrintJob>(layout, printer, printed);
        return job->Start() ? std::move(job) : nullptr;
    }

private:
    QPageLayout GetLayout(const PrinterSettings& settings)
    {
        // About 42 pixels at 300 dots per inch: 10 / 72 * 300.
        constexpr qreal MarginPoints = 10;
        auto layout = settings.file.IsEmpty()
            ? m_sheets[settings.printer].layout
            : QPageLayout(QPageSize(QPageSize::A4), QPageLayout::Portrait, QMarginsF() + MarginPoints);
        layout.setOrientation(settings.isLandscape ? QPageLayout::Landscape : QPageLayout::Portrait);
        return layout;
    }

    std::map<CString, PrinterSheet> m_sheets; // as pages were measured for them
};

}

PrinterBackend& GetPrinterBackend()
{
    static QtPrinters printers;
    return printers;
}
