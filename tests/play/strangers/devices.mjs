// devices.mjs PORT: simulates other devices on the network. Four devices take every connection that they can get, and stay silent. Then a phone
// program by another author joins, the "stranger". It loses its connection, joins again, takes a photo and gets a place on the sofa.
import { createSocket } from 'node:dgram';
import { existsSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { until, wait } from '../chromium.mjs';

const port = +process.argv[2], host = `127.0.0.1:${port}`;

// Connects in the same way as the television's page.
const openSocket = localAddress => new Promise((resolve, reject) => {
    const headers = { Host: host, Origin: `http://${host}`, Connection: 'Upgrade', Upgrade: 'websocket', 'Sec-WebSocket-Version': 13,
        'Sec-WebSocket-Key': 'MDEyMzQ1Njc4OWFiY2RlZg==', 'Sec-WebSocket-Protocol': 'party' };
    request({ port, host: '127.0.0.1', localAddress, headers }).on('error', reject).on('response', () => reject(new Error('the television refuses the WebSocket')))
        .on('upgrade', (answer, socket) => resolve(socket.on('error', () => {}))).end();
});

async function keepSilentBrowser(device) {
    for (; ; await wait(.1)) {
        const socket = await openSocket(device).catch(() => null);
        await new Promise(resolve => socket ? socket.resume().on('close', resolve) : resolve());
    }
}

// Phone programs use ENet. This one connects and acknowledges what it receives, until the television stops sending.
async function keepSilentProgram(device) {
    const begin = Buffer.from('8fff0000' + '82ff0001' + '0000ffff' + '00000514' + '00010000' + '00000002' + '0000000000000000' +
        '000013880000000200000002' + '0000000100000000', 'hex');
    for (; ;) {
        const socket = createSocket('udp4');
        await new Promise(resolve => socket.bind(0, device, resolve));
        let lastHeard = Date.now(), place = 0;
        socket.on('message', heard => {
            lastHeard = Date.now();
            const order = heard.readUInt8(4);
            if ((order & 15) === 3) // the peer number that the television has assigned
                place = heard.readUInt16BE(8) | (heard[11] & 3) << 12;
            const answer = Buffer.alloc(12);
            answer.writeUInt16BE(0x8000 | place);
            answer.writeUInt8(1, 4);
            heard.copy(answer, 5, 5, 8); // channel and sequence number
            heard.copy(answer, 8, 6, 8);
            heard.copy(answer, 10, 2, 4); // the time at which it was sent
            if (order & 0x80)
                socket.send(answer, port, '127.0.0.1');
        });
        socket.send(begin, port, '127.0.0.1');
        while (Date.now() - lastHeard < 1000)
            await wait(.1);
        socket.close();
    }
}

await until(() => openSocket().then(socket => socket.destroy() && '', error => error.message), 60); // the television may still be starting
for (const device of ['127.0.0.2', '127.0.0.3', '127.0.0.4', '127.0.0.5'])
    for (let i = 0; i < 40; ++i) {
        keepSilentBrowser(device);
        keepSilentProgram(device);
    }
await wait(3);
writeFileSync('they are silent.said', '');

const text = words => Buffer.concat([Buffer.from([words.length, 0]), Buffer.from(words)]);

// One connection of the stranger's phone. `heard` holds the newest payload of each type.
async function join(name) {
    const socket = await openSocket(), heard = new Map();
    const write = (kind, data) => {
        const length = data.length < 126 ? [0x80 | data.length] : [0xfe, data.length >> 8, data.length & 255];
        socket.write(Buffer.concat([Buffer.from([0x80 | kind, ...length, 0, 0, 0, 0]), data]));
    };
    let rest = Buffer.alloc(0);
    socket.on('data', data => {
        for (rest = Buffer.concat([rest, data]); rest.length > 1;) {
            const short = rest[1], start = short < 126 ? 2 : short === 126 ? 4 : 10;
            const end = start + (short < 126 ? short : rest.length < start ? Infinity : rest.readUIntBE(start === 4 ? 2 : 4, start === 4 ? 2 : 6));
            if (rest.length < end)
                return;
            const frame = rest.subarray(start, end);
            if ((rest[0] & 15) === 9)
                write(10, frame);
            else if (frame.length)
                heard.set(frame.readUInt16LE(2), frame.subarray(4));
            rest = rest.subarray(end);
        }
    });
    const send = (type, payload) => write(2, Buffer.concat([Buffer.from([payload.length & 255, payload.length >> 8, type & 255, type >> 8]), payload]));
    send(25500, Buffer.concat([text(name), Buffer.from([7])]));
    await until(() => socket.destroyed ? "the television has closed the stranger's connection" : heard.has(25405) ? '' : 'the television does not tell the stranger what to show', 30);
    return { socket, send };
}

try {
    const name = 'a-phone-by-somebody-else';
    (await join(name)).socket.destroy();
    await wait(1);
    const { socket, send } = await join(name);
    // A grey JPEG image of 8 × 8 pixels.
    const photo = Buffer.from('ffd8ffdb004300' + '01'.repeat(64) + 'ffc0000b080008000801011100' + 'ffda0008010100003f002bffd9', 'hex');
    send(25401, Buffer.concat([Buffer.from([photo.length, 0]), photo]));
    writeFileSync('the stranger sits.said', '');
    await until(() => socket.destroyed ? "the television has closed the stranger's connection during the party" : existsSync('goodbye.said') ? '' : 'the party has not ended after 150 s', 150);
} catch (error) {
    console.log('error: ' + error.message);
    process.exit(1);
}
process.exit(0);
