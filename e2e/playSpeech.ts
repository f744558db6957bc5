import { synthesizeSpeechFile } from "../phone/testing/speech";
import type { PhoneInBrowser } from "./PhoneInBrowser";

/**
 * Turns off the computer's microphone for tests that play speech, because the browser's fake
 * microphone beeps.
 */
export const COMPUTER_MICROPHONE_OFF = { computerMicrophone: false };

/**
 * Plays a sentence into the phone's microphone as soon as an app records. Resolves when the
 * sentence has ended.
 */
export async function playSpeech(phone: PhoneInBrowser, text: string): Promise<void> {
  const url = `data:audio/wav;base64,${synthesizeSpeechFile(text).toString("base64")}`;
  await phone.page.evaluate(async (url) => {
    for (;;) {
      const state = await window.phone.storage.get("voiceRecorderState");
      const { status, audioId } = (state ?? {}) as { status?: string; audioId?: string };
      // Check the microphone, too, because the stored status may still be that of the previous
      // recording.
      const isMicrophoneOpen = document.querySelector('.levels[data-on="true"]') !== null;
      if (status === "recording" && audioId && isMicrophoneOpen) break;
      await new Promise(requestAnimationFrame);
    }
    await window.phone.microphone.play(url);
  }, url);
}
