// same.mjs PROGRAM FOLDER: tests that the phones' page and the phone program look the same. Saves their screenshots in FOLDER.
import { readFileSync, writeFileSync } from 'node:fs';
import { openPhone, openWifi, port, prepare, wait } from './chromium.mjs';

const start = prepare(), television = start('host'), wifi = await openWifi(port), phone = await openPhone(wifi.address, console.log);
try {
    await phone.whenReady('Snap');
    await phone.press('Settings', .05);
    await wait(3);
    writeFileSync('browser.png', await phone.picture());
    writeFileSync('script.txt', 'see Snap\ntap Settings\nwait 3\nshot desktop.png\nquit\n');
    const desktop = start('phone', '127.0.0.1', '--size', '1170x2532', '--script', 'script.txt');
    await new Promise(done => desktop.once('exit', done));

    const pictures = ['browser.png', 'desktop.png'].map(file => 'data:image/png;base64,' + readFileSync(file, 'base64'));
    const unlike = await phone.run(`(async () => { // the number of pixels in a thousand that clearly differ
        const [one, other] = await Promise.all(${JSON.stringify(pictures)}.map(async address => {
            const picture = await createImageBitmap(await (await fetch(address)).blob());
            const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d');
            pen.drawImage(picture, 0, 0);
            return pen.getImageData(0, 0, picture.width, picture.height).data;
        }));
        let count = one.length === other.length ? 0 : Infinity;
        const end = one.length * .69; // compares only the upper part: below is an ape, whose colour differs between phones
        for (let i = 0; i < end; i += 4)
            count += Math.max(...[0, 1, 2].map(c => Math.abs(one[i + c] - other[i + c]))) > 24;
        return 1000 * count / (end / 4);
    })()`);
    console.log(`${unlike.toFixed(2)} of a thousand pixels differ`);
    process.exitCode = unlike < 2 ? 0 : 1;
} finally {
    await phone.close();
    wifi.close();
    television.kill();
}
