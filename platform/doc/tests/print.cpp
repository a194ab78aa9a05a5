/*
 * Prints a small report into a PDF file and shows it in a preview, with the print dialog replaced
 * by fixed answers. CReport logs each callback and CPrintingApp sets printer and range, so the log
 * tells which pages were really drawn and whether begin and end came in pairs. The fixture puts
 * the view into a frame, which the preview needs because it takes the view's place there.
 */
#include "platform/doc/print.h"
#include "platform/afx.h"
#include "platform/backend/display.h"
#include "platform/doc/app.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

// Three pages, each with its number.
class CReport : public CView {
public:
    DECLARE_DYNCREATE(CReport)

    void OnBeginPrinting(CDC* dc, CPrintInfo* info) override
    {
        m_log += "begin ";
        // Kept for OnPrint, which fills the left half of this area; the preview test looks for
        // that colour.
        m_size = { dc->GetDeviceCaps(HORZRES), dc->GetDeviceCaps(VERTRES) };
        info->SetMaxPage(3);
    }
    void OnPrint(CDC* dc, CPrintInfo* info) override
    {
        m_log += std::to_string(info->m_nCurPage) + " ";
        dc->FillSolidRect(CRect(0, 0, m_size.cx / 2, m_size.cy), RGB(0, 0, 200));
    }
    void OnEndPrinting(CDC*, CPrintInfo*) override { m_log += "end "; }

    std::string m_log;
    CSize m_size;

protected:
    void OnDraw(CDC*) override { }
};
IMPLEMENT_DYNCREATE(CReport, CView)

class CPrintingApp : public CWinApp {
public:
    CPrintingApp()
        : CWinApp("Terminal")
    {
    }
    // Shows nothing. The range of 3 to 9 goes beyond the report's three pages on purpose, so
    // PrintPages has to cut it. The copied settings carry the output file.
    INT_PTR DoPrintDialog(CPrintDialog* dialog) override
    {
        dialog->m_printer = m_printer;
        dialog->m_pd.Flags = PD_PAGENUMS;
        dialog->m_pd.nFromPage = 3;
        dialog->m_pd.nToPage = 9;
        return answer;
    }
    INT_PTR answer = IDOK;
};

class Printing : public testing::Test {
protected:
    Printing()
    {
        ReplaceDisplay(nullptr);
        // The process number keeps test runs at the same time from sharing a file.
        m_app.m_printer.file = CString(
            (std::filesystem::temp_directory_path() / ("print" + std::to_string(getpid()) + ".pdf")).string());
        // With this context the frame makes the view itself, as its first pane.
        CCreateContext context { RUNTIME_CLASS(CReport) };
        m_frame = new CFrameWnd;
        m_frame->Create(nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 600, 500), nullptr, 0, 0, &context);
        m_view = static_cast<CReport*>(m_frame->GetDlgItem(AFX_IDW_PANE_FIRST));
        m_frame->SetActiveView(m_view);
    }
    ~Printing() override
    {
        m_frame->DestroyWindow();
        std::filesystem::remove(m_app.m_printer.file.Std());
    }

    CPrintingApp m_app;
    CFrameWnd* m_frame;
    CReport* m_view;
};

}

TEST_F(Printing, PrintsTheChosenPagesThatExist)
{
    m_view->OnFilePrint();
    EXPECT_EQ(m_view->m_log, "begin 3 end ");
    EXPECT_GT(std::filesystem::file_size(m_app.m_printer.file.Std()), 500u);
    m_view->m_log.clear();
    // After a cancelled dialog not even OnBeginPrinting may run.
    m_app.answer = IDCANCEL;
    m_view->OnFilePrint();
    EXPECT_EQ(m_view->m_log, "");
}

TEST_F(Printing, ThePreviewTakesTheViewsPlaceAndGivesItBack)
{
    ASSERT_TRUE(m_view->DoPrintPreview(0, m_view, RUNTIME_CLASS(CPreviewView), new CPrintPreviewState));
    auto* preview = DYNAMIC_DOWNCAST(CPreviewView, m_frame->GetActiveView());
    ASSERT_TRUE(preview);
    EXPECT_FALSE(m_view->IsWindowVisible());
    // Pages are drawn when painted, and one at a time: page 1 is in the log, 2 and 3 are not.
    preview->UpdateWindow();
    EXPECT_EQ(m_view->m_log, "begin 1 ");
    // Takes x as a part of the page's width: 0.25 lies in the filled half, 0.75 on bare paper.
    auto pixel = [&](double x) {
        CClientDC dc(preview);
        auto page = preview->GetPageRect(0);
        return dc.GetPixel(page.left + static_cast<int>(page.Width() * x), page.CenterPoint().y);
    };
    EXPECT_EQ(pixel(0.25), RGB(0, 0, 200));
    EXPECT_EQ(pixel(0.75), RGB(255, 255, 255));

    preview->SendMessage(WM_VSCROLL, SB_LINEDOWN);
    EXPECT_EQ(preview->GetCurrentPage(), 2u);
    preview->SendMessage(WM_VSCROLL, SB_BOTTOM);
    // One step beyond the last page must stay on page 3.
    preview->SendMessage(WM_VSCROLL, SB_LINEDOWN);
    EXPECT_EQ(preview->GetCurrentPage(), 3u);
    CPoint middle = preview->GetPageRect(0).CenterPoint();
    // The given point is the page's centre, which should end up near the middle of the window.
    preview->SetZoomState(2, &middle);
    CRect client;
    preview->GetClientRect(client);
    EXPECT_NEAR(preview->GetPageRect(0).CenterPoint().y, client.CenterPoint().y, 4);

    preview->SendMessage(WM_COMMAND, AFX_ID_PREVIEW_CLOSE);
    // Pages 2 and 3 were current but not painted, so neither was drawn.
    EXPECT_EQ(m_view->m_log, "begin 1 end ");
    EXPECT_TRUE(m_view->IsWindowVisible());
    EXPECT_EQ(m_frame->GetActiveView(), m_view);
}

TEST_F(Printing, ThePreviewEndsWithTheViewThatItShows)
{
    ASSERT_TRUE(m_view->DoPrintPreview(0, m_view, RUNTIME_CLASS(CPreviewView), new CPrintPreviewState));
    // The guard tells that the preview is gone without using a pointer to it.
    WindowGuard preview(m_frame->GetActiveView());
    m_view->DestroyWindow();
    EXPECT_FALSE(preview);
    EXPECT_EQ(m_frame->GetActiveView(), nullptr);
}
