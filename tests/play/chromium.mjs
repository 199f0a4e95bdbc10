// Simulates a phone's browser: headless Chromium with a screen of 390 × 844 points, controlled through its DevTools pipe.
import { spawn } from 'node:child_process';
import { connect, createServer } from 'node:net';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

export const wait = seconds => new Promise(resolve => setTimeout(resolve, seconds * 1000));
export async function until(whyNot, seconds) { // waits until `whyNot` returns an empty reason; after `seconds`, throws the last one
    for (const end = Date.now() + seconds * 1000; ; await wait(.05)) {
        const reason = await whyNot();
        if (!reason)
            return;
        if (Date.now() > end)
            throw new Error(reason);
    }
}

// Pretends that this television was started before. A new one begins with an introduction.
export function skipFirstSteps(installations) {
    const folder = join(installations, 'host 1/preferences');
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'ServerPrefs'), '{"IntroSlidesShown":true}');
}

export const port = 20000 + process.pid % 30000;

// For tests that are called with PROGRAM FOLDER: empties the folder and changes to it. Returns a function that starts the program.
export function prepare() {
    const [, , program, folder] = process.argv.map(path => resolve(path));
    rmSync(folder, { recursive: true, force: true });
    mkdirSync(folder, { recursive: true });
    process.chdir(folder);
    skipFirstSteps('installations');
    return (...words) => spawn(program, [...words, '--installations', 'installations', '--port', port], { stdio: 'ignore' });
}

// Relays between a page and the television at this port, and can cut the connection. The browser's own offline mode does not affect WebSockets.
export async function openWifi(port, onSent = () => {}) {
    let isCut = false;
    const lines = new Set();
    const wifi = createServer(one => {
        if (isCut)
            return one.destroy();
        const other = connect(port, '127.0.0.1');
        lines.add(one).add(other);
        one.on('data', onSent);
        for (const [from, to] of [[one, other], [other, one]])
            from.setNoDelay().pipe(to).on('error', () => {}).on('close', () => (lines.delete(to), from.destroy()));
    });
    await new Promise(resolve => wifi.listen(0, '127.0.0.1', resolve));
    return {
        address: `http://127.0.0.1:${wifi.address().port}/`,
        cut: isNow => {
            isCut = isNow;
            for (const line of lines)
                isCut ? line.pause() : line.resume();
        },
        close: () => {
            wifi.close();
            for (const line of lines)
                line.destroy();
        },
    };
}

export const portrait = fileURLToPath(new URL('../../content/camera/4.png', import.meta.url));

export async function openPhone(address, onLine = () => {}, scale = 3 /* pixels per point */, rules = '' /* runs before the page's own script */) {
    const folder = mkdtempSync(join(tmpdir(), 'party-browser-'));
    const process_ = spawn('chromium', ['--headless', '--remote-debugging-pipe', `--user-data-dir=${folder}`, '--disable-gpu', '--disable-quic',
        '--no-first-run', '--disable-background-networking', '--disable-component-update', '--disable-sync', '--hide-scrollbars',
        ...process.getuid() === 0 ? ['--no-sandbox'] : [], 'about:blank'], { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] });
    const [, , , orders, answers] = process_.stdio;

    let last = 0, rest = '', session;
    const waiting = new Map();
    answers.on('data', data => {
        const messages = (rest + data).split('\0');
        rest = messages.pop();
        for (const message of messages.map(JSON.parse)) {
            const { resolve, reject } = waiting.get(message.id) ?? {};
            waiting.delete(message.id);
            if (message.error)
                reject?.(new Error(message.error.message));
            else
                resolve?.(message.result);
            if (message.method === 'Runtime.consoleAPICalled')
                onLine(message.params.args.map(argument => argument.value ?? argument.description).join(' '));
            if (message.method === 'Page.fileChooserOpened') // the phone's camera
                takePhoto(message.params.backendNodeId);
            if (message.method === 'Runtime.exceptionThrown')
                onLine('error: ' + message.params.exceptionDetails.exception?.description);
        }
    });
    const call = (method, params = {}, sessionId = session) => new Promise((resolve, reject) => {
        waiting.set(++last, { resolve, reject });
        orders.write(JSON.stringify({ id: last, method, params, sessionId }) + '\0');
    });

    const { targetInfos } = await call('Target.getTargets');
    session = (await call('Target.attachToTarget', { targetId: targetInfos.find(target => target.type === 'page').targetId, flatten: true })).sessionId;
    await call('Runtime.enable');
    await call('Page.enable');
    await call('Page.setInterceptFileChooserDialog', { enabled: true });
    await call('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: scale, mobile: true });
    await call('Emulation.setTouchEmulationEnabled', { enabled: true });
    // Headless browsers take screenshots between frames, when a canvas is already empty unless its drawing buffer is preserved.
    await call('Page.addScriptToEvaluateOnNewDocument', { source: `const real = HTMLCanvasElement.prototype.getContext;
        HTMLCanvasElement.prototype.getContext = function (kind, wishes) { return real.call(this, kind, { ...wishes, preserveDrawingBuffer: true }); };${rules}` });
    for (const end = Date.now() + 30000; (await call('Page.navigate', { url: address })).errorText && Date.now() < end;) // the television may still be starting
        await new Promise(resolve => setTimeout(resolve, 200));

    const run = async expression => {
        const { result, exceptionDetails } = await call('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
        if (exceptionDetails)
            throw new Error(exceptionDetails.exception.description);
        return result.value;
    };
    let cover = null; // a page in another tab, in front of this one
    const putAway = async isAway => {
        if (isAway)
            cover = await call('Target.createTarget', { url: 'about:blank' });
        else
            await call('Target.closeTarget', cover);
        await until(async () => await run('document.hidden') === isAway ? '' : `the page is ${isAway ? 'still' : 'not'} visible`, 30);
    };
    // While a photo is taken, the phone's camera covers the page.
    let secondsForPhoto = 0;
    const takePhoto = async backendNodeId => {
        if (secondsForPhoto) {
            await putAway(true);
            await wait(secondsForPhoto);
            await putAway(false);
        }
        await call('DOM.setFileInputFiles', { files: [portrait], backendNodeId });
    };
    // Returns the position in pixels at which a finger can press the widget, or the reason why it cannot.
    const find = name => run(`typeof program === 'undefined' || !program?.find ? 'the page is not there yet' : find(${JSON.stringify(name)})`);
    // With any other reason, the widget is on the screen, but cannot be pressed at the moment.
    const isSeen = async name => !/ is not (on the screen|there yet)$/.test(await find(name));
    const touch = (x, y, isDown) =>
        call('Input.dispatchTouchEvent', { type: isDown ? 'touchStart' : 'touchEnd', touchPoints: isDown ? [{ x, y }] : [] });

    const whenReady = async (name, patience = 30) => {
        let place;
        await until(async () => (place = await find(name), /^[\d.]+ [\d.]+$/.test(place) ? '' : place), patience);
        return place.split(' ').map(pixels => pixels / scale);
    };

    return {
        run, find, isSeen, whenReady, putAway,
        press: async (name, seconds, patience) => {
            const [x, y] = await whenReady(name, patience);
            await touch(x, y, true);
            await wait(seconds);
            await touch(x, y, false);
        },
        goBack: async () => { // presses the browser's shortcut for Back, which does the same as a swipe on a phone
            for (const type of ['rawKeyDown', 'keyUp'])
                await call('Input.dispatchKeyEvent', { type, key: 'ArrowLeft', code: 'ArrowLeft', windowsVirtualKeyCode: 37,
                    nativeVirtualKeyCode: 37, modifiers: 1 /* Alt */ });
        },
        tellOnline: isOnline => // the page only gets the browser's `online` and `offline` events; `openWifi` cuts the connection
            call('Network.emulateNetworkConditions', { offline: !isOnline, latency: 0, downloadThroughput: -1, uploadThroughput: -1 }),
        takeTimeForPhotos: seconds => secondsForPhoto = seconds,
        type: async text => {
            await call('Input.insertText', { text });
            for (const type of ['keyDown', 'keyUp'])
                await call('Input.dispatchKeyEvent', { type, key: 'Enter' });
        },
        picture: async () => Buffer.from((await call('Page.captureScreenshot', { format: 'png' })).data, 'base64'),
        close: async () => {
            const gone = new Promise(resolve => process_.once('exit', resolve));
            call('Browser.close').catch(() => {});
            await gone;
            rmSync(folder, { recursive: true, force: true });
        },
    };
}

// For tests that are called with PROGRAM FOLDER: starts a television, and opens its page on a phone. If a step in `tryOut` fails, prints the
// reason and saves a screenshot in failed.png.
export async function joinTelevision(rules) {
    const start = prepare(), television = start('host'), wifi = await openWifi(port), phone = await openPhone(wifi.address, console.log, 1, rules);
    return { phone, address: wifi.address, tryOut: async steps => {
        try { await steps(); } catch (error) {
            console.log(error.message);
            writeFileSync('failed.png', await phone.picture());
            process.exitCode = 1;
        } finally {
            await phone.close();
            wifi.close();
            television.kill();
        }
    } };
}
