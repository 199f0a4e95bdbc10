#pragma once
#include "Registry.h"

namespace engine {
// The methods to call on an event. Files list them in a field, `onClick: [.Hide, /Exit window.SetVisibility yes]`, and code may add
// handlers. Copies get only the calls from the file, and Clear removes only the handlers that code added.
class CallList : public Delegate<> {
public:
    void operator()() const; // the calls from the file run first

    struct FileCall {
        Ref<SceneObject> on;
        std::string method;
        Argument argument;
        RECORD(on, method, argument)
    };

private:
    friend bool Read(const Yaml& from, CallList& value);

    std::vector<FileCall> m_FromFile;

    RECORD(m_FromFile)
};
bool Read(const Yaml& from, CallList& value);
bool Read(const Yaml& from, Argument& value); // `yes` is a bool, `3` an int, `.5` a float, all else text
}
