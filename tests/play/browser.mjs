// browser.mjs PORT SCRIPT: runs a script on the web page of the television at this port. The steps are the same as in scripts for programs
// (engine/platform/Script.h), but press the page by browser touches. If a step waits for 30 s in vain, the script ends and prints the reason.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { openPhone, openWifi, until, wait } from './chromium.mjs';

const [, , port, file] = process.argv;

const wifi = await openWifi(port);
let hasFailed = false;
const phone = await openPhone(wifi.address, line => {
    console.log(line);
    hasFailed ||= /^error/i.test(line);
}, 1); // one pixel per point: the processor draws the page, and a higher resolution would slow the party down

const steps = {
    tap: name => phone.press(name, .05),
    hold: (name, seconds = 1) => phone.press(name, +seconds),
    mash: async (name, seconds = 30, every = .3, there) => {
        for (const end = Date.now() + seconds * 1000; Date.now() < end; await wait(every / 2)) {
            if (there && await phone.isSeen(there))
                return;
            await phone.press(name, every / 2, 0).catch(() => {}); // the widget may appear and disappear
        }
        if (there)
            throw new Error(`'${there}' has not appeared`);
    },
    see: (name, seconds = 30) => until(async () => await phone.isSeen(name) ? '' : `'${name}' is not on the screen`, +seconds),
    gone: (name, seconds = 30) => until(async () => await phone.isSeen(name) ? `'${name}' is still on the screen` : '', +seconds),
    type: async (name, text) => {
        await phone.press(name, .05);
        await wait(.3);
        await phone.type(text);
    },
    say: words => writeFileSync(words + '.said', ''),
    hear: (words, seconds = 30) => until(() => existsSync(words + '.said') ? '' : `nobody has said '${words}'`, +seconds),
    // Checks what browsers require of a video before they keep the screen on.
    awake: () => until(() => phone.run(`awake.paused || awake.muted || awake.loop || !awake.currentTime || awake.clientHeight < innerHeight
        || awake.srcObject?.getTracks().length !== 2 ? 'the page does not keep the screen on' : ''`), 10),
    wait: seconds => wait(+seconds),
    shot: async name => writeFileSync(name, await phone.picture()),
    device: async (what, seconds, then) => { // `then`: a widget that must appear during these seconds
        if (what === 'camera') // from now on, taking a photo takes this long
            return phone.takeTimeForPhotos(+seconds);
        if (what !== 'offline')
            throw new Error(`a browser cannot play the step 'device ${what}'`);
        wifi.cut(true);
        await phone.tellOnline(false);
        const back = wait(+seconds);
        if (then)
            await steps.see(then, seconds);
        await back;
        wifi.cut(false);
        await phone.tellOnline(true);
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
        if (hasFailed)
            throw new Error('the game has logged an error, see above');
    }
} catch (error) {
    console.log(`${file}:${number}: ${error.message}`);
    writeFileSync('failed.png', await phone.picture());
    process.exitCode = 1;
}
await phone.close();
wifi.close();
