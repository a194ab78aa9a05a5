#pragma once

#include "platform/doc/frame.h"

#include <memory>

class CMDIFrameWnd;

// What views show. Lives until its last view is gone, unless m_bAutoDelete is cleared. A path is often an address; it
// is kept as it was given.
class CDocument : public CCmdTarget {
public:
    DECLARE_DYNAMIC(CDocument)

    CDocument() = default;
    ~CDocument() override;

    const CString& GetTitle() const { return m_strTitle; }
    virtual void SetTitle(const char* title);
    const CString& GetPathName() const { return m_strPathName; }
    virtual void SetPathName(const char* path, BOOL addToRecent = TRUE);
    virtual BOOL IsModified() { return m_bModified; }
    virtual void SetModifiedFlag(BOOL modified = TRUE) { m_bModified = modified; }

    void AddView(CView* view);
    void RemoveView(CView* view);
    virtual POSITION GetFirstViewPosition() const;
    virtual CView* GetNextView(POSITION& position) const;
    int GetFrameCount() const;
    void UpdateFrameCounts();

    virtual BOOL OnNewDocument();
    virtual BOOL OnOpenDocument(const char* path);
    // FALSE: nothing was written.
    virtual BOOL OnSaveDocument(const char* path) { return FALSE; }
    // Destroys all frames and, while m_bAutoDelete is set, this.
    virtual void OnCloseDocument();
    virtual void DeleteContents() { }
    // FALSE: the document must stay open.
    virtual BOOL SaveModified();
    virtual BOOL DoFileSave() { return DoSave(m_strPathName); }
    virtual BOOL DoSave(const char* path, BOOL replace = TRUE);
    virtual BOOL CanCloseFrame(CFrameWnd* frame);
    virtual void OnIdle() { }
    virtual void OnChangedViewList();

    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

    BOOL m_bAutoDelete = TRUE;

protected:
    friend class CDocTemplate;
    std::vector<CFrameWnd*> GetFrames() const;

    CString m_strTitle;
    CString m_strPathName;
    CDocTemplate* m_pDocTemplate = nullptr;
    BOOL m_bModified = FALSE;

private:
    std::vector<CView*> m_views;

    DECLARE_MESSAGE_MAP()
};

// Makes a document with its frame and view. Belongs to one main frame, inside which the child frames appear.
class CDocTemplate : public CCmdTarget {
public:
    DECLARE_DYNAMIC(CDocTemplate)

    CDocTemplate(UINT id, CRuntimeClass* documentClass, CRuntimeClass* frameClass, CRuntimeClass* viewClass)
        : m_nIDResource(id)
        , m_pDocClass(documentClass)
        , m_pFrameClass(frameClass)
        , m_pViewClass(viewClass)
    {
    }
    ~CDocTemplate() override;

    void SetMainFrame(CMDIFrameWnd* frame) { m_pMainFrame = frame; }
    CMDIFrameWnd* GetMainFrame() const { return m_pMainFrame; }

    // A null path: a new document. Null when it fails; nothing is left behind then.
    virtual CDocument* OpenDocumentFile(const char* path, BOOL makeVisible = TRUE);
    virtual CDocument* CreateNewDocument();
    virtual CFrameWnd* CreateNewFrame(CDocument* document, CFrameWnd* other);
    virtual void InitialUpdateFrame(CFrameWnd* frame, CDocument* document, BOOL makeVisible = TRUE);
    virtual void SetDefaultTitle(CDocument* document);

    virtual void AddDocument(CDocument* document);
    virtual void RemoveDocument(CDocument* document);
    virtual POSITION GetFirstDocPosition() const;
    virtual CDocument* GetNextDoc(POSITION& position) const;
    virtual BOOL SaveAllModified();
    virtual void CloseAllDocuments(BOOL endSession);

protected:
    UINT m_nIDResource;
    CRuntimeClass* m_pDocClass;
    CRuntimeClass* m_pFrameClass;
    CRuntimeClass* m_pViewClass;
    CMDIFrameWnd* m_pMainFrame = nullptr;
    int m_nUntitledCount = 0;

private:
    std::vector<CDocument*> m_documents;
};

class CMultiDocTemplate : public CDocTemplate {
public:
    DECLARE_DYNAMIC(CMultiDocTemplate)
    using CDocTemplate::CDocTemplate;
};

// Owns the templates of one main frame.
class CDocManager : public CObject {
public:
    DECLARE_DYNAMIC(CDocManager)

    void AddDocTemplate(CDocTemplate* docTemplate) { m_templates.emplace_back(docTemplate); }
    BOOL SaveAllModified();
    void CloseAllDocuments(BOOL endSession);
    int GetOpenDocumentCount() const;

private:
    std::vector<std::unique_ptr<CDocTemplate>> m_templates;
};
