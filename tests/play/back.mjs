// back.mjs PROGRAM FOLDER: tests that a phone vibrates when its player has to take a photo, and a browser's Back button: it closes the open
// panel, keeps the player in the game when no panel is open, and leaves the page after the player has left the game.
import { joinTelevision, until, wait } from './chromium.mjs';

const { phone, tryOut } = await joinTelevision('self.shakes = []; navigator.vibrate = milliseconds => shakes.push(milliseconds) > 0;');

const back = async closed => {
    await phone.goBack();
    await until(async () => await phone.isSeen(closed) ? `Back has not closed '${closed}'` : '', 5);
};
const tap = name => phone.press(name, .05);
await tryOut(async () => {
    await phone.whenReady('Snap');
    if (!await phone.run('shakes.includes(500)'))
        throw new Error('the phone does not vibrate for 500 ms to ask for a photo; its vibrations in ms: ' + await phone.run('shakes.join()'));
    await tap('Clothes');
    await tap('Hats');
    await back('Things');
    await back('Wardrobe');
    await tap('Settings');
    await tap('Leave');
    await phone.whenReady('Stay');
    await back('Leave question');
    await back('Settings panel');
    await phone.goBack(); // while no panel is open
    await wait(1);
    // Firefox skips all history entries that were created by the same tap.
    if (!await phone.run('new Promise(done => { addEventListener("popstate", () => done(backEntries), { once: true }); history.go(-backEntries); })'))
        throw new Error('in Firefox, the second Back leaves the page while the player is in the game');
    await tap('Settings');
    await tap('Leave');
    await tap('Bye');
    await phone.whenReady('Play');
    await phone.goBack();
    await until(async () => await phone.run('location.href') === 'about:blank' ? '' : 'Back does not leave the page after the player has left the game', 5);
});
