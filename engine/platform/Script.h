#pragma once
#include "engine/core/SceneObject.h"

namespace engine {
class Rectangle;

// Takes the player's place: reads a file with one step a line and does one after the other. Fingers and buttons enter where the machine's
// own events do, so a script fails where a player would: after 30 s in vain it ends the program, and says what was in the way.
//
//     tap Play                      waits until it can be pressed       see Action/Button 60    until it is on the screen
//     hold Party 1.2                or until it is gone                 gone Cover 10            until it is no longer
//     swipe Games -300 0            pixels to the right, and up
//     wait 2                                                            shot result.png
//     mash Action/Button 90 .4      whenever it can be pressed          mash Action/Button 900 .4 Continue    until that is there
//     always Ready 4                the same from now on, beside the other steps
//     film sofa 3                   a picture every 3 s from now on: "sofa 1000.png" …
//     say "we are four"             to all programs of its party        hear "we are four" 60    waits until one has said it
//     type Name Bob                 pad south 1      key F10            device away 6 | offline 3 | insets 0 100 0 0
//     device away "we are four" 60  until one has said it
//     quit
//
// A widget is found by its object's name, the end of its path (Panel/Party) or what players read on it ("text:Beach battle"); of several
// the one that is drawn last.
class Script : public Component {
public:
    static void Start(const std::string& file);

private:
    struct Step {
        int line = 0;
        std::vector<std::string> words;
        const std::string& Word(size_t index) const;
        float Number(size_t index, float otherwise) const;
    };
    void Read(const std::string& file);
    Routine RunCR();
    Routine DoCR(Step step);
    Routine HearCR(std::string words, float seconds);
    Routine PressCR(std::string name, float seconds);
    Routine SwipeCR(std::string name, Vector2 way);
    Routine MashCR(std::string name, float seconds, float every, std::string until);
    Routine FilmCR(std::string name, float every);
    Routine SeeCR(std::string name, float seconds, bool isThere);
    Routine TypeCR(std::string name, std::string text);
    Routine DeviceCR(Step step);
    void Fail(const std::string& reason);

    std::string m_File;
    std::vector<Step> m_Steps;
    int m_Line = 0;
};
}
