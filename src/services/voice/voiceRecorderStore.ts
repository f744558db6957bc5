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

/** Whoever has pressed the button sees a recording at once. */
const asShown = (now: Dictation): Dictation =>
  now.status === STARTING ? { ...now, status: RECORDING } : now;

const view = create<VoiceRecorderStateRecord>()(() => asShown(useDictation.getState()));

/** The dictation as the screens of both apps show it; dictation.ts changes it. */
export const useVoiceRecorderState: UseBoundStore<
  Pick<StoreApi<VoiceRecorderStateRecord>, "getState" | "getInitialState" | "subscribe">
> = view;

useDictation.subscribe((now, before) => {
  view.setState(asShown(now), true);
  const isLevel = now.status === before.status && now.audioRipplesData !== before.audioRipplesData;
  // Only on iOS does the other app draw them: they would wake it ten times a second.
  if (IS_IOS || !isLevel) tell(asShown(now));
});

// What the other app is told

/** As the app that dictates last told it. */
export const readVoiceRecorderState = () => sharedStorageService.getItem("voiceRecorderState");

const writing = new TaskQueue();
const untold: VoiceRecorderStateRecord[] = [];
let lastTold: VoiceRecorderStateRecord | null = null;
let historyWritten: Promise<unknown> = Promise.resolve();

/** The main app reads its list again once it hears of an end, which must stand there by then. */
export function publishAfter(written: Promise<unknown>): void {
  historyWritten = written.catch(() => {});
}

/** Resolves when the last end stands in the history, or cannot. */
export const waitForHistoryRow = () => historyWritten;

/** Also when nothing has happened: a keyboard that was killed has left its last words. */
export const publishVoiceRecorderState = () => useDictation.setState({ timestamp: Date.now() });

function tell({ field, isRemote, ...now }: Dictation): void {
  if (isRemote) return;
  const record = field && isPasswordField(field) ? { ...now, refinedText: "" } : now;
  const last = untold.at(-1);
  // Storage may be slow: a level gives way to the next one, an outcome never.
  if (last?.audioId === record.audioId && last.status === record.status) {
    untold[untold.length - 1] = record;
    return;
  }
  untold.push(record);
  fireAndForget(writing.run(tellNext));
}

async function tellNext(): Promise<void> {
  if (untold[0] && !isDictationActive(untold[0])) await historyWritten;
  const record = untold.shift();
  if (!record) return;
  lastTold = record;
  await sharedStorageService.setItem("voiceRecorderState", record);
  await darwinEventBusService.emit("onVoiceRecorderStateUpdate");
}

const reading = new TaskQueue();

/** Takes up what the other app does. Whoever writes hears of it too, and knows better. */
export const syncVoiceRecorderState = (): Promise<void> =>
  reading.run(async () => {
    // It goes with its person, and the field that is remembered for it goes, too.
    const nothing = { timestamp: 0, status: IDLE, audioId: "", field: undefined };
    const stored = (await readVoiceRecorderState()) ?? nothing;
    const isOwn = stored.timestamp === lastTold?.timestamp && stored.audioId === lastTold.audioId;
    if (!isOwn) dispatchDictation("told", stored.audioId ?? "", { ...stored, isRemote: true });
  });
