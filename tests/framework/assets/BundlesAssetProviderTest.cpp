/*
 * Runs the bundle provider against a real HTTP server on the loopback address and checks which
 * notes a start ends up with. Bundle packs one note into the server's folder and returns its
 * description, Ship copies such bundles into a new shipped pack, and Start replaces the provider,
 * loads and returns what the reader got. The saved list and the downloaded files outlive a Start,
 * so the starts within one test build on each other. Bundles must be made before they are shipped,
 * because Ship copies them from the server's folder.
 */
#include "framework/assets/BundlesAssetProvider.h"

#include <httplib.h>

#include <thread>

#include "engine/content/Content.h"
#include "engine/content/Package.h"
#include "engine/data/Json.h"
#include "engine/device/DataFolder.h"
#include "engine/device/Files.h"
#include "engine/device/Http.h"
#include "engine/device/Preferences.h"
#include "framework/assets/BaseResourceManager.h"
#include "framework/assets/BundleCache.h"
#include "tests/fixtures/TempFolder.h"
#include "tests/support/FrameTest.h"
#include "tools/packer/PackageWriter.h"

using namespace Orvalib;
namespace fs = std::filesystem;

namespace {

using Bundles = std::vector<BundleInfo>;

// Serves the files of a folder under /whole/. Under /cut/ the line breaks after a hundred bytes, and under /held/ it
// gives nothing before it is released.
struct FileServer {
    FileServer() {
        server.set_mount_point("/whole", folder.path);
        server.Get("/cut/(.*)", [this](const httplib::Request& request, httplib::Response& response) {
            const std::string bytes = ReadFile(folder.path / request.matches[1].str());
            // The lambda holds its own copy of the bytes, because it is called after the handler
            // has returned. It is asked for all that remains, writes at most 100 bytes and then
            // reports failure if more was wanted, which breaks the connection. A file of 350 bytes
            // therefore takes four requests that each go on where the last one stopped: 100, 100,
            // 100 and 50.
            const auto sendSome = [this, bytes](std::size_t at, std::size_t count, httplib::DataSink& sink) {
                const std::size_t some = std::min<std::size_t>(count, 100);
                sent += some;
                return sink.write(bytes.data() + at, some) && some == count;
            };
            response.set_content_provider(bytes.size(), "application/zip", sendSome);
        });
        server.Get("/held/(.*)", [this](const httplib::Request& request, httplib::Response& response) {
            while (isHeld) std::this_thread::yield();
            response.set_content(ReadFile(folder.path / request.matches[1].str()), "application/zip");
        });
        // A connection ends after one request, so no idle one keeps a server thread busy.
        server.set_keep_alive_max_count(1);
        // Binding comes before the thread starts, so the free port that was picked is known here.
        // The constructor then waits until the server runs, and the first request of a test finds
        // it listening.
        address = fmt::format("http://127.0.0.1:{}", server.bind_to_any_port("127.0.0.1"));
        thread = std::jthread([this] { server.listen_after_bind(); });
        while (!server.is_running()) std::this_thread::yield();
    }
    // This makes listen_after_bind return. Without it the join in the destructor of the thread
    // would not end.
    ~FileServer() { server.stop(); }

    TempFolder folder;
    httplib::Server server;
    std::string address;
    std::atomic<std::size_t> sent = 0;  // under /cut/
    std::atomic<bool> isHeld = true;
    // Declared last, so it is joined before the server, the folder and the counters that the
    // handlers use are destroyed.
    std::jthread thread;
};

struct NoteReader final : IAssetsUser {
    std::vector<std::string_view> AssetTypes() const override { return {"Note"}; }
    void AddPackage(IAssetSource& package) override {
        packages.push_back(&package);
        for (const Asset& note : package.ReadAll("Note")) notes.emplace_back(note.bytes);
    }

    std::vector<IAssetSource*> packages;
    Lines notes;
};

struct BundlesAssetProviderTest : FrameTest {
    BundlesAssetProviderTest() {
        DataFolder::Open(data.path / "player");
        Ship("1", {Bundle("a", "a shipped"), Bundle("b", "b shipped")});
    }

    // One note under the bundle's own name, on the server.
    BundleInfo Bundle(const std::string& name, const std::string& note, bool isMain = true) {
        Pack::PackageAssets assets;
        assets["Note"][name] = note;
        const std::string bytes = Pack::WritePackage(assets);
        // The file is stored under the hash of its bytes, so two bundles of the same name but with
        // different notes lie side by side on the server.
        BundleInfo info{.name = name, .hash = Package::HashOf(bytes), .isMainBundle = isMain, .release = release};
        info.url = server.address + "/whole/" + info.hash;
        info.content["Note"][name] = name;
        WriteFile(server.folder.path / info.hash, bytes);
        return info;
    }

    // Looks the files up by hash, so a bundle must still carry the hash that Bundle gave it. Later
    // starts use this pack until the next call.
    void Ship(const std::string& commit, const Bundles& bundles) {
        shipped = data.path / commit;
        fs::create_directory(shipped);
        for (const BundleInfo& info : bundles) fs::copy(server.folder.path / info.hash, shipped / info.name);
        WriteFile(shipped / "description.json",
                  WriteJson(BundlesPackDescription{.commit = commit, .bundles = bundles}));
    }

    // The notes that a start with this summary reads, or one before which none has come.
    Lines Start(Bundles summary = {}) {
        // The routines of the former start must end before its provider is replaced, and the
        // reader is emptied so that the result holds the notes of this start alone.
        manager.StopRoutines();
        reader = {};
        const bool isLate = summary.empty();
        provider.emplace(std::vector<IAssetsUser*>{&reader},
                         BundlesAssetProvider::Settings{std::move(summary), shipped, true, isLate}, manager);
        // Steps frames until the loading routine has ended, without a limit. A start that waits
        // for the server blocks the test here.
        for (const RoutineRef loading = manager.StartRoutine(provider->LoadResources()); loading;) Step();
        // No game is built on the content here, so the trial is passed by hand as soon as the
        // loading ends.
        ContentTrial::Current().Pass();
        Step(2);
        return reader.notes;
    }

    Lines Open() const {
        Lines names;
        for (const BundleWrapper& bundle : provider->Bundles())
            if (bundle.IsLoaded()) names.push_back(bundle.info.name);
        return names;
    }

    TempFolder data;
    FileServer server;
    fs::path shipped;
    int release = 1;  // of the bundles that are made
    BaseResourceManager& manager = object.Add<BaseResourceManager>();
    NoteReader reader;
    // It is given a pointer to the reader, so it is declared after it and destroyed before it.
    std::optional<BundlesAssetProvider> provider;
};

TEST_F(BundlesAssetProviderTest, DownloadsOnlyWhatIsMissingAndKeepsItForOfflineStarts) {
    EXPECT_EQ(Start(), (Lines{"a shipped", "b shipped"}));

    Bundles summary{Bundle("a", "a shipped"), Bundle("b", "b new")};
    // The hash of this bundle equals the shipped one, so the dead address must not matter: the
    // file is already there.
    summary[0].url = server.address + "/nowhere";
    EXPECT_EQ(Start(summary), (Lines{"a shipped", "b new"}));
    EXPECT_EQ(Content::Current().Get("Note", "b"), "b new");
    EXPECT_EQ(provider->Progress(), 1);

    // Now neither address works, and b has to come from what the start before saved. The start
    // after that has no summary at all and relies on the saved list.
    summary[1].url = server.address + "/nowhere";
    EXPECT_EQ(Start(summary), (Lines{"a shipped", "b new"}));
    EXPECT_EQ(Start(), (Lines{"a shipped", "b new"}));

    const Bundles newer{Bundle("b", "b newer")};
    Start(newer);
    // By the second start with the newer list the file of the older b must be gone, so that
    // replaced downloads do not pile up.
    Start(newer);
    EXPECT_FALSE(fs::exists(BundleCache::FileOf(summary[1])));
}

TEST_F(BundlesAssetProviderTest, ADownloadGoesOnWhereItBrokeOffAlsoInALaterRun) {
    const Lines good = Start({Bundle("a", "a good")}), next{std::string(1000, 'x')};
    Bundles summary{Bundle("a", next[0])};
    summary[0].url = server.address + "/cut/" + summary[0].hash;
    // While the download is incomplete, each run plays the last good list. The waits between the
    // runs leave time for further attempts, each of which brings at most 100 bytes.
    for (int run = 0; run < 3; ++run) {
        EXPECT_EQ(Start(summary), good);
        Wait(12);
    }
    Wait(60);
    EXPECT_EQ(Start(summary), next);
    // The bytes sent in all runs add up to exactly the size of the file, so no part was sent
    // twice. A download that began again from zero would exceed it.
    EXPECT_EQ(server.sent, fs::file_size(BundleCache::FileOf(summary[0])));
}

TEST_F(BundlesAssetProviderTest, OnlyTheFirstStartWaitsForASlowLine) {
    Http::SetPatience(0);
    const auto offer = [this](const std::string& note) {
        Bundles summary{Bundle("a", note)};
        summary[0].url = server.address + "/held/" + summary[0].hash;
        return summary;
    };
    // Start keeps this thread busy until the download has arrived, so the release must come from
    // another thread.
    const std::jthread later([this] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        server.isHeld = false;
    });
    EXPECT_EQ(Start(offer("first")), Lines{"first"});

    server.isHeld = true;
    const Bundles next = offer("next");
    // The server is held until after this call, so a start that waited here would never end. It
    // plays the saved list, and the download finishes in the background for the start after it.
    EXPECT_EQ(Start(next), Lines{"first"});
    server.isHeld = false;
    while (!BundleCache::Holds(next[0])) Step();
    EXPECT_EQ(Start(next), Lines{"next"});
}

TEST_F(BundlesAssetProviderTest, WhatALateSummaryOffersIsPlayedFromTheNextStartOnAlsoIfThatHasNone) {
    const Lines shipped = Start();
    const Bundles next{Bundle("a", "a next")};
    provider->DownloadForNextStart(next);
    Wait(1);
    EXPECT_EQ(Start(), Lines{"a next"});

    const Bundles withdrawn{Bundle("a", "a withdrawn")}, lost{Bundle("a", "a lost")};
    provider->DownloadForNextStart(withdrawn);
    Wait(1);
    // The withdrawn list was fetched but not yet played. The summary of this start offers the
    // former list again and wins, and the start without a summary stays with it.
    EXPECT_EQ(Start(next), Lines{"a next"});
    EXPECT_EQ(Start(), Lines{"a next"});

    provider->DownloadForNextStart(lost);
    Wait(1);
    // The file is spoiled after its download, so the next start finds a list that it cannot play.
    // It must fall back to the last good one at once instead of fetching the file again.
    WriteFile(BundleCache::FileOf(lost[0]), "rot");
    const RealMoment before = clocks.real;
    EXPECT_EQ(Start(), Lines{"a next"});
    EXPECT_LT(clocks.real - before, 1) << "it waits for no download";
}

TEST_F(BundlesAssetProviderTest, AListThatDoesNotArriveWholeChangesNothing) {
    const auto serve = [this](const BundleInfo& info, std::string_view bytes) {
        WriteFile(server.folder.path / info.hash, bytes);
    };
    const std::pair<const char*, std::function<void(BundleInfo&)>> faults[] = {
        {"not there", [&](BundleInfo& info) { info.url += "x"; }},
        {"cut off", [&](BundleInfo& info) { info.url = server.address + "/cut/" + info.hash; }},
        {"other bytes", [&](BundleInfo& info) { info.url = Bundle("b", "b forged").url; }},
        {"no package", [&](BundleInfo& info) { serve(info, "junk"), info.hash = Package::HashOf("junk"); }},
        {"a name that climbs", [&](BundleInfo& info) { info.name = "../../../escaped"; }},
        {"an absolute name", [&](BundleInfo& info) { info.name = data.path / "escaped"; }},
        {"no name", [&](BundleInfo& info) { info.name = ""; }},
        {"a folder that climbs", [&](BundleInfo& info) { info.subfolder = ".."; }},
        {"a hash that climbs", [&](BundleInfo& info) { info.hash = "../../../../escaped"; }},
    };
    const Lines good = Start({Bundle("a", "a good"), Bundle("b", "b good")});
    for (const auto& [fault, spoil] : faults) {
        SCOPED_TRACE(fault);
        Bundles summary{Bundle("a", "a next"), Bundle("b", "b next")};
        // Only b is spoiled. The sound a must not be taken either, since a list counts as a whole.
        // Each fault may log just one warning, and taking the warnings empties the log for the
        // next.
        spoil(summary[1]);
        EXPECT_EQ(Start(summary), good);
        EXPECT_EQ(Content::Current().Get("Note", "a"), "a good");
        EXPECT_THAT(log.TakeWarnings(), testing::ElementsAre(testing::HasSubstr("Loading error (")));
    }
    EXPECT_EQ(good, (Lines{"a good", "b good"}));
    EXPECT_FALSE(fs::exists(data.path / "escaped"));
}

TEST_F(BundlesAssetProviderTest, WhatWasSavedAndIsDamagedGivesWayToTheShippedPack) {
    const Bundles summary{Bundle("a", "a new")};
    Start(summary);
    WriteFile(BundleCache::FileOf(summary[0]), "rot");
    EXPECT_EQ(Start(), (Lines{"a shipped", "b shipped"}));

    // With a summary the damaged file is replaced, and the list plays again. Next the saved list
    // itself is cut off in the middle of its JSON, which also leads back to the shipped pack.
    EXPECT_EQ(Start(summary), Lines{"a new"});
    Preferences::Current().SetString(BundlesAssetProvider::LastLoadedBundlesList, "{\"bundles\":");
    EXPECT_EQ(Start(), (Lines{"a shipped", "b shipped"}));
}

TEST_F(BundlesAssetProviderTest, ATypeThatTheListLeavesOutComesFromTheShippedPack) {
    BundleInfo other = Bundle("other", "no note");
    // The list now says nothing about notes, so the reader gets the shipped ones, although the
    // bundle itself is among those the provider holds.
    other.content.Clear();
    EXPECT_EQ(Start({other}), (Lines{"a shipped", "b shipped"}));
    EXPECT_EQ(Start(), (Lines{"a shipped", "b shipped"}));
    EXPECT_EQ(provider->Bundles().back().info.name, "other");
}

TEST_F(BundlesAssetProviderTest, AnUpdateBringsItsOwnMainBundlesAndKeepsTheOthers) {
    const Bundles summary{Bundle("a", "a new"), Bundle("event", "event", false)};
    EXPECT_EQ(Start(summary), (Lines{"a new", "event"}));
    // Raised before Ship, so the new pack carries release 2 and its main bundle replaces the
    // downloaded one of release 1. The event bundle is not a main bundle and stays.
    ++release;
    Ship("2", {Bundle("a", "a rebuilt")});
    EXPECT_EQ(Start(), (Lines{"a rebuilt", "event"}));
}

TEST_F(BundlesAssetProviderTest, AnOfferHoldsForEveryProgramOfItsReleaseWhicheverWasBuiltFirst) {
    const Bundles offered{Bundle("a", "a offered")};
    Ship("rebuilt", {Bundle("a", "a rebuilt")});
    EXPECT_EQ(Start(offered), Lines{"a offered"});
    Ship("rebuilt again", {Bundle("a", "a rebuilt again")});
    EXPECT_EQ(Start(), Lines{"a offered"});

    // The offer still carries release 1. Against a pack of release 2 it loses even when it is
    // offered again, and its file leaves the cache.
    ++release;
    Ship("next release", {Bundle("a", "a of the next release")});
    EXPECT_EQ(Start(), Lines{"a of the next release"});
    EXPECT_EQ(Start(offered), Lines{"a of the next release"});
    EXPECT_FALSE(BundleCache::Holds(offered[0]));
}

TEST_F(BundlesAssetProviderTest, AListIsRefusedWithItsFirstUnreadableBundleForThisProgram) {
    Pack::PackageAssets assets;
    assets["Template"]["Tree"] = "junk";
    const std::string bytes = Pack::WritePackage(assets);
    Bundles summary{Bundle("a", "a new"), Bundle("b", "b new")};
    summary[0].hash = Package::HashOf(bytes);
    // The package holds a template and no longer the note that was listed. It is well formed and
    // its hash is right, so only the template inside it is at fault.
    summary[0].content.Clear();
    // The address still ends in the first hash, so the new bytes go under that name.
    WriteFile(server.folder.path / fs::path(summary[0].url).filename(), bytes);

    const Bundles own{Bundle("a", "a shipped"), Bundle("b", "b shipped")};
    // A refusal holds for one shipped pack. After the second Ship the same list is tried and
    // refused again, with an error of its own.
    for (const char* program : {"first", "second"}) {
        SCOPED_TRACE(program);
        Ship(program, own);
        EXPECT_EQ(Start(summary), (Lines{"a shipped", "b shipped"}));
        EXPECT_THAT(log.TakeErrors(), testing::Contains(testing::HasSubstr("is refused: a, Template Tree")));
        // The first bundle already sinks the list, so the second is not kept.
        EXPECT_FALSE(BundleCache::Holds(summary[1]));

        ContentTrial::Current().refused.Clear();  // from now on only the disk knows
        EXPECT_EQ(Start(summary), (Lines{"a shipped", "b shipped"}));
        EXPECT_FALSE(BundleCache::Holds(summary[0]));
        ContentTrial::Current().refused.Clear();
    }
}

TEST_F(BundlesAssetProviderTest, AListIsNotBegunWithoutRoomForAllOfIt) {
    Bundles summary{Bundle("a", "a new"), Bundle("b", "b new")};
    // 2 to the power of 60 bytes fit on no disk here. The small first bundle would fit, but it is
    // not fetched either, because the room is checked for the whole list.
    summary[1].size = std::int64_t{1} << 60;
    EXPECT_EQ(Start(summary), (Lines{"a shipped", "b shipped"}));
    EXPECT_FALSE(BundleCache::Holds(summary[0]));
    EXPECT_THAT(log.TakeWarnings(), testing::ElementsAre(testing::HasSubstr("no room")));
}

TEST_F(BundlesAssetProviderTest, ADownloadThatCannotArriveIsTriedLessAndLessOften) {
    Bundles summary{Bundle("a", "a new")};
    summary[0].url = "http://127.0.0.1:1/nobody-listens-here";
    Start(summary);
    Wait(600);
    const std::size_t inTenMinutes = log.TakeWarnings().size();
    // Five to eight warnings are allowed in the first ten minutes. In the hour after that at least
    // eleven must come, one every 327 seconds on average, so the attempts do not stop.
    EXPECT_GT(inTenMinutes, 4);
    EXPECT_LT(inTenMinutes, 9);
    Wait(3600);
    EXPECT_GE(log.TakeWarnings().size(), 11);
}

TEST_F(BundlesAssetProviderTest, TheCollectorClosesWhatNobodyUses) {
    // The four bundles differ in how they are held: kept by both calls, once by DoNotDestroy
    // alone, used by a link, and idle by nothing.
    Start({Bundle("kept", "1"), Bundle("once", "2"), Bundle("used", "3"), Bundle("idle", "4")});
    reader.packages[0]->StayLoaded();
    reader.packages[0]->DoNotDestroy();
    reader.packages[1]->DoNotDestroy();
    const AssetLink link = reader.packages[2]->LoadList("Note").front();
    const std::string_view note = *link.Get();
    // Two calls of Get and one of Unload leave one use, which keeps the bundle open through
    // OnAppInitialized. The second Unload below evens the count.
    link.Get();
    link.Unload();
    provider->OnAppInitialized();
    EXPECT_EQ(Open(), (Lines{"kept", "used"}));

    link.Unload();
    manager.SetGarbageCollectionOn(false);
    Wait(6);
    EXPECT_EQ(Open(), (Lines{"kept", "used"}));
    manager.SetGarbageCollectionOn(true);
    Wait(6);
    EXPECT_EQ(Open(), Lines{"kept"});
    // The bundle is closed by now. The view taken earlier must still be readable, and the link
    // must deliver the note again.
    EXPECT_EQ(note, "3");
    EXPECT_EQ(link.Get(), "3");
}

}  // namespace
