import fc from "fast-check";
import { expect } from "vitest";
import { fuzz } from "../../../phone/testing/fuzz";
import type { CategoryData, PendingWrite } from "../../foundation/native/stored/ClientSettings";
import type { KeyboardAppEntry } from "../../foundation/native/stored/KeyboardSettings";
import { openFaultyConnection, troubles } from "./testing/badLine";

const KEYBOARDS = 8;

const act = fc.oneof(
  { weight: 6, arbitrary: fc.constantFrom("toggle", "toggleWhileKeyboardSyncs") },
  { weight: 1, arbitrary: fc.constantFrom("move", "offline") },
  { weight: 3, arbitrary: fc.constantFrom("online", "sync", "syncBeside", "pause") },
);

const steps = fc.array(
  fc.record({ phone: fc.nat(1), act, number: fc.nat(KEYBOARDS - 1), troubles }),
  { minLength: 20, maxLength: 60 },
);

const has = ({ enabled_keyboards = [] }: CategoryData, id: string) =>
  (enabled_keyboards as KeyboardAppEntry[]).some((entry) => entry.id === id);

/** Whether an edit says something of this keyboard. */
const concerns = (edit: PendingWrite | null, id: string) =>
  edit !== null && has(edit.baseData, id) !== has(edit.intendedData, id);

/** Two phones on one account, whose owner changes keyboards on both. */
fuzz("two phones end as somebody has last chosen on either", { all: 500, share: 10 }, async () => {
  const line = await openFaultyConnection(async () => ({}));
  const { phones, suffer } = line;
  const { getAllInputMethods, toKeyboardEntry } = phones[0].main;
  const keyboards = getAllInputMethods().slice(0, KEYBOARDS).map(toKeyboardEntry);

  return fc.asyncProperty(steps, async (steps) => {
    await line.begin();
    /** What was said of each keyboard, and on which phone, that may still be the last word. */
    const words = new Map<string, { phone: number; isOn: boolean }[]>();

    for (const { phone: index, act, number, troubles } of steps) {
      const [own, other] = index === 0 ? phones : ([phones[1], phones[0]] as const);
      suffer(own.phone, troubles);
      const { main, keyboard, phone } = own;
      const { entries } = main.useKeyboardSettingsState.getState();
      if (act.startsWith("toggle")) {
        const entry = keyboards[number] as KeyboardAppEntry;
        const isOn = !entries.some(({ id }) => id === entry.id);
        const next = isOn ? [...entries, entry] : entries.filter(({ id }) => id !== entry.id);
        // What the other phone has not sent yet may come after this.
        const unsent = await other.main.sharedStorageService.getItem(
          "clientSettings.pending_write.keyboard_settings",
        );
        const others = (words.get(entry.id) ?? []).filter(
          (word) => word.phone !== index && concerns(unsent, entry.id),
        );
        words.set(entry.id, [...others, { phone: index, isOn }]);
        if (act !== "toggle") keyboard.clientSettingsService.syncFromServer();
        await main.keyboardSettingsActions.setKeyboards(next, entries);
      } else if (act === "move") {
        const place = number % entries.length;
        const moved = [...entries.slice(place), ...entries.slice(0, place)];
        await main.keyboardSettingsActions.setKeyboards(moved, entries);
      } else if (act === "online" || act === "offline") {
        phone.settings.change({ online: act === "online" });
      } else if (act === "sync") await main.clientSettingsActions.refreshFromServer();
      else if (act === "syncBeside") main.clientSettingsActions.refreshFromServer();
      else await new Promise((resolve) => setTimeout(resolve, number));
    }

    const stored = await line.end();
    for (const { main, keyboard } of phones) {
      expect(main.useKeyboardSettingsState.getState().entries).toEqual(stored.enabled_keyboards);
      const { enabled_keyboards } = await keyboard.syncKeyboardSettingsSnapshot();
      expect(enabled_keyboards).toEqual(stored.enabled_keyboards);
    }
    for (const [id, last] of words) {
      expect(
        last.map(({ isOn }) => isOn),
        id,
      ).toContain(has(stored, id));
    }
  });
});
