#include "libs/cloud/FileSync.h"

#include "libs/files/ImportJudge.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/win/modal.h"

namespace {

constexpr int MostConflicts = 5;
constexpr int LongestPauseSteps = 5;
constexpr UINT ShortestPauseMs = 500;
constexpr const char *Sent = "-sent", *SentFrom = "-sentfrom";

}

FileSync::FileSync(const CloudFormat& format, const CString& userFolder, const CString& owner, StoreOwn storeOwn,
    KeepFormer keepFormer, OnEnd onEnd)
    : m_format(format)
    , m_userFolder(userFolder)
    , m_owner(owner)
    , m_storeOwn(std::move(storeOwn))
    , m_keepFormer(std::move(keepFormer))
    , m_onEnd(std::move(onEnd))
{
}

void FileSync::ForgetLast(const CString& userFolder, const CString& name)
{
    auto folder = userFolder + RecordFolder;
    CFileFind find;
    for (BOOL more = find.FindFile((folder + "\\" + name + "-*.xml").Std()); more;) {
        more = find.FindNextFile();
        DeleteFile(folder + "\\" + find.GetFileName());
    }
}

void FileSync::Start()
{
    if (m_isRunning) {
        m_isDue = true;
        return;
    }
    m_isRunning = true;
    m_attempts = m_conflicts = 0;
    FetchLater();
}

// The longer, the more often it was in vain: alerts may change their file for minutes, each time one fires.
void FileSync::FetchLater()
{
    m_files.CallLater(ShortestPauseMs << std::min(m_attempts, LongestPauseSteps), [this] { Fetch(); });
}

void FileSync::Fetch()
{
    // A dialog may be editing the lists, and would write over what comes now.
    if (!GetModalWindows().empty())
        return FetchLater();
    ++m_attempts;
    auto onFetched = [this](std::optional<CloudCopy> copy, bool keepsFiles) {
        copy ? Merge(*copy) : Finish(keepsFiles ? CloudFailed : CloudMissing);
    };
    if (CloudFiles::GetOwner() != m_owner || !m_storeOwn() || !m_files.Fetch(GetName(), onFetched))
        Finish(CloudFailed);
}

// Another user's cloud lacks these lists because he never had them, not because he has deleted them.
CString FileSync::GetBaseFile(const char* kind) const
{
    return GetCloudFolder() + "\\" + m_format.name + "-" + m_owner + kind + ".xml";
}

NamedLists FileSync::ReadBase(const NamedLists& theirs) const
{
    // The answer to an upload was lost. What the cloud holds now tells whether it had arrived.
    auto sent = ReadWholeFile(GetBaseFile(Sent));
    bool hasArrived = sent && m_format.read(*sent) == theirs;
    auto last = ReadWholeFile(GetBaseFile(hasArrived ? SentFrom : ""));
    return m_format.read((last ? last : ReadWholeFile(m_format.firstFile)).value_or("")).value_or(NamedLists());
}

bool FileSync::WriteBase(const std::string& content)
{
    if (!CreateFolder(GetCloudFolder()) || !WriteWholeFile(GetBaseFile(), content))
        return false;
    DeleteFile(GetBaseFile(Sent));
    DeleteFile(m_format.firstFile); // the cloud of a further client lacks them for another reason
    return true;
}

void FileSync::KeepSent(const std::string& merged)
{
    if (CreateFolder(GetCloudFolder()) && WriteWholeFile(GetBaseFile(SentFrom), m_mine))
        WriteWholeFile(GetBaseFile(Sent), merged);
}

void FileSync::Merge(const CloudCopy& theirs)
{
    if (!m_files.IsOwnerHere())
        return FetchLater();
    m_mine = ReadWholeFile(GetFile()).value_or("");
    auto mine = m_mine.empty() ? NamedLists() : m_format.read(m_mine);
    bool isAccepted = !theirs.version || MayComeIn("Data/" + GetName(), theirs.content);
    auto others = theirs.version ? m_format.read(theirs.content) : NamedLists();
    if (!mine || !others || !isAccepted)
        return Finish(CloudFailed); // unreadable lists are neither replaced nor spread
    if (mine->empty() && others->empty())
        return Finish(CloudUnchanged);
    auto lists = MergeLists(ReadBase(*others), *mine, *others);
    auto merged = lists == *mine ? m_mine : m_format.replace(m_mine, lists, theirs.content);
    if (lists == *others)
        return Adopt(merged, theirs.version);
    KeepSent(merged);
    bool isAsked = m_files.Store(GetName(), { theirs.version, merged }, [=, this](auto outcome, int version) {
        bool isForgotten = !PathFileExists(GetBaseFile(Sent)); // by an import, which has deleted nothing
        if (outcome == CloudFiles::Outcome::Stored && !isForgotten)
            Adopt(merged, version);
        else if (outcome != CloudFiles::Outcome::Failed && ++m_conflicts < MostConflicts)
            FetchLater();
        else
            Finish(CloudFailed);
    });
    if (!isAsked)
        Finish(CloudFailed);
}

void FileSync::Adopt(const std::string& merged, int version)
{
    if (!GetModalWindows().empty() || ReadWholeFile(GetFile()).value_or("") != m_mine) {
        // The user has changed them meanwhile. What he has deleted since must not come back from the cloud.
        if (!m_mine.empty())
            WriteBase(m_mine);
        return FetchLater();
    }
    bool isChanged = merged != m_mine;
    if (isChanged && (!m_keepFormer(m_mine) || !WriteWholeFile(GetFile(), merged)))
        return Finish(CloudFailed);
    if (!WriteBase(merged))
        return Finish(isChanged ? CloudChanged : CloudFailed); // merging without it loses nothing
    m_version = FormatText("%d", version);
    Finish(isChanged ? CloudChanged : CloudUnchanged);
}

void FileSync::Finish(CloudResult result)
{
    m_isRunning = false;
    if (std::exchange(m_isDue, false))
        Start();
    if (result == CloudMissing)
        return;
    auto tell = m_onEnd;
    tell(result);
}
