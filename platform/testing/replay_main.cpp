// The main program of a fuzzer that is built without libFuzzer: it replays the files and folders that it is given.
#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <span>
#include <string>
#include <vector>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size);

int main(int count, char** arguments) {
    namespace fs = std::filesystem;
    std::vector<fs::path> files;
    for (const fs::path path : std::span(arguments, count).subspan(1)) {
        if (fs::is_directory(path)) {
            std::copy(fs::directory_iterator(path), {}, std::back_inserter(files));
        } else {
            files.push_back(path);
        }
    }
    std::ranges::sort(files);
    for (const fs::path& path : files) {
        std::cout << path.filename().string() << std::endl;
        std::ifstream stream(path, std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(stream), {}};
        LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    }
    return files.empty();
}
