import type { CategorySnapshot } from "../../foundation/native/stored/ClientSettings";
import type {
  KeyboardAppEntry,
  KeyboardSettingsSnapshot,
} from "../../foundation/native/stored/KeyboardSettings";
import type { CategoryHandler } from "../../services/api/clientSettings/CategoryHandler";
import { clientSettingsService } from "../../services/api/clientSettings/ClientSettingsService";
import {
  buildDefaultKeyboardEntries,
  dedupeKeyboardEntries,
  normalizeKeyboardSettingsEntries,
  VOICE_KEYBOARD_ENTRY,
} from "./keyboardEntries";
import { parseKeyboardSettings } from "./parseKeyboardSettings";
import { rebaseKeyboardSettings } from "./rebaseKeyboardSettings";
import { setKeyboardSettings } from "./setKeyboardSettings";

const CATEGORY = "keyboard_settings";

export const buildDefaultKeyboardSettingsSnapshot = () => ({
  updated_at: 0,
  schema_version: 1,
  enabled_keyboards: [VOICE_KEYBOARD_ENTRY],
  opted_out_keyboards: {},
});

/**
 * Whether the settings contain no changes yet: no version number from the server, no keyboard
 * except the voice page, and no keyboard that the user has removed.
 */
export const hasNeverChangedKeyboards = (settings: KeyboardSettingsSnapshot): boolean =>
  !settings.updated_at &&
  !settings.enabled_keyboards?.some(({ id }) => id !== "voice") &&
  Object.keys(settings.opted_out_keyboards ?? {}).length === 0;

const keyboardSettingsCategoryHandler: CategoryHandler = {
  push: setKeyboardSettings,
  rebase: ({ baseData, intended, serverData }) =>
    rebaseKeyboardSettings({ base: baseData, intended, serverData }),
  async hydrate(snapshot: KeyboardSettingsSnapshot): Promise<CategorySnapshot> {
    const settings = { schema_version: 1, ...snapshot, ...parseKeyboardSettings(snapshot) };
    const enabled_keyboards = hasNeverChangedKeyboards(settings)
      ? await buildDefaultKeyboardEntries(settings)
      : null;
    return enabled_keyboards ? { ...settings, enabled_keyboards } : snapshot;
  },
};

/**
 * Reads and changes the user's list of keyboards. Changes are stored locally before they are sent
 * to the server.
 */
export class KeyboardSettingsService {
  constructor() {
    clientSettingsService.registerCategory(CATEGORY, keyboardSettingsCategoryHandler);
  }

  async getLatestSnapshot(): Promise<KeyboardSettings> {
    return normalizeSettings(await clientSettingsService.getLatestSnapshot(CATEGORY));
  }

  addKeyboard(entry: KeyboardAppEntry): Promise<KeyboardSettingsSnapshot> {
    return this.updateEntries((enabled) => dedupeKeyboardEntries([...enabled, entry]));
  }

  removeKeyboard({ id }: KeyboardAppEntry): Promise<KeyboardSettingsSnapshot> {
    return this.updateEntries((enabled) => enabled.filter((entry) => entry.id !== id));
  }

  reorderKeyboards(enabled: KeyboardAppEntry[]): Promise<KeyboardSettingsSnapshot> {
    return this.updateEntries(() => enabled);
  }

  /**
   * Applies the changes between `previous` (the list that the user saw) and `enabled`. Keyboards
   * that were added or removed in the meantime, for example on another device, aren't affected.
   */
  setKeyboards(
    enabled: KeyboardAppEntry[],
    previous: KeyboardAppEntry[],
  ): Promise<KeyboardSettingsSnapshot> {
    return this.#writeEntries(() => ({ enabled, previous }));
  }

  updateEntries(
    update: (enabled: KeyboardAppEntry[]) => KeyboardAppEntry[],
  ): Promise<KeyboardSettingsSnapshot> {
    return this.#writeEntries((previous) => ({ enabled: update(previous), previous }));
  }

  /**
   * Adds the default keyboards after a sign-in, unless the user has already enabled or removed the
   * English keyboard.
   */
  async autoAddDefaultKeyboardsIfNeeded(): Promise<void> {
    const latest = await this.getLatestSnapshot();
    const enabled = await buildDefaultKeyboardEntries(latest);
    if (!enabled) return;
    const settingsWithDefaults = { ...latest, enabled_keyboards: enabled };
    if (await clientSettingsService.setSnapshotUntilSynced(CATEGORY, settingsWithDefaults)) return;
    await this.setKeyboards(enabled, latest.enabled_keyboards);
  }

  #writeEntries(
    getChange: (
      currentEntries: KeyboardAppEntry[],
    ) => Record<"enabled" | "previous", KeyboardAppEntry[]>,
  ) {
    return clientSettingsService.writeCategoryData(CATEGORY, (stored) => {
      const { enabled, previous } = getChange(normalizeSettings(stored).enabled_keyboards);
      return {
        // If no settings are stored yet, treat all keyboards in the list as newly added.
        baseData: stored ? { enabled_keyboards: previous } : {},
        intendedData: { enabled_keyboards: enabled },
      };
    });
  }
}

type KeyboardSettings = KeyboardSettingsSnapshot & { enabled_keyboards: KeyboardAppEntry[] };

function normalizeSettings(stored: KeyboardSettingsSnapshot | null): KeyboardSettings {
  if (!stored) return buildDefaultKeyboardSettingsSnapshot();
  const settings = parseKeyboardSettings(stored);
  const enabled_keyboards = normalizeKeyboardSettingsEntries(settings.enabled_keyboards);
  return { ...stored, ...settings, enabled_keyboards };
}

export const keyboardSettingsService = new KeyboardSettingsService();
