// A phone's browser without a screen: Chromium as on a phone of 390 × 844 points, driven through its own pipe.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const scale = 3; // pixels a point

export async function openPhone(address, onLine = () => {}) {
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
    await call('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: scale, mobile: true });
    await call('Emulation.setTouchEmulationEnabled', { enabled: true });
    // Headless browsers take screenshots between frames, when a picture is gone unless it is kept.
    await call('Page.addScriptToEvaluateOnNewDocument', { source: `const real = HTMLCanvasElement.prototype.getContext;
        HTMLCanvasElement.prototype.getContext = function (kind, wishes) { return real.call(this, kind, { ...wishes, preserveDrawingBuffer: true }); };` });
    for (const end = Date.now() + 30000; (await call('Page.navigate', { url: address })).errorText && Date.now() < end;) // the television wakes, too
        await new Promise(resolve => setTimeout(resolve, 200));

    return {
        call, scale,
        run: async expression => {
            const { result, exceptionDetails } = await call('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
            if (exceptionDetails)
                throw new Error(exceptionDetails.exception.description);
            return result.value;
        },
        touch: (x, y, isDown) =>
            call('Input.dispatchTouchEvent', { type: isDown ? 'touchStart' : 'touchEnd', touchPoints: isDown ? [{ x, y }] : [] }),
        picture: async () => Buffer.from((await call('Page.captureScreenshot', { format: 'png' })).data, 'base64'),
        close: async () => {
            const gone = new Promise(resolve => process_.once('exit', resolve));
            call('Browser.close').catch(() => {});
            await gone;
            rmSync(folder, { recursive: true, force: true });
        },
    };
}
