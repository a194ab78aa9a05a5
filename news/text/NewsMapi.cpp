/*
 * Mails a news: the message first writes the page to a file of its own, then a mail program is
 * started with the subject and that file. A dialog stands until the program ends or the wait is
 * over, and the exit code then tells whether the message was taken. All messages share one private
 * folder, made with the first file and deleted on a quick exit.
 */
#include "news/text/NewsMapi.h"

#include "libs/program/Common.h"
#include "news/text/NewsArticle.h"
#include "platform/dlg/dialog.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sys/process.h"

namespace {

constexpr UINT MailDialog = 245, MailFailedText = 47357;
constexpr const char* MailProgram = "xdg-email";
constexpr DWORD StillRunning = 259;

// The mail program may read the files long after the message was sent, so they stay until the program ends.
class MailFolder {
public:
    static MailFolder& Get()
    {
        // Never freed, so the exit handler that the constructor registers can still read the path.
        static auto& folder = *new MailFolder;
        return folder;
    }
    CString AddFile(const CString& content)
    {
        if (m_path.IsEmpty())
            m_path = CreatePrivateFolder();
        auto folder = m_path + FormatText("/%d", ++m_count);
        auto file = folder + "/news.htm";
        // Without a private folder the path would be "/1", so the test must come before anything
        // is created.
        return !m_path.IsEmpty() && CreateFolder(folder) && WriteWholeFile(file, content) ? file : CString();
    }

private:
    MailFolder()
    {
        std::at_quick_exit([] {
            if (!Get().m_path.IsEmpty())
                DeleteFolder(Get().m_path);
        });
    }

    CString m_path;
    int m_count = 0;
};

// Says that the mail program is starting, until that has handed the message on.
class CMailDlg : public CDialog {
public:
    CMailDlg(HANDLE process, CWnd* parent)
        : CDialog(MailDialog, parent)
        , m_process(process)
    {
    }

protected:
    BOOL OnInitDialog() override
    {
        constexpr UINT PeriodMs = 50;
        CDialog::OnInitDialog();
        SetTimer(1, PeriodMs, nullptr);
        return TRUE;
    }

private:
    // Some mail programs run on as the one that was started.
    void OnTimer(UINT_PTR)
    {
        // 60 periods of 50 ms end the dialog after about 3 seconds.
        constexpr int LongestWait = 60; // periods
        DWORD code = StillRunning;
        if (++m_periods >= LongestWait || !GetExitCodeProcess(m_process, &code) || code != StillRunning)
            EndDialog(IDOK);
    }

    HANDLE m_process;
    int m_periods = 0;

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CMailDlg, CDialog)
ON_WM_TIMER()
END_MESSAGE_MAP()

}

QoNewsMapiMessage::QoNewsMapiMessage(const NewsArticle& news)
    : m_subject(news.title)
{
    m_file = MailFolder::Get().AddFile(news.MakePage());
}

bool QoNewsMapi::SendMail(CWnd* parent, const QoNewsMapiMessage& message)
{
    auto process = message.GetFile().IsEmpty()
        ? nullptr
        : StartProcess(MailProgram, { "--utf8", "--subject", message.GetSubject(), "--attach", message.GetFile() });
    if (!process)
        return false;
    CMailDlg dialog(process, parent);
    qoDoModal(&dialog);
    DWORD code = 0;
    // A program that still runs after the wait counts as a success, like one that ended with 0.
    bool isTaken = GetExitCodeProcess(process, &code) && (code == 0 || code == StillRunning);
    CloseHandle(process);
    return isTaken;
}

void SendNewsByMail(CWnd* parent, const NewsArticle& news)
{
    // The parent may be destroyed while the dialog handles messages.
    WindowGuard alive(parent);
    if (!QoNewsMapi::SendMail(parent, QoNewsMapiMessage(news)) && alive)
        qoShowMessage(parent, MailFailedText, MB_ICONEXCLAMATION);
}
