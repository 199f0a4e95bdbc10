// webkit.mjs PROGRAM FOLDER: tests the phones' page in WebKit, the browser engine of all iPhones. The page must join, take a photo, and join again
// after the player has left it and come back.
import { spawn } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { port, portrait, prepare, until } from './chromium.mjs';

const driver = port + 1, address = `http://127.0.0.1:${port}/`;
const start = prepare(), television = start('host');
const webkit = spawn('xvfb-run', ['-a', 'WebKitWebDriver', `--port=${driver}`], { stdio: 'ignore', detached: true });

let session = '';
const call = async (method, path, body) => {
    const { value } = await (await fetch(`http://127.0.0.1:${driver}${session}${path}`, { method, body: body && JSON.stringify(body) })).json();
    if (value?.error)
        throw new Error(value.message);
    return value;
};
const run = script => call('POST', '/execute/sync', { script: `return ${script}`, args: [] });
const isSoon = (what, reason) => until(async () => await run(what).catch(() => false) ? '' : reason, 30);
const joined = `socket?.readyState === 1 && /^[\\d.]+ /.test(find('Snap'))`;
try {
    await until(async () => await call('GET', '/status').then(() => '', () => 'WebKitWebDriver does not start'), 30);
    session = '/session/' + (await call('POST', '/session', { capabilities: {} })).sessionId;
    await until(() => fetch(address).then(answer => answer.ok ? '' : 'the television serves no page', error => error.message), 30); // otherwise the browser shows an error page of its own
    await call('POST', '/url', { url: address });
    await isSoon(joined, 'the page does not join');

    await run('HTMLInputElement.prototype.showPicker = () => isCameraOpen = "asked"');
    const [x, y] = (await run(`find('Snap')`)).split(' ').map(pixels => Math.round(pixels));
    await call('POST', '/actions', { actions: [{ type: 'pointer', id: 'finger', actions: [{ type: 'pointerMove', duration: 0, x, y }, { type: 'pointerDown', button: 0 }, { type: 'pointerUp', button: 0 }] }] });
    await isSoon('isCameraOpen === "asked"', '"Snap!" opens no camera');
    const [input] = Object.values(await call('POST', '/element', { using: 'css selector', value: '#camera' }));
    await call('POST', `/element/${input}/value`, { text: portrait });
    await isSoon(`/^[\\d.]+ /.test(find('Confirm'))`, 'the photo does not appear on the page');
    await isSoon('speaker.state === "running" && awake.readyState > 2', 'a touch does not start both the sound and the video that keeps the screen on');

    await call('POST', '/url', { url: 'about:blank' });
    await until(async () => (await call('POST', '/back', {}), (await call('GET', '/url')).startsWith('http') ? '' : 'the browser does not go back to the page'), 10);
    await isSoon(joined, 'the page does not join again after Back');
} catch (error) {
    console.log(error.message);
    await call('GET', '/screenshot').then(picture => writeFileSync('failed.png', Buffer.from(picture, 'base64')), () => {});
    process.exitCode = 1;
} finally {
    await call('DELETE', '').catch(() => {});
    process.kill(-webkit.pid);
    television.kill();
}
