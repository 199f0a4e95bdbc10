// measure.mjs PROGRAM: measures a phone's browser with a real television. Prints how long it takes to the `first picture`, and from a `touch` to the
// television, in milliseconds.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openPhone, openWifi, port, skipFirstSteps, wait } from './chromium.mjs';

const folder = mkdtempSync(join(tmpdir(), 'party-measure-'));
skipFirstSteps(folder);
const television = spawn(process.argv[2], ['host', '--installations', folder, '--port', port], { stdio: 'ignore' });
const now = () => performance.timeOrigin + performance.now();

// When the phone sent its first message since this was reset to 0. Empty frames do not count.
let sent = 0;
const wifi = await openWifi(port, data => {
    if (data[0] === 0x82 && data[1] & 0x7f)
        sent ||= now();
});
const phone = await openPhone(wifi.address, undefined, 1); // one pixel per point: the processor draws the page, and a higher resolution would only measure the drawing
try {
    await phone.press('Snap', .05);
    const [picture] = await phone.run(`performance.getEntriesByName('first picture').map(mark => mark.startTime)`);
    console.log('first picture', picture);

    await phone.press('Confirm', 3);
    await phone.run(`addEventListener('pointerdown', event => touched = performance.timeOrigin + event.timeStamp, true), touched = 0`);
    const times = [];
    for (let i = 0; i < 50; ++i) {
        await wait(.1 + .05 * Math.random());
        sent = 0;
        await phone.press('Cards/Party', .06);
        if (sent)
            times.push(sent - await phone.run('touched'));
    }
    times.sort((a, b) => a - b);
    console.log('touch', times[times.length >> 1], times.at(-2));
} finally {
    await phone.close();
    wifi.close();
    television.kill();
    television.once('exit', () => rmSync(folder, { recursive: true, force: true }));
}
