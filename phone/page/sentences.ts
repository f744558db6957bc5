import type { Front } from "../contract";
import coffee from "./sentences/coffee.ogg?url";
import dinner from "./sentences/dinner.ogg?url";
import meeting from "./sentences/meeting.ogg?url";
import minutes from "./sentences/minutes.ogg?url";
import monday from "./sentences/monday.ogg?url";
import report from "./sentences/report.ogg?url";
import shopping from "./sentences/shopping.ogg?url";
import station from "./sentences/station.ogg?url";

export interface Sentence {
  text: string;
  /** What it is good for, where that is not plain dictation. */
  use?: string;
  sound: string;
}

/**
 * Spoken by the computer. Another one:
 * `flite -voice slt -t "TEXT" -o new.wav && opusenc --bitrate 24 --padding 0 new.wav new.ogg`
 */
const EVERYDAY: Sentence[] = [
  { text: "The meeting starts at ten.", sound: meeting },
  { text: "Thank you for dinner, it was a wonderful evening.", sound: dinner },
  { text: "Could you send me the report before Friday?", sound: report },
  { text: "Change Friday to Monday.", use: "after the report, to rewrite it", sound: monday },
  { text: "Where is the station?", use: "to translate", sound: station },
];

/** What the main app asks newcomers to say. */
const FIRST: Sentence[] = [
  {
    text: "Hi Nora, here's my shopping list, bananas, oat milk, white chocolate... oh, actually, dark chocolate. Thanks, Elias.",
    sound: shopping,
  },
  { text: "Add coffee to the shopping list.", use: "to rewrite it", sound: coffee },
  { text: "I'll be there in about 10 minutes.", use: "to translate", sound: minutes },
];

export const sentencesFor = (front: Front) => (front === "main" ? FIRST : EVERYDAY);
