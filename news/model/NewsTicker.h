#pragma once

#include "platform/afx.h"

class CNewsArray;
class CModeData;

// What the window "CMarqNews", made by that name, is beside being a window: it runs the headlines of a news pane across
// its area. The pane creates it as its child and places it; font and colors are those of the pane.
class INewsTicker {
public:
    static CRuntimeClass* FindClass() { return CRuntimeClass::FromName("CMarqNews"); } // null: no tickers

    virtual BOOL Create(CWnd* pane, UINT id) = 0; // hidden and still
    virtual void SetModeData(const CModeData* settings) = 0; // the pane's; they outlive the ticker
    virtual void AddNews(const CNewsArray* news) = 0; // takes what it has not seen yet
    virtual void ReloadNews(const CNewsArray* news) = 0; // null: none
    virtual void SetSpeed(int speed) = 0; // 1 fast, 2 medium, 3 slow
    virtual void Suspend(bool isSuspended) = 0; // no timer runs meanwhile
    virtual void SetHold(bool isHeld) = 0; // stands still for a moment: a menu, a splitter that moves
    virtual void OnFontChanged() = 0;
    virtual void Printing(CDC* dc) = 0; // at the context's origin

protected:
    ~INewsTicker() = default;
};
