import fc from "fast-check";
import { expect } from "vitest";
import { fuzz } from "../../../../../phone/testing/fuzz";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import {
  faultsArbitrary,
  openFaultyConnection,
} from "../../../../input-methods/settings/testing/openFaultyConnection";

/**
 * Number of input methods that only the first device adds and removes. They include the two for
 * Simplified Chinese, of which only one can be installed at a time.
 */
const OWN_METHOD_COUNT = 8;
const OTHER_METHOD_COUNT = 4;

const createStepsArbitrary = (
  ...extraActions: { weight: number; arbitrary: fc.Arbitrary<string> }[]
) =>
  fc.array(
    fc.record({
      action: fc.oneof(
        ...extraActions,
        { weight: 8, arbitrary: fc.constantFrom("add", "delete", "drag", "move") },
        { weight: 4, arbitrary: fc.constantFrom("pause", "look", "type") },
      ),
      number: fc.nat(OWN_METHOD_COUNT - 1),
      index: fc.nat(OWN_METHOD_COUNT),
      faults: faultsArbitrary,
    }),
    { minLength: 30, maxLength: 60 },
  );

const stepsArbitrary = fc.oneof(
  createStepsArbitrary(),
  createStepsArbitrary({ weight: 1, arbitrary: fc.constant("elsewhere") }),
);

/**
 * Changes the list faster than the changes can be stored. In some runs, a second device of the same
 * user adds and removes other keyboards.
 */
fuzz(
  "saves every change to the keyboard list, even if the user makes many changes in quick succession",
  { fullRuns: 350, quickRuns: 5 },
  async () => {
    const connection = await openFaultyConnection(() => import("./keyboardList"));
    const [ownPhone, otherPhone] = connection.phones;
    const { main: mainApp, keyboard } = ownPhone;
    const otherMainApp = otherPhone.main;
    const methods = mainApp.getAllInputMethods();

    return fc.asyncProperty(stepsArbitrary, async (steps) => {
      await connection.resetWithNewUser();
      const { getKeyboardList, keyboardListActions } = mainApp;
      const getVisibleIds = () => getKeyboardList().map(({ id }) => id);

      for (const { action, number, index, faults } of steps) {
        connection.applyFaults(ownPhone.phone, faults);
        const method = methods[number] as InputMethod;
        if (action === "add") {
          keyboardListActions.add(method);
          expect(getVisibleIds()).toContain(method.id);
        } else if (action === "delete") {
          keyboardListActions.remove(method.id);
          expect(getVisibleIds()).not.toContain(method.id);
        } else if (action === "drag") {
          const ids = getVisibleIds();
          const [draggedId = ""] = ids.splice(number % ids.length, 1);
          ids.splice(index, 0, draggedId);
          keyboardListActions.reorder(ids);
          expect(getVisibleIds()).toEqual(ids);
        } else if (action === "move") {
          const ids = getVisibleIds();
          const from = number % ids.length;
          const to = Math.min(Math.max(0, from + (index % 2 ? 1 : -1)), ids.length - 1);
          const [movedId = ""] = ids.splice(from, 1);
          keyboardListActions.move(movedId, index % 2 ? 1 : -1);
          ids.splice(to, 0, movedId);
          expect(getVisibleIds()).toEqual(ids);
        } else if (action === "elsewhere") {
          const { entries } = otherMainApp.useKeyboardSettingsState.getState();
          const addedMethod = methods[
            OWN_METHOD_COUNT + (number % OTHER_METHOD_COUNT)
          ] as InputMethod;
          const otherEntries = entries.filter(({ id }) => id !== addedMethod.id);
          const isInstalled = otherEntries.length < entries.length;
          const newEntries = isInstalled
            ? otherEntries
            : [...entries, otherMainApp.toKeyboardEntry(addedMethod)];
          await otherMainApp.keyboardSettingsActions.setKeyboards(newEntries, entries);
        } else if (action === "look") mainApp.clientSettingsActions.refreshFromServer();
        else if (action === "type") keyboard.clientSettingsService.syncFromServer();
        else await new Promise((resolve) => setTimeout(resolve, number));
      }
      const finalIds = getVisibleIds();
      // This call is queued, so it resolves after all pending changes have been stored.
      await mainApp.keyboardSettingsActions.setKeyboards(getKeyboardList(), getKeyboardList());

      const { enabled_keyboards } = await connection.syncPhones();
      await expect.poll(getKeyboardList).toEqual(enabled_keyboards);
      expect((await keyboard.syncKeyboardSettingsSnapshot()).enabled_keyboards).toEqual(
        enabled_keyboards,
      );
      const ownMethodIds = new Set([
        "voice",
        ...methods.slice(0, OWN_METHOD_COUNT).map(({ id }) => id),
      ]);
      // A second device can affect the order of the keyboards, so compare the order only if there
      // is none.
      const isOnlyPhone = !steps.some(({ action }) => action === "elsewhere");
      const selectOwnIds = (ids: string[]) => {
        const ownIds = ids.filter((id) => ownMethodIds.has(id));
        return isOnlyPhone ? ownIds : ownIds.toSorted();
      };
      expect(selectOwnIds((enabled_keyboards as KeyboardAppEntry[]).map(({ id }) => id))).toEqual(
        selectOwnIds(finalIds),
      );
    });
  },
);
