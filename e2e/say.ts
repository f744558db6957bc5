import { speechFile } from "../phone/testing/speech";
import type { PhoneInBrowser } from "./PhoneInBrowser";

/** Speaks into the phone's microphone; resolves when everything has been said. */
export async function say(phone: PhoneInBrowser, text: string): Promise<void> {
  const url = `data:audio/wav;base64,${speechFile(text).toString("base64")}`;
  await phone.page.evaluate((url) => window.phone.microphone.play(url), url);
}
