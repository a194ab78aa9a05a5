/*
 * Checks how modules are found and how string resources are looked up. Libraries are matched by
 * base name, whatever folder, prefix or ending the argument has. Resource tables are built in
 * memory, set as the program's or made current for a scope, and then read through
 * CString::LoadString. The program's table outlives a test, so the test that sets it also clears
 * it.
 */
#include "platform/res/module.h"

#include "platform/base/exception.h"
#include "platform/file/path.h"
#include "platform/res/fields.h"
#include "platform/text/time.h"

#include <gtest/gtest.h>

namespace {

// A container with one string.
struct OneString {
    OneString(UINT id, std::string_view text)
    {
        ContainerHeader header;
        header.count = 1;
        ContainerEntry entry {};
        entry.kind = static_cast<uint32_t>(ResourceKind::String);
        entry.id = id;
        entry.offset = sizeof header + sizeof entry;
        entry.size = static_cast<uint32_t>(text.size());
        bytes.append(reinterpret_cast<const char*>(&header), sizeof header);
        bytes.append(reinterpret_cast<const char*>(&entry), sizeof entry);
        bytes.append(text);
        table = ResourceTable(std::as_bytes(std::span(bytes)));
    }

    // Declared before the table, so it is built first and destroyed last.
    std::string bytes;
    ResourceTable table;
};

CString Load(UINT id)
{
    // The old text shows that a failed load empties the string instead of leaving it alone.
    CString text("old");
    text.LoadString(id);
    return text;
}

}

TEST(Module, LoadsByBaseNameFromTheProgramsFolderOnly)
{
    auto module = LoadLibrary("C:\\Program\\PLATFORM.dll");
    ASSERT_NE(module, nullptr);
    EXPECT_EQ(LoadLibrary("..\\Plugin\\libplatform.so"), module);
    auto* tick = GetProcAddress<DWORD()>(module, "_Z12GetTickCountv");
    ASSERT_NE(tick, nullptr);
    EXPECT_LT(GetTickCount() - tick(), 1000U);
    EXPECT_EQ(GetProcAddress(module, "none"), nullptr);
    // Each successful load counts: two frees succeed, the third fails.
    EXPECT_TRUE(FreeLibrary(module) && FreeLibrary(module));
    EXPECT_FALSE(FreeLibrary(module));
    EXPECT_EQ(LoadLibrary("libc.so"), nullptr);
}

TEST(Module, TheRunningModulesResourcesComeFirst)
{
    OneString program(10, "program");
    OneString module(10, "module");
    EXPECT_EQ(Load(10), "");
    SetProgramResources(&program.table);
    EXPECT_EQ(Load(10), "program");
    EXPECT_EQ(Load(11), "");
    try {
        AFX_MANAGE_STATE(&module.table);
        EXPECT_EQ(Load(10), "module");
        {
            AFX_MANAGE_STATE(nullptr); // called back into the program
            EXPECT_EQ(Load(10), "program");
        }
        // Thrown while the module's table is current; the handler then checks that unwinding
        // restored the program's.
        throw CUserException();
    } catch (const CUserException&) {
        EXPECT_EQ(Load(10), "program");
    }
    SetProgramResources(nullptr);
}
