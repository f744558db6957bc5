import dinner from "./sentences/dinner.ogg?url";
import late from "./sentences/late.ogg?url";
import monday from "./sentences/monday.ogg?url";
import report from "./sentences/report.ogg?url";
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
export const SENTENCES: Sentence[] = [
  { text: "I will be ten minutes late for the meeting.", sound: late },
  { text: "Thank you for dinner, it was a wonderful evening.", sound: dinner },
  { text: "Could you send me the report before Friday?", sound: report },
  { text: "Change Friday to Monday.", use: "after the report, to rewrite it", sound: monday },
  { text: "Where is the station?", use: "to translate", sound: station },
];
