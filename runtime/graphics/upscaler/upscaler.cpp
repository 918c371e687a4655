#include "graphics/upscaler/upscaler.h"

#include "graphics/upscaler/upscaler_cache.h"
#include "graphics/upscaler/upscaler_network.h"
#include "graphics/upscaler/upscaler_threads.h"
#include "host/environment.h"
#include "host/files.h"
#include "host/log.h"
#include "host/platform.h"
#include "host/settings.h"
#include "host/threads.h"

#include <algorithm>

namespace {

constexpr std::size_t kMostJobs = 24;
constexpr s64 kStaleAfter = 60;                 // frames in which nobody asked
constexpr u64 kMemory = 64 << 20;               // for finished pictures
constexpr std::size_t kTexelsAFrame = 1 << 20;  // are handed to the renderer, or one picture that is larger

struct Job {
    u64 key;
    std::vector<u32> texels;
    int width, height, scale;
    s64 asked;  // the last frame in which somebody did

    int inner_width() const { return width - 2 * kAiPad; }
    int inner_height() const { return height - 2 * kAiPad; }
};

struct AiState {
    const int threads = std::thread::hardware_concurrency() < 4 ? 1 : 2;
    bool started = false, disabled = false;
    std::unique_ptr<AiDiskCache> cache;  // null: pictures are not kept on disk
    RecentMap<AiPicture> results;        // an empty one: it could not be drawn

    std::mutex mutex;  // for all that follows
    std::condition_variable work;
    std::deque<Job> jobs;
    std::unordered_set<u64> in_flight;  // waiting, being drawn, or done and not yet handed over
    std::deque<AiDone> done;
    std::stop_source stop;  // of the work that ai_reset forgets
    s64 frame = 0;

    AiState();
};
AiState& ai_state() {
    static AiState& state = *new AiState;  // never destroyed: its threads outlive main()
    return state;
}

AiState::AiState() {
    const int megabytes = settings.ai_disk_cache_mb;
    if (megabytes == 0) return;
    try {
        cache = std::make_unique<AiDiskCache>(program_folder() + "aicache/",
                                              megabytes < 0 ? AiDiskCache::kNoLimit : u64(megabytes) << 20,
                                              settings.log_level > 0);
    } catch (const std::system_error&) {
        log_printf("ai cache: no disk thread; pictures are not kept\n");
    }
}

// For pictures of test runs that must not depend on time.
bool ai_sync_mode() {
    static const bool sync = environment("VG_AI_SYNC").value_or("").starts_with('1');
    return sync;
}

// --- Drawing ----------------------------------------------------------------------------------------

AiDone ai_run_job(const Job& job, const std::stop_token& stop) {
    const s64 start = platform_qpc_now();
    AiDone done{job.key, {}, job.inner_width(), job.inner_height(), 0};
    try {
        done.picture = ai_upscale_picture(job.texels, job.width, job.height, ai_state().threads, stop);
        ai_keep_scale(done.picture, job.scale);
        if (ai_state().cache && !done.picture.texels.empty()) ai_state().cache->write(job.key, done.picture);
    } catch (const std::bad_alloc&) {
    }
    done.milliseconds = f64(platform_qpc_now() - start) * 1000 / f64(platform_qpc_frequency());
    return done;
}

void ai_worker_thread() {
    AiState& state = ai_state();
    ai_yield_to_game();
    std::unique_lock lock(state.mutex);
    for (;;) {
        state.work.wait(lock, [&] { return !state.jobs.empty(); });
        const Job job = std::move(state.jobs.front());
        state.jobs.pop_front();
        if (state.frame - job.asked > kStaleAfter) {
            state.in_flight.erase(job.key);
            continue;
        }
        const std::stop_token stop = state.stop.get_token();
        lock.unlock();
        AiDone done = ai_run_job(job, stop);
        lock.lock();
        if (!stop.stop_requested()) state.done.push_back(std::move(done));
    }
}

void start_worker(AiState& state) {
    state.started = thread_start(ai_worker_thread);
    if (state.started) return;
    log_printf("ai upscale: no background thread; texture filtering stays xbr\n");
    state.disabled = true;
    state.jobs.clear();
    state.in_flight.clear();
}

// --- Finished pictures ------------------------------------------------------------------------------

const AiPicture* ai_store_result(u64 key, AiPicture picture) {
    const u64 size = 4 * (picture.texels.size() + picture.scaled.size()) + 64;
    const AiPicture& stored = ai_state().results.put(key, std::move(picture), size);
    ai_state().results.trim(kMemory, [key](u64 other) { return other == key; });
    return stored.texels.empty() ? nullptr : &stored;
}

void tell_drawn(const AiDone& done, const char* where) {
    const int threads = ai_state().threads;
    log_printf("ai upscale: %dx%d texels in %.0f ms (%d thread%s, %s%s)%s\n", done.width, done.height,
               done.milliseconds, threads, threads > 1 ? "s" : "", ai_use_avx2() ? "avx2" : "sse2", where,
               done.picture.texels.empty() ? ", failed" : "");
}

void tell_read(const AiDone& done, const char* where) {
    if (done.picture.texels.empty()) log_printf("ai cache: a bad file dropped, drawn again\n");
    else
        log_printf("ai cache: %dx%d texels from disk in %.0f ms%s\n", done.width, done.height, done.milliseconds,
                   where);
}

std::optional<AiDone> next_drawn(AiState& state) {
    std::lock_guard lock(state.mutex);
    if (state.done.empty()) return std::nullopt;
    AiDone done = std::move(state.done.front());
    state.done.pop_front();
    state.in_flight.erase(done.key);
    return done;
}

}  // namespace

// --- The renderer's calls ---------------------------------------------------------------------------

AiLookup ai_lookup(u64 key, const AiPicture*& picture, int scale) {
    AiState& state = ai_state();
    picture = state.results.use(key);
    if (picture && !picture->texels.empty()) return AiLookup::ready;
    if (std::exchange(picture, nullptr) || state.disabled) return AiLookup::failed;

    std::unique_lock lock(state.mutex);
    if (state.in_flight.contains(key)) {
        for (Job& job : state.jobs)
            if (job.key == key) job.asked = state.frame;
        return AiLookup::pending;
    }
    lock.unlock();
    const bool on_disk = !ai_sync_mode() && state.cache && state.cache->request(key, scale);
    return on_disk ? AiLookup::pending : AiLookup::unseen;
}

static const AiPicture* ai_work_here(const Job& job) {
    AiState& state = ai_state();
    if (state.cache) {
        const s64 start = platform_qpc_now();
        state.cache->wait_until_scanned();
        if (std::optional<AiPicture> picture = state.cache->read(job.key)) {
            ai_keep_scale(*picture, job.scale);
            const f64 milliseconds = f64(platform_qpc_now() - start) * 1000 / f64(platform_qpc_frequency());
            AiDone done{job.key, std::move(*picture), job.inner_width(), job.inner_height(), milliseconds};
            if (settings.log_level > 0) tell_read(done, " (here)");
            if (!done.picture.texels.empty()) return ai_store_result(job.key, std::move(done.picture));
        }
    }
    AiDone done = ai_run_job(job, {});
    tell_drawn(done, ", here");
    return ai_store_result(job.key, std::move(done.picture));
}

const AiPicture* ai_submit(u64 key, std::vector<u32> texels, int padded_width, int padded_height, int scale) {
    constexpr s64 kLargestBlock = 65536;
    AiState& state = ai_state();
    Job job{key, std::move(texels), padded_width, padded_height, scale, 0};
    if (state.disabled || padded_width <= 0 || padded_height <= 0 ||
        s64(job.inner_width()) * job.inner_height() > kLargestBlock ||
        job.texels.size() != std::size_t(padded_width) * padded_height)
        return nullptr;
    if (ai_sync_mode()) return ai_work_here(job);

    std::lock_guard lock(state.mutex);
    if (!state.in_flight.insert(key).second) return nullptr;
    if (state.jobs.size() == kMostJobs) {
        state.in_flight.erase(state.jobs.front().key);
        state.jobs.pop_front();
    }
    job.asked = state.frame;
    state.jobs.push_back(std::move(job));
    if (!state.started) start_worker(state);
    state.work.notify_one();
    return nullptr;
}

void ai_frame_poll() {
    AiState& state = ai_state();
    {
        std::lock_guard lock(state.mutex);
        ++state.frame;
    }
    std::size_t texels = 0;
    const auto store = [&texels](AiDone& done) {
        texels += done.picture.texels.size() + done.picture.scaled.size();
        ai_store_result(done.key, std::move(done.picture));
    };
    while (texels < kTexelsAFrame) {
        std::optional<AiDone> read = state.cache ? state.cache->next_read() : std::nullopt;
        if (!read) break;
        if (settings.log_level > 0) tell_read(*read, "");
        if (!read->picture.texels.empty()) store(*read);  // otherwise the renderer finds it unseen, and it is drawn
    }
    while (texels < kTexelsAFrame) {
        std::optional<AiDone> drawn = next_drawn(state);
        if (!drawn) break;
        if (settings.log_level > 0) tell_drawn(*drawn, "");
        store(*drawn);
    }
}

void ai_reset() {
    AiState& state = ai_state();
    {
        std::lock_guard lock(state.mutex);
        state.jobs.clear();
        state.in_flight.clear();
        state.done.clear();
        state.stop.request_stop();
        state.stop = {};
    }
    if (state.cache) state.cache->forget_requests();
    state.results = {};
}
