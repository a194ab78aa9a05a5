#pragma once

#include "libs/cloud/CloudFiles.h"
#include "libs/cloud/ListMerge.h"

// Missing: the broker keeps no files, so nothing has failed, and nobody is told.
enum CloudResult { CloudChanged = 0, CloudUnchanged = 1, CloudFailed = 2, CloudMissing = 3 };

// A file of the user's "Data" folder, and how it holds what is merged.
struct CloudFormat {
    const char* name; // without ".xml"
    std::optional<NamedLists> (*read)(const std::string& bytes); // none: they can't be read
    // What else is in the file stays. `theirs` is the cloud's.
    std::string (*replace)(const std::string& mine, const NamedLists& lists, const std::string& theirs);
    CString firstFile; // what a new user began with; it counts as known to all his programs
};

// Keeps one file the same in all programs of the user. What two of them change at the same time is merged. UI thread.
class FileSync {
public:
    using StoreOwn = std::function<bool()>; // what the program has yet to write to the file; false: it can't
    using KeepFormer = std::function<bool(const std::string& content)>; // false: it must not be replaced
    using OnEnd = std::function<void(CloudResult)>; // CloudChanged: the file is another now. May end this object

    FileSync(const CloudFormat& format, const CString& userFolder, const CString& owner, StoreOwn storeOwn,
        KeepFormer keepFormer, OnEnd onEnd);

    static void ForgetLast(const CString& userFolder, const CString& name); // what cloud and program had in common

    void Start(); // again, once the one that runs has ended
    const CString& GetVersion() const { return m_version; } // that the cloud had at the last success

private:
    static constexpr const char* RecordFolder = "\\Cloud";

    void FetchLater();
    void Fetch();
    void Merge(const CloudCopy& theirs);
    void Adopt(const std::string& merged, int version);
    void Finish(CloudResult result);
    CString GetName() const { return CString(m_format.name) + ".xml"; }
    CString GetFile() const { return m_userFolder + "\\Data\\" + GetName(); }
    CString GetCloudFolder() const { return m_userFolder + RecordFolder; }
    NamedLists ReadBase(const NamedLists& theirs) const;
    bool WriteBase(const std::string& content);
    void KeepSent(const std::string& merged); // the answer may be lost, or the program end before it
    // As this user's cloud and the program last had it both. With "-sent" what was sent and may have arrived, with
    // "-sentfrom" what the program had itself then.
    CString GetBaseFile(const char* kind = "") const;

    CloudFormat m_format;
    CString m_userFolder;
    CString m_owner; // of the cloud; while another one is logged in, nothing is exchanged
    StoreOwn m_storeOwn;
    KeepFormer m_keepFormer;
    OnEnd m_onEnd;
    CString m_version;
    bool m_isRunning = false;
    bool m_isDue = false;
    int m_attempts = 0, m_conflicts = 0; // with another program
    std::string m_mine; // the user's file as it was merged
    CloudFiles m_files;
};
