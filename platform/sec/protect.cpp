/*
 * Turns secrets into text that can be read back only with the user's key. GetUserKey loads the key
 * file once, or makes it, and both directions use that key. A mark in front tells sealed text from
 * plain Base64. If the key can't be stored, a random one serves until the program ends.
 */
#include "platform/sec/protect.h"

#include "platform/base/log.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/sec/cipher.h"

#include <cstdio>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr std::size_t KeyBytes = 32;
constexpr std::string_view Mark = "P1:";

std::string ReadKey(const std::string& path)
{
    auto file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
    if (file < 0)
        return {};
    std::string key(KeyBytes, '\0');
    auto count = ::read(file, key.data(), key.size());
    ::close(file);
    // A file that is too short counts as no key.
    return count == static_cast<ssize_t>(KeyBytes) ? key : std::string();
}

// Two programs may start at once: the file is linked into place whole, and who comes second takes the first one's.
std::string MakeKey(const std::string& path)
{
    auto key = RandomBytes(KeyBytes);
    // The process number keeps two programs from writing the same temporary file.
    auto beside = path + "." + std::to_string(::getpid());
    auto file = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    // Synced before the link, so that the final name doesn't appear before the key is on the disk.
    auto isWritten
        = file >= 0 && ::write(file, key.data(), key.size()) == static_cast<ssize_t>(key.size()) && ::fsync(file) == 0;
    if (file >= 0)
        ::close(file);
    // link fails if the name exists, where rename would replace a key that another program already
    // uses.
    if (isWritten && ::link(beside.c_str(), path.c_str()) != 0)
        key = ReadKey(path);
    ::unlink(beside.c_str());
    if (!isWritten || key.empty()) {
        LogProblem("The key for stored secrets can't be kept: they will have to be typed again.");
        NoteUnwritten(path);
    }
    return key.empty() ? RandomBytes(KeyBytes) : key;
}

}

const std::string& GetUserKey()
{
    static const std::string key = [] {
        CreateFolder(GetConfigFolder());
        auto path = ToNativePath(GetConfigFolder() + "/secret.key");
        auto known = ReadKey(path);
        return known.empty() ? MakeKey(path) : known;
    }();
    return key;
}

CString ProtectText(std::string_view plain)
{
    return std::string(Mark) + EncodeBase64(EncipherAesGcm(GetUserKey(), plain));
}

CString UnprotectText(std::string_view stored, bool* wasPlain)
{
    if (wasPlain)
        *wasPlain = false;
    // Base64 has no colon, so older text can't begin with the mark.
    if (stored.starts_with(Mark)) {
        auto sealed = DecodeBase64(stored.substr(Mark.size()));
        auto plain = sealed ? DecipherAesGcm(GetUserKey(), *sealed) : std::nullopt;
        return plain ? CString(*plain) : CString();
    }
    auto plain = DecodeBase64(stored);
    if (wasPlain)
        *wasPlain = plain && !plain->empty();
    return plain ? CString(*plain) : CString();
}
