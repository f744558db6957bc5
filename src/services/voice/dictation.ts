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

/**
 * The state of the current dictation, from the tap on the voice button to the transcript. There is
 * only one dictation at a time.
 */
export interface Dictation extends VoiceRecorderStateRecord {
  /**
   * Identifies the dictation. Created when the user taps the voice button. Every event contains
   * this ID, so that late events from a previous dictation can be ignored.
   */
  audioId: string;
  /**
   * The text field that receives the transcript. Not published to the other app (keyboard or main
   * app).
   */
  field?: KeyboardInputContext;
  /**
   * True if the dictation runs in the other app (keyboard or main app) and this app only displays
   * it.
   */
  isRemote?: boolean;
}

/** Describes how an event changes the dictation's state. */
interface DictationTransition {
  /** The statuses in which the event is accepted. In any other status, it is ignored. */
  from: readonly VoiceRecorderStatusEnum[];
  /** The new status. By default, the status doesn't change. */
  to?: VoiceRecorderStatusEnum;
  /**
   * The fields that keep their values. "identity" stands for the audio ID, the mode and the text
   * field. By default, all fields are preserved.
   */
  preserves?: "identity" | "nothing";
}

/**
 * A transition that ends the dictation. The voice recorder service then stops its timers and the
 * recorder, and discards unsent messages.
 */
interface FinalDictationTransition extends DictationTransition {
  to: VoiceRecorderStatusEnum;
  /** Whether the status automatically returns to idle after a few seconds. */
  autoResets?: boolean;
  /**
   * The new status of the history row, or null for a silent recording. By default, the row isn't
   * changed.
   */
  historyStatus?: VoiceHistoryStatus | null;
}

type Statuses = readonly VoiceRecorderStatusEnum[];
/** The statuses in which there is a recording but no transcript yet. */
const RECORDED_STATUSES: Statuses = [RECORDING, PROCESSING];
const ACTIVE_STATUSES: Statuses = [STARTING, ...RECORDED_STATUSES];
const FINAL_STATUSES: Statuses = [SUCCESS, ERROR];
const INACTIVE_STATUSES: Statuses = [IDLE, ...FINAL_STATUSES];

const PROGRESS_TRANSITIONS = {
  requested: { from: INACTIVE_STATUSES, to: STARTING, preserves: "nothing" },
  /** The keyboard has identified the text field that will receive the transcript. */
  fieldIdentified: { from: [STARTING] },
  recordingStarted: { from: [STARTING], to: RECORDING },
  /** New audio levels have arrived, or the recording is about to reach its maximum length. */
  recordingUpdated: { from: [RECORDING] },
  recordingStopped: { from: [RECORDING], to: PROCESSING },
  /**
   * The server has reported its progress, or the app has found out why the recording was
   * interrupted.
   */
  processingUpdated: { from: [PROCESSING] },
  /** The host app's text field has turned into a password field. */
  passwordFieldDetected: { from: [...ACTIVE_STATUSES, ...FINAL_STATUSES] },
  /** The transcript has arrived after an error was displayed. Tapping "Retry" inserts it. */
  lateTextReceived: { from: [ERROR] },
  retried: { from: [ERROR], to: PROCESSING, preserves: "identity" },
  reset: { from: FINAL_STATUSES, to: IDLE, preserves: "identity" },
  /** The other app (keyboard or main app) has published the state of its dictation. */
  remoteStateReceived: { from: INACTIVE_STATUSES, preserves: "nothing" },
} as const satisfies Record<string, DictationTransition>;

const FINAL_TRANSITIONS = {
  startFailed: { from: [STARTING], to: ERROR, preserves: "nothing", autoResets: true },
  /** The dictation has ended without a result, for example because the keyboard was hidden. */
  discarded: {
    from: [...ACTIVE_STATUSES, ...FINAL_STATUSES],
    to: IDLE,
    preserves: "nothing",
  },
  cancelled: {
    from: RECORDED_STATUSES,
    to: IDLE,
    preserves: "nothing",
    historyStatus: "dismissed",
  },
  /** The user has started another dictation before the transcript arrived. */
  superseded: { from: [PROCESSING], to: IDLE, preserves: "nothing", historyStatus: "error" },
  /** The recorder has failed before there was enough audio to send. */
  recordingFailed: { from: ACTIVE_STATUSES, to: ERROR, preserves: "nothing", autoResets: true },
  silenceDetected: {
    from: RECORDED_STATUSES,
    to: ERROR,
    preserves: "identity",
    autoResets: true,
    historyStatus: null,
  },
  /** There is a recording but no transcript. The user can upload the recording again. */
  failed: { from: RECORDED_STATUSES, to: ERROR, preserves: "identity", historyStatus: "error" },
  /** There is a recording but no transcript, and uploading the recording again would fail, too. */
  failedPermanently: {
    from: RECORDED_STATUSES,
    to: ERROR,
    preserves: "identity",
    autoResets: true,
    historyStatus: "error",
  },
  /** After a failure, the recording turned out to be too short to be uploaded again. */
  failedWithoutRecording: { from: [ERROR], to: ERROR, preserves: "nothing", autoResets: true },
  textReceived: {
    from: RECORDED_STATUSES,
    to: SUCCESS,
    preserves: "identity",
    autoResets: true,
    historyStatus: "transcript",
  },
  /** The host app's text field didn't accept the transcript. Tapping "Retry" inserts it again. */
  insertionFailed: { from: [SUCCESS, IDLE], to: ERROR, preserves: "identity" },
  insertionRetried: { from: [ERROR], to: SUCCESS, preserves: "identity", autoResets: true },
} as const satisfies Record<string, FinalDictationTransition>;

const TRANSITIONS = { ...PROGRESS_TRANSITIONS, ...FINAL_TRANSITIONS };

export type DictationEvent = keyof typeof TRANSITIONS;
export type FinalDictationEvent = keyof typeof FINAL_TRANSITIONS;
export type DictationChange = Partial<Omit<Dictation, "audioId">>;

export const getFinalTransition = (event: FinalDictationEvent): FinalDictationTransition =>
  FINAL_TRANSITIONS[event];

export const NO_DICTATION: Dictation = { timestamp: 0, status: IDLE, audioId: "" };

/** Returns the state after the event, or null if the event must be ignored. */
function getNextState(
  current: Dictation,
  event: DictationEvent,
  audioId: string,
  change: DictationChange,
): Omit<Dictation, "timestamp"> | null {
  const { from, to = current.status, preserves }: DictationTransition = TRANSITIONS[event];
  const isNewDictation = event === "requested" || event === "remoteStateReceived";
  const isExpected =
    from.includes(current.status) && (isNewDictation || audioId === current.audioId);
  // A dictation in the other app (keyboard or main app) can be replaced at any time, because this
  // app only displays it.
  const replacesRemote = isNewDictation && current.isRemote;
  if (!isExpected && !replacesRemote) return null;
  return {
    refinedText: "",
    ...(preserves ? getPreservedFields(current, event) : current),
    status: to,
    ...change,
    audioId: isNewDictation || preserves !== "nothing" ? audioId : "",
  };
}

/** Returns the fields that a transition preserves, apart from the audio ID. */
function getPreservedFields(
  { sessionMode, field, isRemote }: Dictation,
  event: DictationEvent,
): DictationChange {
  const { preserves }: DictationTransition = TRANSITIONS[event];
  if (preserves === "identity") return { sessionMode, field, isRemote };
  if (event === "requested") return {};
  // Keep the text field, because the other app (keyboard or main app) doesn't publish it.
  return event === "remoteStateReceived" ? { isRemote, field } : { isRemote };
}

export const useDictation = create<Dictation>()(() => NO_DICTATION);

/** Applies an event to the dictation with this ID. Returns false if the event was ignored. */
export function dispatchDictation(
  event: DictationEvent,
  audioId: string,
  change: DictationChange = {},
): boolean {
  const nextState = getNextState(useDictation.getState(), event, audioId, change);
  const timestamp = change.timestamp ?? Date.now();
  if (nextState) useDictation.setState({ ...nextState, timestamp }, true);
  return nextState !== null;
}

/** Starts a dictation and returns its audio ID, or null while another one is active. */
export function beginDictation(
  sessionMode?: VoiceSessionModeEnum,
  isRemote?: boolean,
): string | null {
  const audioId = uuidV4();
  const change = { sessionMode, isRemote, userStartTime: Date.now() };
  return dispatchDictation("requested", audioId, change) ? audioId : null;
}

export const isDictationActive = (
  { status }: Pick<Dictation, "status"> = useDictation.getState(),
) => ACTIVE_STATUSES.includes(status);

/**
 * Returns whether a dictation is active. If `mode` is given, only a dictation in this mode counts.
 */
export const useIsDictationActive = (mode?: VoiceSessionModeEnum): boolean =>
  useDictation(
    (dictation) => isDictationActive(dictation) && (!mode || dictation.sessionMode === mode),
  );
