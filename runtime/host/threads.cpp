#include "host/threads.h"

#include <pthread.h>

#include <memory>
#include <utility>

using Work = std::function<void()>;

static void* run(void* work) noexcept {
    (*std::unique_ptr<Work>(static_cast<Work*>(work)))();
    return nullptr;
}

bool thread_start(Work work) {
    pthread_attr_t detached;
    pthread_attr_init(&detached);
    pthread_attr_setdetachstate(&detached, PTHREAD_CREATE_DETACHED);
    auto handed_over = std::make_unique<Work>(std::move(work));
    pthread_t thread;
    const bool has_started = pthread_create(&thread, &detached, run, handed_over.get()) == 0;
    if (has_started) static_cast<void>(handed_over.release());
    pthread_attr_destroy(&detached);
    return has_started;
}
