import { create } from "zustand";
import { isDeepEqual } from "../../foundation/isDeepEqual";
import type {
  KeyboardAppEntry,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";
import { clientSettingsService } from "../../services/api/clientSettings/ClientSettingsService";
import { normalizeKeyboardSettingsEntries } from "./keyboardEntries";
import {
  buildDefaultKeyboardSettingsSnapshot,
  isPristine,
  keyboardSettingsService,
} from "./keyboardSettingsService";

export interface KeyboardSettingsState {
  snapshot: KeyboardSettingsSnapshot;
  /** In the order of the pages. Holds at least the voice entry. */
  entries: KeyboardAppEntry[];
  /** The main app has read the stored list. */
  loaded: boolean;
}

const createInitialState = (): KeyboardSettingsState => {
  const snapshot = buildDefaultKeyboardSettingsSnapshot();
  return { snapshot, entries: snapshot.enabled_keyboards, loaded: false };
};

export const useKeyboardSettingsState = create<KeyboardSettingsState>()(createInitialState);

/** The same list again stays the same one, or the pages would be drawn anew. */
function setKeyboardSettingsSnapshot(snapshot: KeyboardSettingsSnapshot): void {
  const nextEntries = normalizeKeyboardSettingsEntries(snapshot.enabled_keyboards ?? []);
  useKeyboardSettingsState.setState(({ entries }) => ({
    snapshot,
    entries: isDeepEqual(entries, nextEntries) ? entries : nextEntries,
  }));
}

export const setKeyboardSettingsLoaded = (loaded: boolean): void =>
  useKeyboardSettingsState.setState({ loaded });

let lastReadId = 0;
let displayedReadId = 0;

export function resetKeyboardSettingsState(): void {
  displayedReadId = lastReadId;
  useKeyboardSettingsState.setState(createInitialState(), true);
}

/** What was read before something that shows already is left aside. */
export async function syncKeyboardSettingsSnapshot(): Promise<KeyboardSettingsSnapshot> {
  const readId = ++lastReadId;
  const snapshot = await keyboardSettingsService.getLatestSnapshot();
  if (readId > displayedReadId) {
    displayedReadId = readId;
    setKeyboardSettingsSnapshot(snapshot);
  }
  return snapshot;
}

async function setKeyboards(
  enabled: KeyboardAppEntry[],
  previous: KeyboardAppEntry[],
): Promise<KeyboardSettingsSnapshot> {
  await keyboardSettingsService.setKeyboards(enabled, previous);
  return syncKeyboardSettingsSnapshot();
}

/** At each showing of the keyboard. Whoever has never chosen may have done so on another phone. */
export async function syncKeyboardSettingsOnShow(): Promise<void> {
  if (!isPristine(await syncKeyboardSettingsSnapshot())) return;
  await clientSettingsService.checkAndTriggerWeakSync();
  await syncKeyboardSettingsSnapshot();
}

export const keyboardSettingsActions = {
  syncKeyboardSettings: syncKeyboardSettingsSnapshot,
  setKeyboards,
};
