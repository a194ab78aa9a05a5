#pragma once

#include "platform/res/fields.h"
#include "tools/rescomp/source.h"

#include <cstdint>
#include <map>
#include <string>

// Everything compiled so far; what an edition lacks is looked up in the edition that it replaces parts of.
class ResourceSet {
public:
    explicit ResourceSet(const ResourceSet* base = nullptr)
        : m_base(base)
    {
    }

    void Add(ResourceKind kind, uint32_t id, std::string data, const SourceFile& file, int line);
    const std::string* Find(ResourceKind kind, uint32_t id) const;
    std::string MakeContainer() const;

private:
    struct Item {
        std::string data;
        std::string origin;
    };
    using Items = std::map<std::pair<uint32_t, uint32_t>, Item>;

    const ResourceSet* m_base;
    Items m_items;
};

// Writes what TemplateReader reads.
class TemplateWriter {
public:
    template <class... Fields> void operator()(Fields&... fields) { (Write(fields), ...); }

    std::string Take() { return std::move(m_bytes); }

private:
    template <class T> void Write(T& value)
    {
        if constexpr (std::is_integral_v<T>)
            WriteNumber(static_cast<uint32_t>(value));
        else
            VisitFields(*this, value);
    }
    void Write(std::string_view& text)
    {
        WriteNumber(static_cast<uint32_t>(text.size()));
        m_bytes += text;
    }
    void Write(std::optional<uint32_t>& value)
    {
        WriteNumber(value.has_value());
        WriteNumber(value.value_or(0));
    }
    template <class T> void Write(std::vector<T>& list)
    {
        WriteNumber(static_cast<uint32_t>(list.size()));
        for (auto& item : list)
            Write(item);
    }
    void WriteNumber(uint32_t number) { m_bytes.append(reinterpret_cast<const char*>(&number), sizeof number); }

    std::string m_bytes;
};

template <class Template> std::string Encode(Template& value)
{
    TemplateWriter writer;
    writer(value);
    return writer.Take();
}

struct PictureTools {
    std::filesystem::path icons; // folder "outline" and "filled" with one SVG for each icon
    std::filesystem::path cache;
};

void CompileStrings(const SourceTree& tree, ResourceSet& set);
void CompileDialogs(const SourceTree& tree, ResourceSet& set);
void CompileMenus(const SourceTree& tree, ResourceSet& set);
void CompileToolBars(const SourceTree& tree, ResourceSet& set);
void CompileKeys(const SourceTree& tree, ResourceSet& set);
void CompilePictures(const SourceTree& tree, ResourceSet& set, const PictureTools& tools);
void CompileColors(const SourceTree& tree, ResourceSet& set);
void CompileConfiguration(const SourceTree& tree, ResourceSet& set);
void CompileSounds(const SourceTree& tree, ResourceSet& set);
void CompileTexts(const SourceTree& tree, ResourceSet& set);

struct Edition {
    std::filesystem::path tree;
    std::filesystem::path replaces; // the edition whose texts are simplified and then replaced by those of `tree`
    std::filesystem::path words; // turns `tree` itself into simplified characters, and then these words
};

// The whole container. Throws SourceError.
std::string CompileEdition(const Edition& edition, const PictureTools& tools);
// A header that names the dialogs after their files.
std::string NameDialogs(const SourceTree& tree);
