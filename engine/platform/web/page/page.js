// Connects the phone's program (WebAssembly) to its browser: implements the functions that ../Page.h declares, and calls those marked
// `FOR_PAGE` in the C++ files.
'use strict';

const element = id => document.getElementById(id);
const canvas = element('picture'), typing = element('typing'), camera = element('camera'), awake = element('awake');
const gl = canvas.getContext('webgl2', { alpha: false, depth: false, antialias: false, powerPreference: 'low-power' });
let program; // the functions and the memory that the WebAssembly module exports

// Access to texts and bytes in the program's memory. Create these views anew each time: they become invalid when the memory grows.
const bytes = (at, length) => new Uint8Array(program.memory.buffer, at, length);
const text = (at, length) => new TextDecoder().decode(bytes(at, length));
// Passes a text or bytes to the program, which fetches them with `Page::TakeAnswer`.
function answer(data) {
    if (typeof data === 'string')
        data = new TextEncoder().encode(data);
    const at = program.buffer(data.length);
    bytes(at, data.length).set(data);
}

// Implements the C functions of OpenGL ES with WebGL: in C, objects are numbers, and results are written to addresses in memory.
// Returns a function that finds an implementation by its name without `gl`, such as `DrawArrays`.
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
    // Functions that take objects, with the indices of these arguments.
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

// The system calls (WASI) that the C library needs.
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
    proc_exit: code => { throw new Error('the program has exited with code ' + code); },
};

// Reloads a page that was still open when a newer version of the game started, because the old page does not know the new game's messages.
// If the new page is complete when the phone connects, it is loaded immediately. If it is completed later, the player may have taken a
// photo and joined, and would lose both: wait until the page is hidden.
let made = null;
async function reloadIfOutdated(isLate) {
    const answer = await fetch('/').catch(() => null), now = answer?.headers.get('made');
    const isNewer = now && (made ??= now) !== now;
    if (answer?.status === 503 || isCameraOpen || (isNewer && isLate && !document.hidden)) // 503: the new page is still being built
        setTimeout(reloadIfOutdated, 3000, true);
    else if (isNewer && !isOver)
        reloadPage();
}

// The connection to the television that served this page. Retries until it is connected.
let socket = null, probeTimer = 0, silence = 0; // silence: ms since the television last sent anything
function join() {
    leave();
    // Firefox waits longer before each new attempt to reach the same address, up to a minute. So each attempt uses a different address.
    const mine = socket = new WebSocket(`ws://${location.host}/${Date.now()}`, 'party');
    let isMade = false;
    mine.binaryType = 'arraybuffer';
    mine.onopen = () => {
        isMade = mine === socket;
        silence = 0;
        if (isMade) {
            program.opened();
            reloadIfOutdated();
        }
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
function leave(forGood) {
    const before = socket;
    socket = null;
    forGood ? before?.close(1000) : before?.close();
}
function send(frame) {
    if (socket?.readyState !== WebSocket.OPEN)
        return;
    socket.send(frame);
    // An empty message follows soon after each message. When it arrives, the television's system notices early that a message was lost.
    clearTimeout(probeTimer);
    if (frame.length)
        probeTimer = setTimeout(send, 15, new Uint8Array(0));
}

// Plays the sound of each frame as a separate piece, without gaps between them.
let speaker = null, soundEnd = 0, soundClock, clockMoved = -1000;
function openSpeaker() {
    speaker?.close();
    speaker = new AudioContext({ sampleRate: 48000, latencyHint: 'interactive' });
    [soundClock, clockMoved] = [0, performance.now() + 2000]; // next attempt 2 s later than usual: a phone call may block sound for long
    return speaker.resume();
}
function sound(at, frames) {
    if (speaker?.currentTime !== soundClock) {
        [soundClock, clockMoved] = [speaker.currentTime, performance.now()];
        tapActions.delete('sound');
    } else if (performance.now() - clockMoved >= 1000) // no tap yet, or stopped by a phone call. Some phones still report `running` then
        runOnTap('sound', openSpeaker);
    if (speaker?.state !== 'running' || !frames)
        return;
    const stereo = new Float32Array(program.memory.buffer, at, 2 * frames), piece = speaker.createBuffer(2, frames, speaker.sampleRate);
    for (const side of [0, 1]) {
        const channel = piece.getChannelData(side);
        for (let i = 0; i < frames; ++i)
            channel[i] = stereo[2 * i + side];
    }
    const soonest = speaker.currentTime + .05;
    if (soundEnd < soonest || soundEnd > soonest + .25) // after an interruption, or when the clocks of sound and game have drifted apart
        soundEnd = soonest;
    const source = speaker.createBufferSource();
    source.buffer = piece;
    source.connect(speaker.destination);
    source.start(soundEnd);
    soundEnd += piece.duration;
}

// Browsers allow some actions only during a tap, and on iPhones a tap counts only from its click event. An action that is requested at
// another time waits for the next tap.
const tapActions = new Map();
function runOnTap(name, action) {
    tapActions.set(name, action);
    if (navigator.userActivation?.isActive)
        runTapActions();
}
function runTapActions() {
    for (const [name, action] of [...tapActions]) {
        tapActions.delete(name);
        attempt(() => action()?.catch?.(() => {})); // browsers may still refuse
    }
}
function attempt(action) {
    try { return action() ?? true; } catch { return false; }
}

// The phone's camera app needs so much memory that the browser may discard the page's graphics meanwhile, or the whole page. The reloaded
// page finds the photo in the session storage, or an empty text if none had been taken yet.
let isCameraOpen = false, cameraAsked = 0, keptPhoto = null;
const keepPhoto = photo => attempt(() => sessionStorage.setItem('photo', photo));
const forgetPhoto = () => attempt(() => sessionStorage.removeItem('photo'));
attempt(() => keptPhoto = sessionStorage.getItem('photo'));
forgetPhoto();
if (keptPhoto === '') // opening the camera would discard the page again, so let players choose an existing picture too
    camera.removeAttribute('capture');

function takePhoto() {
    if (keptPhoto)
        return usePhoto(fetch(keptPhoto).then(file => file.blob()));
    if (isCameraOpen) // tapped twice: if the camera is requested again, iPhones return no photo at all
        return;
    runOnTap('photo', () => {
        camera.value = ''; // otherwise, choosing the same picture again causes no event
        isCameraOpen = true;
        keepPhoto('');
        camera.showPicker ? camera.showPicker() : camera.click();
        cameraAsked = performance.now();
    });
}
async function usePhoto(file) {
    const small = document.createElement('canvas'), pen = small.getContext('2d'), photo = new Image();
    try {
        photo.src = URL.createObjectURL(await file);
        await photo.decode(); // applies the photo's rotation. `ImageBitmap` does not do so on iPhones of early 2022
        const scale = Math.min(1, 1024 / Math.max(photo.width, photo.height));
        small.width = Math.round(photo.width * scale);
        small.height = Math.round(photo.height * scale);
        pen.drawImage(photo, 0, 0, small.width, small.height);
    } catch { // no photo was taken, or this browser cannot read it
        small.width = 0;
    }
    URL.revokeObjectURL(photo.src);
    isCameraOpen = false;
    keptPhoto = null;
    forgetPhoto();
    if (small.width && gl.isContextLost())
        keepPhoto(small.toDataURL('image/jpeg'));
    else {
        if (small.width)
            answer(pen.getImageData(0, 0, small.width, small.height).data);
        program.photo(small.width, small.height);
    }
    renewPicture();
}
camera.onchange = () => usePhoto(camera.files[0]);
camera.oncancel = () => usePhoto(null);

// Phones that run out of memory discard the page's graphics context, usually while another page is shown. Reloads the whole page as soon as
// it is visible again, which restores the graphics.
function renewPicture() {
    if (!gl.isContextLost() || document.hidden || isCameraOpen || isOver)
        return;
    if (performance.now() - begun < 10000)
        return stop('↻'); // otherwise the page might reload forever
    isOver = true;
    reloadPage();
}
// Waits for the network, which phones lack for a moment after waking up. Without it, the browser would show its own error page.
function reloadPage() {
    fetch('/').then(() => location.reload(), () => setTimeout(reloadPage, 500));
}
canvas.addEventListener('webglcontextlost', renewPicture);

// An invisible text field opens the phone's keyboard. The game draws its own, visible one.
let isEditing = false;
function edit(at, length) {
    isEditing = length >= 0;
    if (!isEditing)
        return typing.blur();
    typing.value = text(at, length);
    runOnTap('keyboard', () => typing.focus());
}
function typed(isDone) {
    answer(typing.value);
    program.typed(isDone);
}
typing.oninput = () => typed(0);
typing.onkeydown = ({ key }) => key === 'Enter' && typed(1);
typing.onblur = () => isEditing && !tapActions.has('keyboard') && typed(1);

// Plays a video to keep the screen awake, because pages without a certificate have no other way. Browsers keep it awake only for a video
// that has sound, is not muted, fills the page (it is hidden behind the game) and does not loop.
let videoSound = null; // produces the video's silent sound
function playVideo() {
    // Assigning the source reloads the video: after a pause, WebKit may not count it otherwise.
    awake.srcObject = awake.srcObject ?? createSilentVideo();
    videoSound.resume().catch(() => {}); // phone calls stop the sound too
    const begins = awake.play();
    if (awake.paused) // during a phone call, the video does not start, and no error is reported
        tapActions.set('awake', playVideo);
    return begins;
}
const keepAwake = () => runOnTap('awake', playVideo);
awake.onpause = () => tapActions.set('awake', playVideo); // paused by a phone call, or because the page was hidden
function createSilentVideo() {
    const picture = document.createElement('canvas'), pen = picture.getContext('2d');
    videoSound = new AudioContext();
    const silence = new ConstantSourceNode(videoSound, { offset: 0 }), sound = videoSound.createMediaStreamDestination();
    silence.connect(sound); // without sound data, WebKit may not start the video
    silence.start();
    setInterval(() => pen.fillRect(0, 0, 1, 1), 1000);
    return new MediaStream([...picture.captureStream().getTracks(), ...sound.stream.getTracks()]);
}

// Normally, Back leaves the page, even after an accidental swipe. While the game uses Back as a key, the page adds entries to the browser's
// history. Each press of Back removes one of them, and is reported to the game. Browsers skip entries that were added without a tap in
// between.
const maxBackEntries = 5; // number of entries: after so many presses in a row, Back does leave the page
let isBackHandled = false, backEntries = history.state ?? 0; // backEntries: number of entries left. They remain when the page is reloaded
function handleBack(isWanted) {
    isBackHandled = isWanted;
    if (isWanted)
        return;
    if (backEntries)
        history.go(-backEntries);
    backEntries = 0;
}
function reportBack() {
    if (!isBackHandled)
        return;
    program.back();
    run();
}
onpopstate = () => {
    const before = backEntries;
    backEntries = history.state ?? 0;
    while (isBackHandled && backEntries < before - 1) // Firefox skips all entries that one tap has added: put back all but one
        history.pushState(++backEntries, '');
    if (backEntries < before)
        reportBack();
};

// On phones, the game runs in full screen, and there the first press of Back only ends full screen. Not on iPads: they mistake fast taps
// for typing and show a warning.
const mayFillScreen = matchMedia('(pointer: coarse)').matches && !/^(Mac|iP)/.test(navigator.platform);
let shownAt = 0; // when the page was last shown or hidden: this also ends full screen, but is no press of Back
document.onfullscreenchange = () => document.fullscreenElement || document.hidden || isCameraOpen || performance.now() - shownAt < 1000 || reportBack();

function tapped() {
    while (isBackHandled && backEntries < maxBackEntries)
        history.pushState(++backEntries, '');
    runTapActions();
    // Last, because no other action is allowed after it in the same tap.
    if (mayFillScreen && !document.fullscreenElement && !isEditing && !isCameraOpen)
        attempt(() => document.documentElement.requestFullscreen({ navigationUI: 'hide' }).catch(() => {}));
}

// Safari deletes after a week what a page has stored, but not cookies set by a server. So the player's identity and progress are also
// stored in a cookie, which the television renews whenever it serves the page.
const cookie = name => {
    const [, kept] = document.cookie.match(/(?:^|; )kept=([^;]*)/) ?? [];
    return name === 'ClientPrefs' && kept ? decodeURIComponent(kept) : null;
};
function setCookie(name, value) {
    if (name !== 'ClientPrefs' || cookie(name) === value)
        return;
    document.cookie = `kept=${encodeURIComponent(value)}; max-age=31536000; samesite=strict`;
    fetch('/').catch(() => {});
}

const facts = {
    model: () => navigator.userAgentData?.model || navigator.platform,
    languages: () => navigator.languages.join(' '),
    offset: () => -new Date().getTimezoneOffset(),
    host: () => /^[\d.]+$/.test(location.hostname) ? location.hostname : '127.0.0.1', // the game identifies televisions by their IP address
    port: () => location.port || 80,
    vibrates: () => navigator.vibrate ? 'yes' : '',
};
const page = {
    fact: (at, length) => answer(String(facts[text(at, length)]())),
    recall: (at, length) => attempt(() => {
        const value = localStorage.getItem(text(at, length)) ?? cookie(text(at, length));
        answer(value ?? '');
        return value !== null;
    }),
    remember: (name, nameLength, at, length) => attempt(() => {
        localStorage.setItem(text(name, nameLength), text(at, length));
        setCookie(text(name, nameLength), text(at, length));
    }),
    join, leave, sound, edit, keepAwake, handleBack, takePhoto,
    visit: (at, length) => location.assign(`http://${text(at, length)}:${facts.port()}/`),
    send: (at, length) => send(bytes(at, length).slice()),
    unsent: () => socket?.bufferedAmount ?? 0,
    vibrate: milliseconds => navigator.vibrate?.(milliseconds),
    open: (at, length) => {
        const address = text(at, length);
        runOnTap('open', () => window.open(address, '_blank', 'noopener'));
    },
};

// The canvas fills the screen at the screen's full resolution.
function resize() {
    const ratio = devicePixelRatio, edges = getComputedStyle(element('insets'));
    canvas.width = Math.round(canvas.clientWidth * ratio);
    canvas.height = Math.round(canvas.clientHeight * ratio);
    program.resize(canvas.width, canvas.height, ratio, ...['Left', 'Top', 'Right', 'Bottom'].map(edge => parseFloat(edges['padding' + edge]) * ratio));
}

let last = 0, touched = 0, begun = Infinity, isOver = false;
function run() {
    const now = performance.now();
    silence += Math.min(now - last, 1000); // at most 1 s per call: while the page was suspended, it could not receive anything
    last = now;
    if (silence > 600000 || now - touched > 2400000) // no television for 10 minutes or no touch for 40: let the phone sleep
        awake.pause();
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
    handleBack(false);
    awake.pause();
    Object.assign(element('trouble'), { textContent: sign, className: sign.length === 1 ? 'sign' : '', hidden: false, onclick: reloadPage });
}

// `change`: 0 down, 1 move, 2 up. A press or release runs a frame immediately: waiting for the next one would take longer than the whole
// transmission to the television.
const fingers = new Set(); // on the screen, by pointer ID
// Releases the finger outside the canvas, so that no button counts as pressed.
const releaseFinger = pointerId => touch(2, { pointerId, clientX: -1, clientY: -1 });
function touch(change, event) {
    touched = performance.now();
    // A primary finger is the only one on the screen. Release all others that are still in the set: the browser may not have reported their
    // release, for example because of a phone call.
    if (change === 0 && event.isPrimary)
        fingers.forEach(releaseFinger);
    if (change === 0) {
        fingers.add(event.pointerId);
        // Not all browsers report that the camera was closed without a photo.
        isCameraOpen &&= camera.files.length > 0 || performance.now() - cameraAsked < 2000;
        renewPicture();
    } else if (change === 2)
        fingers.delete(event.pointerId);
    program.touch(change, event.pointerId, event.clientX * devicePixelRatio, event.clientY * devicePixelRatio);
    if (change !== 1)
        run();
}

// Retries, because connections break far away from the router.
async function load(file, use, tries = 5) {
    try { return await use(await fetch(file)); } catch (error) {
        if (!tries)
            throw error;
        await new Promise(resolve => setTimeout(resolve, 1000));
        return load(file, use, tries - 1);
    }
}
async function start() {
    // A tiny module that contains a `try`: the program needs WebAssembly's exceptions.
    const knowsProgram = window.WebAssembly?.validate(new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0, 1, 4, 1, 96, 0, 0, 3, 2, 1, 0, 10, 8, 1, 6, 0, 6, 64, 25, 11, 11]));
    if (!gl || !knowsProgram)
        return stop(element('trouble').textContent);
    const draw = drawing(), content = load('content', file => file.arrayBuffer());
    const compiled = await load('phone.wasm', WebAssembly.compileStreaming);
    const imports = { page, env: {}, wasi_snapshot_preview1: {} };
    for (const { module, name } of WebAssembly.Module.imports(compiled))
        if (module !== 'page')
            // 8: bad file descriptor, as there are no files.
            imports[module][name] = module === 'env' ? draw(name.replace(/^gl/, '')) : system[name] ?? (() => 8);
    program = (await WebAssembly.instantiate(compiled, imports)).exports;
    program._initialize();
    answer(new Uint8Array(await content));
    program.content();
    resize();
    program.begin();
    begun = performance.now();

    onresize = () => { resize(); run(); };
    canvas.onpointerdown = event => touch(0, event);
    canvas.onpointermove = event => touch(1, event);
    let lastUp = -1000; // iPhones show a magnifier when a tap is immediately followed by a long press
    canvas.addEventListener('touchstart', event => event.timeStamp - lastUp < 500 && event.preventDefault(), { passive: false });
    // Also after a swipe back. Don't call `tapped` here: browsers would skip all history entries.
    canvas.onpointercancel = ({ pointerId }) => releaseFinger(pointerId);
    canvas.onpointerup = event => {
        touch(2, event);
        lastUp = event.timeStamp;
        if (navigator.userActivation?.isActive) // Android sends no click after a long press
            tapped();
    };
    canvas.onclick = tapped; // iPhones send no click if `touchstart` was prevented
    canvas.onmousedown = canvas.oncontextmenu = event => event.preventDefault(); // keeps the keyboard open, and prevents context menus
    document.onvisibilitychange = () => {
        shownAt = performance.now();
        program.pause(document.hidden);
        run();
        renewPicture();
    };
    program.pause(document.hidden); // the page may have been hidden before the program was loaded
    onpagehide = () => leave();
    onpageshow = ({ persisted }) => persisted && reloadPage(); // restored from the browser's cache, without its connection
    // Ignore what the browser reports at the start: the page has just arrived over a network. If it reports mobile data then, the
    // television uses the phone's own hotspot. If it reports mobile data only later, the television is out of reach.
    const isHotspot = navigator.connection?.type === 'cellular';
    const tellReach = () => program.reach(navigator.onLine && (isHotspot || navigator.connection?.type !== 'cellular'));
    ononline = onoffline = tellReach;
    navigator.connection?.addEventListener('change', tellReach);
    handleBack(false);

    // Two pages in one browser are the same player, so a newer page stops the older one. Versions of iOS before 15.4 have no
    // `BroadcastChannel`, so there the older page does not notice.
    const others = window.BroadcastChannel && new BroadcastChannel('phone');
    others?.postMessage('here');
    others?.addEventListener('message', () => stop('▶'));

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
        canvas.style.visibility = 'visible'; // hidden until now, because it would be black
        performance.mark('first picture');
    });
    setInterval(() => document.hidden && run(), 250); // hidden pages get no animation frames, but the game must continue
}
start().catch(error => { console.error(error); stop('↻'); });
