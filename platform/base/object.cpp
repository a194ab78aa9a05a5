/*
 * Keeps a process-wide table from class names to class records. Registration objects enter a
 * record when constructed and take it out when destroyed, and FromName looks it up under the same
 * mutex. IsDerivedFrom needs no table: it follows the base pointers from record to record.
 */
#include "platform/base/object.h"

#include <cstdio>
#include <cstdlib>
#include <map>
#include <mutex>
#include <string>

namespace {

struct Registry {
    std::mutex mutex;
    // The transparent std::less<> lets find take a string_view without making a string.
    std::map<std::string, CRuntimeClass*, std::less<>> classes;
};

Registry& TheRegistry()
{
    // Never destroyed: libraries that unload at exit still take their classes out.
    static auto* registry = new Registry;
    return *registry;
}

}

void AssertFailed(const char* condition, const char* file, int line)
{
    std::fprintf(stderr, "%s:%d: this must hold: %s\n", file, line, condition);
    std::abort();
}

BOOL CRuntimeClass::IsDerivedFrom(const CRuntimeClass* base) const
{
    // Starts at the class itself, so a class counts as derived from itself; CObject's null base
    // ends the walk.
    for (auto* step = this; step; step = step->m_pBaseClass) {
        if (step == base)
            return TRUE;
    }
    return FALSE;
}

CRuntimeClass* CRuntimeClass::FromName(std::string_view name)
{
    auto& registry = TheRegistry();
    std::lock_guard lock(registry.mutex);
    auto found = registry.classes.find(name);
    return found == registry.classes.end() ? nullptr : found->second;
}

CRuntimeClass* CObject::GetThisClass()
{
    static CRuntimeClass runtimeClass { "CObject", nullptr, nullptr };
    return &runtimeClass;
}

CRuntimeClass* CObject::GetRuntimeClass() const
{
    return GetThisClass();
}

RuntimeClassRegistration::RuntimeClassRegistration(CRuntimeClass* runtimeClass)
    : m_class(runtimeClass)
{
    auto& registry = TheRegistry();
    std::lock_guard lock(registry.mutex);
    // Leaves an existing entry alone: the first class under a name stays.
    registry.classes.emplace(m_class->m_lpszClassName, m_class);
}

RuntimeClassRegistration::~RuntimeClassRegistration()
{
    auto& registry = TheRegistry();
    std::lock_guard lock(registry.mutex);
    auto found = registry.classes.find(m_class->m_lpszClassName);
    // A second class of the same name never got in, so its end must not remove the first one's
    // entry.
    if (found != registry.classes.end() && found->second == m_class)
        registry.classes.erase(found);
}
