/*
 * Times saving a world of about 2 MB against the least work that it contains. A complete save is
 * compared with gzip packing of the text alone, and a queued one with writing the JSON alone.
 */
#include <fmt/format.h>
#include <libdeflate.h>

#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "engine/device/DataFolder.h"
#include "framework/persistence/PersistenceManager.h"
#include "tests/fixtures/SampleWorld.h"
#include "tests/fixtures/TempFolder.h"

using namespace Orvalib;

BENCHMARK(Saving) {
    const TempFolder data;
    Frame frame;
    DataFolder::Open(data.path);
    const PKey key = PKey::Create("world", PKey::Type::Game);

    constexpr int probe = 1000;
    const std::size_t probeBytes = WriteJson(Sample::MakeWorld(probe)).size();
    // Scales from the probe: if its 1,000 came to 400,000 bytes, 1000 * 2,000,000 / 400,000 would
    // ask for 5,000, and so for some 2 MB.
    Sample::WorldState world = Sample::MakeWorld(static_cast<int>(probe * std::size_t{2'000'000} / probeBytes));
    const std::string text = WriteJson(world);
    const std::string size = fmt::format("{:.1f} MB", static_cast<double>(text.size()) / 1e6);
    // A slot that gets what it has already would cost less.
    const auto change = [&] {
        // A save still queued from the round before could otherwise overlap the next measurement.
        PersistenceManager::FinishSaving();
        ++world.timestamp;
        Keep(WriteJson(world));  // or the floor alone would pay for fresh pages of memory
    };

    libdeflate_compressor* compressor = libdeflate_alloc_compressor(6);
    // The bound is the most that packing can yield for this length, so the buffer suffices.
    std::string stream(libdeflate_gzip_compress_bound(compressor, text.size()), '\0');
    const auto gzipAlone = [&] {
        Keep(libdeflate_gzip_compress(compressor, text.data(), text.size(), stream.data(), stream.size()));
    };
    Compare(
        "a world of " + size + " into its slot", [&] { PersistenceManager::Save(world, key, true); }, gzipAlone, 1.5,
        change);
    libdeflate_free_compressor(compressor);

    Compare(
        "the main thread's share of a queued save", [&] { PersistenceManager::Save(world, key, false); },
        [&] { Keep(WriteJson(world)); }, 1.35, change);
}
