import { expect, it } from "vitest";
import { RECORDER_OPTIONS } from "../phone/testing/recorderOptions";
import { decodeOpus } from "../phone/testing/speech";
import { invokeAudioRecorder } from "./invokeAudioRecorder";
import { openPhone } from "./openPhone";
import type { PhoneInBrowser } from "./PhoneInBrowser";

/**
 * Watches the simulator's audio level meter for 1.5 seconds, and returns the height of its tallest
 * bar in pixels.
 */
const measureTallestBar = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    let maxHeight = 0;
    for (const endTime = performance.now() + 1500; performance.now() < endTime; ) {
      for (const bar of document.querySelectorAll(".levels i")) {
        maxHeight = Math.max(maxHeight, bar.getBoundingClientRect().height);
      }
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    return maxHeight;
  });

it("the simulator records audio from the computer's microphone", async () => {
  const phone = await openPhone();
  expect(await measureTallestBar(phone)).toBeLessThan(4);
  const { code, data } = await invokeAudioRecorder(phone, "startRecording", RECORDER_OPTIONS);
  // The browser's fake microphone beeps at regular intervals.
  expect([code, data?.device_name]).toEqual([0, expect.stringContaining("Fake")]);
  expect(await measureTallestBar(phone)).toBeGreaterThan(10);
  const recording = await invokeAudioRecorder(phone, "stopRecording");
  const samples = decodeOpus(recording.data?.oggFilePath ?? "");
  expect(samples).toHaveLength(Number(recording.data?.audio_time) * 16_000);
  expect(Math.max(...samples)).toBeGreaterThan(1000);
  expect(await measureTallestBar(phone)).toBeLessThan(4);
  expect(phone.errors).toEqual([]);
});

it("shows an error if the browser doesn't support or allow microphone access", async () => {
  const phone = await openPhone();
  // Simulate an older version of Firefox, which throws this error.
  await phone.page.evaluate(() => {
    AudioContext.prototype.createMediaStreamSource = () => {
      throw new DOMException("", "NotSupportedError");
    };
  });
  const sentence = phone.page.getByText("Where is the station?");
  const initialBounds = await sentence.boundingBox();
  expect(await invokeAudioRecorder(phone, "startRecording", RECORDER_OPTIONS)).toMatchObject({
    code: 0,
  });
  await phone.page.getByText("This browser is too old to hear you.").waitFor();
  // The message must not move the sample sentences, because the user may be about to click one.
  expect(await sentence.boundingBox()).toEqual(initialBounds);
  await phone.page.evaluate(() => {
    const rejectAccess = () => Promise.reject(new DOMException("", "NotAllowedError"));
    navigator.mediaDevices.getUserMedia = rejectAccess;
  });
  const microphoneSwitch = phone.page.getByRole("switch", { name: "Hears you" });
  await microphoneSwitch.click();
  await phone.page.getByText("The browser doesn't let this page listen.").waitFor();
  expect(await microphoneSwitch.getAttribute("aria-checked")).toBe("false");
  await sentence.click();
  expect(await measureTallestBar(phone)).toBeGreaterThan(10);
});

it("releases the computer's microphone when the simulator is opened in another tab", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const tracksHandle = await page.evaluateHandle(() => {
    const tracks: MediaStreamTrack[] = [];
    const { mediaDevices } = navigator;
    const originalGetUserMedia = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await originalGetUserMedia(constraints);
      tracks.push(...stream.getTracks());
      return stream;
    };
    return tracks;
  });
  const getTrackStates = () =>
    tracksHandle.evaluate((tracks) => tracks.map((track) => track.readyState));
  await invokeAudioRecorder(phone, "startRecording", RECORDER_OPTIONS);
  expect(await getTrackStates()).toEqual(["live"]);
  await (await page.context().newPage()).goto(page.url());
  await page.getByText("This phone is open in another tab now.").waitFor();
  await expect.poll(getTrackStates).toEqual(["ended"]);
  expect(phone.errors).toEqual([]);
});

it("shows an error and deselects the sample sentence if the browser cannot play it", async () => {
  const phone = await openPhone();
  await phone.page.route("**/*.ogg", (route) => route.fulfill({ body: "of another kind" }));
  const sentence = phone.page.getByRole("button", { name: "Where is the station?" });
  await sentence.click();
  await invokeAudioRecorder(phone, "startRecording", RECORDER_OPTIONS);
  await phone.page.getByText("This browser cannot play the sentence.").waitFor();
  expect(await sentence.getAttribute("aria-pressed")).toBe("false");
  expect(phone.errors).toEqual([]);
});

it("records the selected sample sentence instead of microphone input, then switches back to the microphone", async () => {
  const phone = await openPhone();
  const microphoneSwitch = phone.page.getByRole("switch", { name: "Hears you" });
  await phone.page.getByText("Where is the station?").click();
  expect(await microphoneSwitch.getAttribute("aria-checked")).toBe("false");
  const startResult = await invokeAudioRecorder(phone, "startRecording", RECORDER_OPTIONS);
  expect(startResult.data?.device_name).toBe("Built-in microphone");
  const playbackIndicator = phone.page.locator(".sentence[aria-pressed=true] i");
  await playbackIndicator.waitFor();
  await playbackIndicator.waitFor({ state: "detached" });
  const { data } = await invokeAudioRecorder(phone, "stopRecording");
  const samples = decodeOpus(data?.oggFilePath ?? "");
  expect(samples.length).toBeGreaterThan(16_000);
  expect(Math.max(...samples)).toBeGreaterThan(5000);
  await expect.poll(() => microphoneSwitch.getAttribute("aria-checked")).toBe("true");
});
