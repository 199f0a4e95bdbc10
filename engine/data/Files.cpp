#include "Files.h"
#include <filesystem>
#include <fstream>

namespace engine {
namespace {
std::string installationFolder, contentFolder = CONTENT_FOLDER;
}

static std::array<std::string, 3> Folders()
{
    return {installationFolder, contentFolder, contentFolder == CONTENT_FOLDER ? BUILT_CONTENT_FOLDER : ""};
}

void Files::SetInstallation(std::string folder) { installationFolder = std::move(folder); }
const std::string& Files::Content() { return contentFolder; }
std::string Files::SetContent(std::string folder) { return std::exchange(contentFolder, std::move(folder)); }

std::string Files::Find(std::string_view path)
{
    if (path.empty() || path.find("..") != path.npos) // phones send names too, which must not lead out of these folders
        return {};
    for (const std::string& folder : Folders()) {
        std::string file = folder + "/" + std::string(path);
        std::error_code error;
        if (!folder.empty() && std::filesystem::is_regular_file(file, error))
            return file;
    }
    return {};
}

std::optional<std::string> Files::Read(std::string_view path)
{
    const std::string file = Find(path);
    if (file.empty())
        return {};
    std::ifstream stream(file, std::ios::binary | std::ios::ate);
    std::string text(std::max<std::streamoff>(0, stream.tellg()), 0);
    stream.seekg(0);
    if (!stream.read(text.data(), text.size())) {
        Log::Write(LogKind::Error, std::string(path) + " cannot be read");
        return {};
    }
    return text;
}

std::vector<std::string> Files::List(std::string_view folder, std::string_view extension)
{
    std::set<std::string> found;
    for (const std::string& root : Folders()) {
        std::error_code error;
        const std::filesystem::path top = root + "/" + std::string(folder);
        if (!root.empty())
            for (const auto& entry : std::filesystem::recursive_directory_iterator(top, error))
                if (entry.is_regular_file(error) && (extension.empty() || entry.path().extension() == extension))
                    found.insert(std::string(folder) + "/" + entry.path().lexically_relative(top).generic_string());
    }
    return {found.begin(), found.end()};
}

int64_t Files::ChangeTime(std::string_view path)
{
    std::error_code error;
    const auto time = std::filesystem::last_write_time(Find(path), error);
    return error ? 0 : static_cast<int64_t>(time.time_since_epoch().count());
}
}
