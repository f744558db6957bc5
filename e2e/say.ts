import { speechFile } from "../phone/testing/speech";
import type { PhoneInBrowser } from "./PhoneInBrowser";

/** For a phone that is spoken to: the browser's own test microphone beeps. */
export const SILENT_ROOM = { computerMicrophone: false };

/** Speaks as soon as an app listens; resolves when everything has been said. */
export async function say(phone: PhoneInBrowser, text: string): Promise<void> {
  const url = `data:audio/wav;base64,${speechFile(text).toString("base64")}`;
  await phone.page.evaluate(async (url) => {
    for (;;) {
      const state = await window.phone.storage.get("microphoneRecorderState");
      if ((state as { status?: string } | null)?.status === "recording") break;
      await new Promise(requestAnimationFrame);
    }
    await window.phone.microphone.play(url);
  }, url);
}
