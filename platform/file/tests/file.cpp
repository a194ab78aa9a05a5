/*
 * Exercises paths, whole-file saves, folder copies, watches and archives against a real disk. Each
 * test gets a new folder from InFolder and looks at what lies there afterwards, so unfinished
 * saves and files put aside show up too. Some tests fork, so that a limit or a kill strikes the
 * child alone. The program folder and the list of file troubles belong to the whole process, so
 * tests that use them put them back or empty them first.
 */
#include "platform/file/archive.h"
#include "platform/file/care.h"
#include "platform/file/tests/folder.h"
#include "platform/file/watch.h"
#include "platform/sync/waitable.h"

#include <csignal>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

class Files : public InFolder { };

TEST_F(Files, ProgramPathsFindWhatIsThere)
{
    CreateFolder(In("User/Data"));
    WriteWholeFile(In("User/Data/SysParam.xml"), "x");
    EXPECT_EQ(ToNativePath(m_folder + "\\user\\DATA\\sysparam.XML"), In("User/Data/SysParam.xml").Std());
    // Only User exists: that part takes the spelling on the disk, while New and File.txt keep the
    // one they were given.
    EXPECT_EQ(ToNativePath(m_folder + "\\user\\New\\File.txt"), In("User/New/File.txt").Std());
    EXPECT_TRUE(PathFileExists(In("USER")) && PathIsDirectory(In("user\\data\\")));
    // Only the last extension goes, and the dot in the folder's name doesn't count.
    EXPECT_EQ(GetFileTitle("a\\b.c\\report.v2.txt"), "report.v2");
    EXPECT_EQ(GetFolderOf("\\qo.ini"), "\\");
}

TEST_F(Files, WhatTheInstallationBringsHoldsBeforeAUsersOlderCopy)
{
    auto installed = GetProgramFolder();
    // The temporary folder's unique name keeps this file from meeting a real one in the
    // installation folder.
    auto name = "installed-" + GetFileName(m_folder);
    SetProgramFolder(m_folder);
    WriteWholeFile(In(name), "of the user");
    EXPECT_EQ(FindInstalledFile(name), In(name));
    WriteWholeFile(installed + "/" + name, "of the installation");
    EXPECT_EQ(FindInstalledFile(name), installed + "/" + name);
    // The checks above are EXPECT and not ASSERT, so this clean-up and the next line run even when
    // one of them fails.
    DeleteFile(installed + "/" + name);
    SetProgramFolder(installed);
}

TEST_F(Files, NamesFromOutsideStayBelowTheirFolder)
{
    // Going up is allowed as long as the path stays inside: Pages/../b.xml ends at depth 0 of the
    // folder, but a\..\..\b.xml goes down one and up two. A null path means the name is refused.
    struct {
        const char* name;
        const char* path;
    } cases[] = {
        { "\\Pages\\a.xml", "/data/Pages/a.xml" },
        { "Pages/../b.xml", "/data/b.xml" },
        { "../b.xml", nullptr },
        { "a\\..\\..\\b.xml", nullptr },
        { "C:\\b.xml", nullptr },
        { "..", nullptr },
        { "", nullptr },
        { "a\nb", nullptr },
    };
    for (auto& c : cases)
        EXPECT_EQ(ResolveBelow("/data", c.name), c.path ? std::optional<std::string>(c.path) : std::nullopt) << c.name;
}

TEST_F(Files, AReplacedFileIsWholeOrUntouched)
{
    auto path = In("book.dat");
    ASSERT_TRUE(WriteWholeFile(path, "old"));
    // An unusual mode, so that the check at the end shows that the new file took over the old
    // one's.
    chmod(path, 0640);

    // Not closed: an exception, a process that dies
    try {
        // Leaving the block by the exception destroys the file without Close, which must drop the
        // half-written contents.
        CFile file(path, CFile::modeCreate | CFile::modeWrite);
        file.Write("half", 4);
        EXPECT_EQ(ReadWholeFile(path), "old");
        throw CUserException();
    } catch (const CUserException&) {
    }
    EXPECT_EQ(ReadWholeFile(path), "old");
    // Just book.dat; a left-over unfinished file would make it 2.
    EXPECT_EQ(List().size(), 1U);

    // No room
    auto child = fork();
    if (child == 0) {
        // Without this the signal would kill the child at the limit; ignored, it lets the write
        // fail with an error that WriteWholeFile can return.
        signal(SIGXFSZ, SIG_IGN);
        rlimit limit { 100, 100 };
        setrlimit(RLIMIT_FSIZE, &limit);
        // 200 bytes don't fit into 100, so a failed save is the good result and exits with 0.
        // _exit also keeps the child from running TearDown, which would delete the parent's
        // folder.
        _exit(WriteWholeFile(path, std::string(200, 'x')) ? 1 : 0);
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(ReadWholeFile(path), "old");

    EXPECT_TRUE(WriteWholeFile(path, "new"));
    EXPECT_EQ(ReadWholeFile(path), "new");
    struct stat mode {};
    stat(path, &mode);
    EXPECT_EQ(mode.st_mode & 0777, 0640U);
    EXPECT_EQ(List().size(), 1U);
}

TEST_F(Files, ErrorsNameTheirCause)
{
    CFileException error;
    CFile file;
    EXPECT_FALSE(file.Open(In("none"), CFile::modeRead, &error));
    EXPECT_EQ(error.m_cause, CFileException::fileNotFound);
    EXPECT_FALSE(file.Open(m_folder, CFile::modeRead, &error));
    EXPECT_EQ(error.m_cause, CFileException::accessDenied);
    CFile first(In("log"), CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive);
    // Sharing is checked within one process too; the first file stays open until the test ends.
    EXPECT_FALSE(file.Open(In("log"), CFile::modeWrite | CFile::shareExclusive, &error));
    EXPECT_EQ(error.m_cause, CFileException::sharingViolation);
}

TEST_F(Files, WhatHasNoEndIsNotRead)
{
    // Opening a pipe that nobody writes to would normally block, so a wrong answer here may show
    // as a test that hangs.
    ASSERT_EQ(mkfifo(In("pipe"), 0600), 0);
    EXPECT_FALSE(ReadWholeFile(In("pipe")));
    EXPECT_FALSE(ReadWholeFile("/dev/zero"));
    // Files in /proc give their size as 0 and yet have contents, so the size alone can't decide
    // what is read.
    EXPECT_TRUE(ReadWholeFile("/proc/self/status"));
}

TEST_F(Files, FoldersAreCopiedAndListed)
{
    CreateFolder(In("from/deep"));
    WriteWholeFile(In("from/b.XML"), "1");
    WriteWholeFile(In("from/A.xml"), "22");
    WriteWholeFile(In("from/deep/c"), "3");
    EXPECT_TRUE(CopyFolder(In("From"), In("to/there")));
    // The pattern ignores case, and the comparison also fixes the order of the names.
    EXPECT_EQ(List("to/there/*.xml"), (std::vector<CString> { "A.xml", "b.XML" }));
    // As on Windows, *.* also matches names without a dot: the third one is the folder deep.
    EXPECT_EQ(List("to/there/*.*").size(), 3U);
    EXPECT_EQ(ReadWholeFile(In("to/there/deep/c")), "3");
    EXPECT_FALSE(MoveFile(In("from/A.xml"), In("to/there/A.xml")));
    EXPECT_FALSE(CopyFolder(In("none"), In("other")));
    // The link points to itself and can't be resolved, so the copy has to report failure.
    ASSERT_EQ(symlink("loop", ToNativePath(In("from/loop")).c_str()), 0);
    EXPECT_FALSE(CopyFolder(In("from"), In("other")));
}

TEST_F(Files, AWatchTellsOfChangesBelow)
{
    CreateFolder(In("deep"));
    // Declared before the watch, so it is destroyed after it: the watch's thread may set the event
    // until that thread has ended.
    CEvent seen;
    FolderWatch watch;
    ASSERT_TRUE(watch.Start(m_folder, true, FolderWatch::FileContents, [&](const CString& path, UINT) {
        if (GetFileName(path) == "page.xml")
            seen.SetEvent();
    }));
    WriteWholeFile(In("deep/page.xml"), "a");
    EXPECT_TRUE(seen.Lock(5000));
    // Two levels at once: the watch hears of new, and has to find er by looking into it.
    CreateFolder(In("new/er"));
    WriteWholeFile(In("new/er/page.xml"), "b"); // perhaps before its folder is watched
    EXPECT_TRUE(seen.Lock(5000));
    EXPECT_FALSE(FolderWatch().Start(In("none"), false, FolderWatch::FileNames, {}));
}

TEST_F(Files, ArchivesHoldTextsOfEveryLengthAndCharacter)
{
    // The lengths lie around the steps of the length prefix: one byte up to 254, then 0xFF and two
    // bytes, then four more. 0xFFFE can't use the two-byte form, since after 0xFF it is the mark
    // of a Unicode text. The last character of 漲📈 isn't in Big5.
    std::vector<CString> texts { "", "台甲電", CString('a', 254), CString('b', 255), CString('c', 70000), "漲📈",
        CString('d', 0xFFFE) };
    CMemFile memory;
    CArchive writer(&memory, CArchive::store);
    for (auto& text : texts)
        writer << text;
    writer.Close();
    // Byte 0 is the length of the empty text, so byte 1 is that of the second one: 3 characters of
    // 2 bytes each.
    EXPECT_EQ(memory.GetBytes()[1], 6); // three characters in Big5

    memory.SeekToBegin();
    CArchive reader(&memory, CArchive::load);
    for (auto& text : texts) {
        CString read;
        reader >> read;
        EXPECT_EQ(read, text);
    }
}

TEST_F(Files, AnArchiveOfMarksAloneIsDamaged)
{
    std::string marks;
    // A reader that called itself for each mark would run out of stack here.
    for (int i = 0; i < 1'000'000; ++i)
        marks += "\xFF\xFE\xFF";
    CMemFile memory(marks.data(), static_cast<UINT>(marks.size()));
    CArchive reader(&memory, CArchive::load);
    CString text;
    EXPECT_THROW(reader >> text, CArchiveException);
}

TEST_F(Files, ADamagedArchiveIsPutAside)
{
    auto path = In("watch.dat");
    CString text = "kept";
    auto read = [&](CArchive& archive) { archive >> text; };
    EXPECT_FALSE(ReadArchiveFile(path, read)); // missing

    // The prefix promises 5 bytes and 4 follow. The literal is split because \x would take the
    // digits of 2330 as its own.
    WriteWholeFile(path,
        "\x05"
        "2330");
    EXPECT_FALSE(ReadArchiveFile(path, read));
    // A failed read leaves the old text in place.
    EXPECT_EQ(text, "kept");
    EXPECT_EQ(List("watch.dat.damaged-*").size(), 1U);
    ASSERT_EQ(theLog.size(), 1U);
    EXPECT_NE(theLog[0].Find("watch.dat is damaged"), -1);

    WriteWholeFile(path,
        "\x04"
        "2330");
    EXPECT_TRUE(ReadArchiveFile(path, read));
    EXPECT_EQ(text, "2330");
}

TEST_F(Files, WhatCantBeWrittenIsToldOnce)
{
    // A file where the path needs a folder makes the save fail, for root as well.
    WriteWholeFile(In("full"), "");
    // Empties what earlier tests may have left in the list.
    TakeFileTroubles();
    EXPECT_FALSE(WriteWholeFile(In("full/settings.xml"), "<a/>"));
    EXPECT_EQ(TakeFileTroubles().unwritten, std::vector { CString(In("full/settings.xml")) });
    EXPECT_TRUE(TakeFileTroubles().unwritten.empty());
}

TEST_F(Files, AKilledFirstSaveLeavesNoFileAndItsRemainsGo)
{
    CreateFolder(In("User"));
    if (auto writer = fork(); writer == 0) {
        CFile file(In("User/new.xml"), CFile::modeCreate | CFile::modeWrite);
        file.Write("<hal", 4);
        // SIGKILL runs no destructor, so the unfinished file stays behind.
        raise(SIGKILL);
    } else
        waitpid(writer, nullptr, 0);
    EXPECT_FALSE(PathFileExists(In("User/new.xml")));

    // Still being written while the clean-up runs, which must take the dead writer's remains in
    // the sub-folder and leave this one alone.
    CFile living(In("other.xml"), CFile::modeCreate | CFile::modeWrite);
    // Makes sure that there are remains; otherwise the check after the clean-up would prove
    // nothing.
    EXPECT_TRUE(CFileFind().FindFile(In("User/*")));
    DeleteUnfinishedFiles(m_folder);
    EXPECT_FALSE(CFileFind().FindFile(In("User/*")));
    living.Close();
    EXPECT_TRUE(PathFileExists(In("other.xml")));
}
