#pragma once

#include "platform/gdi/objects.h"

class CBitmapUtil {
public:
    // A smoothly scaled copy of a bitmap of the resource library; null when there is none. Heights and widths of the
    // source come in this order.
    static std::unique_ptr<CBitmap> GetResizedBitmap(UINT id, int sourceHeight, int sourceWidth, int width, int height);
};

// What a resource library says about its edition.
struct VersionRecord {
    CString company;
    CString product;
    CString applicationName;
    CString applicationId;
    CString version;
    CString shortVersion;
    CString language;
    CString build;
    CString legal;
    CString fileName;
    CString configFile;
    CString edition; // empty: the ordinary one
};

class CFileVersion {
public:
    // Of a library by its name; "": the loaded resource library. FALSE when it has no such data.
    static BOOL VersionInfo(const CString& file, VersionRecord& record);
};
