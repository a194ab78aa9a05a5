#pragma once

#include "platform/text/string.h"

// A trade page whose rows are the orders of a bucket. The bucket window makes it and gives it its bucket. Later it
// sends the page as WM_TRADE_ACTION
// - ActionBucketChanged, with a BucketChangeNotice*, for what others have changed in the bucket, and
// - ActionAddToBucket or ActionAddListToBucket for orders that it has just put there: they have their bucketKey.
// The page names its own window as the sender of the changes that it makes.
class IBucketPage {
public:
    virtual void ShowBucket(const CString& tabKey) = 0; // in place of the rows it had

protected:
    ~IBucketPage() = default;
};
