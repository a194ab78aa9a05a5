#include "app/frame/bookmarks/Bookmarks.h"
#include "app/frame/MainFrame.h"
#include "app/frame/options/SysparamDlg.h"
#include "app/frame/PageMove.h"
#include "pages/dialogs/FileDialogs.h"
#include "pages/PageNoFile.h"
#include "services/StockMgr.h"
#include "shell/FrameMessages.h"
#include "shell/FrameMgrFeature.h"
#include "shell/IFeatureFrame.h"
#include "shell/LinkUrl.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

// Whatever the user keeps of a page's address.
class CPageLinks : public CFrameMgrFeature, public IPageLinks {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    void OnPageMoved(const CString& from, const CString& to) override;

private:
    void FollowInBookmarks(const PageMove& move);
};

void FollowInNumbers(const PageMove& move)
{
    auto* numbers = Services().GetPageNoFile();
    auto entries = numbers ? numbers->GetEntries() : std::map<int, CPageNoFile::Entry>();
    bool isChanged = false;
    for (auto& [number, entry] : entries)
        isChanged |= CPageNoFile::IsUserNumber(number) && move.Follow(entry.address, entry.caption);
    if (isChanged)
        numbers->SetUserEntries(entries);
}

void FollowInAutoPlay(const PageMove& move)
{
    auto* lists = GetSymbolHub() ? dynamic_cast<CAutoPlayStore*>(GetSymbolHub()->GetAutoPlayList()) : nullptr;
    bool isChanged = false;
    for (int i = 0; lists && i < CAutoPlayStore::ListCount; ++i) {
        for (auto& page : lists->GetList(i))
            isChanged |= move.Follow(page);
    }
    if (isChanged)
        lists->Save();
}

bool FollowInSymbolPage(const PageMove& move, CString& path)
{
    auto address = CLinkUrl::BuildUrl(LinkPage, path);
    if (path.IsEmpty() || !move.Follow(address))
        return false;
    path = address.Mid(CLinkUrl::BuildUrl(LinkPage, "").GetLength());
    return true;
}

void FollowInParameters(const PageMove& move)
{
    auto* parameters = Services().GetSysParam();
    bool isChanged = FollowInSymbolPage(move, parameters->CustomPage0);
    isChanged |= FollowInSymbolPage(move, parameters->CustomPage1);
    for (auto& text : parameters->HomePageUrl) { // "title@address"
        auto title = text.SpanExcluding("@"), address = text.Mid(title.GetLength() + 1);
        if (!move.Follow(address, title))
            continue;
        text = MakeHomePageText(title, address);
        isChanged = true;
    }
    if (isChanged)
        parameters->SaveAndNotify();
}

bool FollowInFolder(const PageMove& move, Bookmark& folder)
{
    bool isChanged = move.Follow(folder.address, folder.name);
    for (auto& entry : folder.children)
        isChanged |= FollowInFolder(move, entry);
    return isChanged;
}

}

REGISTER_FEATURE(CPageLinks)

void CPageLinks::FollowInBookmarks(const PageMove& move)
{
    CBookmarkFile bookmarks;
    if (bookmarks.Load() && FollowInFolder(move, bookmarks.Root()) && !bookmarks.Save())
        Manager().SendToAllMainFrames(WM_FRAME_BOOKMARKS);
}

void CPageLinks::OnPageMoved(const CString& from, const CString& to)
{
    PageMove move(from, to);
    auto& folders = *Services().GetConfig();
    move.FollowInLinkFiles(folders.GetUserFavoriteFolder());
    move.FollowInLinkFiles(folders.GetUserRecentFolder());
    FollowInNumbers(move);
    FollowInAutoPlay(move);
    FollowInCommonPages(move);
    FollowInParameters(move);
    FollowInBookmarks(move);
    for (auto* frame : GetFeatureFrames())
        static_cast<CMainFrame&>(frame->GetFrameWnd()).FollowInLastPages(move);
}
