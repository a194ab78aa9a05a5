/*
 * Fills a report in a dialog with rows of name, value and advice about the machine, the system and
 * the connections, each kind on its own background. OnInitDialog creates the report and its
 * columns, has the two Add methods append their records, and populates the report last. The row
 * for the speed test carries a link, whose click comes back to OnSpeedTest.
 */
#include "ui/EnvironmentalTesting.h"

#include "libs/login/QOSProxy.h"
#include "libs/web/QocUtil.h"
#include "platform/file/registry.h"
#include "platform/sys/monitor.h"
#include "platform/sys/shell.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "services/LoginControl.h"
#include "services/MgrMsg.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "shell/DesktopBrowser.h"
#include "util/DialogParts.h"

namespace {

constexpr UINT TemplateId = 9763, ReportId = 1152;
constexpr COLORREF HardwareRow = RGB(250, 200, 200), SystemRow = RGB(200, 250, 200), NetworkRow = RGB(200, 200, 250);

// Text ids. A name without a number follows the one before it, so inserting one shifts those up to
// the next number given: AdviceTitle is 47823 and SecondReportServerName 47850.
enum Text : UINT {
    SystemAdvice = 46506,
    ItemTitle = 47821,
    ValueTitle,
    AdviceTitle,
    SpeedTestAddress,
    SystemName,
    ProcessorName = 47827,
    MemoryName,
    ScreenName,
    ColorDepthName,
    FirstQuoteServerName = 47833,
    SecondQuoteServerName,
    FirstReportServerName,
    AddressName,
    ProcessorAdvice,
    NotLoggedInText,
    MemoryAdvice,
    ScreenAdvice = 47841,
    SpeedTestText = 47845,
    ColorDepthAdvice = 47847,
    DatabaseName,
    WebServerName,
    SecondReportServerName,
    ThirdReportServerName = 47861,
};

class CEnvTestingRecord : public CXTPReportRecord {
public:
    CEnvTestingRecord(COLORREF color, UINT name, const CString& value, UINT advice = 0)
        : m_color(color)
    {
        AddItem(new CXTPReportRecordItemText(GetString(name)));
        auto* item = AddItem(new CXTPReportRecordItemText(value));
        // The link spans the whole value, from 0 for its length.
        if (name == SpeedTestText)
            item->AddHyperlink(new CXTPReportHyperlink(0, value.GetLength()));
        AddItem(new CXTPReportRecordItemText(advice ? GetString(advice) : CString()));
    }

    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS*, XTP_REPORTRECORDITEM_METRICS* metrics) override
    {
        metrics->background = m_color;
    }

private:
    COLORREF m_color;
};

CString ReadMachineText(const char* path, const char* name)
{
    CRegKey key;
    // A key that can't be opened leaves the value blank.
    return key.Open(HKEY_LOCAL_MACHINE, path) ? key.GetString(name) : CString();
}

}

BEGIN_MESSAGE_MAP(CEnvironmentalTesting, CDialog)
ON_NOTIFY(XTP_NM_REPORT_HYPERLINK, ReportId, OnSpeedTest)
END_MESSAGE_MAP()

CEnvironmentalTesting::CEnvironmentalTesting(CWnd* parent)
    : CDialog(TemplateId, parent)
{
}

BOOL CEnvironmentalTesting::OnInitDialog()
{
    constexpr int ButtonRoom = 50, NameWidth = 100, AdviceWidth = 300;
    CDialog::OnInitDialog();
    SetProgramIcon(*this);
    CXTPClientRect place(this);
    place.bottom -= ButtonRoom;
    m_report.Create(this, ReportId, place);
    auto column = [](int index, UINT title, int width) {
        return ZoltFieldReport { RUNTIME_CLASS(CQotReportCol), index, title, width, -1, false };
    };
    // The value column takes what the others leave: in a client 700 wide, 700 - 100 - 300 - 2 =
    // 298.
    ZoltFieldReport columns[] = { column(0, ItemTitle, NameWidth),
        column(1, ValueTitle, place.Width() - NameWidth - AdviceWidth - 2), column(2, AdviceTitle, AdviceWidth) };
    CCustomReportHeader::InitHeader(&m_report, columns);
    AddMachineRows();
    AddConnectionRows();
    m_report.Populate();
    return TRUE;
}

void CEnvironmentalTesting::AddMachineRows()
{
    CMonitor monitors;
    // The size is that of the monitor nearest to this dialog, not necessarily the primary one.
    auto screen = monitors.GetAt(monitors.FindNearest(CXTPWindowRect(this))).bounds;
    auto add = [this](auto... parts) { m_report.AddRecord(new CEnvTestingRecord(parts...)); };
    add(HardwareRow, ProcessorName,
        ReadMachineText("HARDWARE\\DESCRIPTION\\System\\CentralProcessor\\0", "ProcessorNameString"), ProcessorAdvice);
    add(HardwareRow, MemoryName, FormatText("%d MB", GetMemoryStatus().totalMB), MemoryAdvice);
    add(HardwareRow, ScreenName, FormatText("%d * %d", screen.Width(), screen.Height()), ScreenAdvice);
    add(HardwareRow, ColorDepthName, std::to_string(CClientDC(this).GetDeviceCaps(BITSPIXEL)), ColorDepthAdvice);
    add(SystemRow, SystemName, ReadMachineText("SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion", "ProductName"),
        SystemAdvice);
}

void CEnvironmentalTesting::AddConnectionRows()
{
    auto add = [this](UINT name, const CString& value) {
        m_report.AddRecord(new CEnvTestingRecord(NetworkRow, name, value));
    };
    // Added without a login, unlike the server values below.
    add(SpeedTestText, GetString(SpeedTestText));
    RwSInfo servers {};
    // QOSGetRwSInfo is asked only after a login; if either fails, every server row shows the text
    // for not being logged in.
    bool isConnected = IsLoggedIn() && QOSGetRwSInfo(&servers);
    // The order must match Names below: four servers, then the report channels as they come.
    std::vector<CString> values { servers.rt, servers.pull, servers.db, servers.web };
    if (auto* reports = GetMgrMsg()) {
        for (auto& [service, channel] : reports->GetChannels())
            values.push_back(channel.address);
    }
    constexpr UINT Names[] = { FirstQuoteServerName, SecondQuoteServerName, DatabaseName, WebServerName,
        FirstReportServerName, SecondReportServerName, ThirdReportServerName };
    // Leaves one value for each name. With two channels there are 6, so a blank is added for the
    // third report server; a fourth channel is dropped.
    values.resize(std::size(Names));
    for (std::size_t i = 0; i < values.size(); ++i)
        add(Names[i], isConnected ? values[i] : GetString(NotLoggedInText));
    // Zeroed, so the row stays blank when no address is written.
    char address[128] = {};
    CQocUtil::GetLocalIP(address, sizeof address);
    add(AddressName, address);
}

void CEnvironmentalTesting::OnSpeedTest(NMHDR*, LRESULT*)
{
    ShowInDesktopBrowser(this, AppValues().ReplaceUrlMacros(GetString(SpeedTestAddress)));
}
