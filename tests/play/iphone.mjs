// iphone.mjs PROGRAM FOLDER: simulates what only browsers on phones do. On iPhones, only a tap can open the camera, start sound and keep the
// screen on. On all phones, a page that was in the background may have lost its WebGL context, its sound and its connection.
import { joinTelevision, until, wait } from './chromium.mjs';

// A tap counts when the browser turns a touch into a click, which it does unless the page cancels the start of the touch.
const rules = `
    let isTapped = false;
    addEventListener('click', () => (isTapped = true, setTimeout(() => isTapped = false)), true);
    Object.defineProperty(navigator, 'userActivation', { value: { get isActive() { return isTapped; } } });
    const forTaps = (kind, name) => {
        const real = kind.prototype[name];
        kind.prototype[name] = function () { return isTapped ? real.call(this) : Promise.reject(new Error(name + ' needs a tap')); };
    };
    forTaps(AudioContext, 'resume');
    forTaps(HTMLMediaElement, 'play');
    forTaps(HTMLInputElement, 'showPicker');
    forTaps(HTMLInputElement, 'click');
    delete window.BroadcastChannel; // older browsers have no BroadcastChannel`;

const { phone, address, tryOut } = await joinTelevision(rules);

const isSoon = (what, reason, seconds = 5) => until(async () => await phone.run(what).catch(() => false) ? '' : reason, seconds);
const comesBack = async (how, reason) => {
    await phone.run(`window.isOld = true; ${how}`);
    await isSoon('!window.isOld && socket?.readyState === 1 && !gl.isContextLost()', reason, 20);
    await phone.whenReady('Snap');
};
await tryOut(async () => {
    await phone.whenReady('Snap');
    await phone.run(`camera.showPicker = () => {
        HTMLInputElement.prototype.showPicker.call(camera);
        setTimeout(() => { // taps a second time, before the camera covers the page
            touch(0, { pointerId: 77, isPrimary: true, clientX: 0, clientY: 0 });
            takePhoto();
            window.isAskedAgain = tapActions.delete('photo');
        });
    }`);
    await phone.press('Snap', .05);
    await phone.whenReady('Confirm', 5);
    if (await phone.run('isAskedAgain'))
        throw new Error('a second tap on "Snap!" asks for another photo and discards the first one');
    await isSoon('speaker.state === "running" && !awake.paused', 'a tap does not start both the sound and the video that keeps the screen on');
    await phone.run('touched -= 1e7');
    await isSoon('awake.paused', 'the page still keeps the screen on hours after the last touch');
    await phone.press('Once more', .05);

    // Simulates a phone call: it stops the sound, blocks the video without an error, and swallows the event of a finger that is lifted.
    await phone.run('speaker.suspend()');
    await phone.run('awake.pause(); awake.play = () => (delete awake.play, new Promise(() => {}))');
    await phone.run('canvas.dispatchEvent(new PointerEvent("pointerdown", { pointerId: 77, isPrimary: true, clientX: 195, clientY: 700 }))');
    await wait(1.5);
    await phone.press('Clothes', .05);
    await phone.whenReady('Hats', 5);
    await wait(.6); // a tap right after another one is ignored
    await phone.press('Hats', .05);
    await isSoon('speaker.state === "running" && !awake.paused', 'the sound or the video that keeps the screen on does not resume after a phone call');

    const memory = 'JSON.parse(localStorage.getItem("ClientPrefs")).Guid', before = await phone.run(memory);
    await comesBack('localStorage.clear(); location.reload()', 'the page does not join again after a reload');
    await isSoon(`${memory} === "${before}"`, 'the player is not recognised after the browser has deleted the stored data');
    await comesBack('made = "before"; socket.close()', 'an open page does not reload after the game was updated');
    const renewed = await fetch(address, { headers: { cookie: 'a=b; kept=c' } });
    if (!/^kept=c; max-age=\d{8}/.test(renewed.headers.get('set-cookie')))
        throw new Error('the television does not renew the cookies in which phones store their data');

    await comesBack('dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }))', 'a page that the browser restores from memory does not join again');

    await phone.putAway(true);
    await phone.run('window.isOld = true; location.reload()');
    await isSoon('!window.isOld && begun < Infinity', 'a page in the background does not load', 20);
    for (let i = 0; i < 30; ++i, await wait(.1)) // runs frames by hand: browsers run a page in the background only once per second
        await phone.run('run()');
    if (await phone.run('socket !== null'))
        throw new Error('a page in the background joins the game and takes a place on the sofa');
    await phone.putAway(false);
    await phone.whenReady('Snap');

    const isOldEnough = () => isSoon('performance.now() - begun > 10000', 'the page has reloaded unexpectedly', 15); // a page that loses its WebGL context within 10 s of its start does not reload
    await isOldEnough();
    const losesPicture = 'gl.getExtension("WEBGL_lose_context").loseContext()';
    await comesBack(losesPicture, 'the page does not recover from the loss of its WebGL context');

    await isOldEnough();
    phone.takeTimeForPhotos(2);
    await phone.press('Snap', .05);
    await wait(1);
    await comesBack(losesPicture, 'the page does not recover from the loss of its WebGL context while the camera is open');
    await phone.run('HTMLInputElement.prototype.showPicker = () => {}');
    await phone.press('Snap', .05);
    await phone.whenReady('Confirm', 5); // the photo has arrived
});
