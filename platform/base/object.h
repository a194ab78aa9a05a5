#pragma once

#include "platform/base/assert.h"
#include "platform/base/types.h"

#include <string_view>

class CObject;

// Names a class at run time, knows its base and, where the class allows it, makes objects of it.
class CRuntimeClass {
public:
    using Creator = CObject* (*)();

    constexpr CRuntimeClass(const char* name, CRuntimeClass* base, Creator creator)
        : m_lpszClassName(name)
        , m_pBaseClass(base)
        , m_creator(creator)
    {
    }

    const char* m_lpszClassName;
    CRuntimeClass* m_pBaseClass;

    // Null when objects of the class cannot be made by name.
    CObject* CreateObject() const { return m_creator ? m_creator() : nullptr; }
    BOOL IsDerivedFrom(const CRuntimeClass* base) const;

    // Null for a name that no loaded library registered.
    static CRuntimeClass* FromName(std::string_view name);

private:
    Creator m_creator;
};

class CObject {
public:
    CObject() = default;
    CObject(const CObject&) = delete;
    CObject& operator=(const CObject&) = delete;
    virtual ~CObject() = default;

    static CRuntimeClass* GetThisClass();
    virtual CRuntimeClass* GetRuntimeClass() const;
    BOOL IsKindOf(const CRuntimeClass* base) const { return GetRuntimeClass()->IsDerivedFrom(base); }
};

#define RUNTIME_CLASS(Class) (Class::GetThisClass())

#define DECLARE_DYNAMIC(Class)                                                                                         \
public:                                                                                                                \
    static CRuntimeClass* GetThisClass();                                                                              \
    CRuntimeClass* GetRuntimeClass() const override;

#define DECLARE_DYNCREATE(Class) DECLARE_DYNAMIC(Class)

#define IMPLEMENT_RUNTIME_CLASS(Class, Base, creator)                                                                  \
    CRuntimeClass* Class::GetThisClass()                                                                               \
    {                                                                                                                  \
        static CRuntimeClass runtimeClass { #Class, RUNTIME_CLASS(Base), creator };                                    \
        return &runtimeClass;                                                                                          \
    }                                                                                                                  \
    CRuntimeClass* Class::GetRuntimeClass() const                                                                      \
    {                                                                                                                  \
        return GetThisClass();                                                                                         \
    }                                                                                                                  \
    static const RuntimeClassRegistration registration##Class { Class::GetThisClass() };

// IMPLEMENT_DYNAMIC: class record only. IMPLEMENT_DYNCREATE: objects can be made by name as well.
#define IMPLEMENT_DYNAMIC(Class, Base) IMPLEMENT_RUNTIME_CLASS(Class, Base, nullptr)
#define IMPLEMENT_DYNCREATE(Class, Base) IMPLEMENT_RUNTIME_CLASS(Class, Base, []() -> CObject* { return new Class; })

// Makes a class known to FromName while the library that holds it is loaded.
class RuntimeClassRegistration {
public:
    explicit RuntimeClassRegistration(CRuntimeClass* runtimeClass);
    ~RuntimeClassRegistration();

private:
    CRuntimeClass* m_class;
};

// The object as a Class, or null when it is none.
template <class Class> Class* DYNAMIC_DOWNCAST_TO(CObject* object)
{
    return object && object->IsKindOf(RUNTIME_CLASS(Class)) ? static_cast<Class*>(object) : nullptr;
}
#define DYNAMIC_DOWNCAST(Class, object) DYNAMIC_DOWNCAST_TO<Class>(object)
