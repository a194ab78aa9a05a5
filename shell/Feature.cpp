/*
 * Passes commands and messages on to the features of an owner, and collects the frames and
 * documents that features work with. Commands stop at the first feature that handles them, while
 * messages reach each listener through a list kept per message.
 */
#include "platform/win/dispatch.h"
#include "shell/FrameCommands.h"
#include "shell/FrameFeature.h"
#include "shell/FrameMgrFeature.h"

UINT_PTR CFeature::MakeTimerId()
{
    static UINT_PTR next = 100; // those of the owners are below
    return next++;
}

std::vector<CObject*> CFeatureList::List() const
{
    std::vector<CObject*> features;
    for (auto& feature : m_features)
        features.push_back(feature.get());
    return features;
}

bool CFeatureList::RouteCommand(UINT id, int code, void* extra, HandlerInfo* handlerInfo) const
{
    return std::ranges::any_of(
        m_features, [&](auto& feature) { return feature->OnCmdMsg(id, code, extra, handlerInfo); });
}

// Every tick comes by here, and hardly a feature listens.
CFeatureList::Listeners& CFeatureList::FindListeners(UINT message) const
{
    auto& listeners = m_listeners[message];
    // Asks only features that weren't asked about this message before, so a feature added later is
    // still found at the next call.
    for (auto& asked = listeners.askedFeatures; asked < m_features.size(); ++asked) {
        auto* feature = m_features[asked].get();
        if (auto* entry = FindMessageEntry(feature->GetMessageMap(), message))
            listeners.entries.emplace_back(feature, entry);
    }
    return listeners;
}

bool CFeatureList::RouteMessage(const MessageCall& call, LRESULT& result) const
{
    if (call.message == WM_COMMAND || call.message == WM_NOTIFY)
        return false;
    bool isAnswered = false;
    auto& entries = FindListeners(call.message).entries;
    // A handler may bring the same message again and make the list grow. Hence the index and the
    // copied entry, where an iterator or reference could become invalid.
    for (std::size_t i = 0; i < entries.size(); ++i) {
        auto [feature, entry] = entries[i];
        LRESULT answer = 0;
        // Below WM_USER the handler has run, but its answer is dropped.
        if (!entry->call(*feature, call, answer) || call.message < WM_USER)
            continue;
        isAnswered = true;
        // An answer other than 0 that the caller brought along is kept too.
        if (!result)
            result = answer;
    }
    return isAnswered;
}

std::vector<IFeatureFrame*> GetFeatureFrames()
{
    std::vector<IFeatureFrame*> frames;
    auto* manager = GetFrameMgr();
    for (int i = 0; manager && i < manager->GetMainFrameCount(); ++i) {
        if (auto* frame = dynamic_cast<IFeatureFrame*>(manager->GetMainFrame(i)))
            frames.push_back(frame);
    }
    return frames;
}

std::vector<CqoDoc*> GetDocumentsOfAllFrames()
{
    std::vector<CqoDoc*> documents;
    for (auto* frame : GetFeatureFrames()) {
        for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
            if (auto* document = frame->GetWorkspaceDoc(workspace))
                documents.push_back(document);
        }
    }
    return documents;
}
