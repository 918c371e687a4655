// Something that happens at most so often. Times are milliseconds.
#pragma once
#include "host/types.h"

#include <optional>

class Rate {
public:
    bool allows(s64 now, s64 every) {  // true: it happens now
        if (last_ && now - *last_ < every) return false;
        last_ = now;
        return true;
    }

private:
    std::optional<s64> last_;
};
