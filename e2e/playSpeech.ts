import { synthesizeSpeechFile } from "../phone/testing/speech";
import type { PhoneInBrowser } from "./PhoneInBrowser";

/**
 * Settings for tests that play speech. The computer's microphone is off, because the browser's fake
 * one beeps.
 */
export const SILENT_MICROPHONE = { computerMicrophone: false };

/**
 * Plays a sentence into the phone's microphone as soon as an app records. Resolves when the
 * sentence has ended.
 */
export async function playSpeech(phone: PhoneInBrowser, text: string): Promise<void> {
  const url = `data:audio/wav;base64,${synthesizeSpeechFile(text).toString("base64")}`;
  await phone.page.evaluate(async (url) => {
    for (;;) {
      const state = await window.phone.storage.get("voiceRecorderState");
      // A recording without an `audioId` has been cancelled early, and may still be closing the
      // microphone.
      const { status, audioId } = (state ?? {}) as { status?: string; audioId?: string };
      // The stored status changes to "recording" shortly before the microphone is open.
      const isMicrophoneOpen = document.querySelector('.levels[data-on="true"]') !== null;
      if (status === "recording" && audioId && isMicrophoneOpen) break;
      await new Promise(requestAnimationFrame);
    }
    await window.phone.microphone.play(url);
  }, url);
}
