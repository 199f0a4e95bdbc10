// What the phone's program needs from its browser. The program's half is ../Page.h.
'use strict';

const element = id => document.getElementById(id);
const canvas = element('picture'), typing = element('typing'), camera = element('camera'), awake = element('awake');
const gl = canvas.getContext('webgl2', { alpha: false, depth: false, antialias: false, powerPreference: 'low-power' });
let program; // what the WebAssembly module gives

// Texts and bytes, as the program has them in its memory. Views end when the memory grows: make them anew each time.
const bytes = (at, length) => new Uint8Array(program.memory.buffer, at, length);
const text = (at, length) => new TextDecoder().decode(bytes(at, length));
function answer(data) {
    if (typeof data === 'string')
        data = new TextEncoder().encode(data);
    const at = program.room(data.length);
    bytes(at, data.length).set(data);
}

// OpenGL ES, as C sees it: numbers stand for objects, and results are written to addresses.
function drawing() {
    const objects = [null];
    const add = object => objects.push(object) - 1;
    const ints = at => new Int32Array(program.memory.buffer, at);
    const list = (at, count) => new Uint32Array(program.memory.buffer, at, count);
    const floats = (at, count) => new Float32Array(program.memory.buffer, at, count);
    const word = (line, room, length, at) => {
        const written = new TextEncoder().encode(line).subarray(0, room - 1);
        bytes(at, room).fill(0, written.length, written.length + 1);
        bytes(at, room).set(written);
        if (length)
            ints(length)[0] = written.length;
    };
    const cText = at => {
        const memory = bytes(at);
        return new TextDecoder().decode(memory.subarray(0, memory.indexOf(0)));
    };
    const special = {
        ShaderSource: (shader, count, texts, lengths) => gl.shaderSource(objects[shader], [...list(texts, count)].map(cText).join('')),
        GetShaderiv: (shader, what, to) => ints(to)[0] = gl.getShaderParameter(objects[shader], what),
        GetProgramiv: (made, what, to) => ints(to)[0] = gl.getProgramParameter(objects[made], what),
        GetShaderInfoLog: (shader, room, length, to) => word(gl.getShaderInfoLog(objects[shader]), room, length, to),
        GetProgramInfoLog: (made, room, length, to) => word(gl.getProgramInfoLog(objects[made]), room, length, to),
        GetActiveUniform: (made, index, room, length, size, type, name) => {
            const uniform = gl.getActiveUniform(objects[made], index);
            ints(size)[0] = uniform.size;
            ints(type)[0] = uniform.type;
            word(uniform.name, room, length, name);
        },
        GetUniformLocation: (made, name) => {
            const place = gl.getUniformLocation(objects[made], cText(name));
            return place ? add(place) : -1;
        },
        GetUniformBlockIndex: (made, name) => gl.getUniformBlockIndex(objects[made], cText(name)),
        UniformMatrix4fv: (place, count, turned, at) => gl.uniformMatrix4fv(objects[place], !!turned, floats(at, 16 * count)),
        BufferData: (target, size, at, use) => gl.bufferData(target, at ? bytes(at, size) : size, use),
        BufferSubData: (target, from, size, at) => gl.bufferSubData(target, from, bytes(at, size)),
        TexSubImage2D: (target, level, x, y, width, height, format, type, at) =>
            gl.texSubImage2D(target, level, x, y, width, height, format, type, bytes(at)),
        ReadPixels: (x, y, width, height, format, type, to) => gl.readPixels(x, y, width, height, format, type, bytes(to)),
    };
    // Where a function takes an object: its place among the arguments.
    const places = { BindTexture: [1], BindBuffer: [1], BindBufferBase: [2], BindFramebuffer: [1], BindVertexArray: [0], BindSampler: [1],
        SamplerParameteri: [0], UseProgram: [0], LinkProgram: [0], AttachShader: [0, 1], DetachShader: [0, 1], CompileShader: [0], DeleteShader: [0],
        DeleteProgram: [0], UniformBlockBinding: [0], FramebufferTexture2D: [3] };
    return name => {
        const call = name[0].toLowerCase() + name.slice(1);
        const many = name.match(/^(Gen|Delete)(\w+)s$/);
        if (special[name])
            return special[name];
        if (many)
            return (count, at) => {
                for (const index of list(at, count).keys())
                    if (many[1] === 'Gen')
                        list(at, count)[index] = add(gl['create' + many[2]]());
                    else
                        gl['delete' + many[2]](objects[list(at, count)[index]]);
            };
        if (/^Create/.test(name))
            return kind => add(gl[call](kind));
        const taken = places[name] ?? (/^Uniform\d/.test(name) ? [0] : []);
        return (...values) => {
            for (const place of taken)
                values[place] = objects[values[place]] ?? null;
            return gl[call](...values);
        };
    };
}

const find = name => { // for tests
    answer(name);
    const memory = bytes(program.find());
    return new TextDecoder().decode(memory.subarray(0, memory.indexOf(0)));
};

// The few things that the C library asks its system for.
const system = {
    clock_time_get: (clock, precision, to) => {
        const now = clock === 0 ? Date.now() : performance.now();
        new DataView(program.memory.buffer).setBigUint64(to, BigInt(Math.round(now * 1e6)), true);
        return 0;
    },
    random_get: (to, length) => (crypto.getRandomValues(bytes(to, length)), 0),
    fd_write: (file, pieces, count, to) => {
        const memory = new DataView(program.memory.buffer);
        let line = '', length = 0;
        for (let i = 0; i < count; ++i) {
            const size = memory.getUint32(pieces + 8 * i + 4, true);
            line += text(memory.getUint32(pieces + 8 * i, true), size);
            length += size;
        }
        memory.setUint32(to, length, true);
        if (line.trim())
            console.log(line.trimEnd());
        return 0;
    },
    environ_sizes_get: (count, size) => (new DataView(program.memory.buffer).setUint32(count, 0, true),
        new DataView(program.memory.buffer).setUint32(size, 0, true), 0),
    proc_exit: code => { throw new Error('the program has ended with ' + code); },
};

// The way to the television that gave out this page. It tries until the line is made.
let socket = null, knock = 0, silence = 0; // ms without a sign of life
function join() {
    leave();
    const mine = socket = new WebSocket(`ws://${location.host}/`, 'party');
    let isMade = false;
    mine.binaryType = 'arraybuffer';
    mine.onopen = () => {
        isMade = mine === socket;
        silence = 0;
        if (isMade)
            program.opened();
    };
    mine.onmessage = ({ data }) => {
        silence = 0;
        if (mine !== socket)
            return;
        answer(new Uint8Array(data));
        program.came();
    };
    mine.onclose = () => {
        if (mine !== socket)
            return;
        socket = null;
        if (isMade)
            program.closed(0);
        else
            setTimeout(() => socket || join(), 100);
    };
}
function leave() {
    const before = socket;
    socket = null;
    before?.close();
}
function send(frame) {
    if (socket?.readyState !== WebSocket.OPEN)
        return;
    socket.send(frame);
    // By an empty message soon after it, the system notices early that one got lost.
    clearTimeout(knock);
    if (frame.length)
        knock = setTimeout(send, 15, new Uint8Array(0));
}

// Sound comes in pieces, which follow each other without a gap.
let speaker = null, soundEnd = 0;
function sound(at, frames) {
    if (speaker?.state !== 'running' || !frames)
        return;
    const stereo = new Float32Array(program.memory.buffer, at, 2 * frames), piece = speaker.createBuffer(2, frames, speaker.sampleRate);
    for (const side of [0, 1]) {
        const channel = piece.getChannelData(side);
        for (let i = 0; i < frames; ++i)
            channel[i] = stereo[2 * i + side];
    }
    const soonest = speaker.currentTime + .05;
    if (soundEnd < soonest || soundEnd > soonest + .25) // it has stumbled, or both clocks have drifted apart
        soundEnd = soonest;
    const source = speaker.createBufferSource();
    source.buffer = piece;
    source.connect(speaker.destination);
    source.start(soundEnd);
    soundEnd += piece.duration;
}

// Some things are allowed only while a finger acts. What came too late waits for the next touch.
const wishes = new Map();
function wish(name, grant) {
    wishes.set(name, grant);
    if (navigator.userActivation?.isActive)
        grantWishes();
}
function grantWishes() {
    for (const [name, grant] of wishes) {
        if (name === 'screen' && wishes.size > 1)
            continue; // it uses up the touch
        wishes.delete(name);
        attempt(() => grant()?.catch?.(() => {})); // browsers may still refuse
    }
}
function attempt(action) {
    try { return action() ?? true; } catch { return false; }
}

camera.onchange = async () => {
    const photo = await createImageBitmap(camera.files[0]), scale = Math.min(1, 1024 / Math.max(photo.width, photo.height));
    const small = new OffscreenCanvas(Math.round(photo.width * scale), Math.round(photo.height * scale)), pen = small.getContext('2d');
    pen.drawImage(photo, 0, 0, small.width, small.height);
    answer(pen.getImageData(0, 0, small.width, small.height).data);
    program.photo(small.width, small.height);
};
camera.oncancel = () => program.photo(0, 0);

// The keyboard belongs to a field that nobody sees: the game draws its own.
let isEditing = false;
function edit(at, length) {
    isEditing = length >= 0;
    if (!isEditing)
        return typing.blur();
    typing.value = text(at, length);
    wish('keyboard', () => typing.focus());
}
function typed(isDone) {
    answer(typing.value);
    program.typed(isDone);
}
typing.oninput = () => typed(0);
typing.onkeydown = ({ key }) => key === 'Enter' && typed(1);
typing.onblur = () => isEditing && !wishes.has('keyboard') && typed(1);

// Without a certificate there is no other way: a film keeps the screen awake. Browsers count only one that has a sound,
// is not muted, fills the picture (it lies behind the game) and does not start anew.
function keepAwake(isWanted) {
    if (!isWanted)
        return awake.pause();
    wish('awake', () => {
        awake.srcObject ??= emptyFilm();
        return awake.play();
    });
}
function emptyFilm() {
    const picture = document.createElement('canvas'), pen = picture.getContext('2d'), silence = new AudioContext().createMediaStreamDestination();
    setInterval(() => pen.fillRect(0, 0, 1, 1), 1000);
    return new MediaStream([...picture.captureStream().getTracks(), ...silence.stream.getTracks()]);
}

// Back would throw out whoever swipes by accident. While the game wants it, the page has places of its own in the browser's history: each press
// takes one away, and is a key. Browsers pass over those that were made without a new touch.
const keptPlaces = 5; // so often in a row: nobody is held for good
let isBackKept = false, place = history.state ?? 0; // a page that is loaded again still has them
function keepBack(isWanted) {
    isBackKept = isWanted;
    if (isWanted)
        return wishes.set('back', () => {
            while (place < keptPlaces)
                history.pushState(++place, '');
        });
    wishes.delete('back');
    if (place)
        history.go(-place);
    place = 0;
}
function goBack() {
    if (!isBackKept)
        return;
    keepBack(true);
    program.back();
    run();
}
onpopstate = () => {
    const before = place;
    place = history.state ?? 0;
    if (place < before)
        goBack();
};
document.onfullscreenchange = () => document.fullscreenElement || document.hidden || goBack(); // there the first Back only ends that

const facts = {
    model: () => navigator.userAgentData?.model || navigator.platform,
    languages: () => navigator.languages.join(' '),
    offset: () => -new Date().getTimezoneOffset(),
    host: () => /^[\d.]+$/.test(location.hostname) ? location.hostname : '127.0.0.1', // the game knows televisions by numbers
    port: () => location.port || 80,
    vibrates: () => navigator.vibrate ? 'yes' : '',
};
const page = {
    fact: (at, length) => answer(String(facts[text(at, length)]())),
    recall: (at, length) => attempt(() => {
        const value = localStorage.getItem(text(at, length));
        answer(value ?? '');
        return value !== null;
    }),
    remember: (name, nameLength, at, length) => attempt(() => localStorage.setItem(text(name, nameLength), text(at, length))),
    join, leave, sound, edit, keepAwake, keepBack,
    visit: (at, length) => location.assign(`http://${text(at, length)}:${facts.port()}/`),
    send: (at, length) => send(bytes(at, length).slice()),
    unsent: () => socket?.bufferedAmount ?? 0,
    vibrate: milliseconds => navigator.vibrate?.(milliseconds),
    takePhoto: () => wish('photo', () => {
        camera.value = ''; // the same picture may be chosen again
        camera.click();
    }),
    open: (at, length) => {
        const address = text(at, length);
        wish('open', () => window.open(address, '_blank', 'noopener'));
    },
};

// The picture fills the screen, in real pixels.
function resize() {
    const ratio = devicePixelRatio, edges = getComputedStyle(element('insets'));
    canvas.width = Math.round(canvas.clientWidth * ratio);
    canvas.height = Math.round(canvas.clientHeight * ratio);
    program.resize(canvas.width, canvas.height, ratio, ...['Left', 'Top', 'Right', 'Bottom'].map(edge => parseFloat(edges['padding' + edge]) * ratio));
}

let last = 0, isOver = false;
function run() {
    const now = performance.now();
    silence += Math.min(now - last, 1000); // a page that slept has heard nothing either
    last = now;
    if (silence > 8000 && socket?.readyState === WebSocket.OPEN) {
        leave();
        program.closed(1);
    }
    attemptOrStop(program.frame);
}
function attemptOrStop(action) {
    if (isOver)
        return;
    try { action(); } catch (error) {
        console.error(error);
        stop('↻');
    }
}
function stop(sign) {
    isOver = true;
    leave();
    keepBack(false);
    element('trouble').textContent = sign;
    element('trouble').className = sign.length === 1 ? 'sign' : '';
    element('trouble').hidden = false;
    element('trouble').onclick = () => location.reload();
}

// Down, move, up. A press does not wait for the next frame: that is longer than the whole way to the television.
function touch(change, event) {
    program.touch(change, event.pointerId, event.clientX * devicePixelRatio, event.clientY * devicePixelRatio);
    if (change !== 1)
        run();
    if (change === 2)
        grantWishes();
}

async function start() {
    if (!gl)
        return stop('Please use a newer browser');
    const draw = drawing(), content = fetch('content').then(file => file.arrayBuffer());
    const compiled = await WebAssembly.compileStreaming(fetch('phone.wasm'));
    const imports = { page, env: {}, wasi_snapshot_preview1: {} };
    for (const { module, name } of WebAssembly.Module.imports(compiled))
        if (module !== 'page')
            imports[module][name] = module === 'env' ? draw(name.replace(/^gl/, '')) : system[name] ?? (() => 8); // there is no such file
    program = (await WebAssembly.instantiate(compiled, imports)).exports;
    program._initialize();
    answer(new Uint8Array(await content));
    program.content();
    resize();
    program.begin();

    onresize = () => { resize(); run(); };
    canvas.onpointerdown = event => touch(0, event);
    canvas.onpointermove = event => touch(1, event);
    canvas.onpointerup = canvas.onpointercancel = event => touch(2, event);
    for (const kind of ['touchstart', 'mousedown', 'contextmenu']) // no magnifier, no menu, and the keyboard stays
        canvas.addEventListener(kind, event => event.preventDefault(), { passive: false });
    document.onvisibilitychange = () => {
        program.pause(document.hidden);
        if (!document.hidden && awake.srcObject && awake.paused) // browsers stop it behind other pages
            wish('awake', () => awake.play());
        run();
    };
    onpagehide = leave;
    ononline = () => program.reach(1); // what they say at the start counts for nothing: the page has come by a network
    onoffline = () => program.reach(0);
    keepBack(false);

    wish('sound', () => (speaker = new AudioContext({ sampleRate: 48000, latencyHint: 'interactive' })).resume());
    if (matchMedia('(pointer: coarse)').matches)
        wish('screen', () => document.documentElement.requestFullscreen?.({ navigationUI: 'hide' }));

    // Two pages are one player: the newer one wins.
    const others = new BroadcastChannel('phone');
    others.postMessage('here');
    others.onmessage = () => stop('▶');

    let next = 0;
    const loop = now => {
        if (isOver)
            return;
        requestAnimationFrame(loop);
        if (now < next - 4)
            return;
        next = Math.max(next + 1000 / 30, now);
        run();
    };
    requestAnimationFrame(loop);
    requestAnimationFrame(() => {
        canvas.style.visibility = 'visible'; // before, it would be black
        performance.mark('first picture');
    });
    setInterval(() => document.hidden && run(), 250); // browsers draw nothing then, but the game goes on
}
start().catch(error => { console.error(error); stop('↻'); });
