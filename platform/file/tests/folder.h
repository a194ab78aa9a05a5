/*
 * Gives each test an empty folder under /tmp and collects the log lines written while it runs;
 * TearDown takes the sink away before it deletes the folder.
 */
#pragma once

#include "platform/base/log.h"
#include "platform/file/file.h"

#include <gtest/gtest.h>

// A folder of the test's own, and the lines that are logged meanwhile.
class InFolder : public testing::Test {
protected:
    void SetUp() override
    {
        char name[] = "/tmp/file-test-XXXXXX";
        m_folder = mkdtemp(name);
        theLog.clear();
        // The lambda captures nothing, which is why theLog is static.
        SetLogSink([](std::string_view line) { theLog.emplace_back(line); });
    }
    void TearDown() override
    {
        SetLogSink(nullptr);
        DeleteFolder(m_folder);
    }

    CString In(std::string_view name) const { return m_folder + "/" + name; }
    std::vector<CString> List(std::string_view pattern = "*") const
    {
        std::vector<CString> names;
        CFileFind find;
        // FindNextFile fetches the current entry and tells whether another follows, so the name is
        // read after it.
        for (BOOL more = find.FindFile(In(pattern)); more;) {
            more = find.FindNextFile();
            names.push_back(find.GetFileName());
        }
        return names;
    }

    CString m_folder;
    inline static std::vector<CString> theLog;
};
