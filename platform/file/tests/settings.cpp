/*
 * Checks the two stores of settings, ini files and the registry, through what they answer and the
 * bytes they leave on the disk. Both have to notice changes made by others, put a damaged file
 * aside and then answer with defaults. The registry's folder is set for the whole process, so the
 * Registry fixture points it at the test's own folder before anything is read or written.
 */
#include "platform/file/care.h"
#include "platform/file/ini.h"
#include "platform/file/registry.h"
#include "platform/file/tests/folder.h"
#include "platform/text/mbcs.h"

#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

class Ini : public InFolder {
protected:
    CString Get(const char* section, const char* key) const
    {
        // The default "-" tells a missing key from one with an empty value.
        return GetPrivateProfileString(section, key, "-", In("qo.ini"));
    }
};

TEST_F(Ini, ReadsWhatPeopleWrite)
{
    // Big5 with mixed line ends, spaces around names and values, quotes and a commented-out key.
    // Only the first = separates, so Primary is a=b.
    WriteWholeFile(In("qo.ini"),
        ToBig5("; 說明\r\n[App]\r\n Lang = \"繁體\" \r\nInterval=200ms\r\n;Off=1\r\n[ Qos ]\nPrimary=a=b\nEmpty=\n"));
    struct {
        const char* section;
        const char* key;
        const char* value;
    } cases[] = {
        { "app", "LANG", "繁體" },
        { "QOS", "primary", "a=b" },
        { "Qos", "Empty", "" },
        { "App", "Off", "-" },
        { "App", "Primary", "-" },
        { "None", "Lang", "-" },
    };
    for (auto& c : cases)
        EXPECT_EQ(Get(c.section, c.key), c.value) << c.key;
    // The number ends at the first character that isn't a digit: 200ms gives 200.
    EXPECT_EQ(GetPrivateProfileInt("App", "Interval", 5, In("QO.INI")), 200U);
    EXPECT_EQ(GetPrivateProfileInt("App", "None", 5, In("qo.ini")), 5U);
}

TEST_F(Ini, WritesInPlaceAndLosesNothing)
{
    auto path = In("qo.ini");
    WriteWholeFile(path, "; first\r\n[App]\r\nLang=1\r\n\r\n[Qos]\r\nA=1\r\n");
    // 📈 isn't in Big5 and is stored as &#128200;, its code in decimal. The &#65; was typed as text
    // and must not come back as A.
    EXPECT_TRUE(WritePrivateProfileString("app", "lang", "漲📈 &#65;", path));
    // Reading trims spaces, so the writer has to put this value in quotes.
    EXPECT_TRUE(WritePrivateProfileString("App", "New", " padded ", path));
    EXPECT_TRUE(WritePrivateProfileString("Other", "X", "1", path));
    // Without a key the whole section goes.
    EXPECT_TRUE(WritePrivateProfileString("Qos", nullptr, nullptr, path));
    // The key takes the spelling of the last write, and New lands behind the section's last entry,
    // before the blank line. The comment on top stays.
    EXPECT_EQ(ReadWholeFile(path),
        ToBig5("; first\r\n[App]\r\nlang=漲&#128200; &#65;\r\nNew=\" padded \"\r\n\r\n[Other]\r\nX=1\r\n"));
    EXPECT_EQ(Get("App", "Lang"), "漲📈 &#65;");
    EXPECT_EQ(Get("App", "New"), " padded ");
}

TEST_F(Ini, TellsWhatOthersHaveWrittenSince)
{
    // The first two texts have the same size and may be written within the same second, so neither
    // size nor seconds can tell them apart.
    for (auto* text : { "[App]\nLang=1\n", "[App]\nLang=2\n", "[App]\nLang=2", "[App]\nLang=3\n" }) {
        WriteWholeFile(In("qo.ini"), text);
        // [App] and its line end take 6 characters and Lang= takes 5, so the value is at 11.
        EXPECT_EQ(Get("App", "Lang"), CString(text).Mid(11, 1));
        // Reading another file in between must not disturb what is known of the first.
        EXPECT_EQ(GetPrivateProfileString("App", "Lang", "-", In("other.ini")), "-");
    }
    std::filesystem::remove(In("qo.ini").Std());
    EXPECT_EQ(Get("App", "Lang"), "-");
}

TEST_F(Ini, ADamagedFileIsPutAsideAndDefaultsHold)
{
    // The length is given because the text would otherwise end at the first zero byte: 13
    // characters and 3 zeros. One such byte spoils the whole file, so even the readable Lang=1
    // isn't used.
    WriteWholeFile(In("qo.ini"), std::string("[App]\nLang=1\n\0\0\0", 16));
    EXPECT_EQ(Get("App", "Lang"), "-");
    EXPECT_EQ(List("qo.ini.damaged*").size(), 1U);
    EXPECT_EQ(theLog.size(), 1U);
}

class Registry : public InFolder {
protected:
    void SetUp() override
    {
        // Must come first, since it makes m_folder.
        InFolder::SetUp();
        SetRegistryFolder(m_folder);
    }
};

TEST_F(Registry, KeepsValuesOfEveryType)
{
    CRegKey key;
    EXPECT_FALSE(key.Open(HKEY_CURRENT_USER, "Software\\Firm\\Settings"));
    // A leading backslash makes no difference: the key is found without it below.
    ASSERT_TRUE(key.Create(HKEY_CURRENT_USER, "\\Software\\Firm\\Settings"));
    // A quote, a backslash, a bracket and a line end must all survive the way through the file.
    key.SetString("Name", "\"國\\]\n");
    key.SetDword("Count", 0xFFFFFFFF);
    key.SetBinary("Place", { 0, 255, 10 });
    key.SetString("", "own");

    SetRegistryFolder(m_folder); // read again from the disk
    CRegKey again;
    ASSERT_TRUE(again.Open(HKEY_CURRENT_USER, "SOFTWARE\\firm\\settings"));
    EXPECT_EQ(again.GetString("NAME"), "\"國\\]\n");
    EXPECT_EQ(again.GetDword("count"), 0xFFFFFFFF);
    EXPECT_EQ(again.GetBinary("Place"), (std::vector<BYTE> { 0, 255, 10 }));
    EXPECT_EQ(again.GetString(""), "own");
    // Count is a number, so asking for its text gives the default.
    EXPECT_EQ(again.GetString("Count", "text?"), "text?");
    // Values are listed in the order they were first set, in their first spelling; the key's own
    // value has an empty name.
    EXPECT_EQ(again.ListValues(), (std::vector<CString> { "Name", "Count", "Place", "" }));
    EXPECT_TRUE(again.DeleteValue("name"));
    EXPECT_FALSE(again.Query("Name"));
}

TEST_F(Registry, CopiesATreeOnlyToAFreePlace)
{
    CRegKey key;
    key.Create(HKEY_LOCAL_MACHINE, "Software\\Firm\\Old\\Frame");
    key.SetDword("X", 7);
    EXPECT_TRUE(RegCopyTree(HKEY_LOCAL_MACHINE, "Software\\Firm\\Old", HKEY_CURRENT_USER, "Software\\Firm\\New"));
    ASSERT_TRUE(key.Open(HKEY_CURRENT_USER, "Software\\Firm\\New\\Frame"));
    EXPECT_EQ(key.GetDword("X"), 7U);
    key.SetDword("X", 8);
    EXPECT_FALSE(RegCopyTree(HKEY_LOCAL_MACHINE, "Software\\Firm\\Old", HKEY_CURRENT_USER, "Software\\Firm\\New"));
    // The refused copy has not put the old 7 back.
    EXPECT_EQ(key.GetDword("X"), 8U);
    EXPECT_TRUE(RegDeleteTree(HKEY_CURRENT_USER, "Software\\Firm"));
    // The key object outlives its key; it then answers with defaults.
    EXPECT_EQ(key.GetDword("X"), 0U);
    EXPECT_FALSE(RegDeleteTree(HKEY_CURRENT_USER, "Software\\Firm"));
}

TEST_F(Registry, ProcessesThatWriteTogetherLoseNothing)
{
    constexpr int processes = 4;
    constexpr int values = 10;
    for (int i = 0; i < processes; ++i) {
        // The parent goes on to fork the next one; the child does the work below.
        if (fork() != 0)
            continue;
        CRegKey key;
        key.Create(HKEY_CURRENT_USER, "Shared");
        // No two processes share a name, so any write that overwrote another's shows as a missing
        // value: 40 are expected.
        for (int n = 0; n < values; ++n)
            key.SetDword(FormatText("%d-%d", i, n), 1);
        // Keeps the child from going on with the loop and the tests after it.
        _exit(0);
    }
    // Ends when wait returns -1, because no child is left.
    while (wait(nullptr) > 0) { }
    CRegKey key;
    ASSERT_TRUE(key.Open(HKEY_CURRENT_USER, "Shared"));
    EXPECT_EQ(key.ListValues().size(), static_cast<std::size_t>(processes * values));
}

TEST_F(Registry, ABatchWritesOnce)
{
    CRegKey key;
    key.Create(HKEY_CURRENT_USER, "Settings");
    auto before = ReadWholeFile(In("user.registry"));
    {
        // The inner block ends the batch, and with it comes the write. Until then this thread sees
        // its own changes, though the file is still the old one.
        CRegBatch batch;
        key.SetDword("A", 1);
        key.SetDword("B", 2);
        EXPECT_EQ(key.GetDword("B"), 2U);
        EXPECT_EQ(ReadWholeFile(In("user.registry")), before);
    }
    // Forgets what is in memory, so that the next line proves that B reached the disk.
    SetRegistryFolder(m_folder);
    EXPECT_EQ(key.GetDword("B"), 2U);
}

TEST_F(Registry, ADamagedFileIsPutAsideAndDefaultsHold)
{
    CRegKey key;
    key.Create(HKEY_CURRENT_USER, "Settings");
    key.SetString("Name", "abc");
    auto content = *ReadWholeFile(In("user.registry"));
    // The end of the file is cut off, as after an incomplete copy; the loss has to be noticed.
    WriteWholeFile(In("user.registry"), content.substr(0, content.size() - 6));
    EXPECT_EQ(key.GetString("Name", "default"), "default");
    EXPECT_EQ(List("user.registry.damaged*").size(), 1U);
    EXPECT_EQ(theLog.size(), 1U);
    // The key went aside with the file, so setting a value has to bring both back.
    EXPECT_TRUE(key.SetString("Name", "new"));
    EXPECT_EQ(key.GetString("Name"), "new");
}

TEST_F(Registry, AFileThatCantBeReadStaysAndTheUserIsTold)
{
    CRegKey key;
    key.Create(HKEY_CURRENT_USER, "Settings");
    std::filesystem::remove(In("user.registry").Std());
    std::filesystem::create_directory(In("user.registry").Std()); // root may read any other
    TakeFileTroubles();
    // A file that can't be read is not an empty one: the change must fail instead of replacing it.
    EXPECT_FALSE(key.SetString("Name", "new"));
    EXPECT_EQ(TakeFileTroubles().unwritten.size(), 1U);
}

TEST_F(Registry, TheSystemAnswersForItself)
{
    CRegKey key;
    // The folder is new and nothing was written, so the answer can't come from a file.
    ASSERT_TRUE(key.Open(HKEY_LOCAL_MACHINE, "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion"));
    EXPECT_FALSE(key.GetString("ProductName").IsEmpty());
}
