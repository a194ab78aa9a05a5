/*
 * Keeps two trees of named keys and values, each in a text file of its own. Each root holds its
 * tree in memory with the stamp of the file it came from. Reading goes through ReadRegistry, which
 * loads the file again when the stamp has changed. Changing goes through Begin and End, which also
 * hold a lock on the file and replace it when the outermost End comes. Some values of the
 * machine's root come from the system when the file has none.
 */
#include "platform/file/registry.h"

#include "platform/base/assert.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/stamp.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <memory>
#include <mutex>
#include <sys/utsname.h>

namespace {

CString Folded(std::string_view name)
{
    return CString(name).MakeLower();
}

// Keys and values are found without regard to case, but keep the spelling they were first given.
struct Key {
    CString name;
    std::vector<std::pair<CString, RegistryValue>> values;
    std::map<CString, Key> keys; // by folded name

    auto FindValue(std::string_view wanted)
    {
        return std::find_if(
            values.begin(), values.end(), [&](auto& value) { return value.first.CompareNoCase(wanted) == 0; });
    }

    // Goes down part by part; an empty path gives this key itself. With create, missing parts are
    // added and the result is never null. The pointer dies when the tree is read again, so use it
    // only under the lock.
    Key* Find(std::string_view path, bool create)
    {
        auto* key = this;
        CString text(path);
        int at = 0;
        for (auto part = text.Tokenize("\\/", at); at != -1; part = text.Tokenize("\\/", at)) {
            auto found = key->keys.find(Folded(part));
            if (found == key->keys.end()) {
                if (!create)
                    return nullptr;
                found = key->keys.emplace(Folded(part), Key { part, {}, {} }).first;
            }
            key = &found->second;
        }
        return key;
    }
};

// ---- The file: "[path\of\key]", below it "name"="text", "name"=dword:0000002a, "name"=hex:0a1b ---------------------

constexpr const char* EndMark = ";end";

// Line breaks are written as \n and \r because Parse splits the file at line feeds before it looks
// at quotes.
std::string Quoted(std::string_view text)
{
    std::string result = "\"";
    for (char c : text) {
        if (c == '\\' || c == '"')
            result += '\\';
        if (c == '\n' || c == '\r')
            result += c == '\n' ? "\\n" : "\\r";
        else
            result += c;
    }
    return result + "\"";
}

// The quoted text at the start of `line`, which moves behind it.
std::optional<CString> TakeQuoted(std::string_view& line)
{
    if (!line.starts_with('"'))
        return {};
    std::string result;
    for (std::size_t i = 1; i < line.size(); ++i) {
        if (line[i] == '"') {
            line.remove_prefix(i + 1);
            return result;
        }
        if (line[i] != '\\')
            result += line[i];
        else if (++i < line.size())
            result += line[i] == 'n' ? '\n' : line[i] == 'r' ? '\r' : line[i];
    }
    return {};
}

void Write(const Key& key, const CString& path, std::string& text)
{
    // The root has no head: its values stand before the first one, where Parse begins with the
    // root as its key. A key without values still gets its head, else it would be lost.
    if (!path.IsEmpty())
        text += "\n[" + Quoted(path) + "]\n";
    for (auto& [name, value] : key.values) {
        text += Quoted(name) + "=";
        if (value.type == REG_DWORD)
            text += FormatText("dword:%08x", value.number);
        else if (value.type == REG_SZ)
            text += Quoted(value.text);
        else {
            text += "hex:";
            for (auto byte : value.bytes)
                text += FormatText("%02x", byte);
        }
        text += '\n';
    }
    for (auto& [folded, child] : key.keys)
        Write(child, path.IsEmpty() ? child.name : path + "\\" + child.name, text);
}

std::optional<RegistryValue> ParseValue(std::string_view text)
{
    RegistryValue value;
    if (text.starts_with('"')) {
        auto quoted = TakeQuoted(text);
        if (!quoted || !text.empty())
            return {};
        value.text = *quoted;
        return value;
    }
    auto parseHex = [](std::string_view digits, auto& number) {
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
        return error == std::errc() && end == digits.data() + digits.size();
    };
    if (text.starts_with("dword:")) {
        value.type = REG_DWORD;
        return parseHex(text.substr(6), value.number) ? std::optional(value) : std::nullopt;
    }
    // "hex:" has four characters, so an even length means whole bytes: "hex:0a1b" has 8 and gives
    // 0a and 1b, "hex:0a1" has 7 and fails. With nothing behind the colon the value is valid and
    // empty.
    if (!text.starts_with("hex:") || text.size() % 2)
        return {};
    value.type = REG_BINARY;
    for (text.remove_prefix(4); !text.empty(); text.remove_prefix(2)) {
        if (!parseHex(text.substr(0, 2), value.bytes.emplace_back()))
            return {};
    }
    return value;
}

// False when the content is damaged or cut off.
bool Parse(std::string_view content, Key& root)
{
    auto* key = &root;
    while (!content.empty()) {
        auto end = std::min(content.find('\n'), content.size());
        auto line = content.substr(0, end);
        content.remove_prefix(std::min(end + 1, content.size()));
        // Only this mark proves that the file is whole. Content that just stops, or an empty file,
        // ends in the false below.
        if (std::string_view(EndMark) == line)
            return true;
        if (line.empty())
            continue;
        bool isKey = line.starts_with('[');
        line.remove_prefix(isKey);
        auto name = TakeQuoted(line);
        if (!name || line.empty())
            return false;
        if (isKey) {
            key = root.Find(*name, true);
            continue;
        }
        auto value = ParseValue(line.substr(1));
        if (!value)
            return false;
        key->values.emplace_back(*name, *value);
    }
    return false;
}

}

// One root. The lock is recursive because a thread in a batch takes it again with each read or
// change. fileLock is held only while batchDepth isn't 0.
struct RegistryKeyData {
    std::recursive_mutex lock;
    const char* fileName;
    CString path;
    Key root;
    FileStamp stamp { 1 }; // of the file that `root` was read from
    std::unique_ptr<FileLock> fileLock;
    int batchDepth = 0;
    bool isChanged = false;
    bool isReadable = true; // else it must not be replaced

    explicit RegistryKeyData(const char* name)
        : fileName(name)
    {
    }

    void NamePath()
    {
        if (path.IsEmpty())
            path = GetConfigFolder() + "/" + fileName;
    }

    // The caller holds the lock. Within a batch the file lock keeps others from changing the file,
    // so the stamp still fits and changes not yet written stay in the tree.
    void Refresh()
    {
        NamePath();
        if (FileStamp::Of(path) == stamp)
            return;
        // Writers replace the file as a whole, so what doesn't parse is damaged. Only who holds the lock may move it.
        if (!Load()) {
            auto others = fileLock ? nullptr : std::make_unique<FileLock>(path);
            // Read once more, as another process may have put a whole file in place before the
            // lock was ours. If it is still damaged, it is moved away and the tree starts empty.
            if (!Load()) {
                PutFileAside(path, "it cannot be read to its end");
                stamp = FileStamp::Of(path);
            }
        }
    }

    // False only for damaged content. A file that is missing or can't be read gives an empty tree
    // and true; isReadable tells the two apart, so that End won't write over the second.
    bool Load()
    {
        stamp = FileStamp::Of(path); // before reading: a change in between is read again
        root = {};
        auto content = ReadWholeFile(path);
        isReadable = content || !PathFileExists(path);
        if (!content || Parse(*content, root))
            return true;
        root = {};
        return false;
    }

    // Needs its End on the same thread, as the lock stays taken in between. Only the outermost
    // call takes the file lock and brings the tree up to date; inner ones join its work.
    void Begin()
    {
        lock.lock();
        if (++batchDepth > 1)
            return;
        NamePath();
        CreateFolder(GetFolderOf(path));
        fileLock = std::make_unique<FileLock>(path);
        Refresh();
        isChanged = false;
    }

    // Writes once, in the outermost call and only after a change. An inner call returns TRUE with
    // nothing on the disk yet.
    BOOL End()
    {
        BOOL isSaved = TRUE;
        if (batchDepth == 1) {
            if (isChanged) {
                std::string text;
                Write(root, "", text);
                if (!isReadable)
                    NoteUnwritten(path);
                isSaved = isReadable && WriteWholeFile(path, text + "\n" + EndMark + "\n");
                // Taken while the file lock is still held, so that the stamp belongs to the text
                // just written and the next read needn't load it.
                stamp = isSaved ? FileStamp::Of(path) : FileStamp { 1 }; // else what is on the disk holds
            }
            fileLock.reset();
        }
        --batchDepth;
        lock.unlock();
        return isSaved;
    }
};

namespace {

// `change` returns whether it did anything.
template <class Change> BOOL ChangeRegistry(HKEY root, Change change)
{
    root->Begin();
    bool hasChanged = change(root->root);
    root->isChanged |= hasChanged;
    // End stands first because it must run even when nothing has changed, else both locks would
    // stay taken. FALSE means no change, or one that couldn't be saved.
    return root->End() && hasChanged;
}

// What read returns must be a copy, not a pointer into the tree: once the lock is gone, another
// thread may replace the tree.
template <class Reader> auto ReadRegistry(HKEY root, Reader read)
{
    std::lock_guard lock(root->lock);
    root->Refresh();
    return read(root->root);
}

// ---- What the system answers by itself ----------------------------------------------------------------------------

// The value behind "name<separator>" in a file of the system.
CString ReadSystemLine(const char* path, std::string_view name, char separator)
{
    auto content = ReadWholeFile(path).value_or("");
    auto at = content.find(name);
    if (at == std::string::npos)
        return {};
    auto line = CString(std::string_view(content).substr(at)).SpanExcluding("\n");
    return line.Mid(line.Find(separator) + 1).Trim(" \"");
}

CString GetProcessorName()
{
    return ReadSystemLine("/proc/cpuinfo", "model name", ':');
}
CString GetSystemName()
{
    return ReadSystemLine("/etc/os-release", "PRETTY_NAME", '=');
}
CString GetSystemRelease()
{
    utsname name {};
    uname(&name);
    return name.release;
}

const std::map<std::pair<CString, CString>, CString (*)()>& TheAnswers()
{
    // Paths and names stand here in lower case because they are looked up folded; one with a
    // capital would never be found.
    static auto& answers = *new std::map<std::pair<CString, CString>, CString (*)()> {
        { { R"(hardware\description\system\centralprocessor\0)", "processornamestring" }, GetProcessorName },
        { { R"(software\microsoft\windows nt\currentversion)", "productname" }, GetSystemName },
        { { R"(software\microsoft\windows nt\currentversion)", "csdversion" }, GetSystemRelease },
    };
    return answers;
}

bool HasAnswers(const CString& path)
{
    return std::ranges::any_of(TheAnswers(), [&](auto& answer) { return answer.first.first == Folded(path); });
}

std::optional<RegistryValue> AnswerValue(const CString& path, std::string_view name)
{
    auto found = TheAnswers().find({ Folded(path), Folded(name) });
    if (found == TheAnswers().end())
        return {};
    return RegistryValue { REG_SZ, found->second(), 0, {} };
}

}

const HKEY HKEY_CURRENT_USER = new RegistryKeyData("user.registry");
const HKEY HKEY_LOCAL_MACHINE = new RegistryKeyData("machine.registry");

void SetRegistryFolder(std::string_view folder)
{
    for (auto root : { HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE }) {
        std::lock_guard lock(root->lock);
        root->path = CString(folder) + "/" + root->fileName;
        // Makes the next use read the file in the new folder. Not for use within a batch, whose
        // file lock belongs to the old path.
        root->stamp = { 1 };
    }
}

// ---- CRegKey ------------------------------------------------------------------------------------------------------

BOOL CRegKey::Open(HKEY root, std::string_view path)
{
    // Only the root and the path are kept, and the key is looked up at each use, since a refresh
    // replaces the whole tree. The path is set even when the key is missing; Create builds on
    // that.
    m_path = CString(path).Trim("\\/");
    bool exists = ReadRegistry(root, [&](Key& top) { return top.Find(m_path, false) != nullptr; });
    m_root = exists || (root == HKEY_LOCAL_MACHINE && HasAnswers(m_path)) ? root : nullptr;
    return IsOpen();
}

BOOL CRegKey::Create(HKEY root, std::string_view path)
{
    if (Open(root, path))
        return TRUE;
    if (ChangeRegistry(root, [&](Key& top) { return top.Find(m_path, true) != nullptr; }))
        m_root = root;
    return IsOpen();
}

std::optional<RegistryValue> CRegKey::Query(std::string_view name) const
{
    if (!m_root)
        return {};
    auto stored = ReadRegistry(m_root, [&](Key& top) -> std::optional<RegistryValue> {
        auto* key = top.Find(m_path, false);
        if (!key)
            return {};
        auto found = key->FindValue(name);
        return found == key->values.end() ? std::nullopt : std::optional(found->second);
    });
    return stored || m_root != HKEY_LOCAL_MACHINE ? stored : AnswerValue(m_path, name);
}

CString CRegKey::GetString(std::string_view name, std::string_view defaultText) const
{
    auto value = Query(name);
    return value && value->type == REG_SZ ? value->text : CString(defaultText);
}

DWORD CRegKey::GetDword(std::string_view name, DWORD defaultValue) const
{
    auto value = Query(name);
    return value && value->type == REG_DWORD ? value->number : defaultValue;
}

std::vector<BYTE> CRegKey::GetBinary(std::string_view name) const
{
    auto value = Query(name);
    return value ? value->bytes : std::vector<BYTE>();
}

BOOL CRegKey::Set(std::string_view name, const RegistryValue& value)
{
    if (!m_root || Query(name) == value)
        return IsOpen();
    return ChangeRegistry(m_root, [&](Key& top) {
        // Created if need be: the key may have been deleted since Open, or be there only through
        // the system's answers.
        auto* key = top.Find(m_path, true);
        auto found = key->FindValue(name);
        if (found == key->values.end())
            key->values.emplace_back(name, value);
        else
            found->second = value;
        return true;
    });
}

BOOL CRegKey::DeleteValue(std::string_view name)
{
    return m_root && ChangeRegistry(m_root, [&](Key& top) {
        auto* key = top.Find(m_path, false);
        return key && std::erase_if(key->values, [&](auto& value) { return value.first.CompareNoCase(name) == 0; }) > 0;
    });
}

std::vector<CString> CRegKey::ListKeys() const
{
    std::vector<CString> names;
    if (m_root) {
        ReadRegistry(m_root, [&](Key& top) {
            if (auto* key = top.Find(m_path, false)) {
                for (auto& [folded, child] : key->keys)
                    names.push_back(child.name);
            }
            return 0;
        });
    }
    return names;
}

std::vector<CString> CRegKey::ListValues() const
{
    std::vector<CString> names;
    if (m_root) {
        ReadRegistry(m_root, [&](Key& top) {
            if (auto* key = top.Find(m_path, false)) {
                for (auto& [name, value] : key->values)
                    names.push_back(name);
            }
            return 0;
        });
    }
    return names;
}

// ---- Trees --------------------------------------------------------------------------------------------------------

BOOL RegDeleteTree(HKEY root, std::string_view path)
{
    auto trimmed = CString(path).Trim("\\/");
    // For "A\B" the separator is 1, the parent A and the name B. For "A" it is -1, so the name
    // starts at 0 and the parent is the root. An empty path would mean the whole root and is
    // refused.
    auto separator = trimmed.ReverseFind('\\');
    auto name = trimmed.Mid(separator + 1);
    if (name.IsEmpty())
        return FALSE;
    return ChangeRegistry(root, [&](Key& top) {
        auto* parent = top.Find(trimmed.Left(std::max(separator, 0)), false);
        return parent && parent->keys.erase(Folded(name)) > 0;
    });
}

BOOL RegCopyTree(HKEY fromRoot, std::string_view from, HKEY toRoot, std::string_view to)
{
    // The tree is copied out first, so the source's lock is given back before the target's is
    // taken, and the target may even lie below the source.
    auto source = ReadRegistry(fromRoot, [&](Key& top) {
        auto* key = top.Find(from, false);
        return key ? std::optional(*key) : std::nullopt;
    });
    return source && ChangeRegistry(toRoot, [&](Key& top) {
        if (top.Find(to, false))
            return false;
        auto* target = top.Find(to, true);
        target->values = std::move(source->values);
        target->keys = std::move(source->keys);
        return true;
    });
}

// Keeps the thread's lock and the file's until it is destroyed, so others wait for that long. It
// must end on the thread that began it; the changes in between are written together.
CRegBatch::CRegBatch(HKEY root)
    : m_root(root)
{
    m_root->Begin();
}

CRegBatch::~CRegBatch()
{
    m_root->End();
}
