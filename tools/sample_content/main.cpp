/*
 * Command line tool that writes sample content and inspects archives. main chooses a handler by
 * the first word together with the exact number of words, and the handler's result becomes the
 * exit status. A written package folder is the input of the seeds and release commands, so write
 * has to run before them.
 */
#include "content/pde_archive_reader.h"
#include "tools/sample_content/fuzz_seeds.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/release.h"

#include <fmt/format.h>

#include <cstdio>
#include <exception>
#include <string>
#include <vector>

namespace {

int Usage() {
    fmt::print(
        stderr,
        "sample_content write DIR            archives and built-in resources into a package folder\n"
        "sample_content seeds DIR OUT        inputs for the fuzz targets, from a written package\n"
        "sample_content release DIR OUT      a content update for local_service --content, from the same\n"
        "sample_content list ARCHIVE         sizes and paths of all entries\n"
        "sample_content read ARCHIVE PATH    one entry, unpacked, to the standard output\n");
    // Differs from the 1 of a failed command, so that scripts can tell a wrong call from a
    // failure.
    return 2;
}

int Write(const std::string& folder) {
    const sample::Package package = sample::MakeSampleContent();
    package.Write(folder);
    fmt::print("{} archive entries and {} resources in {}\n", package.Archive().Entries().size(),
               package.Resources().size(), folder);
    return 0;
}

int Seeds(const std::string& package, const std::string& folder) {
    sample::WriteFuzzSeeds(package, folder);
    return 0;
}

int Release(const std::string& package, const std::string& folder) {
    // Needs only the output folder; the packs below are the part that takes the written package.
    sample::WriteReleasePatches(folder);
    sample::WriteReleasePacks(package, folder);
    return 0;
}

int List(const std::string& archive) {
    const lumivex::PdeArchiveReader reader(archive);
    for (const lumivex::PdeEntry& entry : reader.Entries())
        fmt::print("{:>10}  {}\n", entry.Size, entry.Path);
    return 0;
}

int Read(const std::string& archive, const std::string& path) {
    const lumivex::PdeArchiveReader reader(archive);
    const auto bytes = reader.ReadEntryUnpacked(reader.Find(path), false);
    // The message goes to stderr because stdout carries nothing but the entry's bytes.
    if (!bytes) {
        fmt::print(stderr, "{} has no {}\n", archive, path);
        return 1;
    }
    // A short write, as on a full disk, gives status 1. An empty entry compares 0 with 0 and
    // succeeds.
    return std::fwrite(bytes->data(), 1, bytes->size(), stdout) == bytes->size() ? 0 : 1;
}

} // namespace

int main(int argc, char** argv) {
    const std::vector<std::string> words(argv + 1, argv + argc);
    // Exceptions from the handlers end here as one line on stderr and status 1.
    try {
        if (words.size() == 2 && words[0] == "write") return Write(words[1]);
        if (words.size() == 3 && words[0] == "seeds") return Seeds(words[1], words[2]);
        if (words.size() == 3 && words[0] == "release") return Release(words[1], words[2]);
        if (words.size() == 2 && words[0] == "list") return List(words[1]);
        if (words.size() == 3 && words[0] == "read") return Read(words[1], words[2]);
    } catch (const std::exception& error) {
        fmt::print(stderr, "{}\n", error.what());
        return 1;
    }
    return Usage();
}
