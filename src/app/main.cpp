/*
 * Reads the command line, checks the package folder and hands control to the engine, whose
 * callback boots the game. Bad options or a wrong folder end the program with code 2 before the
 * engine starts; help ends it with 0.
 */
#include "app/bootstrap.h"
#include "app/options.h"
#include "engine/platform.h"
#include "net/net_settings.h"

#include <cstdio>
#include <filesystem>

int main(int count, char** arguments) {
    lumivex::Options options;
    if (const std::string fault = options.Read({arguments + 1, arguments + count}); !fault.empty()) {
        std::fprintf(stderr, "%s\n%s", fault.c_str(), lumivex::Options::kHelp);
        return 2;
    }
    if (options.help) {
        std::fputs(lumivex::Options::kHelp, stdout);
        return 0;
    }
    if (!std::filesystem::is_directory(options.start.packageFolder + "/resources/Fonts")) {
        std::fprintf(
            stderr,
            "\"%s\" is not the game's package folder: it has no resources/Fonts. Name it with --package.\n",
            options.start.packageFolder.c_str());
        return 2;
    }
    return eng::run(options.start, [&options] {
        // The packaged settings are loaded first so that an address from the command line replaces
        // theirs, and both come before the boot creates the network managers.
        lumivex::LoadPackagedNetSettings();
        if (!options.service.empty()) lumivex::CurrentNetSettings().SetServiceUrl(options.service);
        using lumivex::ContentSource;
        lumivex::AutoCreateOnBoot(options.streamPacks ? ContentSource::StreamedPacks
                                                      : ContentSource::Archives);
    });
}
