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
 * Makes the UI show a recording as soon as the user taps, even though the microphone is still being
 * opened.
 */
const toDisplayedState = (dictation: Dictation): Dictation =>
  dictation.status === STARTING ? { ...dictation, status: RECORDING } : dictation;

const displayedStateStore = create<VoiceRecorderStateRecord>()(() =>
  toDisplayedState(useDictation.getState()),
);

/** The dictation's state for the UI. It is read-only and follows `useDictation`. */
export const useVoiceRecorderState: UseBoundStore<
  Pick<StoreApi<VoiceRecorderStateRecord>, "getState" | "getInitialState" | "subscribe">
> = displayedStateStore;

useDictation.subscribe((current, previous) => {
  const displayedState = toDisplayedState(current);
  displayedStateStore.setState(displayedState, true);
  if (shouldPublish(current, previous)) enqueueStateToPublish(toPublishedState(displayedState));
});

// 2. Publishing this app's dictation to the other app

const publishQueue = new TaskQueue();
const unpublishedStates: VoiceRecorderStateRecord[] = [];
let lastPublishedState: VoiceRecorderStateRecord | null = null;
let historyRowSaved: Promise<unknown> = Promise.resolve();

/**
 * Returns whether to publish this change to the other app (keyboard or main app). Audio levels
 * change ten times a second, so they are published only on iOS. There, the keyboard displays them
 * while the main app records.
 */
function shouldPublish(current: Dictation, previous: Dictation): boolean {
  const isLevelUpdate =
    current.status === previous.status && current.audioRipplesData !== previous.audioRipplesData;
  return !current.isRemote && (IS_IOS || !isLevelUpdate);
}

/** Removes data that must not be published: the text field and a dictated password. */
const toPublishedState = ({ field, isRemote, ...state }: Dictation): VoiceRecorderStateRecord =>
  field && isPasswordField(field) ? { ...state, refinedText: "" } : state;

/**
 * Adds a state to the publishing queue. If storage is slow and several states with the same status
 * are waiting, only the latest one is published.
 */
function enqueueStateToPublish(state: VoiceRecorderStateRecord): void {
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
  // Remove the state from the queue only now, because `enqueueStateToPublish` may have replaced it
  // in the meantime.
  const state = unpublishedStates.shift();
  if (!state) return;
  lastPublishedState = state;
  await sharedStorageService.setItem("voiceRecorderState", state);
  await darwinEventBusService.emit("onVoiceRecorderStateUpdate");
}

/**
 * Delays publishing the end of a dictation until its history row is saved. Otherwise, the main app
 * would reload its history too early. Call this immediately after the event that ends the
 * dictation, without an `await` in between.
 */
export function delayPublishingOutcomeUntil(rowSaved: Promise<unknown>): void {
  historyRowSaved = rowSaved.catch(() => {});
}

/** Resolves when the history row of the last dictation has been saved or couldn't be saved. */
export const waitUntilHistoryRowSaved = () => historyRowSaved;

/**
 * Publishes the current state again. This replaces the stale state that remains if the keyboard was
 * killed during a dictation.
 */
export const publishVoiceRecorderState = () => useDictation.setState({ timestamp: Date.now() });

// 3. Receiving the other app's dictation

const syncQueue = new TaskQueue();

/** Returns the state that was last published by the keyboard or the main app. */
export const readVoiceRecorderState = () => sharedStorageService.getItem("voiceRecorderState");

/**
 * Displays the dictation of the other app (keyboard or main app). Ignores states that were
 * published by this app, because both apps are notified of every published state.
 */
export const syncVoiceRecorderState = (): Promise<void> =>
  syncQueue.run(async () => {
    // If the stored state was deleted, for example at sign-out, also reset the dictation's text
    // field.
    const idleState = { timestamp: 0, status: IDLE, audioId: "", field: undefined };
    const state = (await readVoiceRecorderState()) ?? idleState;
    if (isPublishedByThisApp(state)) return;
    dispatchDictation("remoteStateReceived", state.audioId ?? "", { ...state, isRemote: true });
  });

const isPublishedByThisApp = ({ timestamp, audioId }: VoiceRecorderStateRecord): boolean =>
  timestamp === lastPublishedState?.timestamp && audioId === lastPublishedState.audioId;
