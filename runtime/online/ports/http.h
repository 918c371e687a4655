// The little of HTTP and XML that home routers speak. Whatever answers may be damaged, endless or lying.
#pragma once
#include "host/types.h"

#include <optional>
#include <string>
#include <string_view>

struct HttpUrl {
    std::string host;
    u16 port = 80;
    std::string path = "/";
    friend bool operator==(const HttpUrl&, const HttpUrl&) = default;
};
std::optional<HttpUrl> http_read_url(std::string_view);  // "http://10.0.0.1:5000/description.xml"
bool http_is_plain(std::string_view);  // nothing in it could end the line, the quotation or the element it is put in

struct HttpAnswer {
    int status = 0;  // 0: there is none
    std::string body;
};
HttpAnswer http_read_answer(std::string_view);

// Empty: it is not there.
std::string_view http_header(std::string_view text, std::string_view name);
std::string_view xml_text(std::string_view text, std::string_view element);  // of the first one without attributes

HttpAnswer http_ask(const HttpUrl&, std::string_view request);  // waits for three seconds at most
