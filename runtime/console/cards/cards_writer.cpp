/*
 * Hands card jobs to a background thread and brings its messages back. card_writer_enqueue queues
 * a job and starts the thread when none is running; the thread works from the front of the queue
 * until it is told to stop and the queue is empty. What card_write_job reports gathers in `writer`
 * until card_show_messages takes it. One mutex guards all this state and is released while
 * card_write_job runs.
 */
#include "console/cards/cards_writer.h"

#include "console/hooks.h"
#include "host/log.h"
#include "host/threads.h"

#include <condition_variable>
#include <deque>
#include <iterator>
#include <mutex>
#include <utility>

namespace {

struct Writer {
    std::mutex mutex;
    std::condition_variable work, done;
    std::deque<CardJob> jobs;
    CardMessages messages;
    bool lacking[2] = {};
    // `finished` means that no thread is running. It starts out true, so card_writer_finish does
    // not wait when nothing was ever queued.
    bool stop = false, finished = true;
};
Writer& writer = *new Writer;  // never destroyed: the thread may outlive main()

// Enters and leaves with the lock held. The messages gather in a local list, because `writer` may
// not be touched during the unlocked write.
void write_job(std::unique_lock<std::mutex>& lock, const CardJob& job) {
    lock.unlock();
    CardMessages messages;
    card_write_job(job, messages);
    lock.lock();
    std::move(messages.list.begin(), messages.list.end(), std::back_inserter(writer.messages.list));
    writer.messages.error |= messages.error;
    writer.lacking[job.slot] = messages.error;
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
    writer.lacking[job.slot] = true;
    // A newer state of the card replaces the one still waiting, so at most one job per slot is
    // queued. A job that the thread has already taken is not in the queue; the newer one then
    // waits behind it.
    for (CardJob& waiting : writer.jobs)
        if (waiting.slot == job.slot) return void(waiting = std::move(job));
    if (writer.finished) {
        writer.stop = false;
        // The lock is still held, so the new thread cannot look at the queue before the job is in
        // it.
        writer.finished = !thread_start(card_writer_thread);
        if (writer.finished) return write_job(lock, job);  // no thread to be had: then the frame waits
    }
    writer.jobs.push_back(std::move(job));
    writer.work.notify_one();
}

bool card_writer_lacks(u32 slot) {
    const std::lock_guard lock(writer.mutex);
    return writer.lacking[slot];
}

bool card_writer_finish(std::optional<u32> limit_ms) {
    std::unique_lock lock(writer.mutex);
    writer.stop = true;
    writer.work.notify_one();
    const auto is_finished = [] { return writer.finished; };
    if (!limit_ms) writer.done.wait(lock, is_finished);
    else if (!writer.done.wait_for(lock, std::chrono::milliseconds(*limit_ms), is_finished))
        log_printf(
            "card: a save was still being written after %u ms: not waited for any longer (the files on disk stay "
            "whole)\n",
            *limit_ms);
    // `finished` is set when the queue is empty, so `lacking` then tells how the last job of each
    // slot ended.
    const bool has_all = writer.finished && !writer.lacking[0] && !writer.lacking[1];
    // card_show_messages locks the same mutex, which is not recursive.
    lock.unlock();
    card_show_messages();
    return has_all;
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
