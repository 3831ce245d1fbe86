// The engine's network clients, against the local service and a TLS proxy in front of it.
#include "engine/network.h"
#include "engine/text.h"
#include "tests/support/scripted_client.h"
#include "tests/support/temp_folder.h"
#include "tools/local_service/service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <arpa/inet.h>
#include <poll.h>
#include <thread>
#include <unistd.h>

using namespace local_service;
using testing::HasSubstr;

namespace {

// Ties an OpenSSL object to its free function, which has to be passed together with the pointer. A
// null pointer is not freed.
template <class T> using Owned = std::unique_ptr<T, void (*)(T*)>;

// Port and address go in network byte order. Port 0 lets the system choose a free one when the
// address is bound.
sockaddr_in Loopback(int port) {
    return {.sin_family = AF_INET,
            .sin_port = htons(static_cast<std::uint16_t>(port)),
            .sin_addr = {htonl(INADDR_LOOPBACK)}};
}

/// Terminates TLS with a self-signed certificate for `subjectAltName`, one thread for each connection.
class TlsProxy {
public:
    // The certificate goes into the context before the socket listens, so no connection can meet a
    // context without one. After binding to port 0, getsockname() writes the chosen port into the
    // address, from which the URL is made.
    TlsProxy(int targetPort, const char* subjectAltName) : _targetPort(targetPort) {
        MakeCertificate(subjectAltName);
        sockaddr_in address = Loopback(0);
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(_listener, reinterpret_cast<sockaddr*>(&address), size), 0);
        listen(_listener, 8);
        getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &size);
        url = "https://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        // The connection threads belong to a vector inside the acceptor thread. When accept()
        // fails, the loop ends and the vector's destruction joins each of them, so joining the
        // acceptor waits for all connections.
        _acceptor = std::thread([this] {
            std::vector<std::jthread> connections;
            for (int client; (client = accept(_listener, nullptr, nullptr)) >= 0;)
                connections.emplace_back([this, client] { Serve(client); });
        });
    }
    // The order matters: the flag lets the connection loops end after at most one poll of 20 ms,
    // the shutdown wakes the blocked accept(), and the descriptor is closed only when no thread
    // can still be using it.
    ~TlsProxy() {
        _stopping = true;
        shutdown(_listener, SHUT_RDWR);
        _acceptor.join();
        close(_listener);
    }

    std::string CertificateFile() const { return _folder / "certificate.pem"; }
    std::string url;

private:
    // The subject is also the issuer and the key signs its own certificate, so a client accepts it
    // only if the written file is given to it as trusted. The host it is valid for comes from the
    // alternative name alone. It is valid from an hour ago to an hour ahead, which leaves room on
    // both sides of the current time.
    void MakeCertificate(const char* subjectAltName) {
        const Owned<EVP_PKEY> key(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"), EVP_PKEY_free);
        const Owned<X509> certificate(X509_new(), X509_free);
        X509_set_version(certificate.get(), X509_VERSION_3);
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
        X509_set_pubkey(certificate.get(), key.get());
        X509_NAME* name = X509_get_subject_name(certificate.get());
        X509_NAME_add_entry_by_txt(name, "O", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Test"),
                                   -1, -1, 0);
        X509_set_issuer_name(certificate.get(), name);
        const Owned<X509_EXTENSION> names(
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, subjectAltName), X509_EXTENSION_free);
        X509_add_ext(certificate.get(), names.get(), -1);
        X509_sign(certificate.get(), key.get(), EVP_sha256());
        // The context takes references of its own, so the certificate and key may be released at
        // the end of this function.
        SSL_CTX_use_certificate(_context.get(), certificate.get());
        SSL_CTX_use_PrivateKey(_context.get(), key.get());
        const Owned<BIO> file(BIO_new_file(CertificateFile().c_str(), "w"), BIO_free_all);
        PEM_write_bio_X509(file.get(), certificate.get());
    }

    // Carries bytes between the encrypted client and the plain service until one side ends, a
    // transfer fails or the proxy stops. It knows nothing of HTTP, so WebSocket traffic passes in
    // the same way.
    void Serve(int client) const {
        const Owned<SSL> tls(SSL_new(_context.get()), SSL_free);
        SSL_set_fd(tls.get(), client);
        const int target = socket(AF_INET, SOCK_STREAM, 0);
        const sockaddr_in address = Loopback(_targetPort);
        // The service is contacted only after a successful handshake; if either step fails, the
        // loop is skipped and both descriptors are still closed below.
        bool open = SSL_accept(tls.get()) == 1 &&
                    connect(target, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
        while (open && !_stopping) {
            // The short limit is there for _stopping, which is looked at only between polls.
            pollfd ready[] = {{client, POLLIN, 0}, {target, POLLIN, 0}};
            poll(ready, 2, 20);
            char bytes[16 << 10]; // Holds a whole TLS record.
            // Any event counts, including a hang-up, because the read then returns 0 or less and
            // ends the loop. The buffer has to take a whole record: bytes left decrypted inside
            // the SSL object would not show in poll(), and the loop would wait although data is
            // there.
            if (ready[0].revents) {
                const int count = SSL_read(tls.get(), bytes, sizeof bytes);
                open = count > 0 && write(target, bytes, static_cast<std::size_t>(count)) == count;
            } else if (ready[1].revents) {
                const auto count = static_cast<int>(read(target, bytes, sizeof bytes));
                open = count > 0 && SSL_write(tls.get(), bytes, count) == count;
            }
        }
        close(target);
        // SSL_set_fd() does not pass on ownership of the descriptor, so freeing the SSL object
        // leaves this close to be done here.
        close(client);
    }

    int _targetPort;
    TempFolder _folder;
    Owned<SSL_CTX> _context{SSL_CTX_new(TLS_server_method()), SSL_CTX_free};
    int _listener = socket(AF_INET, SOCK_STREAM, 0);
    // Atomic because the destructor sets it while the connection threads read it.
    std::atomic<bool> _stopping{false};
    std::thread _acceptor;
};

/// The result of a task, or its failure.
template <class T> T Await(eng::Task<T> task) {
    // Runs the engine's pending tasks on the calling thread, since no game loop does so here.
    // Without that a waiting task would not get any further and this loop would not end.
    while (!task.done()) {
        eng::detail::runTasks();
        std::this_thread::yield();
    }
    return task.result();
}

// The same address passes or fails by trust alone in the first two cases; in the third the
// certificate is trusted but names another host. HTTP requests and WebSockets must decide alike.
TEST(Tls, OnlyATrustedCertificateForThatHostIsAccepted) {
    Service service;
    ScriptedClient player(service.Url(), "An");
    const struct {
        const char* subjectAltName;
        bool trusted, accepted;
    } cases[] = {
        {"IP:127.0.0.1", true, true}, {"IP:127.0.0.1", false, false}, {"DNS:other.invalid", true, false}};
    for (const auto& c : cases) {
        const TlsProxy proxy(service.Port(), c.subjectAltName);
        eng::setTrustedCertificates(c.trusted ? proxy.CertificateFile() : "");
        // The client has signed in over the plain URL, so only the connections below go through
        // the proxy. A status of 0 means that no HTTP answer came at all.
        player.url = proxy.url;
        EXPECT_EQ(player.Get("/bootstrap").status, c.accepted ? 200 : 0) << c.subjectAltName;
        // An assertion, because Sync() on the next line needs an open socket.
        ASSERT_EQ(player.OpenLobby().IsOpen(), c.accepted) << c.subjectAltName;
        if (c.accepted) player.lobby->Sync();
    }
    // The trusted file is a setting of the whole engine and would otherwise stay in force for
    // later tests.
    eng::setTrustedCertificates("");
}

// Schemes are read without regard to case and supply the port, 80 or 443, if none is given. An
// IPv6 host loses its brackets. The last row begins like a loopback address but is a name in a
// domain, so it must not count as loopback.
TEST(Urls, AreSplitAndKnowLoopback) {
    const struct {
        const char *text, *host;
        int port;
        bool loopback;
    } cases[] = {{"HTTP://localhost", "localhost", 80, true},
                 {"ws://127.9.0.1:81?a=b", "127.9.0.1", 81, true},
                 {"wss://[::1]/x", "::1", 443, true},
                 {"http://127.0.0.1.example.invalid/", "127.0.0.1.example.invalid", 80, false}};
    for (const auto& c : cases) {
        const eng::Url url = eng::parseUrl(c.text).value();
        EXPECT_EQ(std::tuple(url.host, url.port, url.loopback()),
                  std::tuple(std::string(c.host), c.port, c.loopback));
    }
    // Each of these breaks one rule: another scheme, no host, port 0, user information before the
    // host, a line break, no scheme.
    for (const char* text :
         {"file:///etc/passwd", "http://", "http://a:0", "http://127.0.0.1@b/", "http://a/\r\nb", "a"})
        EXPECT_FALSE(eng::parseUrl(text)) << text;
}

// The texts of the errors matter: names under .invalid do not resolve, so only the mention of
// https or wss tells this refusal from a failed lookup.
TEST(Urls, SecretsAreNotSentInTheClearBeyondLoopback) {
    eng::HttpOptions options("http://example.invalid/");
    options.headers = {{"authorization", "Bearer x"}};
    EXPECT_THAT(eng::HttpRequest(options).error(), HasSubstr("https"));
    EXPECT_THAT([] { Await(eng::WebSocket().connect("ws://example.invalid/", 0)); },
                testing::ThrowsMessage<eng::NetworkError>(HasSubstr("wss")));
}

// Serves a temporary folder with one patch of about 200,000 bytes and a release file, and collects
// what the chunk handler gets in `streamed`.
class Downloads : public testing::Test {
protected:
    void SetUp() override {
        eng::files::createFolders(folder / "patches");
        // Running numbers instead of one repeated byte make a lost, doubled or misplaced piece
        // change the hash. The space and the accent in the file name exercise the encoding of
        // URLs.
        for (int i = 0; file.size() < 200'000; ++i) file += std::to_string(i);
        eng::files::write(folder / "patches/bản 1.pde", eng::bytesOf(file));
        eng::files::write(folder / "release.json", eng::bytesOf(R"({"assetVersion": 3})"));
        manifest = Fetch(eng::HttpOptions(service.Url() + "/api/patch/manifest.json?t=1"));
        options.url = manifest.Text("patches.0.url");
        // The handler appends to one string across requests, which lets a resumed download
        // continue where the first stopped. Returning true lets the transfer go on.
        options.onChunk = [this](int, eng::ByteView chunk) {
            streamed += eng::textOf(chunk);
            return true;
        };
    }

    static constexpr const char* kPath = "/dl/patches/bản 1.pde";
    TempFolder folder;
    // Needs the folder's path, so the folder is declared first; being destroyed in reverse order,
    // the service also ends before its files go.
    Service service{{.contentFolder = folder.path()}};
    std::string file, streamed;
    JsonText manifest;
    eng::HttpOptions options{""};
};

TEST_F(Downloads, ACutTransferIsNotCompleteAndResumesByRange) {
    EXPECT_EQ(manifest.Int("assetVersion"), 3);
    service.Disturb(kPath, Disturbance{.cutAfterBytes = 70'000});
    const eng::HttpRequest cut(options);
    WaitFor(cut);
    // The status line arrived before the cut, so 200 says nothing about the body; complete() does.
    // 70,000 of about 200,000 bytes give a progress of 0.35.
    EXPECT_EQ(cut.status(), 200);
    EXPECT_FALSE(cut.complete());
    EXPECT_NEAR(cut.progress(), 0.35f, 0.01f);

    service.Disturb(kPath, std::nullopt);
    // Offsets count from 0, so byte 70000 is the first one not yet received. The two parts
    // together must have the hash from the manifest. The header is then asked for in another case
    // to show that names ignore it.
    options.headers = {{"Range", "bytes=70000-"}};
    const eng::HttpRequest rest(options);
    Await(rest.finished());
    EXPECT_EQ(rest.status(), 206);
    EXPECT_THAT(rest.header("content-RANGE").value_or(""), HasSubstr("70000-"));
    EXPECT_EQ(eng::sha256(eng::bytesOf(streamed)), manifest.Text("patches.0.sha256"));

    // A start beyond the end of the file can't be served and is answered with 416 instead of an
    // empty part.
    options.headers = {{"Range", "bytes=999999-"}};
    EXPECT_EQ(Fetch(options).status, 416);
}

TEST_F(Downloads, ErrorPagesStayOutOfTheChunkHandlerAndNamesInsideTheFolder) {
    // The first two paths spell a slash or a dot in encoded form. release.json does exist in the
    // served folder, so a 404 shows that the path was refused, not that nothing was there.
    for (const char* path : {"/dl/patches/..%2Frelease.json", "/dl/%2E/release.json", "/dl/patches/none"}) {
        options.url = service.Url() + path;
        const JsonText reply = Fetch(options);
        EXPECT_EQ(reply.status, 404) << path;
        EXPECT_TRUE(reply.Has("error"));
    }
    // The error text was readable from the reply, yet the handler saw none of it; otherwise it
    // would end up in the downloaded file.
    EXPECT_EQ(streamed, "");
}

TEST_F(Downloads, ATimeLimitOrDroppingEndsASlowRequest) {
    // At 2000 bytes a second the file would take about 100 seconds, so neither request below can
    // finish by itself.
    service.Disturb(kPath, Disturbance{.bytesPerSecond = 2000});
    std::optional<eng::HttpRequest> dropped(std::in_place, options);
    while (dropped->receivedBytes() == 0) std::this_thread::yield();
    // Taken before the request is dropped, so that its end can be awaited after the object is
    // gone.
    eng::Task<> ended = dropped->finished();
    dropped.reset();
    const std::size_t sizeWhenDropped = streamed.size();
    Await(std::move(ended));

    // The second request gets no handler. If `streamed` has still grown by the end, a late chunk
    // of the dropped request must have been delivered.
    options.onChunk = nullptr;
    options.timeoutSeconds = 0.2f;
    const eng::HttpRequest limited(options);
    WaitFor(limited);
    EXPECT_FALSE(limited.complete());
    EXPECT_EQ(streamed.size(), sizeWhenDropped);
}

TEST(WebSockets, EveryWaitEndsByItsLimitACancellationOrAClose) {
    Service service;
    const ScriptedClient player(service.Url(), "An");
    const std::string url =
        eng::format("ws://127.0.0.1:{0}/api/ws/lobby?token={1}", service.Port(), player.token);

    eng::WebSocket cancelled;
    Await(cancelled.connect(url, 0));
    // Takes the message that the lobby sends on joining, so that the next receive() really has to
    // wait.
    Await(cancelled.receive());
    const eng::CancelSource source;
    auto waiting = cancelled.receive(source.token());
    source.cancel();
    EXPECT_THROW(Await(std::move(waiting)), eng::Cancelled);
    // Cancelling a receive ends the whole connection, so sending fails afterwards as well.
    EXPECT_THROW(Await(cancelled.sendText("x")), eng::NetworkError);

    eng::WebSocket closed;
    Await(closed.connect(url, 0));
    Await(closed.receive());
    // A close from this side ends the pending receive with an empty result, whereas cancelling
    // makes it throw.
    waiting = closed.receive();
    Await(closed.close());
    EXPECT_FALSE(Await(std::move(waiting)));
    EXPECT_FALSE(closed.isOpen());

    // The service holds its answer back for ten minutes, so only the limit given to connect() can
    // end this wait.
    service.Disturb("/api/ws/lobby", Disturbance{.delayMilliseconds = 600'000});
    eng::WebSocket late;
    EXPECT_THROW(Await(late.connect(url, 50)), eng::NetworkError);
}

} // namespace
