// The SVG files of content/pictures become pixels, each in four sizes. Their README has the rules.

#include <regex>
#include <sstream>

#include "engine/data/Text.h"
#include "engine/render/Blocks.h"
#include "engine/render/Picture.h"
#include "framework/tables/CsvReader.h"
#include "tools/packer/Packer.h"
#include "tools/packer/pictures/Raster.h"

namespace Pack {
namespace {

constexpr std::string_view slicesFile = "pictures/ui-slices.csv";

// The text between two marks; throws when there is none.
std::string_view Between(std::string_view text, std::string_view before, std::string_view after) {
    const std::size_t begin = text.find(before),
                      end = begin == text.npos ? begin : text.find(after, begin + before.size());
    if (end == text.npos) throw DataError(fmt::format("{}...{} is missing", before, after));
    return text.substr(begin + before.size(), end - begin - before.size());
}

// Y goes down, as in the file.
Rect ViewBoxOf(std::string_view svg) {
    std::istringstream numbers{std::string(Between(svg, "viewBox=\"", "\""))};
    Vector2 corner, size;
    if (!(numbers >> corner.x >> corner.y >> size.x >> size.y) || size.x <= 0 || size.y <= 0)
        throw DataError("the viewBox is not four numbers");
    return {corner, corner + size};
}

// Things of one cell are shown smaller than they are drawn, so that a full board does not bury them.
constexpr float oneCellScale = 0.85f;
// Scenery steps back behind the things with thinner, paler rims.
constexpr std::string_view sceneryStyle = "[class*='-rim']{stroke-width:3;stroke-opacity:.7}";

bool IsInterface(std::string_view file) { return file.starts_with("pictures/ui/"); }

// From the upper left corner.
Vector2 AnchorOf(std::string_view file, const Rect& box) {
    const std::string name = NameOf(file);
    const Vector2 size = box.Size();
    if (IsInterface(file)) return size / 2.f;
    if (box.min.x < 0 && box.min.y < 0) return -box.min;
    for (const std::string_view tile : {"ground-", "edge-", "side", "shadow"})
        if (name.starts_with(tile)) return {64, 40};
    if (file.starts_with("pictures/things/")) return {size.x / 2, size.y - (size.x > 200 ? 72 : 36)};
    return size / 2.f;
}

// What is soft anyway needs fewer pixels.
float ZoomOf(std::string_view name) {
    const bool soft =
        name.starts_with("backdrop-") || name.ends_with("_Shading") || name == "ui-rays" || name == "ui-glow";
    return soft ? 1 : 2;
}

Picture& HeadOf(std::string& asset) { return const_cast<Picture&>(BlockReader(asset).One<Picture>()); }

std::string MakeAsset(const std::string& file, std::string svg, const std::string& gradients,
                      const std::string& sharedStyle) {
    const Rect box = ViewBoxOf(svg);
    if (file.starts_with("pictures/things/") && box.Size().x != 128 && box.Size().x != 256)
        throw DataError("things are 128 units wide, or 256 for two by two cells");
    const std::string name = NameOf(file);
    svg.insert(svg.find('>', svg.find("<svg")) + 1, gradients);
    // Pieces of the interface and of effects are stretched and bent, which needs all of them.
    const std::string style = sharedStyle + std::string(name.starts_with("scene-") ? sceneryStyle : "");
    const RasterJob job{std::move(svg),
                        style,
                        box.Size(),
                        ZoomOf(name),
                        !IsInterface(file) && !name.starts_with("fx-") && !name.starts_with("coast-"),
                        name.starts_with("ground-")};
    const std::string recipe = fmt::format("picture 2 {} {} {} {}", sizeof(Picture), job.zoom, job.trim, job.tile);
    std::string asset = Cached({recipe, job.svg, style}, [&] { return Rasterise(job); });
    if (std::ranges::all_of(HeadOf(asset).rows, [](const Picture::Row& row) { return row.inkEnd <= row.inkBegin; }))
        throw DataError("nothing can be seen in it");

    const Vector2 anchor = AnchorOf(file, box) / box.Size();
    HeadOf(asset).pivot = {anchor.x, 1 - anchor.y};
    if (IsInterface(file)) HeadOf(asset).overhang = std::max(-box.min.x, 0.f);
    if (file.starts_with("pictures/things/") && box.Size().x == 128) HeadOf(asset).size *= oneCellScale;
    return asset;
}

bool EndsName(char letter) {
    return !std::isalnum(static_cast<unsigned char>(letter)) && letter != '-' && letter != '_';
}

OrderedSet<std::string> ClassesIn(std::string_view style) {
    OrderedSet<std::string> classes;
    classes.Add("sparkle");
    for (std::size_t dot = 0; (dot = style.find('.', dot)) != style.npos;) {
        const std::size_t name = ++dot;
        while (dot < style.size() && !EndsName(style[dot])) ++dot;
        classes.Add(std::string(style.substr(name, dot - name)));
    }
    return classes;
}

// What has a class without a style is drawn black, and what comes from another file or font not at all.
void CheckDrawing(Packer& packer, const std::string& file, std::string_view svg, std::string_view gradients,
                  const OrderedSet<std::string>& classes) {
    const auto refuse = [&](std::size_t at, const std::string& problem) {
        const auto line = 1 + std::ranges::count(svg.substr(0, at), '\n');
        packer.Refuse({file, static_cast<int>(line)}, "{}", problem);
    };
    for (const std::string_view element : {"<image", "<text"})
        if (const std::size_t at = svg.find(element); at != svg.npos)
            refuse(at, fmt::format("{}> is not drawn", element));
    constexpr std::string_view filling = "url(#";
    for (std::size_t at = 0; (at = svg.find(filling, at)) != svg.npos;) {
        at += filling.size();
        const std::string id = fmt::format("id=\"{}\"", svg.substr(at, svg.find(')', at) - at));
        if (svg.find(id) == svg.npos && gradients.find(id) == gradients.npos)
            refuse(at, fmt::format("nothing has the {}", id));
    }
    constexpr std::string_view mark = " class=\"";
    for (std::size_t at = 0; (at = svg.find(mark, at)) != svg.npos;) {
        at += mark.size();
        for (const std::string_view name : Split(svg.substr(at, svg.find('"', at) - at), ' '))
            if (!name.empty() && !classes.Contains(name)) refuse(at, fmt::format("style.css has no class '{}'", name));
    }
}

// A rule without its end swallows the next ones, and leaves all their classes black.
void CheckStyle(Packer& packer, const std::string& file, std::string_view style) {
    int line = 1, begun = 0;
    for (const char sign : style) {
        if (sign == '{' && begun) return packer.Refuse({file, begun}, "a {{ has no other end");
        if (sign == '{') begun = line;
        else if (sign == '}' && !std::exchange(begun, 0)) return packer.Refuse({file, line}, "a }} ends nothing");
        line += sign == '\n';
    }
    if (begun) packer.Refuse({file, begun}, "a {{ has no other end");
}

struct SliceRow {
    std::string picture;
    float left = 0, top = 0, right = 0, bottom = 0, out = 0;
    FIELDS(SliceRow, picture, left, top, right, bottom, out)
};

void AddSlices(Packer& packer, const Orvalib::CsvModel& table, const std::vector<std::string>& files,
               std::vector<std::string>& assets) {
    Place place{std::string(slicesFile), 1};
    for (const Orvalib::CsvModel::Line& line : table.lines) {
        ++place.line;
        if (std::ranges::all_of(line, &std::string::empty)) continue;
        if (line.size() != table.header.size()) {
            packer.Refuse(place, "{} cells are expected: {}", table.header.size(), fmt::join(table.header, ", "));
            continue;
        }
        SliceRow row;
        Orvalib::CsvReader::FillRecord(table, line, RecordOf<SliceRow>(), &row);
        packer.Require(NameKind::picture, row.picture, place);
        const auto file = std::ranges::find(files, row.picture, NameOf);
        if (file == files.end()) continue;
        Picture& picture = HeadOf(assets[file - files.begin()]);
        if (row.left + row.right > picture.size.x || row.top + row.bottom > picture.size.y) {
            packer.Refuse(place, "the borders of {} overlap", row.picture);
            continue;
        }
        picture.borders = {row.left, row.bottom, row.right, row.top};
        picture.overhang = row.out;
    }
}

// What is drawn from the lid's group on, and what is drawn before it, are pictures too.
void AddLidsAndBoxes(std::vector<std::string>& files, std::vector<std::string>& drawings) {
    for (std::size_t i = 0, count = files.size(); i < count; ++i) {
        const std::size_t lid = drawings[i].find("<g id=\"lid\">");
        if (lid == std::string::npos) continue;
        const std::string svg = drawings[i], stem = files[i].substr(0, files[i].rfind('.'));
        files.insert(files.end(), {stem + "_box.svg", stem + "_lid.svg"});
        drawings.push_back(svg.substr(0, lid) + "</svg>");
        drawings.push_back(svg.substr(0, svg.find('>', svg.find("<svg")) + 1) + svg.substr(lid));
    }
}

// Each top-level group with a `data-part` is a picture too, in which all the others are hidden.
void AddParts(std::vector<std::string>& files, std::vector<std::string>& drawings) {
    constexpr std::string_view mark = "data-part=\"";
    for (std::size_t i = 0, count = files.size(); i < count; ++i) {
        const std::string svg = drawings[i], stem = files[i].substr(0, files[i].rfind('.'));
        for (std::size_t at = svg.find(mark); at != svg.npos; at = svg.find(mark, at)) {
            at += mark.size();
            const std::string part = svg.substr(at, svg.find('"', at) - at);
            files.push_back(fmt::format("{}_{}.svg", stem, part));
            drawings.push_back(fmt::format("{}<style>svg>g:not([data-part={}]){{display:none}}</style></svg>",
                                           svg.substr(0, svg.rfind("</svg>")), part));
        }
    }
}

// A picture with sparkles also gives one without them, for the thing while it is dry.
void AddDryPictures(std::vector<std::string>& files, std::vector<std::string>& drawings) {
    for (std::size_t i = 0, count = files.size(); i < count; ++i) {
        if (drawings[i].find("class=\"sparkle\"") == std::string::npos) continue;
        files.push_back(files[i].substr(0, files[i].rfind('.')) + "_dry.svg");
        drawings.push_back(drawings[i].substr(0, drawings[i].rfind("</svg>")) +
                           "<style>.sparkle{display:none}</style></svg>");
    }
}

// An egg also gives the two halves into which it cracks.
void AddEggHalves(std::vector<std::string>& files, std::vector<std::string>& drawings) {
    constexpr std::string_view crack = "L98 62L88 70L76 58L64 71L52 58L41 70L30 60H0";
    const std::regex egg("pictures/things/Keeper_._0.svg");
    for (std::size_t i = 0, count = files.size(); i < count; ++i) {
        if (!std::regex_match(files[i], egg)) continue;
        const std::string svg = drawings[i], stem = files[i].substr(0, files[i].rfind('.'));
        const std::size_t begin = svg.find('>', svg.find("<svg")) + 1;
        for (const auto& [half, edge] : {std::pair("top", 0), std::pair("bottom", 128)}) {
            files.push_back(fmt::format("{}_{}.svg", stem, half));
            drawings.push_back(fmt::format(
                R"svg({}<clipPath id="half"><path d="M0 {}H128V62{}Z"/></clipPath><g clip-path="url(#half)">{}</g></svg>)svg",
                svg.substr(0, begin), edge, crack, svg.substr(begin, svg.rfind("</svg>") - begin)));
        }
    }
}

void PackPictures(Packer& packer) {
    std::vector<std::string> files = packer.List("pictures", ".svg");
    std::erase_if(files, [](const std::string& file) { return std::ranges::count(file, '/') < 2; });
    if (files.empty()) return;
    std::string gradients;
    for (const char* file : {"pictures/palette.svg", "pictures/ui.svg"})
        gradients += fmt::format("<defs>{}</defs>", Between(packer.Read(file), "<defs>", "</defs>"));
    const Orvalib::CsvModel slices(packer.Read(slicesFile), slicesFile);
    const std::string styleFile = "pictures/style.css", style = packer.Read(styleFile);

    std::vector<std::string> drawings;
    for (const std::string& file : files) drawings.push_back(packer.Read(file));
    const OrderedSet<std::string> classes = ClassesIn(style);
    CheckStyle(packer, styleFile, style);
    CheckDrawing(packer, styleFile, style, gradients, classes);
    for (std::size_t i = 0; i < files.size(); ++i) CheckDrawing(packer, files[i], drawings[i], gradients, classes);
    AddLidsAndBoxes(files, drawings);
    AddParts(files, drawings);
    AddDryPictures(files, drawings);
    AddEggHalves(files, drawings);

    std::vector<std::string> assets(files.size());
    InParallel(files.size(), [&](std::size_t i) {
        try {
            assets[i] = MakeAsset(files[i], drawings[i], gradients, style);
        } catch (const DataError& error) {
            packer.Refuse({files[i]}, "{}", error.what());
        }
    });
    for (const std::string& file : files) packer.Provide(NameKind::picture, NameOf(file));
    if (std::ranges::any_of(assets, &std::string::empty)) return;

    AddSlices(packer, slices, files, assets);
    for (std::size_t i = 0; i < files.size(); ++i) {
        try {
            Picture::Read(assets[i]);
        } catch (const DataError& error) {
            packer.Refuse({files[i]}, "the game cannot use it: {}", error.what());
        }
        packer.Write("Picture", NameOf(files[i]), std::move(assets[i]));
    }
}

const Step step("pictures", 10, PackPictures);

}  // namespace
}  // namespace Pack
