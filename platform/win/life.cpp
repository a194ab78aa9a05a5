/*
 * Keeps window classes and carries each window from creation to burial. CreateWindowRecord finds
 * the class, links a new record among its siblings, ties it to the caller's CWnd and then lets the
 * handlers accept or refuse it. DestroyWindow goes the other way: owned windows first, then
 * WM_DESTROY through the tree, then Free, which releases the handle and hands the record to a
 * graveyard. EmptyGraveyard deletes it once the dispatch depth at which it died has been left. The
 * class registry is shared between threads behind a mutex, while top-level windows and graves are
 * kept per thread.
 */
#include "platform/win/dispatch.h"
#include "platform/win/remote.h"
#include "platform/win/thread.h"

#include <cstring>
#include <map>
#include <mutex>

namespace {

struct NoCase {
    // Makes "Button" and "BUTTON" the same key, so a class can be registered and found in either
    // spelling.
    bool operator()(const CString& a, const CString& b) const { return a.CompareNoCase(b) < 0; }
};

struct ClassRegistry {
    std::mutex mutex;
    std::map<CString, std::unique_ptr<WindowClass>, NoCase> classes;
};

ClassRegistry& TheClasses()
{
    // Allocated once and not freed, so that it can still be used while other static objects are
    // being destroyed.
    static auto* classes = new ClassRegistry;
    return *classes;
}

constexpr char DefaultClassName[] = "AfxWnd";

bool RegisterClass(const WNDCLASS& properties, const ControlClass* control = nullptr)
{
    auto& registry = TheClasses();
    std::lock_guard lock(registry.mutex);
    // A new name gets an empty slot here, filled below under the same lock. A name already taken
    // keeps its first registration, because others may hold pointers to it.
    auto& slot = registry.classes[properties.lpszClassName];
    if (slot)
        return false;
    slot = std::make_unique<WindowClass>();
    slot->properties = properties;
    if (control) {
        slot->makeBehaviour = control->makeBehaviour;
        slot->makeObject = control->makeObject;
    }
    return true;
}

// In stacking order, the front being the top; a new window is inserted there and then put in its
// place by Restack.
thread_local std::vector<WindowRecord*> theTopLevels;

// A dead window's record together with the dispatch depth at which it was buried, which decides
// when it may be deleted.
struct Grave {
    std::unique_ptr<WindowRecord> record;
    int depth;
};
thread_local std::vector<Grave> theGraveyard;

std::vector<WindowRecord*>& SiblingsOf(const WindowRecord& record)
{
    return record.parent ? record.parent->children : theTopLevels;
}

// Handlers may destroy windows while a list is being walked. Handles can be looked up again with
// FindRecord, whereas pointers to records could dangle.
std::vector<HWND> HandlesOf(const std::vector<WindowRecord*>& records)
{
    std::vector<HWND> handles;
    for (auto* record : records)
        handles.push_back(record->handle);
    return handles;
}

// Parents hear WM_DESTROY before their children, while all handles are still valid. A child that
// is already dying is passed over, so it doesn't get the message twice.
void SendDestroy(WindowRecord& record)
{
    record.isDying = true;
    SendMessage(record.handle, WM_DESTROY);
    for (auto child : HandlesOf(record.children)) {
        if (auto* childRecord = FindRecord(child); childRecord && !childRecord->isDying)
            SendDestroy(*childRecord);
    }
}

void Free(WindowRecord& record)
{
    // Children go first, so that a parent outlives them until its own WM_NCDESTROY.
    for (auto child : HandlesOf(record.children)) {
        if (auto* childRecord = FindRecord(child))
            Free(*childRecord);
    }
    // Has to come before the handle is released, since the message is sent by handle.
    SendMessage(record.handle, WM_NCDESTROY);

    if (record.windowClass->properties.isPublic)
        CloseToOtherProcesses(record.handle);
    ReleaseHandle(record.handle);
    std::erase(SiblingsOf(record), &record);
    auto* object = std::exchange(record.object, nullptr);
    bool ownsObject = record.isLayerObject;
    bool wasCreated = record.isCreated;
    // Takes ownership of what CreateWindowRecord allocated with new. Callers further up the stack
    // may still refer to the record, so it is buried and not deleted here.
    BuryRecord(std::unique_ptr<WindowRecord>(&record));
    if (!object)
        return;
    // The object loses its handle before its end is settled. A wrapper made by this layer is
    // deleted later, as one of its handlers may be running; an object of the program hears
    // PostNcDestroy, but not when its creation had failed.
    WindowDispatcher::SetHandle(object, nullptr);
    if (ownsObject)
        WindowDispatcher::DeleteWhenIdle(object);
    else if (wasCreated)
        object->PostNcDestroy();
}

}

bool RegisterControlClass(const ControlClass& controlClass)
{
    return RegisterClass(controlClass.windowClass, &controlClass);
}

BOOL AfxRegisterClass(const WNDCLASS& windowClass)
{
    // The result is dropped on purpose: a name that is already registered counts as success, and
    // the older class stays as it is.
    RegisterClass(windowClass);
    return TRUE;
}

const char* AfxRegisterWndClass(UINT classStyle, HCURSOR cursor, HBRUSH background, HICON icon)
{
    WNDCLASS windowClass;
    windowClass.style = classStyle;
    windowClass.hCursor = cursor;
    windowClass.hIcon = icon;
    windowClass.hbrBackground = background;
    // The name is made from the arguments, so equal arguments lead to the same class and the
    // repeated registration does nothing.
    windowClass.lpszClassName.Format("Afx:%x:%p:%p:%p", classStyle, static_cast<const void*>(cursor),
        static_cast<const void*>(background), static_cast<const void*>(icon));
    RegisterClass(windowClass);
    // Returns the registry's own copy of the name, because the local one ends with this function.
    return FindWindowClass(windowClass.lpszClassName)->properties.lpszClassName;
}

const WindowClass* FindWindowClass(const char* name)
{
    if (!name) {
        // Registered on first use, once for the whole process. This must happen before the lock
        // below, as RegisterClass locks the same mutex, which isn't recursive.
        static const bool registered = [] {
            WNDCLASS plain;
            plain.style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW;
            plain.lpszClassName = DefaultClassName;
            return RegisterClass(plain);
        }();
        static_cast<void>(registered);
        name = DefaultClassName;
    }
    auto& registry = TheClasses();
    std::lock_guard lock(registry.mutex);
    auto found = registry.classes.find(name);
    // The pointer stays good after the lock is gone: entries aren't removed, and each class has
    // its own allocation that doesn't move when the map grows.
    return found == registry.classes.end() ? nullptr : found->second.get();
}

BOOL GetClassInfo(const char* className, WNDCLASS* windowClass)
{
    auto* found = FindWindowClass(className);
    if (found)
        *windowClass = found->properties;
    return found != nullptr;
}

int GetClassName(HWND window, char* buffer, int size)
{
    auto* record = FindRecord(window);
    if (!record || size <= 0)
        return 0;
    // Leaves room for the terminating zero, which the copy below includes. With size 4 "AfxWnd"
    // becomes "Afx" and the result is 3.
    auto name = record->windowClass->properties.lpszClassName.Left(size - 1);
    std::memcpy(buffer, name.GetString(), static_cast<std::size_t>(name.GetLength()) + 1);
    return name.GetLength();
}

const std::vector<WindowRecord*>& GetTopLevels()
{
    return theTopLevels;
}

WindowRecord* FindRecord(HWND window)
{
    auto* record = static_cast<WindowRecord*>(GetHandleObject(window));
    // Records are used without a lock, so a window may be looked up only by the thread it belongs
    // to.
    ASSERT(!record || GetWindowThreadId(window) == GetCurrentThreadId());
    return record;
}

void BuryRecord(std::unique_ptr<WindowRecord> record)
{
    theGraveyard.push_back({ std::move(record), WindowDispatcher::GetDepth() });
}

void EmptyGraveyard()
{
    if (theGraveyard.empty())
        return;
    auto depth = WindowDispatcher::GetDepth();
    // At depth 0 no handler is running and everything can go. Otherwise only what was buried
    // deeper goes: at depth 1 a grave of depth 2 is deleted, while one of depth 1 stays, since the
    // handler in which it died may still be running.
    auto isForgotten = [&](const Grave& grave) { return depth == 0 || grave.depth > depth; };
    // Taken out first: a widget's end may run code of its own.
    auto split = std::stable_partition(theGraveyard.begin(), theGraveyard.end(), std::not_fn(isForgotten));
    std::vector<Grave> forgotten(std::make_move_iterator(split), std::make_move_iterator(theGraveyard.end()));
    theGraveyard.erase(split, theGraveyard.end());
    // Children were buried before their parents, and their widgets go first.
}

// ---- Creating ---------------------------------------------------------------------------------------------------

WindowRecord* CreateWindowRecord(CWnd* object, CREATESTRUCT& create)
{
    auto* windowClass = FindWindowClass(create.lpszClass);
    auto* parent = create.hwndParent ? FindRecord(create.hwndParent) : nullptr;
    bool isChild = create.style & WS_CHILD;
    // A child needs a parent, and a parent that is being destroyed takes no new windows, as its
    // list of children may already have been walked.
    if (!windowClass || (isChild && !parent) || (parent && parent->isDying))
        return nullptr;

    auto& record = *new WindowRecord;
    record.windowClass = windowClass;
    // Created hidden whatever was asked for; ShowWindow at the end makes it visible when the
    // handlers have accepted it.
    record.style = create.style & ~WS_VISIBLE;
    record.exStyle = create.dwExStyle;
    record.text = create.lpszName;
    record.extra.resize(static_cast<std::size_t>(std::max(windowClass->properties.cbWndExtra, 0)));
    // Position and size become edges, and a negative size counts as none: x 10 with width -5 gives
    // left 10 and right 10.
    record.rect = { create.x, create.y, create.x + std::max(create.cx, 0), create.y + std::max(create.cy, 0) };
    if (isChild) {
        record.parent = parent;
        // For a child the menu argument carries its number.
        record.id = static_cast<int>(reinterpret_cast<std::intptr_t>(create.hMenu));
        parent->children.push_back(&record);
    } else {
        // A window without WS_CHILD isn't put inside the given parent but owned by that one's
        // top-level window, and is destroyed with it.
        record.owner = parent ? GetTopLevel(*parent)->handle : nullptr;
        theTopLevels.insert(theTopLevels.begin(), &record);
        Restack(record, nullptr); // below those that stay on top
    }
    auto handle = record.handle = AllocateHandle(&record);
    record.object = object;
    // The object must know its handle before the first message, because handlers use it.
    WindowDispatcher::SetHandle(object, handle);
    if (windowClass->makeBehaviour)
        record.behaviour = windowClass->makeBehaviour(handle);
    object->PreSubclassWindow();

    auto parameter = reinterpret_cast<LPARAM>(&create);
    bool isAccepted = SendMessage(handle, WM_NCCREATE, 0, parameter);
    if (isAccepted) {
        // A top-level's client area depends on the frame that the window manager will draw.
        if (isChild || !GetDisplayWindow(record))
            UpdateClientRect(record);
        isAccepted = SendMessage(handle, WM_CREATE, 0, parameter) != -1;
    }
    // A handler may have destroyed the window itself. Then the record is already buried and there
    // is nothing left to undo.
    if (!IsWindow(handle))
        return nullptr;
    if (!isAccepted) {
        DestroyWindow(handle);
        return nullptr;
    }
    // Set only after both messages were accepted. Until then Free doesn't call PostNcDestroy, so
    // after a refusal the object is still its creator's to delete.
    record.isCreated = true;
    if (windowClass->properties.isPublic)
        OpenToOtherProcesses(handle, windowClass->properties.lpszClassName);

    SendMessage(handle, WM_SIZE, SIZE_RESTORED, MAKELPARAM(record.client.Width(), record.client.Height()));
    // Each message may end the window, so it is looked up again before the next one.
    if (IsWindow(handle))
        SendMessage(
            handle, WM_MOVE, 0, MAKELPARAM(record.rect.left + record.client.left, record.rect.top + record.client.top));
    if (IsWindow(handle) && create.style & WS_VISIBLE)
        ShowWindow(handle,
            create.style & WS_MAXIMIZE && !isChild ? SW_SHOWMAXIMIZED
                : create.style & WS_MINIMIZE       ? SW_SHOWMINIMIZED
                                                   : SW_SHOW);
    return &record;
}

BOOL CWnd::CreateEx(DWORD exStyle, const char* className, const char* text, DWORD style, int x, int y, int width,
    int height, HWND parent, HMENU menuOrId, void* param)
{
    ASSERT(!m_hWnd);
    CREATESTRUCT create { param, nullptr, menuOrId, parent, height, width, y, x, style, text, className, exStyle };
    // PreCreateWindow may change the request or refuse it while no record exists yet.
    return PreCreateWindow(create) && CreateWindowRecord(this, create);
}

BOOL CWnd::CreateEx(DWORD exStyle, const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent,
    UINT id, void* param)
{
    return CreateEx(exStyle, className, text, style, rect.left, rect.top, rect.right - rect.left,
        rect.bottom - rect.top, parent ? parent->m_hWnd : nullptr,
        reinterpret_cast<HMENU>(static_cast<std::uintptr_t>(id)), param);
}

BOOL CWnd::Create(
    const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id, void* param)
{
    return CreateEx(0, className, text, style | WS_CHILD, rect, parent, id, param);
}

CWnd* CreateTemplateControl(
    DWORD exStyle, const char* className, const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    auto* windowClass = FindWindowClass(className);
    if (!windowClass)
        return nullptr;
    auto* object = windowClass->makeObject ? windowClass->makeObject() : new CWnd;
    if (!object->CreateEx(exStyle, className, text, style | WS_CHILD, rect, parent, id)) {
        // Still ours here: the window failed before the object was marked as the layer's, so Free
        // hasn't arranged for its deletion.
        delete object;
        return nullptr;
    }
    // From now on the object is deleted with its window, or when Attach puts an object of the
    // program in its place.
    if (auto* record = object->GetRecord())
        record->isLayerObject = true;
    return object;
}

// ---- Objects and their windows ----------------------------------------------------------------------------------

const CWnd CWnd::wndTop { std::intptr_t { 0 } };
// These mark places in the stacking order for SetWindowPos and don't stand for windows.
const CWnd CWnd::wndBottom { std::intptr_t { 1 } };
const CWnd CWnd::wndTopMost { std::intptr_t { -1 } };
const CWnd CWnd::wndNoTopMost { std::intptr_t { -2 } };

CWnd::CWnd() = default;

CWnd::~CWnd()
{
    // The derived parts of the object are gone by now, so virtual calls made while the window is
    // destroyed end at CWnd's versions. A class that wants to handle its own end must destroy the
    // window earlier.
    if (m_hWnd && FindRecord(m_hWnd))
        ::DestroyWindow(m_hWnd);
    WindowDispatcher::ForgetObject(this);
    if (auto* thread = AfxGetThread(); thread && thread->m_pMainWnd == this)
        thread->m_pMainWnd = nullptr;
}

BOOL CWnd::PreCreateWindow(CREATESTRUCT&)
{
    return TRUE;
}

BOOL CWnd::Attach(HWND window)
{
    auto* record = FindRecord(window);
    if (!record || m_hWnd)
        return FALSE;
    auto* old = std::exchange(record->object, this);
    // The flag is cleared along with the exchange, or Free would delete an object that the program
    // owns.
    bool wasLayerObject = std::exchange(record->isLayerObject, false);
    m_hWnd = window;
    if (old) {
        ASSERT(wasLayerObject); // else two objects of the program want one window
        WindowDispatcher::SetHandle(old, nullptr);
        // Not deleted at once, since the replaced wrapper may be in the middle of handling a
        // message.
        WindowDispatcher::DeleteWhenIdle(old);
    }
    return TRUE;
}

HWND CWnd::Detach()
{
    // The window lives on without an object; FromHandle makes a new one when somebody asks.
    if (auto* record = FindRecord(m_hWnd))
        record->object = nullptr;
    return std::exchange(m_hWnd, nullptr);
}

BOOL CWnd::SubclassWindow(HWND window)
{
    if (!Attach(window))
        return FALSE;
    // CreateWindowRecord calls this too, so set-up placed there runs for created and for
    // taken-over windows alike.
    PreSubclassWindow();
    return TRUE;
}

BOOL CWnd::SubclassDlgItem(UINT id, CWnd* parent)
{
    return SubclassWindow(::GetDlgItem(parent->GetSafeHwnd(), static_cast<int>(id)));
}

CWnd* CWnd::FromHandle(HWND window)
{
    auto* record = FindRecord(window);
    if (!record)
        return nullptr;
    // Made on first request and kept in the record, so that later calls return the same object.
    if (!record->object) {
        auto* makeObject = record->windowClass->makeObject;
        record->object = makeObject ? makeObject() : new CWnd;
        record->isLayerObject = true;
        record->object->m_hWnd = window;
    }
    return record->object;
}

CWnd* CWnd::FromHandlePermanent(HWND window)
{
    auto* record = FindRecord(window);
    // Wrappers made by FromHandle or for a template don't count here, only objects that the
    // program attached or created itself.
    return record && !record->isLayerObject ? record->object : nullptr;
}

WindowRecord* CWnd::GetRecord() const
{
    return FindRecord(m_hWnd);
}

// ---- Destroying -------------------------------------------------------------------------------------------------

BOOL DestroyWindow(HWND window)
{
    auto* record = FindRecord(window);
    if (!record || record->isDying)
        return FALSE;
    // Owned windows go first, while their owner is still whole. Each is looked up again because
    // the end of one may have taken others along.
    for (auto other : HandlesOf(theTopLevels)) {
        if (auto* owned = FindRecord(other); owned && owned->owner == window)
            DestroyWindow(other);
    }
    // The handlers of owned windows may have destroyed this one meanwhile, which counts as
    // success.
    if (!IsWindow(window) || record->isDying)
        return TRUE;

    // Set before any message goes out, so that a handler calling DestroyWindow again gets FALSE
    // and doesn't start a second round.
    record->isDying = true;
    if (record->style & WS_VISIBLE)
        HideWindow(*record);
    // Two rounds: a dialog with one button sees WM_DESTROY at the dialog, then at the button, then
    // WM_NCDESTROY at the button and last at the dialog.
    SendDestroy(*record);
    Free(*record);
    return TRUE;
}

BOOL CWnd::DestroyWindow()
{
    return m_hWnd && ::DestroyWindow(m_hWnd);
}
