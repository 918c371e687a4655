#include "online/ports/port_forwarding.h"

#include "host/environment.h"
#include "host/log.h"
#include "online/ports/router_port.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

// One after the other: a room's port is closed before the next room opens the same one.
struct Turns {
    std::mutex mutex;
    std::condition_variable changed;
    bool is_taken = false;
};

struct PortForwarding::Job {
    explicit Job(u16 port) : port(port) {}

    const u16 port;
    std::atomic<bool> stopped = false, over = false;
    std::string status;  // the mutex is that of the turns

    static const std::shared_ptr<Turns>& all() {  // threads may outlive the program's own objects
        static const auto turns = std::make_shared<Turns>();
        return turns;
    }
    const std::shared_ptr<Turns> turns = all();

    void run();
    void keep_open(std::unique_lock<std::mutex>&);
    void tell(const std::string&);
};

void PortForwarding::Job::run() {
    std::unique_lock lock(turns->mutex);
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
    RouterPort router(port, stopped);
    const auto is_stopped = [this] { return stopped.load(); };
    while (!stopped) {
        lock.unlock();
        const std::string answer = router.open();
        lock.lock();
        if (!stopped) tell(answer);
        if (!router.is_open()) return;
        if (const s64 seconds = router.renew_after())
            turns->changed.wait_for(lock, std::chrono::seconds(seconds), is_stopped);
        else turns->changed.wait(lock, is_stopped);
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
    try {
        std::thread([job = job_] { job->run(); }).detach();
    } catch (const std::system_error&) {
        job_->over = true;
    }
}

PortForwarding::~PortForwarding() {
    if (job_) stop();
}

void PortForwarding::stop() {
    const std::lock_guard lock(job_->turns->mutex);
    job_->stopped = true;
    job_->turns->changed.notify_all();
}

bool PortForwarding::is_over() const { return job_->over; }

std::string PortForwarding::status() const {
    const std::lock_guard lock(job_->turns->mutex);
    return job_->status;
}
