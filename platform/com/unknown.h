#pragma once

#include "platform/com/guid.h"

#include <atomic>
#include <utility>

// Interfaces that modules hand to each other: abstract classes that count their users. No exception leaves them.

constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
constexpr HRESULT E_POINTER = static_cast<HRESULT>(0x80004003);
constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
constexpr HRESULT E_UNEXPECTED = static_cast<HRESULT>(0x8000FFFF);
constexpr HRESULT E_ACCESSDENIED = static_cast<HRESULT>(0x80070005);
constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);

constexpr IID IID_IUnknown { 0, 0, 0, { 0xC0, 0, 0, 0, 0, 0, 0, 0x46 } };

class IUnknown {
public:
    static constexpr const IID& InterfaceId = IID_IUnknown;

    // On success the caller owns one more reference.
    virtual HRESULT QueryInterface(REFIID id, void** object) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;

protected:
    ~IUnknown() = default;
};

// The common part of an object that implements Interface, which names itself in InterfaceId. Begins with one reference,
// the maker's; deletes itself with the last.
template <class Interface> class CountedObject : public Interface {
public:
    CountedObject() = default;
    CountedObject(const CountedObject&) = delete;
    CountedObject& operator=(const CountedObject&) = delete;
    virtual ~CountedObject() = default;

    HRESULT QueryInterface(REFIID id, void** object) override
    {
        if (!object)
            return E_POINTER;
        *object = nullptr;
        if (id != Interface::InterfaceId && id != IID_IUnknown)
            return E_NOINTERFACE;
        *object = static_cast<Interface*>(this);
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return ++m_references; }
    ULONG Release() override
    {
        auto left = --m_references;
        if (left == 0)
            delete this;
        return left;
    }

private:
    std::atomic<ULONG> m_references = 1;
};

// Holds one reference.
template <class Interface> class CComPtr {
public:
    CComPtr() = default;
    CComPtr(Interface* object)
        : p(object)
    {
        if (p)
            p->AddRef();
    }
    CComPtr(const CComPtr& other)
        : CComPtr(other.p)
    {
    }
    CComPtr(CComPtr&& other) noexcept
        : p(std::exchange(other.p, nullptr))
    {
    }
    CComPtr& operator=(CComPtr other) noexcept { return std::swap(p, other.p), *this; }
    ~CComPtr() { Release(); }

    // Takes over the caller's reference.
    void Attach(Interface* object)
    {
        Release();
        p = object;
    }
    Interface* Detach() { return std::exchange(p, nullptr); }
    void Release()
    {
        if (auto* object = std::exchange(p, nullptr))
            object->Release();
    }
    template <class Other> HRESULT QueryInterface(Other** other) const
    {
        return p ? p->QueryInterface(Other::InterfaceId, reinterpret_cast<void**>(other)) : E_POINTER;
    }

    operator Interface*() const { return p; }
    Interface* operator->() const { return p; }
    // For functions that hand an object out.
    Interface** operator&()
    {
        Release();
        return &p;
    }

    Interface* p = nullptr;
};
