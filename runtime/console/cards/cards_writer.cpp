#include "console/cards/cards_writer.h"

#include "console/hooks.h"
#include "host/log.h"

#include <condition_variable>
#include <deque>
#include <iterator>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>

namespace {

struct Writer {
    std::mutex mutex;  // for all but the thread
    std::condition_variable work, done;
    std::deque<CardJob> jobs;
    CardMessages messages;
    bool failed[2] = {};
    bool stop = false, finished = true;
    std::thread thread;
};
Writer& writer = *new Writer;  // never destroyed: the thread may outlive main()

void write_job(std::unique_lock<std::mutex>& lock, const CardJob& job) {
    lock.unlock();
    CardMessages messages;
    card_write_job(job, messages);
    lock.lock();
    std::move(messages.list.begin(), messages.list.end(), std::back_inserter(writer.messages.list));
    writer.messages.error |= messages.error;
    writer.failed[job.slot] = messages.error;
}

void card_writer_thread() {
    std::unique_lock lock(writer.mutex);
    for (;;) {
        writer.work.wait(lock, [] { return writer.stop || !writer.jobs.empty(); });
        if (writer.jobs.empty()) break;
        const CardJob job = std::move(writer.jobs.front());
        writer.jobs.pop_front();
        write_job(lock, job);
    }
    writer.finished = true;
    writer.done.notify_all();
}

}  // namespace

void card_writer_enqueue(CardJob job) {
    std::unique_lock lock(writer.mutex);
    for (CardJob& waiting : writer.jobs)
        if (waiting.slot == job.slot) return void(waiting = std::move(job));
    writer.jobs.push_back(std::move(job));
    if (!writer.thread.joinable()) {
        try {
            writer.thread = std::thread(card_writer_thread);
            writer.stop = writer.finished = false;
        } catch (const std::system_error&) {  // no thread to be had: then the frame waits
            job = std::move(writer.jobs.back());
            writer.jobs.pop_back();
            return write_job(lock, job);
        }
    }
    writer.work.notify_one();
}

bool card_writer_failed(u32 slot) {
    const std::lock_guard lock(writer.mutex);
    return writer.failed[slot];
}

bool card_writer_finish(std::optional<u32> limit_ms) {
    if (writer.thread.joinable()) {
        std::unique_lock lock(writer.mutex);
        writer.stop = true;
        writer.work.notify_one();
        const auto is_finished = [] { return writer.finished; };
        if (!limit_ms) writer.done.wait(lock, is_finished);
        else writer.done.wait_for(lock, std::chrono::milliseconds(*limit_ms), is_finished);
        const bool finished = writer.finished;
        lock.unlock();
        if (finished) writer.thread.join();
        else {
            writer.thread.detach();
            log_printf(
                "card: a save was still being written after %u ms: not waited for any longer (the files on disk stay "
                "whole)\n",
                *limit_ms);
        }
    }
    card_show_messages();
    const std::lock_guard lock(writer.mutex);
    return writer.finished && !writer.failed[0] && !writer.failed[1];
}

void card_show_messages() {
    std::unique_lock lock(writer.mutex);
    const CardMessages messages = std::exchange(writer.messages, {});
    lock.unlock();
    for (const CardMessages::Message& message : messages.list) {
        if (message.once) log_once("card-unreadable", "%s", message.text.c_str());
        else log_printf("%s", message.text.c_str());
    }
    if (messages.error) notice_post("Could not save to the memory card.\nThe log says which file.", 8);
}
