// What sockets do in their own way where there is no Windows.
#pragma once
#include "host/types.h"

#include <cerrno>

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/select.h>
#include <sys/socket.h>
#include <unistd.h>

using SocketHandle = int;
using SocketLength = socklen_t;

inline bool sockets_start() { return true; }
constexpr int kSendQuietly = MSG_NOSIGNAL;  // a closed connection ends no process
inline bool sockets_would_wait() { return errno == EAGAIN || errno == EINPROGRESS; }  // the last call
inline void sockets_close(SocketHandle socket) { close(socket); }
inline bool sockets_never_wait(SocketHandle socket) { return fcntl(socket, F_SETFL, O_NONBLOCK) == 0; }

// The datagram's size, or -1. One that does not fit counts as empty.
inline s64 sockets_receive(SocketHandle socket, u8* buffer, std::size_t size, sockaddr_in& from) {
    SocketLength length = sizeof from;
    const s64 got = recvfrom(socket, buffer, size, MSG_TRUNC, reinterpret_cast<sockaddr*>(&from), &length);
    return got > s64(size) ? 0 : got;
}
