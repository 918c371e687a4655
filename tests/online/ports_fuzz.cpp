// A router's answers: what they name goes into the next request, so it must be the router's own, and plain.
#include "online/ports/port_control.h"
#include "online/ports/upnp.h"

#include <cstdlib>

// Aborts in every build, while an assert would vanish with NDEBUG.
static void require(bool holds) {
    if (!holds) std::abort();
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    const HttpUrl router{"10.0.0.1", 5000, "/about.xml"};
    const auto is_the_routers = [&](const HttpUrl& url) { return url.host == router.host && http_is_plain(url.path); };
    const std::optional<HttpUrl> location = upnp_read_answer(text, 0x0A000001);
    require(!location || is_the_routers(*location));
    // Tried both as the bare description and as the body of an HTTP answer, because random bytes
    // seldom make a whole answer.
    for (const std::string& description : {std::string(text), http_read_answer(text).body})
        if (const std::optional<UpnpService> service = upnp_find_service(description, router))
            require(is_the_routers(service->control) && http_is_plain(service->type));

    constexpr u16 kPort = 7845;
    // The results are not looked at: these calls just have to get through whatever bytes come.
    pcp_read({data, size}, kPort, {});
    nat_pmp_read({data, size}, kPort);
    nat_pmp_read_host({data, size});
    return 0;
}
