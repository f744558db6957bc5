import fc from "fast-check";
import { expect } from "vitest";
import { fuzz } from "../../../phone/testing/fuzz";
import type { CategoryData, PendingWrite } from "../../foundation/native/stored/ClientSettings";
import type { KeyboardAppEntry } from "../../foundation/native/stored/KeyboardSettings";
import { faultsArbitrary, openFaultyConnection } from "./testing/openFaultyConnection";

const KEYBOARD_COUNT = 8;

const actionArbitrary = fc.oneof(
  { weight: 6, arbitrary: fc.constantFrom("toggle", "toggleWhileKeyboardSyncs") },
  { weight: 1, arbitrary: fc.constantFrom("move", "offline") },
  { weight: 3, arbitrary: fc.constantFrom("online", "sync", "syncBeside", "pause") },
);

const stepsArbitrary = fc.array(
  fc.record({
    phone: fc.nat(1),
    action: actionArbitrary,
    number: fc.nat(KEYBOARD_COUNT - 1),
    faults: faultsArbitrary,
  }),
  { minLength: 20, maxLength: 60 },
);

const hasKeyboard = ({ enabled_keyboards = [] }: CategoryData, id: string) =>
  (enabled_keyboards as KeyboardAppEntry[]).some((entry) => entry.id === id);

/** Whether an edit adds or removes the keyboard with this ID. */
const changesKeyboard = (edit: PendingWrite | null, id: string) =>
  edit !== null && hasKeyboard(edit.baseData, id) !== hasKeyboard(edit.intendedData, id);

/** Simulates a user who changes the enabled keyboards on two phones with the same account. */
fuzz(
  "after syncing, two devices with the same account both have the keyboards that the user selected last",
  { fullRuns: 500, quickRuns: 10 },
  async () => {
    const connection = await openFaultyConnection(async () => ({}));
    const { phones, applyFaults } = connection;
    const { getAllInputMethods, toKeyboardEntry } = phones[0].main;
    const keyboards = getAllInputMethods().slice(0, KEYBOARD_COUNT).map(toKeyboardEntry);

    return fc.asyncProperty(stepsArbitrary, async (steps) => {
      await connection.resetWithNewUser();
      /**
       * The user's last choice for each keyboard. If both phones have a pending edit, either choice
       * may win, so there can be one per phone.
       */
      const lastChoices = new Map<string, { phone: number; isOn: boolean }[]>();

      for (const { phone: phoneIndex, action, number, faults } of steps) {
        const [ownPhone, otherPhone] =
          phoneIndex === 0 ? phones : ([phones[1], phones[0]] as const);
        applyFaults(ownPhone.phone, faults);
        const { main, keyboard, phone } = ownPhone;
        const { entries } = main.useKeyboardSettingsState.getState();
        if (action.startsWith("toggle")) {
          const entry = keyboards[number] as KeyboardAppEntry;
          const isOn = !entries.some(({ id }) => id === entry.id);
          const newEntries = isOn
            ? [...entries, entry]
            : entries.filter(({ id }) => id !== entry.id);
          // If the other phone has a pending edit for this keyboard, it may reach the server after
          // this one.
          const pendingWrite = await otherPhone.main.sharedStorageService.getItem(
            "clientSettings.pending_write.keyboard_settings",
          );
          const otherChoices = (lastChoices.get(entry.id) ?? []).filter(
            (choice) => choice.phone !== phoneIndex && changesKeyboard(pendingWrite, entry.id),
          );
          lastChoices.set(entry.id, [...otherChoices, { phone: phoneIndex, isOn }]);
          if (action !== "toggle") keyboard.clientSettingsService.syncFromServer();
          await main.keyboardSettingsActions.setKeyboards(newEntries, entries);
        } else if (action === "move") {
          const startIndex = number % entries.length;
          const reorderedEntries = [...entries.slice(startIndex), ...entries.slice(0, startIndex)];
          await main.keyboardSettingsActions.setKeyboards(reorderedEntries, entries);
        } else if (action === "online" || action === "offline") {
          phone.settings.update({ online: action === "online" });
        } else if (action === "sync") await main.clientSettingsActions.refreshFromServer();
        else if (action === "syncBeside") main.clientSettingsActions.refreshFromServer();
        else await new Promise((resolve) => setTimeout(resolve, number));
      }

      const stored = await connection.syncPhones();
      for (const { main, keyboard } of phones) {
        expect(main.useKeyboardSettingsState.getState().entries).toEqual(stored.enabled_keyboards);
        const { enabled_keyboards } = await keyboard.syncKeyboardSettingsSnapshot();
        expect(enabled_keyboards).toEqual(stored.enabled_keyboards);
      }
      for (const [id, choices] of lastChoices) {
        expect(
          choices.map(({ isOn }) => isOn),
          id,
        ).toContain(hasKeyboard(stored, id));
      }
    });
  },
);
