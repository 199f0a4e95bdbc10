#pragma once
#include "engine/core/SceneObject.h"

namespace engine {
class Rectangle;

// Plays the game in place of a person: runs the steps in a file, one per line, in order. Touches and buttons are sent as system events, so
// a script fails where a player would: if a widget cannot be pressed for 30 s, the program ends and logs what prevented it.
//
//     tap Play                              waits until the widget can be pressed, then presses it
//     hold Party 1.2                        the same, and holds it for 1.2 s or until it disappears
//     swipe Games -300 0                    by this many pixels to the right and up
//     mash Action/Button 90 .4              for 90 s, presses the widget every .4 s whenever that is possible
//     mash Action/Button 900 .4 Continue    the same until the widget "Continue" appears; fails if it does not within 900 s
//     always Ready 4                        like mash, every 4 s until the program ends, in parallel to the following steps
//     type Name Bob                         enters "Bob" into the text field "Name"
//     pad south 1                           holds a gamepad button for 1 s
//     key F10                               presses a key
//     see Action/Button 60                  waits up to 60 s until the widget is on the screen
//     gone Cover 10                         waits up to 10 s until the widget is no longer on the screen
//     wait 2                                seconds
//     say "we are four"                     sends a message to all programs that run in the same folder
//     hear "we are four" 60                 waits up to 60 s until one of them has sent this message
//     shot result.png                       saves a screenshot
//     film sofa 3                           saves a screenshot every 3 s from now on: "sofa 1000.png" …
//     device away 6                         acts as if the game were minimised for 6 s
//     device away "we are four" 60          the same until a program has sent this message; fails after 60 s
//     device offline 3                      disconnects the network for 3 s
//     device insets 0 100 0 0               pixels that the screen's edges cover: left, top, right, bottom
//     quit
//
// A widget is found by its object's name, by the end of its path (Panel/Party) or by the text that players read on it ("text:Beach
// battle"). If several match, the one drawn last counts. A word that begins with # makes the rest of its line a comment.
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
