#pragma once
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// The data of the files in content/sounds/: each paragraph is a sound, and its lines are layers that play together.
// content/sounds/README.md explains the words.

enum class Wave { Sine, Triangle, Saw, Pulse };
enum class Shape { Hit, Swell, Flat };

struct Speaker {
    std::string voice;
    float size = 1; // scales throat and pitch together
    int pitch = 50, speed = 170;
    float lively = 2; // semitones that each sentence rises and falls
};

struct Layer {
    enum class Kind { Tone, Noise, Speech, Kit, Notes } kind;

    std::vector<float> glide; // Hz: tones and noise glide from one to the next
    Wave wave = Wave::Sine;
    float vibrato = 0, rate = 6; // vibrato: semitones to each side, `rate` times per second
    float wobble = 0;            // semitones, at random
    float soft = 0;              // Hz above which a tone is damped; 0: not at all
    float width = 1;             // width of a noise's band, in octaves
    float flutter = 0;           // times per second that noise rattles, like a cogwheel
    Shape shape = Shape::Hit;
    float time = .2f;

    std::string instrument;
    std::vector<std::string> notes; // "C5", "C5+E5" (together) or "." (a rest); for a drum kit, names of drums
    float every = 0, hold = .2f;

    Speaker speaker;
    std::vector<std::string> texts; // each variant of the sound says another one

    float at = 0, level = 0;
    int repeat = 1;
    float over = 0, spread = 0; // for `repeat`: the repetitions start within `over` seconds, at pitches within `spread` semitones
    bool evenly = false;
};

struct Part {
    std::string name;
    std::vector<std::string> lines;
    int bars = 0; // only the first ones; 0: the whole song
};
// One line of a song: an instrument and what it plays, one character for each sixteenth note.
struct Line {
    std::string name, instrument;
    int octave = 0, velocity = 80;
    float level = 0;
    bool isMelody = false; // its notes are counted from the song's key, not from the bar's chord
    std::string steps;
};
struct Song {
    std::string name;
    int key = 60;
    bool isMinor = false;
    std::string chords; // one for each bar
    std::vector<Line> lines;
    std::vector<Part> parts;
};

struct Sound {
    std::string id, category;
    std::string text; // source text, to detect changes
    std::vector<Layer> layers;
    int variants = 1;
    float pitch = 0, cooldown = -1, loop = 0, level = 0;
    float length = 0;             // the clip is cut to exactly this length, because the game waits for it
    float shift = 0, stretch = 1; // semitones by which the pitch is raised; factor for all times
    bool phone = false, wide = false;
    bool remark = false;      // skipped while the announcer speaks
    int song = -1, part = -1; // indices of a song and its part, used in place of layers

    std::vector<std::string> Clips() const; // file names
};

struct Recipes {
    std::string language; // of the speech
    std::vector<Sound> sounds;
    std::vector<Song> songs;
};

struct Mistake : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Adds the file's sounds and songs. Throws a Mistake that names file and line.
void ReadRecipes(const std::string& path, const std::string& category, Recipes& recipes);

bool IsDrum(std::string_view name);
bool IsInstrument(std::string_view name);
int NoteNumber(std::string_view note); // "C4" is 60; −1: no note
