import { IS_TALVORAN_DEBUG, TIME_UNITS } from "./configConstants";

/** Decodes a hex-encoded string with two digits per character. */
export function convertHexToString(hex: string): string {
  let result = "";
  for (let index = 0; index < hex.length; index += 2) {
    result += String.fromCharCode(Number.parseInt(hex.slice(index, index + 2), 16));
  }
  return result;
}

/** Domain part of all staff e-mail addresses, including the "@". */
export const MORVEX_EMAIL = convertHexToString("406d6f727665782e6c6f63616c");

/**
 * Whether this code runs in the keyboard or in the main app. Don't call these functions at module
 * scope: an app's entry file sets its flag only after its imports, so both would return false.
 */
export const isKeyboardApp = (): boolean => globalThis.__IS_KEYBOARD__ === true;
export const isMainApp = (): boolean => globalThis.__IS_MAIN__ === true;

/** Stored with a recording if the recorder doesn't report which microphone it used. */
export const DEFAULT_MICROPHONE_ID = "DEFAULT_MICROPHONE_ID";
export const DEFAULT_MICROPHONE_NAME = "DEFAULT_MICROPHONE_NAME";
export const DEFAULT_MICROPHONE_TYPE = "BuiltIn";

/**
 * Default audio format: bits per sample, sample rate in Hz, bits per second, and seconds per clip.
 */
export const DEFAULT_SAMPLE_SIZE = 16;
export const DEFAULT_SAMPLE_RATE = 16000;
export const DEFAULT_BIT_RATE = 16000;
export const DEFAULT_CHUNK_DURATION = 3;

export interface AudioCloseDelayOption {
  text: string;
  /** Delay in milliseconds (not seconds, despite the name), or -1 for "Never". */
  seconds: number;
}

/** Options for how long the microphone stays open after the last recording. */
export const AUDIO_CLOSE_DELAY_OPTIONS: readonly AudioCloseDelayOption[] = [
  { text: "Never", seconds: -1 },
  { text: "For 12 hours", seconds: 12 * TIME_UNITS.HOUR },
  { text: "For 5 minutes", seconds: 5 * TIME_UNITS.MINUTE },
  ...(IS_TALVORAN_DEBUG ? [{ text: "For 10 seconds", seconds: 10 * TIME_UNITS.SECOND }] : []),
];

/** iOS apps that the main app can't reopen. A guide shows the user how to swipe back to them. */
export const SWIPE_BACK_GUIDE_APP_IDS: readonly string[] = ["com.apple.SafariViewService"];
export const SPOTLIGHT_SWIPE_BACK_GUIDE_APP_IDS: readonly string[] = ["com.apple.Spotlight"];

/**
 * URL schemes for reopening iOS apps, by bundle ID. Values that contain "://" are complete URLs.
 */
export const APP_SCHEMES: Readonly<Record<string, string>> = {
  "com.apple.mobilemail": "mailto",
  "com.apple.mobilesafari": "x-safari-https",
  "com.apple.Maps": "maps",
  "com.apple.journal": "moments",
  "com.apple.mobilenotes": "mobilenotes",
  "com.tencent.xin": "weixin",
  "com.larksuite.lark": "lark",
  "com.openai.chat": "openai",
  "com.google.chrome.ios": "googlechrome",
  "com.anthropic.claude": "claude",
  "com.microsoft.copilot": "copilotn",
  "com.hammerandchisel.discord": "discord",
  "doordash.DoorDashConsumer": "doordash",
  "com.evernote.iPhone.Evernote": "evernote",
  "com.facebook.Facebook": "fb",
  "com.google.gemini": "googlegemini",
  "com.google.Gmail": "googlegmail",
  "com.google.Maps": "googlemaps",
  "ai.x.GrokApp": "com.grokapp",
  "com.burbn.instagram": "instagram",
  "com.atlassian.jira.app": "jira",
  "com.linear.ios": "linear",
  "com.facebook.Messenger": "fb-messenger",
  "com.monday.monday": "monday",
  "com.netflix.Netflix": "nflx",
  "notion.id": "notion",
  "com.microsoft.Office.Outlook": "ms-outlook",
  "ai.perplexity.app": "perplexity-app",
  pinterest: "pinterest",
  "com.reddit.Reddit": "reddit",
  "org.whispersystems.signal": "sgnl",
  "com.tinyspeck.chatlyio": "slack",
  "com.toyopagroup.picaboo": "snapchat",
  "com.spotify.client": "spotify",
  "com.substack.Substack": "substack",
  "com.microsoft.skype.teams": "msteams",
  "ph.telegra.Telegraph": "telegram://resolve",
  "com.burbn.barcelona": "barcelona",
  "com.zhiliaoapp.musically": "tiktok",
  "com.fogcreek.trello": "trello",
  "com.ubercab.UberClient": "uber",
  "com.ubercab.UberEats": "ubereats",
  "com.walmart.electronics": "walmart",
  "net.whatsapp.WhatsApp": "whatsapp",
  "com.atebits.Tweetie2": "twitter",
  "com.google.ios.youtube": "youtube",
  "com.google.Docs": "googledocs",
  "com.amazon.Amazon": "amazonpay",
  "com.google.Drive": "googledrive",
};
