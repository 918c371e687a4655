// What Windows' sockets do in their own way.
#pragma once
#include "host/types.h"

#include <winsock2.h>
#include <ws2tcpip.h>

using SocketHandle = SOCKET;
using SocketLength = int;

inline bool sockets_start() {  // until the process ends
    static const bool started = [] {
        WSADATA about;
        return WSAStartup(MAKEWORD(2, 2), &about) == 0;
    }();
    return started;
}

constexpr int kSendQuietly = 0;
inline bool sockets_would_wait() { return WSAGetLastError() == WSAEWOULDBLOCK; }  // the last call
inline void sockets_close(SocketHandle socket) { closesocket(socket); }

inline bool sockets_never_wait(SocketHandle socket) {
    constexpr DWORD kReportUnreachablePeers = 0x9800000C;  // otherwise one that is gone makes receiving fail
    BOOL no = FALSE;
    DWORD written = 0;
    WSAIoctl(socket, kReportUnreachablePeers, &no, sizeof no, nullptr, 0, &written, nullptr, nullptr);
    u_long on = 1;
    return ioctlsocket(socket, FIONBIO, &on) == 0;
}

// The datagram's size, or -1. One that does not fit counts as empty.
inline s64 sockets_receive(SocketHandle socket, u8* buffer, std::size_t size, sockaddr_in& from) {
    SocketLength length = sizeof from;
    const int got =
        recvfrom(socket, reinterpret_cast<char*>(buffer), int(size), 0, reinterpret_cast<sockaddr*>(&from), &length);
    return got < 0 && WSAGetLastError() == WSAEMSGSIZE ? 0 : got;
}
