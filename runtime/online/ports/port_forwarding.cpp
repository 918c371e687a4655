/*
 * Runs one Job for each forwarded port on its own thread, which opens the port, renews it and
 * closes it at the end. The owner and the thread share the Job, so the owner can go while the
 * thread still talks to the router. Jobs take turns through one shared Turns, whose mutex also
 * guards status and renewal time. stop() and renew() only change this state and wake the threads.
 */
#include "online/ports/port_forwarding.h"

#include "host/clock.h"
#include "host/environment.h"
#include "host/log.h"
#include "host/threads.h"
#include "online/ports/router_port.h"

#include <condition_variable>
#include <mutex>
#include <optional>

// One after the other: a room's port is closed before the next room opens the same one.
struct Turns {
    std::mutex mutex;
    std::condition_variable changed;
    bool is_taken = false;
};

struct PortForwarding::Job {
    explicit Job(u16 port) : port(port) {}

    const u16 port;
    // Atomic because RouterPort reads `stopped` and is_over() reads `over` without the mutex.
    std::atomic<bool> stopped = false, over = false;
    std::string status;           // the mutex is that of the turns, also for the next
    std::optional<s64> renew_at;  // none: now, or never

    static const std::shared_ptr<Turns>& all() {  // threads may outlive the program's own objects
        static const auto turns = std::make_shared<Turns>();
        return turns;
    }
    // Each job holds its own share, so the mutex outlives the static above while a thread still
    // needs it.
    const std::shared_ptr<Turns> turns = all();

    void run();
    void keep_open(std::unique_lock<std::mutex>&);
    void tell(const std::string&);
};

void PortForwarding::Job::run() {
    std::unique_lock lock(turns->mutex);
    // A job stopped while it waits leaves without taking the turn, as it has opened nothing.
    turns->changed.wait(lock, [this] { return stopped || !turns->is_taken; });
    if (!stopped) {
        turns->is_taken = true;
        keep_open(lock);
        turns->is_taken = false;
        turns->changed.notify_all();
    }
    over = true;
}

void PortForwarding::Job::keep_open(std::unique_lock<std::mutex>& lock) {
    constexpr s64 kTryAgain = 60;  // seconds: a machine that wakes up has no network yet
    RouterPort router(port, stopped);
    bool was_open = false;
    while (!stopped) {
        // The router may take seconds, so the mutex is free meanwhile; otherwise status() and
        // renew() would hold up the frame.
        lock.unlock();
        const std::string answer = router.open();
        lock.lock();
        if (!stopped) tell(answer);
        // Once a port was open, later failures are tried again each minute. If the first attempt
        // fails, the job gives up.
        was_open |= router.is_open();
        if (!was_open) return;
        const s64 seconds = router.is_open() ? router.renew_after() : kTryAgain;
        if (seconds) renew_at = clock_ms() + seconds * 1000;
        // Sleeps until stop(), or until renew() has cleared `renew_at`. With 0 seconds there is
        // nothing to renew, and only stop() ends the wait.
        turns->changed.wait(lock, [&] { return stopped || (seconds && !renew_at); });
    }
    lock.unlock();
    router.close();
    lock.lock();
}

void PortForwarding::Job::tell(const std::string& answer) {
    if (answer == status) return;
    status = answer;
    log_printf("netplay: %s\n", answer.c_str());
}

PortForwarding::PortForwarding(u16 port) : job_(std::make_shared<Job>(port)) {
    if (platform_is_hidden_run() && !environment("VG_UPNP_LOCATION") && !environment("VG_GATEWAY")) {
        job_->status = "not asked (test run)";
        job_->over = true;
        return;
    }
    // The thread's copy of `job_` keeps the Job alive after this object is gone. If no thread
    // starts, nothing will be opened and the job is over at once.
    if (!thread_start([job = job_] { job->run(); })) job_->over = true;
}

PortForwarding::~PortForwarding() {
    // A moved-from object has no job left to stop.
    if (job_) stop();
}

void PortForwarding::stop() {
    const std::lock_guard lock(job_->turns->mutex);
    job_->stopped = true;
    // All jobs wait on the same condition, so waking just one could wake the wrong thread.
    job_->turns->changed.notify_all();
}

void PortForwarding::renew(s64 now) {
    const std::lock_guard lock(job_->turns->mutex);
    if (!job_->renew_at || now < *job_->renew_at) return;
    // The empty time is the signal the thread waits for, and it keeps later frames from asking
    // again until the thread sets a new one.
    job_->renew_at.reset();
    job_->turns->changed.notify_all();
}

bool PortForwarding::is_over() const { return job_->over; }

std::string PortForwarding::status() const {
    const std::lock_guard lock(job_->turns->mutex);
    return job_->status;
}
