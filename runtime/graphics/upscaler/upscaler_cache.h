// Redrawn pictures on disk, a file each, so that a later run need not draw them again. A thread of the cache's own
// looks through its folder, reads and writes; nobody waits for it who does not ask to.
#pragma once
#include "graphics/recent_map.h"
#include "graphics/upscaler/upscaler.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <unordered_set>

struct AiDone {
    u64 key;
    AiPicture picture;  // empty: a damaged file, which is gone now, or a block that could not be drawn
    int width, height;  // of the block, without its surroundings
    f64 milliseconds;
};

class AiDiskCache {
public:
    static constexpr u64 kNoLimit = ~u64(0);  // then 1 GB of the disk stays free

    // The folder's name ends in a separator; it is made when there is something to write. Throws std::system_error when
    // there is no thread to be had.
    AiDiskCache(std::string folder, u64 limit, bool tells_size);
    ~AiDiskCache();  // what waits is still written

    bool request(u64 key, int scale);  // true: ask next_read() for it, or here again
    std::optional<AiDone> next_read();
    void forget_requests();
    void write(u64 key, const AiPicture&);

    std::optional<AiPicture> read(u64 key);  // here and now; none: not in the cache. An empty one as in AiDone
    void wait_until_scanned();

private:
    struct Request {
        u64 key;
        int scale;
    };
    struct Write {
        u64 key;
        AiPicture picture;
    };
    struct File {};

    void run();
    void scan(bool tells_size);
    void serve(const Request&);
    void serve(const Write&);
    bool has_room(u64 size);
    bool write_file(const Write&);
    bool write_format();
    void trim();
    std::string path(u64 key) const;

    const std::string folder_;
    const u64 limit_;
    bool low_on_disk_ = false;  // the thread's own

    std::mutex mutex_;  // for all that follows
    std::condition_variable work_, scan_done_;
    bool scanned_ = false, ends_ = false;
    RecentMap<File> files_;
    std::deque<Request> requests_;
    std::unordered_set<u64> awaited_;  // requested, and not yet handed over
    std::deque<AiDone> reads_;
    std::deque<Write> writes_;
    std::thread thread_;
};
