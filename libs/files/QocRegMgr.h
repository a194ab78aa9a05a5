#pragma once

#include "libs/files/RegConfig.h"
#include "platform/toolkit/dialogs/Registry.h"

// The application's settings in one hive, by section and name.
class CQocRegMgr : public CXTRegistryManager {
public:
    using CXTRegistryManager::CXTRegistryManager;

    CString GetApplicationKey() const override { return GetApplicationKeyPath(); }
};
