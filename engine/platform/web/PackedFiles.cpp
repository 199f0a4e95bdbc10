#include "PackedFiles.h"
#include "engine/data/Files.h"
#include "Page.h"

namespace engine {
static std::map<std::string, std::string_view, std::less<>> files;
static std::deque<std::string> texts; // the contents that `files` refers to

void PackedFiles::Open(std::string archive)
{
    Files::isPartial = true;
    constexpr size_t block = 512, nameSize = 100, sizeAt = 124, sizeDigits = 11, kindAt = 156;
    const std::string_view all = texts.emplace_back(std::move(archive));
    for (size_t at = 0; at + block <= all.size() && all[at];) {
        const std::string name(all.data() + at, strnlen(all.data() + at, nameSize));
        const size_t size = std::stoul(std::string(all.substr(at + sizeAt, sizeDigits)), nullptr, 8);
        if (all[at + kindAt] == '0')
            files[name] = all.substr(at + block, size);
        at += block + (size + block - 1) / block * block;
    }
}
void PackedFiles::Add(const std::string& path, std::string text) { files[path] = texts.emplace_back(std::move(text)); }

std::optional<std::string_view> PackedFiles::Find(std::string_view path)
{
    const auto found = files.find(path);
    return found == files.end() ? std::nullopt : std::optional(found->second);
}

std::string Files::Find(std::string_view path) { return PackedFiles::Find(path) ? std::string(path) : ""; }
std::optional<std::string> Files::Read(std::string_view path)
{
    const auto file = PackedFiles::Find(path);
    return file ? std::optional<std::string>(*file) : std::nullopt;
}

std::vector<std::string> Files::List(std::string_view folder, std::string_view extension)
{
    std::vector<std::string> found;
    const std::string start = std::string(folder) + "/";
    for (auto file = files.lower_bound(start); file != files.end() && file->first.starts_with(start); ++file)
        if (file->first.ends_with(extension))
            found.push_back(file->first);
    return found;
}
int64_t Files::ChangeTime(std::string_view) { return 0; }
void Files::SetInstallation(std::string) {}
const std::string& Files::Content()
{
    static const std::string none;
    return none;
}
}

extern "C" FOR_PAGE(content) void PageContent() { engine::PackedFiles::Open(engine::Page::TakeAnswer()); }
