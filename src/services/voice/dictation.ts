import { create } from "zustand";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import {
  VoiceRecorderStatusEnum,
  type VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { uuidV4 } from "../../foundation/uuid";
import type { VoiceHistoryStatus } from "../history/VoiceHistoryModel";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

/** The one dictation that there can be, from the tap to the text. */
export interface Dictation extends VoiceRecorderStateRecord {
  /** Given at the tap: whatever comes late names the dictation that it is about. */
  audioId: string;
  /** Where its words go, which no other app needs to know. */
  field?: KeyboardInputContext;
  /** The other app's, which this one only shows. */
  isTold?: boolean;
}

interface Step {
  /** In every other state it comes too late, and changes nothing. */
  from: readonly VoiceRecorderStatusEnum[];
  to?: VoiceRecorderStatusEnum;
  /** What is left of the dictation; all of it unless something else is said. */
  keeps?: "name" | "nothing";
}

interface Ending extends Step {
  to: VoiceRecorderStatusEnum;
  /** At rest again after a while, not only when the user does something. */
  rests?: boolean;
  /** What its row in the history says; null stands for silence. */
  row?: VoiceHistoryStatus | null;
}

type Stage = "none" | "beginning" | "sound" | "outcome";

/** What there is of a dictation in each state; most steps ask for that alone. */
const STAGES: Record<VoiceRecorderStatusEnum, Stage> = {
  [IDLE]: "none",
  [STARTING]: "beginning",
  [RECORDING]: "sound",
  [PROCESSING]: "sound",
  [SUCCESS]: "outcome",
  [ERROR]: "outcome",
};
const statesWith = (stage: Stage) =>
  Object.values(VoiceRecorderStatusEnum).filter((status) => STAGES[status] === stage);

const WITH_SOUND = statesWith("sound");
const UNDER_WAY = [...statesWith("beginning"), ...WITH_SOUND];
const WITH_OUTCOME = statesWith("outcome");
const AT_REST = [...statesWith("none"), ...WITH_OUTCOME];

/** The way of a dictation as long as it goes on. */
const ROAD = {
  asked: { from: AT_REST, to: STARTING, keeps: "nothing" },
  /** It is known where the words will go. */
  placed: { from: [STARTING] },
  /** The microphone is open, and the phone writes down what it hears. */
  heard: { from: [STARTING], to: RECORDING },
  /** How loud it is, and that the time is nearly over. */
  listened: { from: [RECORDING] },
  stopped: { from: [RECORDING], to: PROCESSING },
  /** What the server does, or why the recording has ended by itself. */
  awaited: { from: [PROCESSING] },
  /** Its field has become a password field. */
  protected: { from: [...UNDER_WAY, ...WITH_OUTCOME] },
  /** Its text has come after all, and is there for whoever asks once more. */
  answered: { from: [ERROR] },
  /** The user asks once more for its text. */
  retried: { from: [ERROR], to: PROCESSING, keeps: "name" },
  rested: { from: WITH_OUTCOME, to: IDLE, keeps: "name" },
  /** The other app has written what it does. */
  told: { from: AT_REST, keeps: "nothing" },
} as const satisfies Record<string, Step>;

/**
 * Every way in which a dictation ends. Whichever it is, clocks, socket and recorder
 * come to rest with it; a slip of the finger leaves neither row nor sound.
 */
const ENDINGS = {
  /** Nothing can be recorded here and now. */
  refused: { from: [STARTING], to: ERROR, keeps: "nothing", rests: true },
  /** Nobody wants it any more, its keyboard has gone, or it was a slip of the finger. */
  dropped: { from: [...UNDER_WAY, ...WITH_OUTCOME], to: IDLE, keeps: "nothing" },
  cancelled: { from: WITH_SOUND, to: IDLE, keeps: "nothing", row: "dismissed" },
  /** The next one begins, and its text would find nobody any more. */
  overtaken: { from: [PROCESSING], to: IDLE, keeps: "nothing", row: "error" },
  /** The recorder has brought nothing that could be sent. */
  broken: { from: UNDER_WAY, to: ERROR, keeps: "nothing", rests: true },
  silent: { from: WITH_SOUND, to: ERROR, keeps: "name", rests: true, row: null },
  /** There is a recording and no text: the user may send it again. */
  failed: { from: WITH_SOUND, to: ERROR, keeps: "name", row: "error" },
  /** As it is, it would fail again. */
  rejected: { from: WITH_SOUND, to: ERROR, keeps: "name", rests: true, row: "error" },
  /** Refused before there was a word that could be sent again. */
  refusedEarly: { from: [ERROR], to: ERROR, keeps: "nothing", rests: true },
  written: { from: WITH_SOUND, to: SUCCESS, keeps: "name", rests: true, row: "transcript" },
  /** The field did not take the text, which is still there. */
  unwritten: { from: [SUCCESS, IDLE], to: ERROR, keeps: "name" },
  writtenAgain: { from: [ERROR], to: SUCCESS, keeps: "name", rests: true },
} as const satisfies Record<string, Ending>;

const STEPS = { ...ROAD, ...ENDINGS };

export type StepName = keyof typeof STEPS;
export type EndingName = keyof typeof ENDINGS;
export type DictationChange = Partial<Omit<Dictation, "audioId">>;

export const endingOf = (name: EndingName): Ending => ENDINGS[name];

export const NO_DICTATION: Dictation = { timestamp: 0, status: IDLE, audioId: "" };

/** What has become of the dictation, or null when the step is none of its own. */
export function next(
  now: Dictation,
  name: StepName,
  audioId: string,
  change: DictationChange = {},
): Omit<Dictation, "timestamp"> | null {
  const { from, to = now.status, keeps }: Step = STEPS[name];
  const isNew = name === "asked" || name === "told";
  const isDue = from.includes(now.status) && (isNew || audioId === now.audioId);
  // What the other app does gives way to its next news, and to a dictation of one's own.
  if (!isDue && !(isNew && now.isTold)) return null;
  const { sessionMode, field, isTold } = now;
  const kept = {
    all: now,
    name: { sessionMode, field, isTold },
    // The other app does not know where the words go.
    nothing: name === "asked" ? {} : { isTold, ...(name === "told" && { field }) },
  };
  const isNamed = isNew || keeps !== "nothing";
  return {
    refinedText: "",
    ...kept[keeps ?? "all"],
    status: to,
    ...change,
    audioId: isNamed ? audioId : "",
  };
}

export const useDictation = create<Dictation>()(() => NO_DICTATION);

/** Tells what has happened to the dictation of that name. False when it no longer matters. */
export function dictate(name: StepName, audioId: string, change?: DictationChange): boolean {
  const changed = next(useDictation.getState(), name, audioId, change);
  const timestamp = change?.timestamp ?? Date.now();
  if (changed) useDictation.setState({ ...changed, timestamp }, true);
  return changed !== null;
}

/** A new dictation's name, or null while another one is under way. */
export function ask(sessionMode?: VoiceSessionModeEnum, isTold?: boolean): string | null {
  const audioId = uuidV4();
  const change = { sessionMode, isTold, userStartTime: Date.now() };
  return dictate("asked", audioId, change) ? audioId : null;
}

export const isUnderWay = ({ status }: Pick<Dictation, "status"> = useDictation.getState()) =>
  UNDER_WAY.includes(status);

/** With a mode only while that is what it is for. */
export const useIsUnderWay = (mode?: VoiceSessionModeEnum): boolean =>
  useDictation((now) => isUnderWay(now) && (!mode || now.sessionMode === mode));
