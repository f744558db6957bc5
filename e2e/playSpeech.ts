import { synthesizeSpeechFile } from "../phone/testing/speech";
import type { PhoneInBrowser } from "./PhoneInBrowser";

/** For a phone that is spoken to: the browser's own test microphone beeps. */
export const SILENT_MICROPHONE = { computerMicrophone: false };

/** Speaks as soon as an app listens; resolves when everything has been said. */
export async function playSpeech(phone: PhoneInBrowser, text: string): Promise<void> {
  const url = `data:audio/wav;base64,${synthesizeSpeechFile(text).toString("base64")}`;
  await phone.page.evaluate(async (url) => {
    for (;;) {
      const state = await window.phone.storage.get("voiceRecorderState");
      // One that is given up before it has a name may still be closing the microphone.
      const { status, audioId } = (state ?? {}) as { status?: string; audioId?: string };
      // The screen shows a recording at once; the microphone is open a little later.
      const isMicrophoneOpen = document.querySelector('.levels[data-on="true"]') !== null;
      if (status === "recording" && audioId && isMicrophoneOpen) break;
      await new Promise(requestAnimationFrame);
    }
    await window.phone.microphone.play(url);
  }, url);
}
