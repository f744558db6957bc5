import { expect, it } from "vitest";
import { RECORDER_OPTIONS } from "../phone/testing/recorderOptions";
import { decodeOpus } from "../phone/testing/speech";
import type { PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { callRecorder } from "./recorder";

/** How tall the bars in the drawer get within a second and a half, in pixels. */
const tallestBar = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    let tallest = 0;
    for (const end = performance.now() + 1500; performance.now() < end; ) {
      for (const bar of document.querySelectorAll(".levels i")) {
        tallest = Math.max(tallest, bar.getBoundingClientRect().height);
      }
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    return tallest;
  });

it("hears the computer's microphone, and the level bars move", async () => {
  const phone = await openPhone();
  expect(await tallestBar(phone)).toBeLessThan(4);
  const { code, data } = await callRecorder(phone, "startRecording", RECORDER_OPTIONS);
  // The browser's own test microphone beeps every second.
  expect([code, data?.device_name]).toEqual([0, expect.stringContaining("Fake")]);
  expect(await tallestBar(phone)).toBeGreaterThan(10);
  const stopped = await callRecorder(phone, "stopRecording");
  const sound = decodeOpus(stopped.data?.oggFilePath ?? "");
  expect(sound).toHaveLength(Number(stopped.data?.audio_time) * 16_000);
  expect(Math.max(...sound)).toBeGreaterThan(1000);
  expect(await tallestBar(phone)).toBeLessThan(4);
  expect(phone.errors).toEqual([]);
});

it("says why it hears nothing, and a sentence helps at once", async () => {
  const phone = await openPhone();
  // As an older Firefox does.
  await phone.page.evaluate(() => {
    AudioContext.prototype.createMediaStreamSource = () => {
      throw new DOMException("", "NotSupportedError");
    };
  });
  const station = phone.page.getByText("Where is the station?");
  const place = await station.boundingBox();
  expect(await callRecorder(phone, "startRecording", RECORDER_OPTIONS)).toMatchObject({ code: 0 });
  await phone.page.getByText("This browser is too old to hear you.").waitFor();
  // Somebody may be about to tap it.
  expect(await station.boundingBox()).toEqual(place);
  await phone.page.evaluate(() => {
    const refuse = () => Promise.reject(new DOMException("", "NotAllowedError"));
    navigator.mediaDevices.getUserMedia = refuse;
  });
  const ownVoice = phone.page.getByRole("switch", { name: "Hears you" });
  await ownVoice.click();
  await phone.page.getByText("The browser doesn't let this page listen.").waitFor();
  expect(await ownVoice.getAttribute("aria-checked")).toBe("false");
  await station.click();
  expect(await tallestBar(phone)).toBeGreaterThan(10);
});

it("closes the computer's microphone when the phone is opened in another tab", async () => {
  const phone = await openPhone();
  const { page } = phone;
  const heard = await page.evaluateHandle(() => {
    const tracks: MediaStreamTrack[] = [];
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wish) => {
      const stream = await open(wish);
      tracks.push(...stream.getTracks());
      return stream;
    };
    return tracks;
  });
  const states = () => heard.evaluate((tracks) => tracks.map((track) => track.readyState));
  await callRecorder(phone, "startRecording", RECORDER_OPTIONS);
  expect(await states()).toEqual(["live"]);
  await (await page.context().newPage()).goto(page.url());
  await page.getByText("This phone is open in another tab now.").waitFor();
  await expect.poll(states).toEqual(["ended"]);
  expect(phone.errors).toEqual([]);
});

it("lets go of a sentence that the browser cannot play, and says so", async () => {
  const phone = await openPhone();
  await phone.page.route("**/*.ogg", (route) => route.fulfill({ body: "of another kind" }));
  const sentence = phone.page.getByRole("button", { name: "Where is the station?" });
  await sentence.click();
  await callRecorder(phone, "startRecording", RECORDER_OPTIONS);
  await phone.page.getByText("This browser cannot play the sentence.").waitFor();
  expect(await sentence.getAttribute("aria-pressed")).toBe("false");
  expect(phone.errors).toEqual([]);
});

it("says a chosen sentence as soon as an app records, then hears the room again", async () => {
  const phone = await openPhone();
  const ownVoice = phone.page.getByRole("switch", { name: "Hears you" });
  await phone.page.getByText("Where is the station?").click();
  expect(await ownVoice.getAttribute("aria-checked")).toBe("false");
  const started = await callRecorder(phone, "startRecording", RECORDER_OPTIONS);
  expect(started.data?.device_name).toBe("Built-in microphone");
  const playing = phone.page.locator(".sentence[aria-pressed=true] i");
  await playing.waitFor();
  await playing.waitFor({ state: "detached" });
  const { data } = await callRecorder(phone, "stopRecording");
  const sound = decodeOpus(data?.oggFilePath ?? "");
  expect(sound.length).toBeGreaterThan(16_000);
  expect(Math.max(...sound)).toBeGreaterThan(5000);
  await expect.poll(() => ownVoice.getAttribute("aria-checked")).toBe("true");
});
