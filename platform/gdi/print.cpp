/*
 * Runs a print job through the state kept in the device context. The calls go in order:
 * CreatePrinterDC, StartDoc, then StartPage and EndPage for each page, and EndDoc or AbortDoc at
 * the end. A call out of order returns 0 and changes nothing.
 */
#include "platform/gdi/context.h"

// Printer contexts: each page is a surface in the printer's resolution, which exists from StartPage to EndPage.

BOOL CDC::CreatePrinterDC(const PrinterSettings& settings)
{
    auto page = GetPrinterBackend().GetPage(settings);
    if (m_hDC || page.dotsPerInch <= 0)
        return FALSE;
    DeviceContextOptions options;
    options.printer = page;
    auto context = std::make_unique<DeviceContext>(options);
    context->print.settings = settings;
    return Attach(context.release());
}

int CDC::StartDoc(const char* title)
{
    if (!IsPrinting() || m_hDC->print.job)
        return 0;
    m_hDC->print.job = GetPrinterBackend().StartJob(m_hDC->print.settings, title);
    return m_hDC->print.job ? 1 : 0;
}

int CDC::StartPage()
{
    if (!m_hDC || !m_hDC->print.job || m_hDC->print.page)
        return 0;
    CSize size = m_hDC->options.printer.printable;
    auto page = std::make_unique<Surface>(size.cx, size.cy);
    // Fills all rows in one run from the first, which relies on their lying in memory without
    // gaps.
    std::fill_n(page->Row(0), static_cast<std::size_t>(size.cx) * static_cast<std::size_t>(size.cy),
        ToPixel(RGB(255, 255, 255)));
    m_hDC->SetPage(std::move(page));
    return 1;
}

int CDC::EndPage()
{
    if (!m_hDC || !m_hDC->print.job || !m_hDC->print.page)
        return 0;
    // The job reads the page here, so it is dropped only afterwards, even when adding failed.
    bool isPrinted = m_hDC->print.job->AddPage(*m_hDC->print.page);
    m_hDC->SetPage(nullptr);
    return isPrinted ? 1 : 0;
}

int CDC::EndDoc()
{
    if (!m_hDC || !m_hDC->print.job)
        return 0;
    // A page still open is discarded, not printed.
    m_hDC->SetPage(nullptr);
    // Moving the job out leaves the context ready for another StartDoc, whatever Finish returns.
    auto job = std::move(m_hDC->print.job);
    return job->Finish() ? 1 : 0;
}

int CDC::AbortDoc()
{
    if (!m_hDC || !m_hDC->print.job)
        return 0;
    m_hDC->SetPage(nullptr);
    m_hDC->print.job.reset();
    return 1;
}
