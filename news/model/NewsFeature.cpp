/*
 * Registers a feature of the frame manager that makes a new CNewsCage whenever it is asked for
 * one.
 */
#include "news/model/NewsCage.h"
#include "shell/FrameMgrFeature.h"

namespace {

// Gives the hub its news.
class CNewsHost : public CFrameMgrFeature, public INewsHost {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    std::unique_ptr<INewsCage> CreateNewsCage() override { return std::make_unique<CNewsCage>(); }
};

}

REGISTER_FEATURE(CNewsHost)
