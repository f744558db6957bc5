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
  isRemote?: boolean;
}

interface Step {
  /** In every other state it comes too late, and changes nothing. */
  from: readonly VoiceRecorderStatusEnum[];
  to?: VoiceRecorderStatusEnum;
  /** What is left of the dictation; all of it unless something else is said. */
  preserves?: "name" | "nothing";
}

interface Ending extends Step {
  to: VoiceRecorderStatusEnum;
  /** At rest again after a while, not only when the user does something. */
  autoResets?: boolean;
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
const INACTIVE = [...statesWith("none"), ...WITH_OUTCOME];

/** The way of a dictation as long as it goes on. */
const PROGRESS = {
  asked: { from: INACTIVE, to: STARTING, preserves: "nothing" },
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
  retried: { from: [ERROR], to: PROCESSING, preserves: "name" },
  rested: { from: WITH_OUTCOME, to: IDLE, preserves: "name" },
  /** The other app has written what it does. */
  told: { from: INACTIVE, preserves: "nothing" },
} as const satisfies Record<string, Step>;

/**
 * Every way in which a dictation ends. Whichever it is, clocks, socket and recorder
 * come to rest with it; a slip of the finger leaves neither row nor sound.
 */
const ENDINGS = {
  /** Nothing can be recorded here and now. */
  refused: { from: [STARTING], to: ERROR, preserves: "nothing", autoResets: true },
  /** Nobody wants it any more, its keyboard has gone, or it was a slip of the finger. */
  dropped: { from: [...UNDER_WAY, ...WITH_OUTCOME], to: IDLE, preserves: "nothing" },
  cancelled: { from: WITH_SOUND, to: IDLE, preserves: "nothing", row: "dismissed" },
  /** The next one begins, and its text would find nobody any more. */
  overtaken: { from: [PROCESSING], to: IDLE, preserves: "nothing", row: "error" },
  /** The recorder has brought nothing that could be sent. */
  broken: { from: UNDER_WAY, to: ERROR, preserves: "nothing", autoResets: true },
  silent: { from: WITH_SOUND, to: ERROR, preserves: "name", autoResets: true, row: null },
  /** There is a recording and no text: the user may send it again. */
  failed: { from: WITH_SOUND, to: ERROR, preserves: "name", row: "error" },
  /** As it is, it would fail again. */
  rejected: { from: WITH_SOUND, to: ERROR, preserves: "name", autoResets: true, row: "error" },
  /** Refused before there was a word that could be sent again. */
  refusedEarly: { from: [ERROR], to: ERROR, preserves: "nothing", autoResets: true },
  written: {
    from: WITH_SOUND,
    to: SUCCESS,
    preserves: "name",
    autoResets: true,
    row: "transcript",
  },
  /** The field did not take the text, which is still there. */
  unwritten: { from: [SUCCESS, IDLE], to: ERROR, preserves: "name" },
  writtenAgain: { from: [ERROR], to: SUCCESS, preserves: "name", autoResets: true },
} as const satisfies Record<string, Ending>;

const STEPS = { ...PROGRESS, ...ENDINGS };

export type DictationEvent = keyof typeof STEPS;
export type EndingName = keyof typeof ENDINGS;
export type DictationChange = Partial<Omit<Dictation, "audioId">>;

export const endingOf = (name: EndingName): Ending => ENDINGS[name];

export const NO_DICTATION: Dictation = { timestamp: 0, status: IDLE, audioId: "" };

/** What has become of the dictation, or null when the step is none of its own. */
export function next(
  now: Dictation,
  name: DictationEvent,
  audioId: string,
  change: DictationChange = {},
): Omit<Dictation, "timestamp"> | null {
  const { from, to = now.status, preserves }: Step = STEPS[name];
  const isNew = name === "asked" || name === "told";
  const isDue = from.includes(now.status) && (isNew || audioId === now.audioId);
  // What the other app does gives way to its next news, and to a dictation of one's own.
  if (!isDue && !(isNew && now.isRemote)) return null;
  const { sessionMode, field, isRemote } = now;
  const kept = {
    all: now,
    name: { sessionMode, field, isRemote },
    // The other app does not know where the words go.
    nothing: name === "asked" ? {} : { isRemote, ...(name === "told" && { field }) },
  };
  const isNamed = isNew || preserves !== "nothing";
  return {
    refinedText: "",
    ...kept[preserves ?? "all"],
    status: to,
    ...change,
    audioId: isNamed ? audioId : "",
  };
}

export const useDictation = create<Dictation>()(() => NO_DICTATION);

/** Tells what has happened to the dictation of that name. False when it no longer matters. */
export function dispatchDictation(
  name: DictationEvent,
  audioId: string,
  change?: DictationChange,
): boolean {
  const changed = next(useDictation.getState(), name, audioId, change);
  const timestamp = change?.timestamp ?? Date.now();
  if (changed) useDictation.setState({ ...changed, timestamp }, true);
  return changed !== null;
}

/** A new dictation's name, or null while another one is under way. */
export function beginDictation(
  sessionMode?: VoiceSessionModeEnum,
  isTold?: boolean,
): string | null {
  const audioId = uuidV4();
  const change = { sessionMode, isTold, userStartTime: Date.now() };
  return dispatchDictation("asked", audioId, change) ? audioId : null;
}

export const isDictationActive = (
  { status }: Pick<Dictation, "status"> = useDictation.getState(),
) => UNDER_WAY.includes(status);

/** With a mode only while that is what it is for. */
export const useIsDictationActive = (mode?: VoiceSessionModeEnum): boolean =>
  useDictation((now) => isDictationActive(now) && (!mode || now.sessionMode === mode));
