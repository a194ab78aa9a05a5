#pragma once

#include "platform/text/string.h"

// A trade page whose rows are the orders of a bucket, also when others change it. The bucket window makes it and gives
// it its bucket; orders handed to the page go there.
class IBucketPage {
public:
    virtual void ShowBucket(const CString& tabKey) = 0; // in place of the rows it had
    virtual int CountShown() const = 0; // of its orders: the user may have turned it to one account

protected:
    ~IBucketPage() = default;
};
