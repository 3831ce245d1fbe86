/*
 * Builds HTTP requests that carry the client's version and build, sends them, and turns the
 * outcome into one reply value. A caller either gives the parts to the JSON sender or builds the
 * options first and hands them to the plain sender; both end in the same coroutine. The server's
 * Date header is parsed by character position, without regard to the weekday.
 */
#include "net/web_request.h"

#include "engine/text.h"
#include "net/net_settings.h"

#include <chrono>
#include <utility>

namespace lumivex {
namespace {

/// Several times the largest profile that the service accepts.
constexpr std::int64_t kMaxReplyBytes = std::int64_t{16} << 20;

} // namespace

std::int64_t ReadHttpDate(std::string_view text) {
    constexpr std::string_view kForm = "Sun, 06 Nov 1994 08:49:37 GMT",
                               kMonths = "JanFebMarAprMayJunJulAugSepOctNovDec";
    if (text.size() != kForm.size() || !text.ends_with(" GMT")) return 0;
    const auto number = [&](std::size_t at, std::size_t digits) {
        return eng::parseInt(text.substr(at, digits)).value_or(-1);
    };
    // "Nov" is found at 30, which gives month 30 / 3 + 1 = 11. A match off a multiple of 3, such
    // as "anF", straddles two names. npos needs its own test below because it is divisible by 3.
    const std::size_t month = kMonths.find(text.substr(8, 3));
    using namespace std::chrono;
    const year_month_day date(year(number(12, 4)), std::chrono::month(static_cast<unsigned>(month / 3 + 1)),
                              day(static_cast<unsigned>(number(5, 2))));
    if (month == std::string_view::npos || month % 3 != 0 || !date.ok() || date.year() < year(1970)) return 0;
    // The date in `kForm` gives 784111777000.
    const auto time = sys_days(date) + hours(number(17, 2)) + minutes(number(20, 2)) + seconds(number(23, 2));
    return duration_cast<milliseconds>(time.time_since_epoch()).count();
}

eng::HttpOptions MakeJsonRequest(HttpMethod method, std::string url, std::string jsonBody, int timeoutSec) {
    eng::HttpOptions options(std::move(url), method);
    if (!jsonBody.empty()) options.headers.emplace_back("Content-Type", "application/json");
    options.headers.emplace_back("X-Client-Version", kClientVersion);
    options.headers.emplace_back("X-Client-Build", std::to_string(kClientBuild));
    options.body = std::move(jsonBody);
    options.timeoutSeconds = static_cast<float>(timeoutSec);
    options.maxBodyBytes = kMaxReplyBytes;
    return options;
}

eng::Task<WebReply> SendWebRequestAsync(eng::HttpOptions options) {
    // Lives in the coroutine's frame, so it outlasts the wait.
    const eng::HttpRequest request(std::move(options));
    co_await request.finished();
    WebReply reply{request.succeeded(), request.status(), request.body(), request.error(),
                   ReadHttpDate(request.header("Date").value_or(""))};
    co_return reply;
}

eng::Task<WebReply> SendWebJsonAsync(HttpMethod method, std::string url, std::string jsonBody,
                                     int timeoutSec) {
    return SendWebRequestAsync(MakeJsonRequest(method, std::move(url), std::move(jsonBody), timeoutSec));
}

} // namespace lumivex
