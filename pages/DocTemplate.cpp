/*
 * Opens pages into the numbered workspaces of the main frame. OpenInSlot finds the document of a
 * workspace: an empty workspace gets a new document through the base class, with its number held
 * in m_pendingSlot meanwhile, and an occupied one has its document reused. Before a document takes
 * another page it is asked through PrepareToLeave, except for an untitled page that is being
 * copied.
 */
#include "pages/Doc.h"
#include "pages/NavMgr.h"
#include "pages/PageData.h"
#include "platform/doc/mdi.h"
#include "shell/IMainFrame.h"

IMPLEMENT_DYNAMIC(CqoDocTemplate, CMultiDocTemplate)

namespace {

// Sets the slot for the length of a scope and puts -1 back on every way out, exceptions included.
// It doesn't restore an earlier value, so these can't be nested on one slot.
class PendingSlot {
public:
    PendingSlot(int& slot, int value)
        : m_slot(slot)
    {
        m_slot = value;
    }
    ~PendingSlot() { m_slot = -1; }
    PendingSlot(const PendingSlot&) = delete;
    PendingSlot& operator=(const PendingSlot&) = delete;

private:
    int& m_slot;
};

// A missing address or a page link without a path stands for a new page.
bool IsNewPage(const char* address)
{
    CLinkUrl link;
    return !address || (link.Parse(address) && link.GetKind() == LinkPage && link.GetPath().IsEmpty());
}

CFrameWnd* GetFrameOf(const CDocument* document)
{
    auto position = document->GetFirstViewPosition();
    auto* view = position ? reinterpret_cast<CWnd*>(document->GetNextView(position)) : nullptr;
    return view ? view->GetParentFrame() : nullptr;
}

}

void CqoDocTemplate::SetDefaultTitle(CDocument* document)
{
    // The document names itself when it makes its first page.
    static_cast<CqoDoc*>(document)->SetChangeLevel(0, true);
}

CDocument* CqoDocTemplate::OpenDocumentFile(const char* address, BOOL)
{
    return OpenInSlot(-1, address);
}

// A negative slot means the current workspace. Null comes back without a main frame or when the
// workspace can't be activated; the flags matter only for a document that is already there.
CqoDoc* CqoDocTemplate::OpenInSlot(int slot, const char* address, UINT flags, bool activates)
{
    auto* frame = dynamic_cast<IMainFrame*>(GetMainFrame());
    if (slot < 0 && frame)
        slot = frame->GetCurrentWorkspace();
    if (!frame || slot < 0)
        return nullptr;
    auto* document = frame->GetWorkspaceDoc(slot);
    if (!document)
        return OpenNew(slot, address);
    if (activates && !frame->ActivateWorkspace(slot))
        return nullptr;
    return OpenExisting(document, address, flags);
}

CqoDoc* CqoDocTemplate::OpenNew(int slot, const char* address)
{
    PendingSlot pending(m_pendingSlot, slot);
    return static_cast<CqoDoc*>(CMultiDocTemplate::OpenDocumentFile(IsNewPage(address) ? nullptr : address, TRUE));
}

CqoDoc* CqoDocTemplate::OpenExisting(CqoDoc* document, const char* address, UINT flags)
{
    // The user may refuse to leave. The document then comes back with its old page, so a non-null
    // result doesn't prove that the address was opened.
    if (!document->PrepareToLeave())
        return document;
    bool isNewPage = IsNewPage(address);
    if (isNewPage ? !document->OnNewDocument() : !document->OnOpenDocument(address))
        return nullptr;
    if (!isNewPage)
        document->SetPathName(address, !(flags & OpenWithoutRecent));
    if (auto* frame = GetFrameOf(document))
        InitialUpdateFrame(frame, document);
    return document;
}

CqoDoc* CqoDocTemplate::CopyPageInto(int slot, const CMultiPageData& pages)
{
    auto* frame = dynamic_cast<IMainFrame*>(GetMainFrame());
    auto* document = frame ? frame->GetWorkspaceDoc(slot) : nullptr;
    if (!document)
        return nullptr;
    // Nothing of an untitled page is lost: the copy has it all.
    if (document->IsUntitledPage())
        document->RestoreCurrentNav();
    else if (!document->PrepareToLeave())
        return document;
    if (!document->ReplacePageSet(pages))
        return nullptr;
    // The copy is the user's own page, whatever it was copied from. Without these marks it is also
    // written with its lists and column sets.
    document->GetPageSet()->System = document->GetPageSet()->SystemForm = 0;
    if (auto* child = GetFrameOf(document))
        InitialUpdateFrame(child, document);
    return document;
}
