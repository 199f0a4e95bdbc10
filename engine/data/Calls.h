#pragma once
#include "Registry.h"

namespace engine {
// What to call when something happens: a field that files fill, `onClick: [.Hide, /Exit window.SetVisibility yes]`, and to which code may
// add. Copies take the file's part; only that part stays when code clears the rest.
class CallList : public Delegate<> {
public:
    void operator()() const; // the file's part first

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
bool Read(const Yaml& from, Argument& value); // by its look: `yes`, `3`, `.5`, else a text
}
