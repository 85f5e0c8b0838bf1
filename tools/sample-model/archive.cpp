/*
 * Packs the regular files below a folder into a zip archive with libarchive. The archive is set up
 * and opened first; then the sorted paths are gone through, and each file gets a header followed
 * by its bytes in blocks. One helper turns failures of libarchive into exceptions, and owning
 * pointers free the handles on that way out too.
 */
#include "sample_models.h"

#include <archive.h>
#include <archive_entry.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <vector>

namespace tindrel
{

void writeArchive(const std::filesystem::path &folder, const std::filesystem::path &file)
{
    namespace fs = std::filesystem;
    const std::unique_ptr<archive, decltype(&archive_write_free)> zip(archive_write_new(),
                                                                      archive_write_free);
    const auto check = [&](auto result) {
        // Warnings of libarchive are negative too, so they also stop the writing. Byte counts from
        // archive_write_data pass.
        if (result < 0) {
            throw std::runtime_error("Can't write " + file.string() + ": " + archive_error_string(zip.get()));
        }
    };
    check(archive_write_set_format_zip(zip.get()));
    check(archive_write_set_options(zip.get(), "zip:compression-level=6"));
    check(archive_write_open_filename(zip.get(), file.c_str()));

    std::vector<fs::path> paths(fs::recursive_directory_iterator(folder), {});
    // Directories are listed in no particular order; sorting gives the same folder the same order
    // of entries.
    std::ranges::sort(paths);
    for (const auto &path : paths) {
        if (!fs::is_regular_file(path)) {
            continue;
        }
        const std::unique_ptr<archive_entry, decltype(&archive_entry_free)> entry(archive_entry_new(),
                                                                                  archive_entry_free);
        archive_entry_set_pathname(entry.get(), fs::relative(path, folder).c_str());
        archive_entry_set_size(entry.get(), static_cast<int64_t>(fs::file_size(path)));
        archive_entry_set_filetype(entry.get(), AE_IFREG);
        archive_entry_set_perm(entry.get(), 0644);
        check(archive_write_header(zip.get(), entry.get()));
        std::ifstream input(path, std::ios::binary);
        std::vector<char> block(1 << 20);
        // The last block usually falls short, which makes the read fail, yet its bytes must be
        // written: so the count decides.
        while (input.read(block.data(), static_cast<std::streamsize>(block.size())), input.gcount() > 0) {
            check(archive_write_data(zip.get(), block.data(), static_cast<size_t>(input.gcount())));
        }
    }
    // Closing still writes data. Left to the freeing pointer, a failure here would go unnoticed.
    check(archive_write_close(zip.get()));
}

} // namespace tindrel
