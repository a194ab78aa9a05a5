// Bitmaps, icons, cursors and animations from recipes that name icons and drawings.
#include "tools/rescomp/render.h"

#include <algorithm>
#include <ranges>

namespace fs = std::filesystem;

namespace {

// A recipe with the word "style" takes this many consecutive ids: id 300 fills 300 to 305, and all
// of them must be free.
constexpr int StyleCount = 6;
constexpr int IconGrid = 24; // the icons' own coordinates
constexpr std::string_view InkOnLight = "#3a4450";
constexpr std::string_view InkOnDark = "#f2f4f6";

struct ColorWord {
    std::string_view name;
    std::string_view value;
};
// ColorOf looks these words up after the picture's name in an image line; the first match in the
// line wins.
constexpr ColorWord Palette[] = { { "up", "#d92b2b" }, { "down", "#178a3a" }, { "accent", "#1b6ec2" },
    { "warn", "#d97706" }, { "dim", "#9aa0a6" }, { "white", "#ffffff" }, { "black", "#000000" } };

struct CellSize {
    int width = 16;
    int height = 16;
};

// The first line of a .pic file in parsed form, with the remaining lines as images.
// CompilePictures also fills it by hand for command icons and tool bar strips. The file pointer is
// not owned and is used until PictureCompiler::Finish, so the tree must live that long.
struct Recipe {
    const SourceFile* file = nullptr;
    std::string kind;
    int id = 0;
    std::vector<CellSize> sizes; // icons have several
    int rows = 1;
    int hundredthsPerFrame = 10;
    // Above zero, this sends the recipe to AddAnimation whatever its kind; rows, mask, hot spot
    // and both style flags are then ignored.
    int frames = 0; // animations
    bool isBitmapPerStyle = false;
    bool isImagePerStyle = false;
    std::optional<uint32_t> maskColor;
    int hotX = 0;
    int hotY = 0;
    std::vector<SourceLine> images;
};

// The search goes on behind the inserted text, so a replacement may contain the searched text
// itself, as DrawArt does with "<svg ". An empty search text would never end.
void Replace(std::string& text, std::string_view from, std::string_view to)
{
    for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

// Of the six styles, 0 and 3 are dark.
bool IsDark(int style)
{
    return style % 3 == 0;
}

// Turns image lines into SVG markup and renders nothing. It keeps references to the tree and the
// tools, so both must outlive it.
class Painter {
public:
    Painter(const SourceTree& tree, const PictureTools& tools)
        : m_tree(tree)
        , m_tools(tools)
    {
    }

    // The first word selects the drawing method, and a word that is none of the reserved ones is
    // taken as an icon's name. The result is in the cell's own coordinates, with the origin at the
    // upper left; AddStrip moves it to its place. A blank gives empty markup but still occupies a
    // cell.
    std::string DrawImage(const SourceLine& line, CellSize size, int style) const
    {
        const std::string& what = line.words[0].text;
        const std::string color { ColorOf(line, style) };
        if (what == "blank")
            return {};
        if (what == "text")
            return DrawWord(line, size, color, style);
        // A still picture counts as frame 0 of 1, so {angle} becomes 0, and groups marked "from1"
        // or "only1" are shown.
        if (what == "svg")
            return DrawArt(line, size, color, 0, 1);
        if (what == "cursor")
            return DrawCursor(line, size);
        const int side = std::min(size.width, size.height);
        if (Has(line, "halo"))
            return DrawWithHalo(line, what, { 0, 0, side });
        // The icon is the largest square that fits, centered in the cell: in a cell of 24x16 the
        // side is 16, x is 4 and y is 0.
        return Place(ReadIcon(line, what), color, (size.width - side) / 2, (size.height - side) / 2, side);
    }

    // Fills the placeholders of a drawing from art/ for one frame. Frames count from 0, and their
    // number must be above zero because the angle is divided by it.
    std::string DrawArt(const SourceLine& line, CellSize size, const std::string& color, int frame, int frames) const
    {
        const SourceFile* drawing = line.words.size() > 1 ? m_tree.Find("art/" + line.words[1].text + ".svg") : nullptr;
        if (!drawing)
            line.Fail("there is no such drawing in art/");
        std::string svg = drawing->text;
        Replace(svg, "currentColor", color);
        // Whole degrees, rounded down: frame 1 of 8 gives 45, frame 1 of 7 gives 51. The last
        // frame stops one step short of 360, so a loop does not show the same position twice.
        Replace(svg, "{angle}", std::to_string(360 * frame / frames));
        // The size is added to the element's attributes. The drawing must not state a width or
        // height there itself, since XML forbids the same attribute twice in one element.
        Replace(svg, "<svg ",
            "<svg width=\"" + std::to_string(size.width) + "\" height=\"" + std::to_string(size.height) + "\" ");
        // Groups of class "from3" appear with the third frame, those of class "only3" stay for that one alone.
        for (int i = 1; i <= frames; ++i) {
            for (std::string_view name : { "from", "only" }) {
                // The closing quote belongs to the mark, so "from1" does not match inside
                // "from10". A group with a second class beside it is not matched either.
                const auto mark = "class=\"" + std::string(name) + std::to_string(i) + "\"";
                // Class numbers start at 1 and frames at 0. For frame 2, from1 to from3 and only3
                // are shown, while from4 and only1 are hidden.
                const bool isShown = name == "from" ? i <= frame + 1 : i == frame + 1;
                Replace(svg, mark, isShown ? "" : "display=\"none\"");
            }
        }
        return svg;
    }

private:
    // The first word is skipped because it names the picture, so an icon called "up" does not turn
    // red. Quoted words are skipped because they are labels: text "up" warn is drawn in the color
    // of warn. Without a color word the style decides.
    static std::string_view ColorOf(const SourceLine& line, int style)
    {
        for (const auto& word : line.words | std::views::drop(1)) {
            const auto found = std::ranges::find(Palette, word.text, &ColorWord::name);
            if (!word.isQuoted && found != std::end(Palette))
                return found->value;
        }
        return IsDark(style) ? InkOnDark : InkOnLight;
    }

    // Quoted words don't count, so a label that reads "pressed" does not switch on the option.
    static bool Has(const SourceLine& line, std::string_view option)
    {
        return std::ranges::any_of(
            line.words, [option](const Word& word) { return !word.isQuoted && word.text == option; });
    }

    // The shapes of an icon with the attributes that its own SVG element gives them. Our own icons stand in art/.
    std::string ReadIcon(const SourceLine& line, const std::string& name) const
    {
        const bool isFilled = name.ends_with("-filled");
        // The suffix has 7 characters: "star-filled" is read from filled/star.svg, "star" from
        // outline/star.svg.
        const auto file = isFilled ? name.substr(0, name.size() - 7) : name;
        const fs::path path = m_tools.icons / (isFilled ? "filled" : "outline") / (file + ".svg");
        // A drawing in art/ takes precedence over the icon set. It is looked up under the full
        // name, so art/star-filled.svg is also treated as filled.
        const SourceFile* own = m_tree.Find("art/" + name + ".svg");
        if (!own && !fs::is_regular_file(path))
            line.Fail("there is no icon \"" + name + "\"");
        const std::string svg = own ? own->text : ReadFile(path);
        // The first '>' is taken as the end of the opening svg tag, so an icon file must begin
        // with that tag, without an XML declaration or a comment before it.
        const size_t begin = svg.find('>') + 1;
        const std::string shapes = svg.substr(begin, svg.rfind("</svg>") - begin);
        // The svg element is cut off together with its attributes, so a group has to supply them
        // again. The placeholders currentColor and {stroke} stay in the text until Place fills
        // them, which lets DrawWithHalo use the same shapes twice.
        return isFilled ? "<g fill=\"currentColor\">" + shapes + "</g>"
                        : "<g fill=\"none\" stroke=\"currentColor\" stroke-width=\"{stroke}\" stroke-linecap=\"round\" "
                          "stroke-linejoin=\"round\">"
                + shapes + "</g>";
    }

    // Scales shapes from the icon grid to a square at x, y. The stroke is in grid units and is
    // scaled as well: with side 16, a stroke of 1.8 becomes 1.2 pixels. A stroke of 0 means that
    // the side decides.
    static std::string Place(std::string shapes, std::string_view color, int x, int y, int side, double stroke = 0)
    {
        // Small icons need thinner lines to stay clear, large ones would look heavy.
        if (stroke == 0)
            stroke = side <= 16 ? 1.8 : side <= 32 ? 1.7 : 1.3;
        Replace(shapes, "currentColor", color);
        Replace(shapes, "{stroke}", std::to_string(stroke));
        return "<g transform=\"translate(" + std::to_string(x) + " " + std::to_string(y) + ") scale("
            + std::to_string(static_cast<double>(side) / IconGrid) + ")\">" + shapes + "</g>";
    }

    // Draws a label, by default on a button face; "plain" leaves out the face, and "pressed"
    // overrides the colors of the style and of the line.
    static std::string DrawWord(const SourceLine& line, CellSize size, const std::string& color, int style)
    {
        const bool isPressed = Has(line, "pressed");
        const bool isPlain = Has(line, "plain");
        // The height limits the letters, the width does not: a cell 16 high gives size 12, one 24
        // high gives 13.
        const int textSize = std::min(size.height - 4, 13);
        const std::string fill = isPressed ? "#1b6ec2" : IsDark(style) ? "#3a3f46" : "#f4f6f8";
        const std::string edge = isPressed ? "#1b6ec2" : IsDark(style) ? "#7a828c" : "#9aa4b0";
        std::string svg;
        if (!isPlain) {
            // The outline is one pixel wide and centered on its path. Starting at 0.5 with a width
            // one less than the cell makes it cover whole pixels and stay inside the cell.
            svg = "<rect x=\"0.5\" y=\"0.5\" width=\"" + std::to_string(size.width - 1) + "\" height=\""
                + std::to_string(size.height - 1) + "\" rx=\"2\" fill=\"" + fill + "\" stroke=\"" + edge + "\"/>";
        }
        // SVG places text by its baseline, so it is moved below the middle by 0.37 of the letter
        // size to look centered: for height 16 that is 8 + 12 * 0.37 = 12.44.
        return svg + "<text x=\"" + std::to_string(size.width / 2.0) + "\" y=\""
            + std::to_string(size.height / 2.0 + textSize * 0.37)
            + "\" text-anchor=\"middle\" font-family=\"Noto Sans CJK TC\" font-size=\"" + std::to_string(textSize)
            + "\" fill=\"" + (isPressed ? "#ffffff" : color) + "\">" + (line.words.size() > 1 ? line.words[1].text : "")
            + "</text>";
    }

    // An arrow with its tip at the upper left, the tool's icon at the lower right.
    std::string DrawCursor(const SourceLine& line, CellSize size) const
    {
        // The arrow below has fixed coordinates and does not grow with the cell; the tool's icon
        // does. A recipe's hot spot has to match the tip near 1.5, 1.5.
        const auto [ink, halo] = CursorColors(line);
        std::string svg = "<path d=\"M1.5 1.5v14l3.3-3.1 2.4 5.4 2.5-1.1-2.4-5.3h4.7z\" fill=\"" + std::string(ink)
            + "\" stroke=\"" + std::string(halo) + "\"/>";
        // For a cell of 32x32 the icon has side 18 and starts at 14 in both directions. Only the
        // width is used, so cursor cells should be square.
        const int side = size.width / 2 + 2;
        const int at = size.width - side;
        // The icon is optional but must come before "dark" or "light", because only the second
        // word is considered.
        if (line.words.size() > 1 && !IsOption(line.words[1].text))
            svg += DrawWithHalo(line, line.words[1].text, { at, at, side });
        return svg;
    }

    struct Square {
        int x;
        int y;
        int side;
    };

    // Readable on every background.
    std::string DrawWithHalo(const SourceLine& line, const std::string& icon, Square place) const
    {
        // The same shapes are drawn twice, the wide halo first and the ink over it. Strokes of 5
        // and 2 grid units leave a rim of 1.5 units on either side of the line.
        const auto [ink, halo] = CursorColors(line);
        const std::string shapes = ReadIcon(line, icon);
        return Place(shapes, halo, place.x, place.y, place.side, 5)
            + Place(shapes, ink, place.x, place.y, place.side, 2);
    }

    static bool IsOption(std::string_view word) { return word == "dark" || word == "light"; }

    // Returns the ink first and the halo second. "light" has the same result as no option; it is
    // known to IsOption so that it isn't taken for an icon.
    static std::pair<std::string_view, std::string_view> CursorColors(const SourceLine& line)
    {
        return Has(line, "dark") ? std::pair { "#ffffff", "#000000" } : std::pair { "#000000", "#ffffff" };
    }

    const SourceTree& m_tree;
    const PictureTools& m_tools;
};

CellSize ReadSize(const SourceLine& line, std::string_view text)
{
    const auto numbers = ParseNumbers(text, 'x');
    if (numbers.size() != 2)
        line.Fail("expected a size such as 16x16");
    return { numbers[0], numbers[1] };
}

// Reads the options of the first line as words, most of them followed by a value, and keeps the
// other lines unparsed for Painter. The kind is not checked here; Add decides what it means.
Recipe ReadRecipe(const SourceFile& file)
{
    auto lines = SplitLines(file);
    if (lines.empty() || lines[0].words.size() < 2)
        file.Fail(1, "expected a kind and an id");
    const SourceLine& line = lines[0];
    Recipe recipe { .file = &file, .kind = line.words[0].text, .id = ParseNumber(line.words[1].text).value_or(0) };
    for (size_t i = 2; i < line.words.size(); ++i) {
        const std::string& word = line.words[i].text;
        const std::string next = i + 1 < line.words.size() ? line.words[i + 1].text : "";
        // Steps over the value as well, so the loop does not read it as the next option. A missing
        // or unreadable number counts as 0.
        const auto number = [&] { return ++i, ParseNumber(next).value_or(0); };
        if (word == "cell") {
            ++i;
            for (auto size : Split(next, ','))
                recipe.sizes.push_back(ReadSize(line, size));
        } else if (word == "mask" || word == "hot") {
            ++i;
            const auto numbers = ParseNumbers(next, ',');
            if (word == "mask" && numbers.size() == 3)
                recipe.maskColor = numbers[0] | numbers[1] << 8 | numbers[2] << 16;
            else if (word == "hot" && numbers.size() == 2)
                std::tie(recipe.hotX, recipe.hotY) = std::pair { numbers[0], numbers[1] };
            else
                line.Fail("\"" + next + "\" does not fit \"" + word + "\"");
        } else if (word == "rows") {
            // AddStrip divides by the rows, so they must be at least 1.
            recipe.rows = std::max(1, number());
        } else if (word == "frames") {
            recipe.frames = number();
        } else if (word == "delay") {
            recipe.hundredthsPerFrame = number();
        } else if (word == "style") {
            recipe.isBitmapPerStyle = true;
        } else if (word == "stylestrip") {
            recipe.isImagePerStyle = true;
        } else {
            line.Fail("unknown word \"" + word + "\"");
        }
    }
    if (recipe.sizes.empty())
        recipe.sizes.push_back({});
    recipe.images.assign(lines.begin() + 1, lines.end());
    return recipe;
}

// Draws all pictures of a tree at once, then adds them.
class PictureCompiler {
public:
    // The tree, the set and the tools are kept by reference and must outlive the compiler. Call
    // Add for all recipes, then Finish once.
    PictureCompiler(const SourceTree& tree, ResourceSet& set, const PictureTools& tools)
        : m_painter(tree, tools)
        , m_set(set)
        , m_tools(tools)
    {
    }

    // Only collects markup and positions; nothing reaches the resource set before Finish. All
    // sizes of a recipe become parts of one picture.
    void Add(const Recipe& recipe)
    {
        if (recipe.frames > 0) {
            AddAnimation(recipe);
            return;
        }
        // Any kind other than "icon" and "cursor" becomes a bitmap.
        const auto kind = recipe.kind == "icon" ? ResourceKind::Icon
            : recipe.kind == "cursor"           ? ResourceKind::Cursor
                                                : ResourceKind::Bitmap;
        for (int style = 0; style < (recipe.isBitmapPerStyle ? StyleCount : 1); ++style) {
            Picture picture { recipe.file, kind, recipe.id + style };
            // A bitmap that exists once is drawn in style 2, a light one, and therefore gets the
            // dark ink by default.
            const int usual = recipe.isBitmapPerStyle ? style : 2;
            for (const CellSize size : recipe.sizes) {
                std::vector<std::string> images;
                for (const auto& line : recipe.images) {
                    // The styles of one line stand side by side before the next line begins: two
                    // lines give 12 images, and with "rows 2" each line fills a row of six.
                    for (int of = 0; of < (recipe.isImagePerStyle ? StyleCount : 1); ++of)
                        images.push_back(m_painter.DrawImage(line, size, recipe.isImagePerStyle ? of : usual));
                }
                AddStrip(picture, recipe, images, size);
            }
            m_pictures.push_back(std::move(picture));
        }
    }

    // Renders all collected drawings in one call for each scale, then hands the PNGs back to their
    // pictures by index. Ids taken twice come to light here, when the set refuses them.
    void Finish()
    {
        const auto normal = RenderDrawings(m_drawings, 1, m_tools);
        const auto large = RenderDrawings(m_drawings, 2, m_tools);
        for (auto& picture : m_pictures) {
            for (size_t i = 0; i < picture.sizes.size(); ++i) {
                picture.sizes[i].png = normal[picture.drawings[i]];
                picture.sizes[i].png2x = large[picture.drawings[i]];
            }
            m_set.Add(picture.kind, picture.id, Encode(picture.sizes), *picture.file, 1);
        }
        // Animations are made in normal size only.
        const auto frames = RenderDrawings(m_frames, 1, m_tools);
        for (const auto& animation : m_animations) {
            // The frames of one animation lie next to each other in the common list, so a start
            // and a count are enough to find them.
            const auto first = frames.begin() + animation.firstFrame;
            m_set.Add(animation.recipe.kind == "anigif" ? ResourceKind::AniGif : ResourceKind::RcData,
                animation.recipe.id,
                MakeAnimation({ first, first + animation.recipe.frames }, animation.recipe.hundredthsPerFrame, m_tools),
                *animation.recipe.file, 1);
        }
    }

private:
    // sizes and drawings run in parallel: drawings[i] is the index in m_drawings of the strip for
    // sizes[i].
    struct Picture {
        const SourceFile* file;
        ResourceKind kind;
        int id;
        std::vector<PictureTemplate> sizes;
        std::vector<size_t> drawings;
    };
    // Holds a copy of the recipe, because the caller's recipe may be gone by the time Finish runs.
    struct Animation {
        Recipe recipe;
        size_t firstFrame;
    };

    // Joins the images row by row into one drawing. With 12 images of 16x16 in 2 rows there are 6
    // columns, image 7 lands at 16, 16, and the strip measures 96x32.
    void AddStrip(Picture& picture, const Recipe& recipe, const std::vector<std::string>& images, CellSize size)
    {
        const int count = static_cast<int>(images.size());
        if (count == 0 || count % recipe.rows != 0)
            recipe.file->Fail(1, std::to_string(count) + " images don't fill " + std::to_string(recipe.rows) + " rows");
        const int columns = count / recipe.rows;
        std::string svg;
        for (int i = 0; i < count; ++i) {
            svg += "<svg x=\"" + std::to_string(i % columns * size.width) + "\" y=\""
                + std::to_string(i / columns * size.height) + "\" width=\"" + std::to_string(size.width)
                + "\" height=\"" + std::to_string(size.height) + "\">" + images[i] + "</svg>";
        }
        picture.sizes.push_back({ picture.id, size.width, size.height, columns, recipe.rows, recipe.maskColor,
            recipe.hotX, recipe.hotY, {}, {} });
        // The index is taken before the drawing is appended, so it is that of the strip added
        // next. The PNGs stay empty until Finish.
        picture.drawings.push_back(m_drawings.size());
        m_drawings.push_back({ std::move(svg), size.width * columns, size.height * recipe.rows });
    }

    // Uses the first size and the ink for light backgrounds. The second word of the single image
    // line names the drawing in art/.
    void AddAnimation(const Recipe& recipe)
    {
        if (recipe.images.size() != 1)
            recipe.file->Fail(1, "an animation is made from one drawing");
        m_animations.push_back({ recipe, m_frames.size() });
        const CellSize size = recipe.sizes.front();
        for (int frame = 0; frame < recipe.frames; ++frame) {
            auto svg = m_painter.DrawArt(recipe.images[0], size, std::string(InkOnLight), frame, recipe.frames);
            m_frames.push_back({ std::move(svg), size.width, size.height });
        }
    }

    Painter m_painter;
    ResourceSet& m_set;
    const PictureTools& m_tools;
    std::vector<Drawing> m_drawings;
    std::vector<Picture> m_pictures;
    std::vector<Drawing> m_frames;
    std::vector<Animation> m_animations;
};

// One line for each command: id, icon and perhaps a color.
std::map<int, SourceLine> ReadCommandIcons(const SourceTree& tree)
{
    std::map<int, SourceLine> icons;
    for (auto file : tree.Files("pictures/", "commands.txt")) {
        for (auto& line : SplitLines(*file)) {
            const auto id = ParseNumber(line.words[0].text);
            if (!id || line.words.size() < 2)
                line.Fail("expected a command id and an icon");
            // Without the id, the line reads like an image line of a recipe, with the icon's name
            // first, as Painter expects it.
            line.words.erase(line.words.begin());
            if (!icons.try_emplace(*id, line).second)
                line.Fail("command " + std::to_string(*id) + " has two icons");
        }
    }
    return icons;
}

}

// Recipes come first, since a bitmap of their own replaces the strip that would be made for a tool
// bar with the same id. The tool bars must already be in the set.
void CompilePictures(const SourceTree& tree, ResourceSet& set, const PictureTools& tools)
{
    PictureCompiler compiler(tree, set, tools);
    std::vector<int> ownStrips;
    for (auto file : tree.Files("pictures/", ".pic")) {
        const Recipe recipe = ReadRecipe(*file);
        if (recipe.kind == "bitmap")
            ownStrips.push_back(recipe.id);
        compiler.Add(recipe);
    }

    // Each command has its icon under its own id; the strips of the tool bars are made from the same ones.
    const auto icons = ReadCommandIcons(tree);
    for (const auto& [command, line] : icons) {
        // A blank command gets no icon of its own but still fills a cell in the strips below.
        if (line.words[0].text != "blank")
            compiler.Add({ .file = line.file,
                .kind = "icon",
                .id = command,
                .sizes = { { 16, 16 }, { 24, 24 } },
                .images = { line } });
    }
    for (auto file : tree.Files("bars/", ".bar")) {
        const int id = ParseNumber(SplitLines(*file)[0].words[1].text).value_or(0);
        if (std::ranges::find(ownStrips, id) != ownStrips.end())
            continue;
        ToolBarTemplate bar;
        // The image size and the commands are read back from the compiled tool bar.
        // CompileToolBars must have run before, as Find returns null for an id that no set holds.
        TemplateReader { std::as_bytes(std::span(*set.Find(ResourceKind::ToolBar, id))) }(bar);
        Recipe strip { .file = file, .kind = "bitmap", .id = id, .sizes = { { bar.imageWidth, bar.imageHeight } } };
        for (const uint32_t command : bar.commands) {
            // Command 0 has no image and takes no cell, so a strip's cells count the other
            // commands alone.
            if (command == 0)
                continue;
            const auto icon = icons.find(static_cast<int>(command));
            if (icon == icons.end())
                file->Fail(1, "command " + std::to_string(command) + " has no icon");
            strip.images.push_back(icon->second);
        }
        // AddStrip rejects a strip without images, so a bar without commands gets none.
        if (!strip.images.empty())
            compiler.Add(strip);
    }
    compiler.Finish();
}
