import fc from "fast-check";
import { expect } from "vitest";
import { fuzz } from "../../../../../phone/testing/fuzz";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import type { InputMethod } from "../../../../input-methods/InputMethod";
import { openFaultyConnection, troubles } from "../../../../input-methods/settings/testing/badLine";

/** The first ones hold both ways to type Chinese. */
const OWN = 8;
const ELSEWHERE = 4;

const stepsWith = (...others: { weight: number; arbitrary: fc.Arbitrary<string> }[]) =>
  fc.array(
    fc.record({
      act: fc.oneof(
        ...others,
        { weight: 8, arbitrary: fc.constantFrom("add", "delete", "drag", "move") },
        { weight: 4, arbitrary: fc.constantFrom("pause", "look", "type") },
      ),
      number: fc.nat(OWN - 1),
      place: fc.nat(OWN),
      troubles,
    }),
    { minLength: 30, maxLength: 60 },
  );

const steps = fc.oneof(stepsWith(), stepsWith({ weight: 1, arbitrary: fc.constant("elsewhere") }));

/** Faster than anything is stored, while another phone of the same person changes keyboards of its own. */
fuzz(
  "a list that is arranged at any speed ends as it was left",
  { all: 350, share: 5 },
  async () => {
    const line = await openFaultyConnection(() => import("./keyboardList"));
    const [own, other] = line.phones;
    const { main: page, keyboard } = own;
    const elsewhere = other.main;
    const methods = page.getAllInputMethods();

    return fc.asyncProperty(steps, async (steps) => {
      await line.begin();
      const { getKeyboardList, keyboardListActions } = page;
      const idsOnPage = () => getKeyboardList().map(({ id }) => id);

      for (const { act, number, place, troubles } of steps) {
        line.suffer(own.phone, troubles);
        const method = methods[number] as InputMethod;
        if (act === "add") {
          keyboardListActions.add(method);
          expect(idsOnPage()).toContain(method.id);
        } else if (act === "delete") {
          keyboardListActions.remove(method.id);
          expect(idsOnPage()).not.toContain(method.id);
        } else if (act === "drag") {
          const ids = idsOnPage();
          const [dragged = ""] = ids.splice(number % ids.length, 1);
          ids.splice(place, 0, dragged);
          keyboardListActions.reorder(ids);
          expect(idsOnPage()).toEqual(ids);
        } else if (act === "move") {
          const ids = idsOnPage();
          const from = number % ids.length;
          const to = Math.min(Math.max(0, from + (place % 2 ? 1 : -1)), ids.length - 1);
          const [moved = ""] = ids.splice(from, 1);
          keyboardListActions.move(moved, place % 2 ? 1 : -1);
          ids.splice(to, 0, moved);
          expect(idsOnPage()).toEqual(ids);
        } else if (act === "elsewhere") {
          const { entries } = elsewhere.useKeyboardSettingsState.getState();
          const added = methods[OWN + (number % ELSEWHERE)] as InputMethod;
          const others = entries.filter(({ id }) => id !== added.id);
          const isOn = others.length < entries.length;
          const next = isOn ? others : [...entries, elsewhere.toKeyboardEntry(added)];
          await elsewhere.keyboardSettingsActions.setKeyboards(next, entries);
        } else if (act === "look") page.clientSettingsActions.refreshFromServer();
        else if (act === "type") keyboard.clientSettingsService.syncFromServer();
        else await new Promise((resolve) => setTimeout(resolve, number));
      }
      const left = idsOnPage();
      // Comes after all that the page still writes.
      await page.keyboardSettingsActions.setKeyboards(getKeyboardList(), getKeyboardList());

      const { enabled_keyboards } = await line.end();
      await expect.poll(getKeyboardList).toEqual(enabled_keyboards);
      expect((await keyboard.syncKeyboardSettingsSnapshot()).enabled_keyboards).toEqual(
        enabled_keyboards,
      );
      const ownIds = new Set(["voice", ...methods.slice(0, OWN).map(({ id }) => id)]);
      // Another phone that writes at the same time brings its own order along.
      const isAlone = !steps.some(({ act }) => act === "elsewhere");
      const ofOwn = (ids: string[]) => {
        const own = ids.filter((id) => ownIds.has(id));
        return isAlone ? own : own.toSorted();
      };
      expect(ofOwn((enabled_keyboards as KeyboardAppEntry[]).map(({ id }) => id))).toEqual(
        ofOwn(left),
      );
    });
  },
);
