import { create, type StoreApi, type UseBoundStore } from "zustand";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import { type Dictation, dispatchDictation, isDictationActive, useDictation } from "./dictation";
import { isPasswordField } from "./keyboardInputContext";

const { IDLE, STARTING, RECORDING } = VoiceRecorderStatusEnum;

// 1. The state that this app displays

/**
 * Displays a dictation as recording as soon as the user taps, while the microphone is still being
 * opened.
 */
const toDisplayedState = (dictation: Dictation): Dictation =>
  dictation.status === STARTING ? { ...dictation, status: RECORDING } : dictation;

const displayedStateStore = create<VoiceRecorderStateRecord>()(() =>
  toDisplayedState(useDictation.getState()),
);

/** The dictation as the user interface displays it. Only `dispatchDictation` changes it. */
export const useVoiceRecorderState: UseBoundStore<
  Pick<StoreApi<VoiceRecorderStateRecord>, "getState" | "getInitialState" | "subscribe">
> = displayedStateStore;

useDictation.subscribe((current, previous) => {
  const displayedState = toDisplayedState(current);
  displayedStateStore.setState(displayedState, true);
  if (shouldPublish(current, previous)) enqueueState(toPublishedState(displayedState));
});

// 2. Publishing this app's dictation to the other app

const publishQueue = new TaskQueue();
const unpublishedStates: VoiceRecorderStateRecord[] = [];
let lastPublishedState: VoiceRecorderStateRecord | null = null;
let historyRowSaved: Promise<unknown> = Promise.resolve();

/**
 * Returns whether the other app needs this change. Audio levels change ten times a second, and only
 * on iOS does the other app display them.
 */
function shouldPublish(current: Dictation, previous: Dictation): boolean {
  const isLevelUpdate =
    current.status === previous.status && current.audioRipplesData !== previous.audioRipplesData;
  return !current.isRemote && (IS_IOS || !isLevelUpdate);
}

/**
 * Removes the field, which the other app doesn't need, and a dictated password, which must not be
 * stored.
 */
const toPublishedState = ({ field, isRemote, ...state }: Dictation): VoiceRecorderStateRecord =>
  field && isPasswordField(field) ? { ...state, refinedText: "" } : state;

/**
 * Adds a state to the queue. Storage can be slow: of several unpublished states with the same
 * status, only the last is published.
 */
function enqueueState(state: VoiceRecorderStateRecord): void {
  const lastUnpublished = unpublishedStates.at(-1);
  if (lastUnpublished?.status === state.status && lastUnpublished.audioId === state.audioId) {
    unpublishedStates[unpublishedStates.length - 1] = state;
    return;
  }
  unpublishedStates.push(state);
  fireAndForget(publishQueue.run(publishNextState));
}

async function publishNextState(): Promise<void> {
  const isOutcome = unpublishedStates[0] && !isDictationActive(unpublishedStates[0]);
  if (isOutcome) await historyRowSaved;
  // The state is removed from the list only now, because `enqueueState` may have replaced it in the
  // meantime.
  const state = unpublishedStates.shift();
  if (!state) return;
  lastPublishedState = state;
  await sharedStorageService.setItem("voiceRecorderState", state);
  await darwinEventBusService.emit("onVoiceRecorderStateUpdate");
}

/**
 * Delays publishing the end of a dictation until its history row is saved, because the main app
 * then reloads its history. Call it right after the event that ends the dictation, without an
 * `await` in between: otherwise the end may be published first.
 */
export function publishOutcomeAfter(rowSaved: Promise<unknown>): void {
  historyRowSaved = rowSaved.catch(() => {});
}

/** Resolves when the history row of the last dictation is saved, or saving it has failed. */
export const waitForHistoryRow = () => historyRowSaved;

/**
 * Publishes the current state again. If the keyboard was killed during a dictation, this replaces
 * the state that it had published last.
 */
export const publishVoiceRecorderState = () => useDictation.setState({ timestamp: Date.now() });

// 3. Receiving the other app's dictation

const syncQueue = new TaskQueue();

/** Returns the state that either app has published last. */
export const readVoiceRecorderState = () => sharedStorageService.getItem("voiceRecorderState");

/**
 * Displays the other app's dictation. Each published state triggers this function in both apps, so
 * an app ignores its own states.
 */
export const syncVoiceRecorderState = (): Promise<void> =>
  syncQueue.run(async () => {
    // When the user signs out, the stored state is deleted. The field of that dictation must be
    // reset, too.
    const idleState = { timestamp: 0, status: IDLE, audioId: "", field: undefined };
    const state = (await readVoiceRecorderState()) ?? idleState;
    if (isPublishedByThisApp(state)) return;
    dispatchDictation("remoteStateReceived", state.audioId ?? "", { ...state, isRemote: true });
  });

const isPublishedByThisApp = ({ timestamp, audioId }: VoiceRecorderStateRecord): boolean =>
  timestamp === lastPublishedState?.timestamp && audioId === lastPublishedState.audioId;
