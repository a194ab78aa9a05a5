#pragma once

#include "platform/afx.h"

struct NewsArticle;

// A message for the user's mail program, where he chooses who gets it. The news goes with it as a page.
class QoNewsMapiMessage {
public:
    explicit QoNewsMapiMessage(const NewsArticle& news);

    const CString& GetSubject() const { return m_subject; }
    const CString& GetFile() const { return m_file; } // empty: it could not be written

private:
    CString m_subject;
    CString m_file;
};

class QoNewsMapi {
public:
    // False: no mail program took it.
    static bool SendMail(CWnd* parent, const QoNewsMapiMessage& message);
};

// Writes the news where the mail program reads it, and opens a new message with it. Tells the user when it can't.
void SendNewsByMail(CWnd* parent, const NewsArticle& news);
