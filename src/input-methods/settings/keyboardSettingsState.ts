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
  hasNeverChangedKeyboards,
  keyboardSettingsService,
} from "./keyboardSettingsService";

export interface KeyboardSettingsState {
  snapshot: KeyboardSettingsSnapshot;
  /** The keyboard's pages in their order, always including the voice page. */
  entries: KeyboardAppEntry[];
  /** Whether the main app has finished reading the stored list. */
  loaded: boolean;
}

const createInitialState = (): KeyboardSettingsState => {
  const snapshot = buildDefaultKeyboardSettingsSnapshot();
  return { snapshot, entries: snapshot.enabled_keyboards, loaded: false };
};

export const useKeyboardSettingsState = create<KeyboardSettingsState>()(createInitialState);

/**
 * Updates the state. If the entries haven't changed, the old array is kept, because a new array
 * would re-render all pages of the keyboard.
 */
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

/**
 * Reads the stored settings and displays them. Ignores the result if a later call has already
 * finished, or if the state has been reset in the meantime.
 */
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

/**
 * Reads the keyboard settings each time the keyboard appears. If they contain no changes yet, the
 * user may have made some on another device. In this case, also syncs with the server, unless the
 * last sync was recent or has just failed.
 */
export async function syncKeyboardSettingsOnShow(): Promise<void> {
  if (!hasNeverChangedKeyboards(await syncKeyboardSettingsSnapshot())) return;
  await clientSettingsService.checkAndTriggerWeakSync();
  await syncKeyboardSettingsSnapshot();
}

export const keyboardSettingsActions = {
  syncKeyboardSettings: syncKeyboardSettingsSnapshot,
  setKeyboards,
};
