/*
 * Declares two adapters without fields, one for questions about symbols and one for logging, so
 * their answers depend on the arguments and on the program's shared managers alone.
 */
#pragma once

#include "libs/addons/WVHelper.h"

class CWVSymbleHelperImp : public IWVSymbleHelper {
public:
    int GetFieldString(int field, int mode, const CString& symbol, CString& out) override;
    CString GetSymbolFullID(const char* code, const char* suffix, int symbolType) override;
    CString GetTradeSymbolName(CString symbol, int symbolType) override;
    int LookUpSymbolGetString(int field, CString symbol, CString exchange, CString& out) override;
    int GetVolUnit(int dealKind, int tradeType, CString symbol) override;
    int GetMaxVol(int kind, int tradeType, CString symbol, CString month) override;
    /* `message` is set only when the result isn't 0; otherwise it keeps what the caller had in it. */
    int CheckDisposalStock(BOOL skip, const CString& symbol, int, CString& message, int option) override;
    CString GetVolUnitTypeString(int dealKind, int tradeType, CString symbol, int unitType) override;
    CString GetReadID(const char* symbol) override;
};

class CWVSagelotLogImp : public IWVSagelotLogHelper {
public:
    int Write(int type, const CString& text) override;
};
