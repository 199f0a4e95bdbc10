#include "Recipe.h"
#include <algorithm>
#include <cmath>
#include <fstream>
#include <sstream>
#include <utility>

namespace {
// Reads the words of a line one after the other. Text in quotes is one word.
class Words {
public:
    Words(const std::string& line, std::string place) : m_Place(std::move(place))
    {
        for (size_t i = 0; i < line.size();) {
            if (line[i] == ' ') {
                ++i;
                continue;
            }
            if (line[i] == '#')
                break;
            const bool isQuoted = line[i] == '"';
            const size_t from = i + isQuoted, to = std::min(line.find(isQuoted ? '"' : ' ', from), line.size());
            m_Words.push_back(line.substr(from, to - from));
            i = to + isQuoted;
        }
    }

    bool IsEmpty() const { return m_Next == m_Words.size(); }
    std::string Peek() const { return IsEmpty() ? "" : m_Words[m_Next]; }
    std::string Next()
    {
        if (IsEmpty())
            Fail("the line ends where a value is expected");
        return m_Words[m_Next++];
    }
    bool Take(std::string_view word) { return Peek() == word && (++m_Next, true); }
    static std::optional<float> AsNumber(const std::string& word)
    {
        char* end = nullptr;
        const float number = std::strtof(word.c_str(), &end);
        return word.empty() || *end || std::isalpha(word[0]) ? std::nullopt : std::optional(number);
    }
    float Number()
    {
        const std::string word = Next();
        const auto number = AsNumber(word);
        if (!number)
            Fail("'" + word + "' is not a number");
        return *number;
    }
    template<class E>
    E OneOf(std::initializer_list<std::pair<std::string_view, E>> choices)
    {
        const std::string word = Next();
        std::string names;
        for (const auto& [name, value] : choices) {
            if (name == word)
                return value;
            names += " " + std::string(name);
        }
        Fail("'" + word + "' is not one of:" + names);
    }
    [[noreturn]] void Fail(const std::string& what) const { throw Mistake(m_Place + ": " + what); }

private:
    std::string m_Place;
    std::vector<std::string> m_Words;
    size_t m_Next = 0;
};

std::vector<float> ReadGlide(Words& words)
{
    std::vector<float> glide;
    std::stringstream text(words.Next());
    for (std::string part; std::getline(text, part, '>');) {
        const auto frequency = Words::AsNumber(part);
        if (!frequency || *frequency < 20 || *frequency > 20000)
            words.Fail("'" + part + "' is not a frequency between 20 and 20000 Hz");
        glide.push_back(*frequency);
    }
    return glide;
}

void CheckNotes(const Layer& layer, float shift, const Words& words)
{
    for (const std::string& chord : layer.notes) {
        std::stringstream text(chord);
        for (std::string note; std::getline(text, note, '+');) {
            if (layer.kind == Layer::Kind::Kit) {
                if (!IsDrum(note) && note != ".")
                    words.Fail("there is no drum '" + note + "': tools/sounds/Sampler.cpp lists all drums");
            } else if (note != ".") {
                const int number = NoteNumber(note);
                if (number < 0)
                    words.Fail("'" + note + "' is not a note: write a white key and its octave, such as C5");
                // Sounds such as rewards must never clash with the music, which uses only white keys.
                const bool isPitched = layer.instrument != "birds" && layer.instrument != "applause";
                if (isPitched && (0xAB5 >> (number + int(shift) + 120) % 12 & 1) == 0)
                    words.Fail("'shift' makes '" + note + "' a black key, which would clash with the music");
            }
        }
    }
}

Layer ReadLayer(Words& words, const std::map<std::string, Speaker>& speakers)
{
    Layer layer;
    const std::string kind = words.Next();
    if (kind == "tone" || kind == "noise") {
        layer.kind = kind == "tone" ? Layer::Kind::Tone : Layer::Kind::Noise;
        layer.shape = kind == "tone" ? Shape::Hit : Shape::Swell;
        layer.glide = ReadGlide(words);
    } else if (kind == "say") {
        layer.kind = Layer::Kind::Speech;
        const std::string name = words.Next();
        const auto speaker = speakers.find(name);
        if (speaker == speakers.end())
            words.Fail("there is no speaker '" + name + "' above in this file");
        layer.speaker = speaker->second;
        do
            layer.texts.push_back(words.Next());
        while (words.Take("or"));
    } else if (kind == "kit" || IsInstrument(kind)) {
        layer.kind = kind == "kit" ? Layer::Kind::Kit : Layer::Kind::Notes;
        layer.instrument = kind;
        while (layer.kind == Layer::Kind::Kit ? IsDrum(words.Peek().substr(0, words.Peek().find('+'))) || words.Peek() == "."
                                              : NoteNumber(words.Peek().substr(0, words.Peek().find('+'))) >= 0 || words.Peek() == ".")
            layer.notes.push_back(words.Next());
        if (layer.notes.empty())
            words.Fail("'" + words.Peek() + "' is not a " +
                       (kind == "kit" ? "drum: tools/sounds/Sampler.cpp lists all drums" : "note, such as C5"));
    } else
        words.Fail("'" + kind + "' is neither a kind of layer nor an instrument: tools/sounds/Sampler.cpp lists all instruments");

    while (!words.IsEmpty()) {
        const std::string option = words.Next();
        if (option == "at")
            layer.at = words.Number();
        else if (option == "time")
            layer.time = words.Number();
        else if (option == "level")
            layer.level = words.Number();
        else if (option == "shape")
            layer.shape = words.OneOf<Shape>({{"hit", Shape::Hit}, {"swell", Shape::Swell}, {"flat", Shape::Flat}});
        else if (option == "wave")
            layer.wave =
                words.OneOf<Wave>({{"sine", Wave::Sine}, {"triangle", Wave::Triangle}, {"saw", Wave::Saw}, {"pulse", Wave::Pulse}});
        else if (option == "vibrato")
            layer.vibrato = words.Number();
        else if (option == "rate")
            layer.rate = words.Number();
        else if (option == "wobble")
            layer.wobble = words.Number();
        else if (option == "soft")
            layer.soft = words.Number();
        else if (option == "width")
            layer.width = words.Number();
        else if (option == "flutter")
            layer.flutter = words.Number();
        else if (option == "every")
            layer.every = words.Number();
        else if (option == "hold")
            layer.hold = words.Number();
        else if (option == "speed")
            layer.speaker.speed *= words.Number();
        else if (option == "lively")
            layer.speaker.lively = words.Number();
        else if (option == "repeat")
            layer.repeat = words.Number();
        else if (option == "over")
            layer.over = words.Number();
        else if (option == "spread")
            layer.spread = words.Number();
        else if (option == "evenly")
            layer.evenly = true;
        else
            words.Fail("there is no option '" + option + "' here: content/sounds/README.md lists them");
    }
    return layer;
}

void ReadOptions(Words& words, Sound& sound, const std::vector<Sound>& sounds)
{
    while (!words.IsEmpty()) {
        const std::string option = words.Next();
        if (option == "like") {
            const std::string other = words.Next();
            const auto found = std::find_if(sounds.begin(), sounds.end(), [&](const Sound& one) { return one.id == other; });
            if (found == sounds.end())
                words.Fail("there is no sound '" + other + "' above");
            const Sound own = sound;
            sound = *found;
            sound.id = own.id;
            sound.text = found->text + own.text;
            sound.phone = false;
        } else if (option == "variants")
            sound.variants = words.Number();
        else if (option == "pitch")
            sound.pitch = words.Number();
        else if (option == "cooldown")
            sound.cooldown = words.Number();
        else if (option == "loop")
            sound.loop = words.Number();
        else if (option == "level")
            sound.level = words.Number();
        else if (option == "shift")
            sound.shift += words.Number();
        else if (option == "stretch")
            sound.stretch *= words.Number();
        else if (option == "length")
            sound.length = words.Number();
        else if (option == "phone")
            sound.phone = true;
        else if (option == "wide")
            sound.wide = true;
        else if (option == "remark")
            sound.remark = true;
        else
            words.Fail("there is no option '" + option + "' here: content/sounds/README.md lists them");
    }
}

Song ReadSong(Words& words)
{
    Song song;
    song.name = words.Next();
    while (!words.IsEmpty()) {
        const std::string option = words.Next();
        if (option == "key")
            song.key = NoteNumber(words.Next());
        else if (option == "mode")
            song.isMinor = words.OneOf<bool>({{"major", false}, {"minor", true}});
        else if (option == "chords")
            song.chords = words.Next();
        else
            words.Fail("there is no option '" + option + "' here: content/sounds/README.md lists them");
    }
    if (song.key < 0 || song.chords.empty() || song.chords.find_first_not_of("1234567") != song.chords.npos)
        words.Fail("a song needs a key, such as C4, and chords from 1 to 7");
    return song;
}

void ReadSongLine(Words& words, Song& song)
{
    if (words.Take("part")) {
        Part part{song.name + "_" + words.Next(), {}};
        if (words.Take("bars"))
            part.bars = words.Number();
        while (!words.IsEmpty()) {
            part.lines.push_back(words.Next());
            if (std::none_of(song.lines.begin(), song.lines.end(), [&](const Line& line) { return line.name == part.lines.back(); }))
                words.Fail("the song has no line '" + part.lines.back() + "' above this part");
        }
        song.parts.push_back(part);
        return;
    }
    Line line;
    line.name = words.Next();
    line.instrument = words.Next();
    if (!IsDrum(line.instrument)) {
        if (!IsInstrument(line.instrument))
            words.Fail("there is no instrument '" + line.instrument + "': tools/sounds/Sampler.cpp lists all instruments");
        line.octave = words.Number();
    }
    while (!words.IsEmpty()) {
        if (words.Take("vel"))
            line.velocity = words.Number();
        else if (words.Take("level"))
            line.level = words.Number();
        else if (words.Take("melody"))
            line.isMelody = true;
        else {
            std::string bar = words.Next();
            const size_t star = std::min(bar.find('*'), bar.size()); // "................*8" repeats the bar eight times
            const int times = star < bar.size() ? std::atoi(bar.c_str() + star + 1) : 1;
            bar.resize(star);
            if (bar.size() % 16 || bar.find_first_not_of(IsDrum(line.instrument) ? "x." : "123456789c-.") != bar.npos)
                words.Fail("'" + bar + "' is not a bar: write sixteen steps, each " +
                           (IsDrum(line.instrument) ? "x or ." : "1 to 9, c, - or ."));
            for (int i = 0; i < times; ++i)
                line.steps += bar;
        }
    }
    if (line.steps.empty())
        words.Fail("the line '" + line.name + "' has no bars");
    song.lines.push_back(line);
}

// "CHS_{Blue,Green}_Jump" makes one sound for each word in the braces. The word also replaces {} in the layers.
std::vector<std::string> Choices(const std::string& id)
{
    const size_t from = id.find('{'), to = id.find('}');
    if (from == id.npos || to == id.npos)
        return {""};
    std::vector<std::string> choices;
    std::stringstream text(id.substr(from + 1, to - from - 1));
    for (std::string choice; std::getline(text, choice, ',');)
        choices.push_back(choice);
    return choices;
}

std::string With(std::string text, const std::string& choice)
{
    const size_t from = text.find('{'), to = text.find('}');
    return from == text.npos || to == text.npos ? text : text.replace(from, to + 1 - from, choice);
}

struct NumberedLine {
    int number;
    std::string text;
};

class Reader {
public:
    Reader(const std::string& path, const std::string& category, Recipes& recipes) : m_Path(path), m_Category(category), m_Recipes(recipes)
    {
    }

    void Read()
    {
        std::ifstream file(m_Path);
        if (!file)
            throw Mistake(m_Path + " cannot be read");
        std::vector<NumberedLine> paragraph;
        int number = 0;
        for (std::string line; std::getline(file, line);) {
            ++number;
            const size_t first = line.find_first_not_of(" \r");
            if (first == line.npos || line[first] == '#')
                continue;
            if (first == 0 && !paragraph.empty())
                Take(std::exchange(paragraph, {}));
            paragraph.push_back({number, line});
        }
        if (!paragraph.empty())
            Take(paragraph);
    }

private:
    Words WordsOf(const NumberedLine& line) const { return Words(line.text, m_Path + ":" + std::to_string(line.number)); }

    void Take(const std::vector<NumberedLine>& paragraph)
    {
        Words head = WordsOf(paragraph[0]);
        if (head.Take("speaker"))
            return TakeSpeaker(head);
        if (head.Take("song"))
            return TakeSong(head, paragraph);
        const std::string id = head.Next();
        for (const std::string& choice : Choices(id))
            TakeSound(With(id, choice), choice, paragraph);
    }

    void TakeSpeaker(Words& words)
    {
        Speaker& speaker = m_Speakers[words.Next()];
        speaker.voice = m_Recipes.language;
        while (!words.IsEmpty()) {
            const std::string option = words.Next();
            if (option == "size")
                speaker.size = words.Number();
            else if (option == "pitch")
                speaker.pitch = words.Number();
            else if (option == "speed")
                speaker.speed = words.Number();
            else if (option == "lively")
                speaker.lively = words.Number();
            else if (option == "voice")
                speaker.voice = words.Next();
            else
                words.Fail("there is no option '" + option + "' here: content/sounds/README.md lists them");
        }
    }

    void TakeSong(Words& head, const std::vector<NumberedLine>& paragraph)
    {
        Song song = ReadSong(head);
        std::string text;
        for (const NumberedLine& line : paragraph)
            text += line.text + "\n";
        for (size_t i = 1; i < paragraph.size(); ++i) {
            Words words = WordsOf(paragraph[i]);
            ReadSongLine(words, song);
        }
        for (size_t part = 0; part < song.parts.size(); ++part) {
            Sound sound;
            sound.id = song.parts[part].name;
            sound.category = m_Category;
            sound.text = text;
            sound.song = m_Recipes.songs.size();
            sound.part = part;
            sound.loop = (song.parts[part].bars ? song.parts[part].bars : song.chords.size()) * 2.4f;
            Add(sound, head);
        }
        m_Recipes.songs.push_back(song);
    }

    void TakeSound(const std::string& id, const std::string& choice, const std::vector<NumberedLine>& paragraph)
    {
        Sound sound;
        sound.id = id;
        for (const NumberedLine& line : paragraph)
            sound.text += With(line.text, choice) + "\n";
        Words head = WordsOf(paragraph[0]);
        head.Next();
        ReadOptions(head, sound, m_Recipes.sounds);
        sound.category = m_Category;
        for (size_t i = 1; i < paragraph.size(); ++i) {
            NumberedLine line = paragraph[i];
            line.text = With(line.text, choice);
            Words words = WordsOf(line);
            sound.layers.push_back(ReadLayer(words, m_Speakers));
        }
        for (const Layer& layer : sound.layers) {
            CheckNotes(layer, sound.shift, head);
            sound.variants = std::max<int>(sound.variants, layer.texts.size());
            if (layer.repeat > 1 && layer.over == 0 && sound.loop == 0)
                head.Fail("'repeat' needs 'over' in a sound that does not loop");
        }
        if (sound.layers.empty())
            head.Fail("'" + id + "' has no layers: write them below it, indented");
        Add(sound, head);
    }

    void Add(const Sound& sound, const Words& head)
    {
        for (const Sound& other : m_Recipes.sounds)
            if (other.id == sound.id)
                head.Fail("there is already a sound '" + sound.id + "'");
        m_Recipes.sounds.push_back(sound);
    }

    const std::string m_Path, m_Category;
    Recipes& m_Recipes;
    std::map<std::string, Speaker> m_Speakers;
};
}

std::vector<std::string> Sound::Clips() const
{
    if (variants < 2)
        return {id};
    std::vector<std::string> clips;
    for (int i = 1; i <= variants; ++i)
        clips.push_back(id + "-" + std::to_string(i)); // no id ends in a dash and a number
    return clips;
}

void ReadRecipes(const std::string& path, const std::string& category, Recipes& recipes) { Reader(path, category, recipes).Read(); }

int NoteNumber(std::string_view note)
{
    constexpr std::string_view steps = "C.D.EF.G.A.B";
    const size_t step = note.size() == 2 && note[0] != '.' ? steps.find(note[0]) : steps.npos;
    return step == steps.npos || note[1] < '0' || note[1] > '8' ? -1 : step + 12 * (note[1] - '0' + 1);
}
