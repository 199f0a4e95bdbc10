// measure.mjs PROGRAM: how long a phone's browser takes, with a real television: prints `first picture` and `touch`, in milliseconds.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openPhone, openWifi, port, skipFirstSteps, wait } from './chromium.mjs';

const folder = mkdtempSync(join(tmpdir(), 'party-measure-'));
skipFirstSteps(folder);
const television = spawn(process.argv[2], ['host', '--installations', folder, '--port', port], { stdio: 'ignore' });
const now = () => performance.timeOrigin + performance.now();

// Of what the phone sends, frames that are not empty.
let sent = 0;
const wifi = await openWifi(port, data => {
    if (data[0] === 0x82 && data[1] & 0x7f)
        sent ||= now();
});
const phone = await openPhone(wifi.address, undefined, 1); // drawn by the processor: finer pictures would only measure that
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
