import type { ForegroundApp } from "../contract";
import coffee from "./sentences/coffee.ogg?url";
import dinner from "./sentences/dinner.ogg?url";
import meeting from "./sentences/meeting.ogg?url";
import minutes from "./sentences/minutes.ogg?url";
import monday from "./sentences/monday.ogg?url";
import report from "./sentences/report.ogg?url";
import shopping from "./sentences/shopping.ogg?url";
import station from "./sentences/station.ogg?url";

export interface SampleSentence {
  text: string;
  /** What the user can try with this sentence. Undefined for plain dictation. */
  purpose?: string;
  audioUrl: string;
}

/**
 * Sample sentences with synthesized speech. This command creates a new audio file:
 *
 * `flite -voice slt -t "TEXT" -o new.wav && opusenc --bitrate 24 --padding 0 new.wav new.ogg`
 */
const GENERAL_SENTENCES: SampleSentence[] = [
  { text: "The meeting starts at ten.", audioUrl: meeting },
  { text: "Thank you for dinner, it was a wonderful evening.", audioUrl: dinner },
  { text: "Could you send me the report before Friday?", audioUrl: report },
  {
    text: "Change Friday to Monday.",
    purpose: "edits the sentence above by voice",
    audioUrl: monday,
  },
  { text: "Where is the station?", purpose: "for Translate mode", audioUrl: station },
];

/** The sentences that the onboarding asks new users to say. */
const ONBOARDING_SENTENCES: SampleSentence[] = [
  {
    text: "Hi Nora, here's my shopping list, bananas, oat milk, white chocolate... oh, actually, dark chocolate. Thanks, Elias.",
    audioUrl: shopping,
  },
  {
    text: "Add coffee to the shopping list.",
    purpose: "edits the shopping list by voice",
    audioUrl: coffee,
  },
  { text: "I'll be there in about 10 minutes.", purpose: "for Translate mode", audioUrl: minutes },
];

export const getSampleSentences = (app: ForegroundApp) =>
  app === "main" ? ONBOARDING_SENTENCES : GENERAL_SENTENCES;
