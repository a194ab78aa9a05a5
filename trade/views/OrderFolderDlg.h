#pragma once

#include "trade/views/QotBucketWnd.h"
#include "ui/PinnedDlg.h"

// The floating order folder: the order buckets beside whatever the user looks at.
class COrderFolderDlg : public CPinnedDlg {
public:
    DECLARE_DYNAMIC(COrderFolderDlg)

    COrderFolderDlg();
    ~COrderFolderDlg() override { DestroyWindow(); }

    bool Show(CWnd* owner); // the window is made when it is first shown; false: it can't be now
    void Toggle(CWnd* owner);
    void Hide() override;
    CQotBucketWnd& GetBuckets() { return m_buckets; }

    BOOL OnInitDialog() override;

private:
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);

    CQotBucketWnd m_buckets;

    DECLARE_MESSAGE_MAP()
};
