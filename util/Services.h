#pragma once

class CConfig;
class CFontMgr2;
class CMonitor;
class CPageNoFile;
class CPaneData;
class CQoLogMgr;
class CQocMgr;
class CRecentSymbolMgr;
class CRegConfig;
class CSysParam;
class CThreadPool;
class CTradeSvcAccountVector;
class CXmlConfigMgr;

// The objects that there is one of in the program, made before the application starts and gone in reverse order. Any of
// them may be null during shutdown and in tests: callers then answer 0, empty or false.
class CServices {
public:
    CQocMgr* GetQocMgr() const { return m_qocMgr; }
    CRegConfig* GetRegConfig() const { return m_regConfig; }
    CPageNoFile* GetPageNoFile() const { return m_pageNoFile; }
    CConfig* GetConfig() const { return m_config; }
    CFontMgr2* GetFontMgr() const { return m_fontMgr; }
    CMonitor* GetMonitor() const { return m_monitor; }
    CPaneData* GetPaneData() const { return m_paneData; }
    CSysParam* GetSysParam() const { return m_sysParam; }
    CXmlConfigMgr* GetXmlConfigMgr() const { return m_xmlConfigMgr; }
    CRecentSymbolMgr* GetRecentSymbolMgr() const { return m_recentSymbolMgr; }
    CTradeSvcAccountVector* GetTradeSvcAccounts() const { return m_tradeSvcAccounts; }
    CQoLogMgr* GetLogMgr() const { return m_logMgr; }
    CThreadPool* GetThreadPool() const { return m_threadPool; }

    // For who makes and ends them: a null pointer takes the object out.
    void Set(CQocMgr* object) { m_qocMgr = object; }
    void Set(CRegConfig* object) { m_regConfig = object; }
    void Set(CPageNoFile* object) { m_pageNoFile = object; }
    void Set(CConfig* object) { m_config = object; }
    void Set(CFontMgr2* object) { m_fontMgr = object; }
    void Set(CMonitor* object) { m_monitor = object; }
    void Set(CPaneData* object) { m_paneData = object; }
    void Set(CSysParam* object) { m_sysParam = object; }
    void Set(CXmlConfigMgr* object) { m_xmlConfigMgr = object; }
    void Set(CRecentSymbolMgr* object) { m_recentSymbolMgr = object; }
    void Set(CTradeSvcAccountVector* object) { m_tradeSvcAccounts = object; }
    void Set(CQoLogMgr* object) { m_logMgr = object; }
    void Set(CThreadPool* object) { m_threadPool = object; }

private:
    CQocMgr* m_qocMgr = nullptr;
    CRegConfig* m_regConfig = nullptr;
    CPageNoFile* m_pageNoFile = nullptr;
    CConfig* m_config = nullptr;
    CFontMgr2* m_fontMgr = nullptr;
    CMonitor* m_monitor = nullptr;
    CPaneData* m_paneData = nullptr;
    CSysParam* m_sysParam = nullptr;
    CXmlConfigMgr* m_xmlConfigMgr = nullptr;
    CRecentSymbolMgr* m_recentSymbolMgr = nullptr;
    CTradeSvcAccountVector* m_tradeSvcAccounts = nullptr;
    CQoLogMgr* m_logMgr = nullptr;
    CThreadPool* m_threadPool = nullptr;
};

CServices& Services();
