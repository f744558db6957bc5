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
  /** In the order of the keyboard's pages. Always contains the voice page. */
  entries: KeyboardAppEntry[];
  /** Whether the main app has read the stored list. */
  loaded: boolean;
}

const createInitialState = (): KeyboardSettingsState => {
  const snapshot = buildDefaultKeyboardSettingsSnapshot();
  return { snapshot, entries: snapshot.enabled_keyboards, loaded: false };
};

export const useKeyboardSettingsState = create<KeyboardSettingsState>()(createInitialState);

/**
 * Keeps the existing array if the entries haven't changed, because a new array would re-render the
 * keyboard's pages.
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
 * Reads the stored settings and displays them, unless the result of a later read is already
 * displayed.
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
 * Called each time the keyboard appears. If the stored settings are still the default ones, the
 * user may have changed them on another device, so this function also syncs them with the server.
 */
export async function syncKeyboardSettingsOnShow(): Promise<void> {
  if (!isPristine(await syncKeyboardSettingsSnapshot())) return;
  await clientSettingsService.checkAndTriggerWeakSync();
  await syncKeyboardSettingsSnapshot();
}

export const keyboardSettingsActions = {
  syncKeyboardSettings: syncKeyboardSettingsSnapshot,
  setKeyboards,
};
