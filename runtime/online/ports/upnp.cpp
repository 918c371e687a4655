/*
 * Writes the UPnP messages and picks out of the answers what the next step needs. The order is
 * search, description, service, action: upnp_read_answer() yields the address of the description,
 * upnp_find_service() finds the control address and type in it, and upnp_request() wraps an action
 * for that service. Text from the network that ends up in a request is first checked with
 * http_is_plain(), directly or through http_read_url(). Nothing here opens a connection.
 */
#include "online/ports/upnp.h"

#include "host/text.h"

#include <algorithm>
#include <array>

// A device answers only a search for something it offers, hence one message for each kind of
// router and connection.
std::vector<std::string> upnp_searches(UdpAddress to) {
    std::vector<std::string> searches;
    for (const char* target : {"device:InternetGatewayDevice:1", "device:InternetGatewayDevice:2",
                               "service:WANIPConnection:1", "service:WANPPPConnection:1"})
        searches.push_back("M-SEARCH * HTTP/1.1\r\nHOST: " + udp_text(to) +
                           "\r\nMAN: \"ssdp:discover\"\r\nMX: 2\r\nST: urn:schemas-upnp-org:" + target + "\r\n\r\n");
    return searches;
}

std::optional<HttpUrl> upnp_read_answer(std::string_view answer, u32 from) {
    const std::string target = lower_case(std::string(http_header(answer, "ST")));
    // Compared in lower case and without the version number, so later versions count too.
    const bool is_router =
        std::ranges::any_of(std::array{"internetgatewaydevice", "wanipconnection", "wanpppconnection"},
                            [&](const char* kind) { return target.find(kind) != std::string::npos; });
    std::optional<HttpUrl> location = http_read_url(http_header(answer, "LOCATION"));
    // The description must lie on the machine that answered; otherwise any device could send us to
    // a third one.
    if (!is_router || !location || location->host != udp_host_text(from)) return {};
    return location;
}

static std::string host_line(const HttpUrl& url) { return "Host: " + url.host + ":" + std::to_string(url.port); }

std::string upnp_description_request(const HttpUrl& url) {
    // http_ask() reads until the connection closes, so the router is asked to close it after the
    // answer.
    return "GET " + url.path + " HTTP/1.1\r\n" + host_line(url) + "\r\nConnection: close\r\n\r\n";
}

// A whole URL, or a path on the router.
static std::optional<HttpUrl> control_url(std::string_view text, HttpUrl router) {
    // The path goes into the request line, where a space or line end would break the request.
    if (text.empty() || !http_is_plain(text)) return {};
    if (lower_case(std::string(text.substr(0, 7))) == "http://") return http_read_url(text);
    router.path = (text.starts_with('/') ? "" : "/") + std::string(text);
    return router;
}

std::optional<UpnpService> upnp_find_service(std::string_view description, const HttpUrl& location) {
    constexpr std::string_view kEnd = "</service>";
    // Paths in the description refer to URLBase where there is a readable one, otherwise to where
    // the description came from.
    const HttpUrl base = http_read_url(xml_text(description, "URLBase")).value_or(location);
    // The whole description is searched for an IP connection before a PPP one is considered. The
    // colon ends the name and leaves the version open.
    for (const char* kind : {"WANIPConnection:", "WANPPPConnection:"}) {
        std::string_view rest = description;
        for (std::size_t begin; (begin = rest.find("<service>")) != rest.npos;) {
            rest.remove_prefix(begin);
            const std::size_t end = rest.find(kEnd);
            if (end == rest.npos) break;
            const std::string_view service = rest.substr(0, end), type = xml_text(service, "serviceType");
            // Moved on before the checks, so that a `continue` reaches the next service instead of
            // finding this one again.
            rest.remove_prefix(end + kEnd.size());
            // The type is later put inside quotation marks, in the XML and in the SOAPAction line,
            // which a quote in it would end early.
            if (type.find(kind) == type.npos || !http_is_plain(type)) continue;
            const auto control = control_url(xml_text(service, "controlURL"), base);
            // A URLBase or a whole URL may name another host; such a service is passed over.
            if (control && control->host == location.host) return UpnpService{*control, std::string(type)};
        }
    }
    return {};
}

std::string upnp_request(const UpnpService& service, const std::string& action, const std::string& arguments) {
    // The body comes first because the head states its length. Action and type must be the same in
    // both.
    const std::string body =
        "<?xml version=\"1.0\"?>\r\n"
        "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\" "
        "s:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\"><s:Body><u:" +
        action + " xmlns:u=\"" + service.type + "\">" + arguments + "</u:" + action + "></s:Body></s:Envelope>\r\n";
    return "POST " + service.control.path + " HTTP/1.1\r\n" + host_line(service.control) +
           "\r\nContent-Type: text/xml; charset=\"utf-8\"\r\nSOAPAction: \"" + service.type + "#" + action +
           "\"\r\nContent-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" + body;
}

// Escapes nothing, so `text` must be free of markup; the callers here pass numbers, addresses and
// fixed words.
static std::string element(const std::string& name, const std::string& text) {
    return "<" + name + ">" + text + "</" + name + ">";
}

std::string upnp_close_arguments(u16 port) {
    return element("NewRemoteHost", "") + element("NewExternalPort", std::to_string(port)) +
           element("NewProtocol", "UDP");
}

std::string upnp_open_arguments(u16 port, u32 own_host, int lifetime) {
    // Starts with the very arguments that close the port, so both actions name the same mapping.
    // The outer port equals the inner one, and a lifetime of 0 asks for a mapping without an end.
    return upnp_close_arguments(port) + element("NewInternalPort", std::to_string(port)) +
           element("NewInternalClient", udp_host_text(own_host)) + element("NewEnabled", "1") +
           element("NewPortMappingDescription", "Vorn Gommels online") +
           element("NewLeaseDuration", std::to_string(lifetime));
}
