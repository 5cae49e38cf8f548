#include "engine/device/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>

namespace fs = std::filesystem;

namespace {

class OpenFile {
public:
    OpenFile(fs::path name, int flags)
        : path(std::move(name)), descriptor(open(path.c_str(), flags | O_CLOEXEC, 0600)) {
        if (descriptor < 0) Fail();
    }
    OpenFile(const OpenFile&) = delete;
    ~OpenFile() { close(descriptor); }

    std::string Read() const {
        std::string bytes;
        if (struct stat facts; fstat(descriptor, &facts) == 0) bytes.reserve(facts.st_size);
        char block[1 << 16];
        while (const ssize_t count = read(descriptor, block, sizeof block))
            if (count > 0) bytes.append(block, count);
            else if (errno != EINTR) Fail();
        return bytes;
    }

    std::string ReadAroundDamage() const {
        constexpr std::size_t blockSize = 4096;
        struct stat facts;
        if (fstat(descriptor, &facts) != 0) Fail();
        std::string bytes(facts.st_size, '\0');
        std::size_t lost = 0;
        for (std::size_t at = 0; at < bytes.size(); at += blockSize) {
            if (pread(descriptor, &bytes[at], std::min(blockSize, bytes.size() - at), at) >= 0) continue;
            lost += blockSize;
            if (errno != EIO || lost >= std::max(bytes.size(), 2 * blockSize)) Fail();
        }
        return bytes;
    }

    void Write(std::string_view bytes) const {
        while (!bytes.empty()) {
            const ssize_t count = write(descriptor, bytes.data(), bytes.size());
            if (count >= 0) bytes.remove_prefix(count);
            else if (errno != EINTR) Fail();
        }
    }

private:
    [[noreturn]] void Fail() const { throw std::system_error(errno, std::generic_category(), path.string()); }

    const fs::path path;
    const int descriptor;
};

}  // namespace

std::string ReadFile(const fs::path& path) { return OpenFile(path, O_RDONLY).Read(); }

std::string ReadDamagedFile(const fs::path& path) { return OpenFile(path, O_RDONLY).ReadAroundDamage(); }

void WriteFile(const fs::path& path, std::string_view bytes) {
    const fs::path unfinished = fs::path(path) += unfinishedFileExtension;
    try {
        OpenFile(unfinished, O_WRONLY | O_CREAT | O_TRUNC).Write(bytes);
        fs::rename(unfinished, path);
    } catch (const std::system_error&) {
        unlink(unfinished.c_str());
        throw;
    }
}

void AppendToFile(const fs::path& path, std::string_view bytes) {
    std::error_code isNew, ignored;
    const std::uintmax_t size = fs::file_size(path, isNew);
    try {
        OpenFile(path, O_WRONLY | O_CREAT | O_APPEND).Write(bytes);
    } catch (const std::system_error&) {
        fs::resize_file(path, isNew ? 0 : size, ignored);
        throw;
    }
}

fs::path ProgramFolder() { return fs::read_symlink("/proc/self/exe").parent_path(); }
