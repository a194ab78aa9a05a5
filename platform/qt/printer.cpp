#include "platform/backend/printer.h"

#include "platform/qt/application.h"

#include <QFile>
#include <QPainter>
#include <QPrinter>
#include <QPrinterInfo>

#include <cstdio>

namespace {

// Pages are pictures: twice as fine, each would take over a second to pack, while quotes wait.
constexpr int DotsPerInch = 300;

std::unique_ptr<QPrinter> MakePrinter(const PrinterSettings& settings)
{
    EnsureApplication();
    std::unique_ptr<QPrinter> printer;
    if (settings.file.IsEmpty()) {
        auto info = settings.printer.IsEmpty() ? QPrinterInfo::defaultPrinter()
                                               : QPrinterInfo::printerInfo(ToQt(settings.printer));
        if (info.isNull())
            return nullptr;
        printer = std::make_unique<QPrinter>(info, QPrinter::HighResolution);
    } else {
        printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        printer->setOutputFormat(QPrinter::PdfFormat);
        printer->setPageSize(QPageSize(QPageSize::A4));
    }
    printer->setResolution(DotsPerInch);
    printer->setPageOrientation(settings.isLandscape ? QPageLayout::Landscape : QPageLayout::Portrait);
    printer->setCopyCount(std::max(1, settings.copies));
    printer->setCollateCopies(settings.collates);
    return printer;
}

class QtPrintJob : public PrintJob {
public:
    QtPrintJob(std::unique_ptr<QPrinter> printer, const CString& file)
        : m_printer(std::move(printer))
        , m_file(ToQt(file))
    {
    }

    ~QtPrintJob() override
    {
        if (!m_isFinished)
            m_printer->abort();
        if (m_painter.isActive())
            m_painter.end();
        if (!m_isFinished && !m_file.isEmpty())
            QFile::remove(TemporaryFile());
    }

    bool Start()
    {
        if (!m_file.isEmpty())
            m_printer->setOutputFileName(TemporaryFile());
        return m_painter.begin(m_printer.get());
    }

    bool AddPage(const Surface& printable) override
    {
        if (m_hasPage && !m_printer->newPage())
            return false;
        m_hasPage = true;
        m_painter.setRenderHint(QPainter::LosslessImageRendering);
        m_painter.drawImage(QRect(0, 0, printable.DeviceWidth(), printable.DeviceHeight()), ViewSurface(printable));
        return m_printer->printerState() != QPrinter::Error;
    }

    bool Finish() override
    {
        m_isFinished = m_painter.end() && m_printer->printerState() != QPrinter::Error;
        if (m_isFinished && !m_file.isEmpty())
            m_isFinished
                = std::rename(QFile::encodeName(TemporaryFile()).constData(), QFile::encodeName(m_file).constData())
                == 0;
        return m_isFinished;
    }

private:
    // The old file stays until the new one is whole.
    QString TemporaryFile() const { return m_file + ".new"; }

    std::unique_ptr<QPrinter> m_printer;
    QPainter m_painter;
    QString m_file;
    bool m_hasPage = false;
    bool m_isFinished = false;
};

class QtPrinters : public PrinterBackend {
public:
    std::vector<CString> GetPrinters() override
    {
        EnsureApplication();
        std::vector<CString> names;
        for (auto& name : QPrinterInfo::availablePrinterNames())
            names.push_back(FromQt(name));
        return names;
    }

    CString GetDefaultPrinter() override
    {
        EnsureApplication();
        return FromQt(QPrinterInfo::defaultPrinterName());
    }

    PrinterPage GetPage(const PrinterSettings& settings) override
    {
        auto printer = MakePrinter(settings);
        if (!printer)
            return {};
        auto layout = printer->pageLayout();
        auto paper = layout.fullRectPixels(DotsPerInch);
        auto inner = layout.paintRectPixels(DotsPerInch);
        return { DotsPerInch, { paper.width(), paper.height() }, { inner.x(), inner.y() },
            { inner.width(), inner.height() } };
    }

    std::unique_ptr<PrintJob> StartJob(const PrinterSettings& settings, const CString& title) override
    {
        auto printer = MakePrinter(settings);
        if (!printer)
            return nullptr;
        printer->setDocName(ToQt(title));
        auto job = std::make_unique<QtPrintJob>(std::move(printer), settings.file);
        return job->Start() ? std::move(job) : nullptr;
    }
};

}

PrinterBackend& GetPrinterBackend()
{
    static QtPrinters printers;
    return printers;
}
