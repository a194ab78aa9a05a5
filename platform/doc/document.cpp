/*
 * Ties documents to their views, frames and templates, and decides when a document is saved,
 * closed and deleted. OpenDocumentFile makes the document, then its frame and view, then fills the
 * document and lets the frame show it. When the last view leaves, OnChangedViewList closes the
 * document, which deletes itself while m_bAutoDelete is set; code that destroys frames but still
 * needs the document clears that flag first. Templates list their documents without owning them,
 * while CDocManager owns the templates.
 */
#include "platform/doc/document.h"

#include "platform/dlg/common.h"
#include "platform/dlg/msgbox.h"
#include "platform/doc/mdi.h"
#include "platform/doc/view.h"
#include "platform/res/texts.h"

IMPLEMENT_DYNAMIC(CDocument, CCmdTarget)
IMPLEMENT_DYNAMIC(CDocTemplate, CCmdTarget)
IMPLEMENT_DYNAMIC(CMultiDocTemplate, CDocTemplate)
IMPLEMENT_DYNAMIC(CDocManager, CObject)

BEGIN_MESSAGE_MAP(CDocument, CCmdTarget)
END_MESSAGE_MAP()

namespace {

// A position is the number of the element that comes next, from 1 on; null at the end.
template <class Items> POSITION FirstOf(const Items& items)
{
    // Counting from 1 keeps the first element apart from null, which means the end.
    return reinterpret_cast<POSITION>(static_cast<std::uintptr_t>(items.empty() ? 0 : 1));
}

template <class Items> const auto& NextOf(const Items& items, POSITION& position)
{
    // The position must not be null, and the list must not shrink between calls. With two items,
    // position 1 returns item 0 and becomes 2; position 2 returns item 1 and becomes null.
    auto index = reinterpret_cast<std::uintptr_t>(position) - 1;
    position = reinterpret_cast<POSITION>(index + 1 < items.size() ? index + 2 : 0);
    return items[index];
}

}

// ---- CDocument --------------------------------------------------------------------------------------------------

CDocument::~CDocument()
{
    // Views still listed here live longer than the document, so they are told to let go of it.
    for (auto* view : m_views)
        view->ForgetDocument();
    if (m_pDocTemplate)
        m_pDocTemplate->RemoveDocument(this);
}

void CDocument::SetTitle(const char* title)
{
    m_strTitle = title;
    UpdateFrameCounts();
}

void CDocument::SetPathName(const char* path, BOOL)
{
    m_strPathName = path;
    auto name = m_strPathName;
    // Both kinds of separator may be mixed: for "a/b\c.txt" the last one is at 3, so the title is
    // "c.txt". A path that ends in a separator leaves an empty title.
    if (auto slash = name.FindOneOf("/\\"); slash >= 0)
        name = name.Mid(std::max(name.ReverseFind('/'), name.ReverseFind('\\')) + 1);
    SetTitle(name);
}

void CDocument::AddView(CView* view)
{
    m_views.push_back(view);
    OnChangedViewList();
}

void CDocument::RemoveView(CView* view)
{
    std::erase(m_views, view);
    OnChangedViewList(); // this may be gone afterwards
}

void CDocument::OnChangedViewList()
{
    if (m_views.empty() && m_bAutoDelete)
        OnCloseDocument();
    else
        UpdateFrameCounts();
}

POSITION CDocument::GetFirstViewPosition() const
{
    return FirstOf(m_views);
}
CView* CDocument::GetNextView(POSITION& position) const
{
    return NextOf(m_views, position);
}

std::vector<CFrameWnd*> CDocument::GetFrames() const
{
    std::vector<CFrameWnd*> frames;
    for (auto* view : m_views) {
        // A view without a window has no frame yet or no longer. Several views inside one frame
        // count as one frame, which CanCloseFrame and the closing of the last frame rely on.
        auto* frame = view->m_hWnd ? view->GetParentFrame() : nullptr;
        if (frame && std::find(frames.begin(), frames.end(), frame) == frames.end())
            frames.push_back(frame);
    }
    return frames;
}

int CDocument::GetFrameCount() const
{
    return static_cast<int>(GetFrames().size());
}

void CDocument::UpdateFrameCounts()
{
    for (auto* frame : GetFrames())
        frame->OnUpdateFrameTitle(TRUE);
}

BOOL CDocument::OnNewDocument()
{
    DeleteContents();
    // Without a path, the next DoFileSave asks the user for one.
    m_strPathName.Empty();
    SetModifiedFlag(FALSE);
    return TRUE;
}

BOOL CDocument::OnOpenDocument(const char*)
{
    // The path is not stored here. OpenDocumentFile sets it only after this has succeeded.
    DeleteContents();
    SetModifiedFlag(FALSE);
    return TRUE;
}

BOOL CDocument::DoSave(const char* path, BOOL replace)
{
    CString target(path);
    if (target.IsEmpty()) {
        CFileDialog dialog(FALSE, nullptr, m_strTitle);
        if (dialog.DoModal() != IDOK)
            return FALSE;
        target = dialog.GetPathName();
    }
    // On failure the path, title and modified flag stay as they were.
    if (!OnSaveDocument(target))
        return FALSE;
    // With replace FALSE the document keeps its old path and title, as when a copy is written.
    if (replace)
        SetPathName(target);
    SetModifiedFlag(FALSE);
    return TRUE;
}

BOOL CDocument::SaveModified()
{
    if (!IsModified())
        return TRUE;
    // Brings the document to the front, so that the user sees what the question is about.
    if (auto frames = GetFrames(); !frames.empty())
        frames.front()->ActivateFrame();
    CString question;
    question.Format(CString(dialog_text::SaveChanges), m_strTitle.IsEmpty() ? m_strPathName : m_strTitle);
    int answer = AfxMessageBox(question, MB_YESNOCANCEL | MB_ICONQUESTION);
    // No goes on without saving and Cancel stops. Yes counts only if the save succeeds, so
    // cancelling the file dialog also keeps the document open.
    return answer == IDNO || (answer == IDYES && DoFileSave());
}

BOOL CDocument::CanCloseFrame(CFrameWnd*)
{
    // While another frame still shows the document nothing is lost, so the user is not asked.
    return GetFrameCount() > 1 || SaveModified();
}

void CDocument::OnCloseDocument()
{
    // The frames take the last views along, which must not end the document a second time.
    auto deletesItself = std::exchange(m_bAutoDelete, FALSE);
    // Each destroyed frame takes its views out of the list, so the loop starts again at the front
    // instead of keeping an iterator. It stops at a view without a frame or a frame that refuses;
    // the destructor deals with views left over.
    while (!m_views.empty()) {
        auto* view = m_views.front();
        auto count = m_views.size();
        auto* frame = view->m_hWnd ? view->GetParentFrame() : nullptr;
        if (!frame || !frame->DestroyWindow())
            break;
        // A view that is still in a handler leaves when that returns.
        if (m_views.size() == count) {
            // RemoveView has not run for this view yet, so it is taken out by hand and the loop
            // can reach the others.
            view->ForgetDocument();
            std::erase(m_views, view);
        }
    }
    m_bAutoDelete = deletesItself;
    // Called while the object is still whole, so an override in a derived class runs. From the
    // base destructor it would not.
    DeleteContents();
    if (deletesItself)
        delete this;
}

BOOL CDocument::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo)
{
    return CCmdTarget::OnCmdMsg(id, code, extra, handlerInfo)
        || (m_pDocTemplate && m_pDocTemplate->OnCmdMsg(id, code, extra, handlerInfo));
}

// ---- CDocTemplate -----------------------------------------------------------------------------------------------

CDocTemplate::~CDocTemplate()
{
    // A document may outlive its template. Its destructor would otherwise call RemoveDocument on a
    // template that is gone.
    for (auto* document : m_documents)
        document->m_pDocTemplate = nullptr;
}

void CDocTemplate::AddDocument(CDocument* document)
{
    document->m_pDocTemplate = this;
    m_documents.push_back(document);
}

void CDocTemplate::RemoveDocument(CDocument* document)
{
    document->m_pDocTemplate = nullptr;
    std::erase(m_documents, document);
}

POSITION CDocTemplate::GetFirstDocPosition() const
{
    return FirstOf(m_documents);
}
CDocument* CDocTemplate::GetNextDoc(POSITION& position) const
{
    return NextOf(m_documents, position);
}

CDocument* CDocTemplate::CreateNewDocument()
{
    auto* document = DYNAMIC_DOWNCAST(CDocument, m_pDocClass->CreateObject());
    if (document)
        AddDocument(document);
    return document;
}

CFrameWnd* CDocTemplate::CreateNewFrame(CDocument* document, CFrameWnd* other)
{
    // The context travels through LoadFrame to the frame's OnCreateClient, which makes the view
    // from the class given here.
    CCreateContext context { m_pViewClass, document, this, nullptr, other };
    std::unique_ptr<CFrameWnd> frame(DYNAMIC_DOWNCAST(CFrameWnd, m_pFrameClass->CreateObject()));
    if (!frame || !frame->LoadFrame(m_nIDResource, WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, m_pMainFrame, &context))
        return nullptr;
    return frame.release();
}

CDocument* CDocTemplate::OpenDocumentFile(const char* path, BOOL makeVisible)
{
    std::unique_ptr<CDocument> document(CreateNewDocument());
    if (!document)
        return nullptr;
    // A frame that fails must not take the document along.
    auto deletesItself = std::exchange(document->m_bAutoDelete, FALSE);
    auto* frame = CreateNewFrame(document.get(), nullptr);
    if (!frame)
        return nullptr;
    CString address(path);
    // The title is set before OnNewDocument, so that an override finds it and can replace it.
    if (address.IsEmpty())
        SetDefaultTitle(document.get());
    if (!(address.IsEmpty() ? document->OnNewDocument() : document->OnOpenDocument(address))) {
        // The frame's views leave while m_bAutoDelete is still cleared, so the document is deleted
        // only once, by the unique_ptr.
        frame->DestroyWindow();
        return nullptr;
    }
    document->m_bAutoDelete = deletesItself;
    // Raised only after success, so a failed attempt uses up no number. SetDefaultTitle adds one
    // to the count: the first new document is "1", the next "2".
    if (address.IsEmpty())
        ++m_nUntitledCount;
    else
        document->SetPathName(address);
    // From here on the document lives by its views, and the unique_ptr must not delete it as well.
    auto* opened = document.release();
    InitialUpdateFrame(frame, opened, makeVisible);
    return opened;
}

void CDocTemplate::InitialUpdateFrame(CFrameWnd* frame, CDocument* document, BOOL makeVisible)
{
    frame->InitialUpdateFrame(document, makeVisible);
}

void CDocTemplate::SetDefaultTitle(CDocument* document)
{
    CString title;
    title.Format("%d", m_nUntitledCount + 1);
    document->SetTitle(title);
}

BOOL CDocTemplate::SaveAllModified()
{
    // SaveModified can show a message box, and documents may close meanwhile. The loop therefore
    // runs over a copy and passes over those no longer listed. The first FALSE ends it.
    auto documents = m_documents;
    return std::all_of(documents.begin(), documents.end(), [&](auto* document) {
        return std::find(m_documents.begin(), m_documents.end(), document) == m_documents.end()
            || document->SaveModified();
    });
}

void CDocTemplate::CloseAllDocuments(BOOL)
{
    // Closing takes documents out of m_documents, so this too needs a copy, and a check that an
    // earlier close has not already taken the next one along.
    for (auto* document : std::vector(m_documents)) {
        if (std::find(m_documents.begin(), m_documents.end(), document) != m_documents.end())
            document->OnCloseDocument();
    }
}

// ---- CDocManager ------------------------------------------------------------------------------------------------

BOOL CDocManager::SaveAllModified()
{
    // Stops at the first template that answers FALSE, so after a Cancel the user gets no further
    // questions.
    return std::all_of(
        m_templates.begin(), m_templates.end(), [](auto& docTemplate) { return docTemplate->SaveAllModified(); });
}

void CDocManager::CloseAllDocuments(BOOL endSession)
{
    for (auto& docTemplate : m_templates)
        docTemplate->CloseAllDocuments(endSession);
}

int CDocManager::GetOpenDocumentCount() const
{
    int count = 0;
    for (auto& docTemplate : m_templates) {
        // Goes through the template's virtual functions, so a template that overrides them is
        // counted by its own list.
        for (auto position = docTemplate->GetFirstDocPosition(); position; docTemplate->GetNextDoc(position))
            ++count;
    }
    return count;
}
