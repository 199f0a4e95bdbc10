#include "Installation.h"
#include "engine/core/Log.h"
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <unistd.h>

namespace engine {
static std::string openFolder;
static int openNumber = 0, lockFile = -1;

const std::string& Installation::Folder() { return openFolder; }
int Installation::Number() { return openNumber; }

bool Installation::Open(const std::string& folder)
{
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const int file = open((folder + "/lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    if (file < 0)
        throw Error("cannot write to the folder '" + folder + "': check its permissions");
    if (flock(file, LOCK_EX | LOCK_NB) != 0) {
        const bool isTaken = errno == EWOULDBLOCK;
        close(file);
        if (!isTaken) // the next folder would fail too, and so on forever
            throw Error("cannot lock the folder '" + folder + "': its file system may not support locks");
        return false;
    }
    if (lockFile >= 0)
        close(lockFile);
    lockFile = file; // held until the program ends, however it ends
    openFolder = folder;
    const size_t digits = folder.find_last_not_of("0123456789") + 1;
    openNumber = digits < folder.size() && folder.size() - digits < 9 ? std::stoi(folder.substr(digits)) : 1;
    return true;
}

int Installation::OpenNext(const std::string& parent, const std::string& name, const std::map<std::string, std::string>& files)
{
    for (int number = 1;; ++number) {
        const std::string folder = parent + "/" + name + " " + std::to_string(number);
        if (!Open(folder))
            continue;
        for (const auto& [file, text] : files)
            if (ReadFile(folder + "/" + file) != text &&
                !WriteFileAtomically(folder + "/" + file, text)) // without its files, a phone would start as a television
                throw Error("cannot write to the folder '" + folder + "': is the disk full?");
        return number;
    }
}

bool WriteFileAtomically(const std::string& path, std::string_view text, bool onlyForOwner)
{
    std::error_code error;
    const std::string folder = std::filesystem::path(path).parent_path().string();
    std::filesystem::create_directories(folder, error);
    const std::string fresh = path + ".new";
    const int file = open(fresh.c_str(), O_CREAT | O_WRONLY | O_TRUNC | O_CLOEXEC, onlyForOwner ? 0600 : 0644);
    if (file < 0)
        return false;
    size_t written = 0;
    while (written < text.size()) {
        const ssize_t count = write(file, text.data() + written, text.size() - written);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            break;
        written += count;
    }
    const bool isWhole = written == text.size() && fsync(file) == 0;
    close(file);
    if (!isWhole || rename(fresh.c_str(), path.c_str()) != 0) {
        unlink(fresh.c_str());
        return false;
    }
    if (const int parent = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); parent >= 0) { // the renaming must reach the disk too
        fsync(parent);
        close(parent);
    }
    return true;
}

std::optional<std::string> ReadFile(const std::string& path)
{
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return {};
    std::string text;
    char buffer[65536];
    ssize_t count;
    while ((count = read(file, buffer, sizeof buffer)) > 0 || (count < 0 && errno == EINTR))
        if (count > 0)
            text.append(buffer, count);
    close(file);
    if (count < 0)
        return {};
    return text;
}
}
