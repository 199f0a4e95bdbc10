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

// A page that stayed open while the game was exchanged comes again, or it would lack the new one's words: at once, or else when it is put away.
// By then its player has a photo and a seat, and would lose both.
let made = null;
async function followGame(isLate) {
    const answer = await fetch('/').catch(() => null), now = answer?.headers.get('made');
    const isNewer = now && (made ??= now) !== now;
    if (answer?.status === 503 || isCameraOpen || (isNewer && isLate && !document.hidden)) // 503: it is still being made
        setTimeout(followGame, 3000, true);
    else if (isNewer && !isOver)
        loadAgain();
}

// The way to the television that gave out this page. It tries until the line is made.
let socket = null, knock = 0, silence = 0; // ms without a sign of life
function join() {
    leave();
    // Firefox calls an address that did not answer later and later, in the end after a minute: each call has one of its own.
    const mine = socket = new WebSocket(`ws://${location.host}/${Date.now()}`, 'party');
    let isMade = false;
    mine.binaryType = 'arraybuffer';
    mine.onopen = () => {
        isMade = mine === socket;
        silence = 0;
        if (isMade) {
            program.opened();
            followGame();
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
    // By an empty message soon after it, the system notices early that one got lost.
    clearTimeout(knock);
    if (frame.length)
        knock = setTimeout(send, 15, new Uint8Array(0));
}

// Sound comes in pieces, which follow each other without a gap.
let speaker = null, soundEnd = 0, soundClock, clockMoved = -1000;
function speak() {
    speaker?.close();
    speaker = new AudioContext({ sampleRate: 48000, latencyHint: 'interactive' });
    [soundClock, clockMoved] = [0, performance.now() + 2000]; // a call may deny it for long
    return speaker.resume();
}
function sound(at, frames) {
    if (speaker?.currentTime !== soundClock) {
        [soundClock, clockMoved] = [speaker.currentTime, performance.now()];
        wishes.delete('sound');
    } else if (performance.now() - clockMoved >= 1000) // nobody has tapped yet, or a call has silenced it, which some phones deny
        wish('sound', speak);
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

// Some things are allowed only by a tap, and iPhones count none before its click. What came too late waits for the next one.
const wishes = new Map();
function wish(name, grant) {
    wishes.set(name, grant);
    if (navigator.userActivation?.isActive)
        grantWishes();
}
function grantWishes() {
    for (const [name, grant] of [...wishes]) {
        wishes.delete(name);
        attempt(() => grant()?.catch?.(() => {})); // browsers may still refuse
    }
}
function attempt(action) {
    try { return action() ?? true; } catch { return false; }
}

// The phone's camera needs so much memory that the page may lose its picture meanwhile, or be thrown out. The next page finds in the session
// the photo, or an empty text if there was none yet.
let isCameraOpen = false, cameraAsked = 0, keptPhoto = null;
const keepPhoto = photo => attempt(() => sessionStorage.setItem('photo', photo));
const forgetPhoto = () => attempt(() => sessionStorage.removeItem('photo'));
attempt(() => keptPhoto = sessionStorage.getItem('photo'));
forgetPhoto();
if (keptPhoto === '') // it would go on like this: players may choose a picture that is there, too
    camera.removeAttribute('capture');

function takePhoto() {
    if (keptPhoto)
        return usePhoto(fetch(keptPhoto).then(file => file.blob()));
    if (isCameraOpen) // tapped twice: asked again, iPhones give no photo at all
        return;
    wish('photo', () => {
        camera.value = ''; // the same picture may be chosen again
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
        await photo.decode(); // stands upright, as no ImageBitmap does on the iPhones of early 2022
        const scale = Math.min(1, 1024 / Math.max(photo.width, photo.height));
        small.width = Math.round(photo.width * scale);
        small.height = Math.round(photo.height * scale);
        pen.drawImage(photo, 0, 0, small.width, small.height);
    } catch { // there is none, or none that this browser can read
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

// Phones short of memory take the picture away, mostly behind other pages. It comes back with the whole page, as soon as somebody looks.
function renewPicture() {
    if (!gl.isContextLost() || document.hidden || isCameraOpen || isOver)
        return;
    if (performance.now() - begun < 10000)
        return stop('↻'); // it would come and go for ever
    isOver = true;
    loadAgain();
}
// Phones that wake have no network yet: the browser would show a page of its own.
function loadAgain() {
    fetch('/').then(() => location.reload(), () => setTimeout(loadAgain, 500));
}
canvas.addEventListener('webglcontextlost', renewPicture);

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
// is not muted, fills the picture (it lies behind the game) and is no loop.
let mixer = null; // of the film's silence
function playFilm() {
    awake.srcObject = awake.srcObject ?? emptyFilm(); // loaded again: WebKit may not count one that goes on after a pause
    mixer.resume().catch(() => {}); // calls stop it, too
    const begins = awake.play();
    if (awake.paused) // a call denies it without a word
        wishes.set('awake', playFilm);
    return begins;
}
const keepAwake = () => wish('awake', playFilm);
awake.onpause = () => wishes.set('awake', playFilm); // by a call, or behind other pages
function emptyFilm() {
    const picture = document.createElement('canvas'), pen = picture.getContext('2d');
    mixer = new AudioContext();
    const silence = new ConstantSourceNode(mixer, { offset: 0 }), sound = mixer.createMediaStreamDestination();
    silence.connect(sound); // WebKit may wait for it before the film begins
    silence.start();
    setInterval(() => pen.fillRect(0, 0, 1, 1), 1000);
    return new MediaStream([...picture.captureStream().getTracks(), ...sound.stream.getTracks()]);
}

// Back would throw out whoever swipes by accident. While the game wants it, the page has places of its own in the browser's history: each press
// takes one away, and is a key. Browsers pass over those that were made without a new tap.
const keptPlaces = 5; // so often in a row: nobody is held for good
let isBackKept = false, place = history.state ?? 0; // a page that is loaded again still has them
function keepBack(isWanted) {
    isBackKept = isWanted;
    if (isWanted)
        return;
    if (place)
        history.go(-place);
    place = 0;
}
function goBack() {
    if (!isBackKept)
        return;
    program.back();
    run();
}
onpopstate = () => {
    const before = place;
    place = history.state ?? 0;
    while (isBackKept && place < before - 1) // Firefox passes over all that one tap has made
        history.pushState(++place, '');
    if (place < before)
        goBack();
};

// On phones the game fills the screen, and there the first Back only ends that. iPads would take fast taps for somebody who types, and warn.
const mayFillScreen = matchMedia('(pointer: coarse)').matches && !/^(Mac|iP)/.test(navigator.platform);
let shownAt = 0; // whoever comes back from other pages has not pressed it
document.onfullscreenchange = () => document.fullscreenElement || document.hidden || isCameraOpen || performance.now() - shownAt < 1000 || goBack();

function tapped() {
    while (isBackKept && place < keptPlaces)
        history.pushState(++place, '');
    grantWishes();
    if (mayFillScreen && !document.fullscreenElement && !isEditing && !isCameraOpen) // last: it uses up the tap
        attempt(() => document.documentElement.requestFullscreen({ navigationUI: 'hide' }).catch(() => {}));
}

// Safari forgets after a week what pages store, but not what a server has set: who the player is and has won lies in a cookie, too, which the
// television sets anew whenever it gives out the page.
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
    host: () => /^[\d.]+$/.test(location.hostname) ? location.hostname : '127.0.0.1', // the game knows televisions by numbers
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
    join, leave, sound, edit, keepAwake, keepBack, takePhoto,
    visit: (at, length) => location.assign(`http://${text(at, length)}:${facts.port()}/`),
    send: (at, length) => send(bytes(at, length).slice()),
    unsent: () => socket?.bufferedAmount ?? 0,
    vibrate: milliseconds => navigator.vibrate?.(milliseconds),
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

let last = 0, touched = 0, begun = Infinity, isOver = false;
function run() {
    const now = performance.now();
    silence += Math.min(now - last, 1000); // a page that slept has heard nothing either
    last = now;
    if (silence > 600000 || now - touched > 2400000) // the party is over, or the phone was left on the sofa: it may sleep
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
    keepBack(false);
    awake.pause();
    Object.assign(element('trouble'), { textContent: sign, className: sign.length === 1 ? 'sign' : '', hidden: false, onclick: loadAgain });
}

// Down, move, up. A press does not wait for the next frame: that is longer than the whole way to the television.
const fingers = new Set(); // on the glass
const letGo = pointerId => touch(2, { pointerId, clientX: -1, clientY: -1 }); // presses nothing
function touch(change, event) {
    touched = performance.now();
    if (change === 0 && event.isPrimary) // the only one: of others the browser has never told the end, as when a call came
        fingers.forEach(letGo);
    if (change === 0) {
        fingers.add(event.pointerId);
        isCameraOpen &&= camera.files.length > 0 || performance.now() - cameraAsked < 2000; // not all browsers tell that there will be no photo
        renewPicture();
    } else if (change === 2)
        fingers.delete(event.pointerId);
    program.touch(change, event.pointerId, event.clientX * devicePixelRatio, event.clientY * devicePixelRatio);
    if (change !== 1)
        run();
}

// Far from the router lines break.
async function load(file, use, tries = 5) {
    try { return await use(await fetch(file)); } catch (error) {
        if (!tries)
            throw error;
        await new Promise(resolve => setTimeout(resolve, 1000));
        return load(file, use, tries - 1);
    }
}
async function start() {
    // A `try`, which the program is full of.
    const knowsProgram = window.WebAssembly?.validate(new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0, 1, 4, 1, 96, 0, 0, 3, 2, 1, 0, 10, 8, 1, 6, 0, 6, 64, 25, 11, 11]));
    if (!gl || !knowsProgram)
        return stop(element('trouble').textContent);
    const draw = drawing(), content = load('content', file => file.arrayBuffer());
    const compiled = await load('phone.wasm', WebAssembly.compileStreaming);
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
    begun = performance.now();

    onresize = () => { resize(); run(); };
    canvas.onpointerdown = event => touch(0, event);
    canvas.onpointermove = event => touch(1, event);
    let lastUp = -1000; // iPhones lay a magnifier over whoever taps and at once holds
    canvas.addEventListener('touchstart', event => event.timeStamp - lastUp < 500 && event.preventDefault(), { passive: false });
    canvas.onpointercancel = ({ pointerId }) => letGo(pointerId); // by a swipe back, too: if that made places, browsers would pass over all of them
    canvas.onpointerup = event => {
        touch(2, event);
        lastUp = event.timeStamp;
        if (navigator.userActivation?.isActive) // Android makes no click of a long press
            tapped();
    };
    canvas.onclick = tapped; // on iPhones none comes where `touchstart` is prevented
    canvas.onmousedown = canvas.oncontextmenu = event => event.preventDefault(); // the keyboard stays, and no menu comes
    document.onvisibilitychange = () => {
        shownAt = performance.now();
        program.pause(document.hidden);
        run();
        renewPicture();
    };
    program.pause(document.hidden); // perhaps since before the program was there
    onpagehide = () => leave();
    onpageshow = ({ persisted }) => persisted && loadAgain(); // it was left, and is taken up again as it was
    // What browsers say at the start counts for nothing: the page has come by a network. By mobile data that is the phone's own hotspot, and later
    // none that leads to the television.
    const isHotspot = navigator.connection?.type === 'cellular';
    const tellReach = () => program.reach(navigator.onLine && (isHotspot || navigator.connection?.type !== 'cellular'));
    ononline = onoffline = tellReach;
    navigator.connection?.addEventListener('change', tellReach);
    keepBack(false);

    // Two pages are one player: the newer one wins. Before iOS 15.4 none can tell.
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
        canvas.style.visibility = 'visible'; // before, it would be black
        performance.mark('first picture');
    });
    setInterval(() => document.hidden && run(), 250); // browsers draw nothing then, but the game goes on
}
start().catch(error => { console.error(error); stop('↻'); });
