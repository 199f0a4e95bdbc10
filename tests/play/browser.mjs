// browser.mjs PORT SCRIPT: plays a script on the page of the television at that port, with the same steps as programs
// (engine/platform/Script.h). Fingers come as a browser's touches, and a step that waits 30 s in vain ends it with the reason.
import { readFileSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { openPhone } from './chromium.mjs';

const [, , port, file] = process.argv;
const wait = seconds => new Promise(resolve => setTimeout(resolve, seconds * 1000));

// Stands between the page and the television, since browsers' own ways to be offline leave WebSockets alone.
let isOffline = false;
const lines = new Set();
const wifi = createServer(one => {
    if (isOffline)
        return one.destroy();
    const other = connect(port, '127.0.0.1');
    lines.add(one).add(other);
    for (const [from, to] of [[one, other], [other, one]])
        from.setNoDelay().pipe(to).on('error', () => {}).on('close', () => (lines.delete(to), from.destroy()));
});
await new Promise(resolve => wifi.listen(0, '127.0.0.1', resolve));
const cut = isCut => {
    isOffline = isCut;
    for (const line of lines)
        isCut ? line.pause() : line.resume();
};

const phone = await openPhone(`http://127.0.0.1:${wifi.address().port}/`, line => console.log(line));

// Where a finger presses it, in points; or the reason why it would not.
const find = name => phone.run(`typeof program === 'undefined' || !program?.find ? 'the page is not there yet' : find(${JSON.stringify(name)})`);
async function until(isTrue, seconds) {
    for (const end = Date.now() + seconds * 1000; ; await wait(.05)) {
        const reason = await isTrue();
        if (!reason)
            return;
        if (Date.now() > end)
            throw new Error(reason);
    }
}
async function press(name, seconds) {
    let place;
    await until(async () => (place = await find(name), /^[\d.]+ [\d.]+$/.test(place) ? '' : place), 30);
    const [x, y] = place.split(' ').map(pixels => pixels / phone.scale);
    await phone.touch(x, y, true);
    await wait(seconds);
    await phone.touch(x, y, false);
}
const isSeen = async name => !/ not /.test((await find(name)).replace(name, ''));

const steps = {
    tap: name => press(name, .05),
    hold: (name, seconds = 1) => press(name, +seconds),
    see: (name, seconds = 30) => until(async () => await isSeen(name) ? '' : `'${name}' is not on the screen`, +seconds),
    gone: (name, seconds = 30) => until(async () => await isSeen(name) ? `'${name}' is still on the screen` : '', +seconds),
    wait: seconds => wait(+seconds),
    shot: async name => writeFileSync(name, await phone.picture()),
    device: async (what, seconds) => {
        if (what !== 'offline')
            throw new Error(`a browser has no '${what}'`);
        cut(true);
        await wait(+seconds);
        cut(false);
    },
};

let number = 0;
try {
    for (const line of readFileSync(file, 'utf8').split('\n')) {
        ++number;
        const [what, ...words] = [...line.replace(/#.*/, '').matchAll(/"([^"]*)"|\S+/g)].map(([word, quoted]) => quoted ?? word);
        if (what === 'quit')
            break;
        if (what)
            await steps[what](...words);
    }
} catch (error) {
    console.log(`${file}:${number}: ${error.message}`);
    writeFileSync('failed.png', await phone.picture());
    process.exitCode = 1;
}
await phone.close();
wifi.close();
for (const line of lines)
    line.destroy();
