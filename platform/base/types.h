#pragma once

#include <cstddef>
#include <cstdint>

// Fixed-width names that records, messages and resources are written with.
using BOOL = int;
using BYTE = std::uint8_t;
using WORD = std::uint16_t;
using DWORD = std::uint32_t;
using UINT = unsigned int;
using LONG = std::int32_t;
using ULONG = std::uint32_t;
using LONGLONG = std::int64_t;
using ULONGLONG = std::uint64_t;
using COLORREF = std::uint32_t;
using HRESULT = std::int32_t;
using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;
using DWORD_PTR = std::uintptr_t;
using UINT_PTR = std::uintptr_t;
using INT_PTR = std::intptr_t;
using LPCSTR = const char*;
using LPTSTR = char*;
using LPVOID = void*;

constexpr BOOL TRUE = 1;
constexpr BOOL FALSE = 0;

// A window handle is a small number in a pointer's clothes: 0 is none, and no number returns during a run.
using HWND = struct WindowHandle*;

// Opaque references; what they point to is known to the folder named behind them.
using HDC = struct DeviceContext*; // gdi
using HGDIOBJ = struct GdiObjectData*; // gdi
using HPEN = HGDIOBJ;
using HBRUSH = HGDIOBJ;
using HFONT = HGDIOBJ;
using HBITMAP = HGDIOBJ;
using HRGN = HGDIOBJ;
using HICON = struct IconData*; // gdi
using HCURSOR = HICON;
using HIMAGELIST = struct ImageListData*; // gdi
using HMENU = struct MenuData*; // win
using HACCEL = struct AcceleratorData*; // win
using HINSTANCE = struct ModuleData*; // res
using HMODULE = HINSTANCE;
using HTREEITEM = struct TreeItemData*; // ctl
using HKEY = struct RegistryKeyData*; // file

constexpr WORD LOWORD(std::uintptr_t value)
{
    return static_cast<WORD>(value & 0xFFFF);
}
constexpr WORD HIWORD(std::uintptr_t value)
{
    return static_cast<WORD>((value >> 16) & 0xFFFF);
}
constexpr BYTE LOBYTE(WORD value)
{
    return static_cast<BYTE>(value & 0xFF);
}
constexpr BYTE HIBYTE(WORD value)
{
    return static_cast<BYTE>(value >> 8);
}
constexpr LONG MAKELONG(int low, int high)
{
    return static_cast<LONG>((static_cast<DWORD>(high & 0xFFFF) << 16) | static_cast<DWORD>(low & 0xFFFF));
}
constexpr WPARAM MAKEWPARAM(int low, int high)
{
    return static_cast<DWORD>(MAKELONG(low, high));
}
constexpr LPARAM MAKELPARAM(int low, int high)
{
    return MAKELONG(low, high);
}

// The signed halves of a point that travels in lParam.
constexpr int GET_X_LPARAM(LPARAM value)
{
    return static_cast<std::int16_t>(value & 0xFFFF);
}
constexpr int GET_Y_LPARAM(LPARAM value)
{
    return static_cast<std::int16_t>((value >> 16) & 0xFFFF);
}

constexpr COLORREF RGB(int red, int green, int blue)
{
    return static_cast<COLORREF>((red & 0xFF) | ((green & 0xFF) << 8) | ((blue & 0xFF) << 16));
}
constexpr BYTE GetRValue(COLORREF color)
{
    return static_cast<BYTE>(color);
}
constexpr BYTE GetGValue(COLORREF color)
{
    return static_cast<BYTE>(color >> 8);
}
constexpr BYTE GetBValue(COLORREF color)
{
    return static_cast<BYTE>(color >> 16);
}
constexpr COLORREF CLR_NONE = 0xFFFFFFFF;
constexpr COLORREF CLR_DEFAULT = 0xFF000000;

// value * numerator / denominator, rounded to the nearest; -1 when the denominator is 0.
constexpr int MulDiv(int value, int numerator, int denominator)
{
    if (denominator == 0)
        return -1;
    auto product = static_cast<std::int64_t>(value) * numerator;
    auto half = (denominator < 0 ? -static_cast<std::int64_t>(denominator) : denominator) / 2;
    return static_cast<int>((product < 0 ? product - half : product + half) / denominator);
}
