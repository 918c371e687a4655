// How often something may happen. Times are milliseconds.
#pragma once
#include "host/types.h"

#include <algorithm>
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

class Budget {  // something takes so much time each, and may be so far ahead of it
public:
    bool allows(s64 now, s64 each, s64 ahead) {
        if (!is_free(now, ahead)) return false;
        busy_until_ = std::max(busy_until_, now) + each;
        return true;
    }
    bool is_free(s64 now, s64 ahead = 0) const { return busy_until_ - now <= ahead; }

private:
    s64 busy_until_ = 0;
};
