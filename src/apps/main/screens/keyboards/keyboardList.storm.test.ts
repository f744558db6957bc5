import fc from "fast-check";
import { expect, vi } from "vitest";
import { TestPhone } from "../../../../../phone/testing/phone";
import { storm } from "../../../../../phone/testing/storm";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import type { InputMethod } from "../../../../input-methods/InputMethod";

const load = async () => ({
  ...(await import("./keyboardList")),
  ...(await import("../../../../input-methods/inputMethods")),
  ...(await import("../../../../input-methods/settings/keyboardEntries")),
  ...(await import("../../../../input-methods/settings/clientSettingsActions")),
  ...(await import("../../../../input-methods/settings/keyboardSettingsState")),
  ...(await import("../../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../../services/api/apiHost")),
});

const WRITE = "/user/set_keyboard_settings";

/** The first ones hold both ways to type Chinese. */
const OWN = 8;
const ELSEWHERE = 4;

const stepsWith = (...others: { weight: number; arbitrary: fc.Arbitrary<string> }[]) =>
  fc.array(
    fc.record({
      act: fc.oneof(
        ...others,
        { weight: 8, arbitrary: fc.constantFrom("add", "delete", "drag") },
        { weight: 3, arbitrary: fc.constantFrom("pause", "look") },
        { weight: 2, arbitrary: fc.constantFrom("lose", "conflict") },
      ),
      number: fc.nat(OWN - 1),
      place: fc.nat(OWN),
    }),
    { minLength: 30, maxLength: 60 },
  );

const steps = fc.oneof(stepsWith(), stepsWith({ weight: 1, arbitrary: fc.constant("elsewhere") }));

/** Faster than anything is stored, while another phone of the same person changes keyboards of its own. */
storm(
  "a list that is arranged at any speed ends as it was left",
  { all: 60, share: 5 },
  async () => {
    for (const level of ["log", "warn", "error"] as const) {
      vi.spyOn(console, level).mockImplementation(() => {});
    }
    const server = await startTalvoranServer();
    const phone = new TestPhone();
    const page = await phone.run("main", load);
    const keyboard = await phone.run("keyboard", load);
    const elsewhere = await new TestPhone().run("main", load);
    for (const app of [page, elsewhere]) await app.setTalvoranAPIHost(server.url);
    const methods = page.getAllInputMethods();
    let accounts = 0;

    return fc.asyncProperty(steps, async (steps) => {
      server.control.reset();
      const { link: _, ...auth } = server.signIn({ email: `ada${accounts++}@example.com` });
      for (const app of [page, elsewhere]) {
        await app.clientSettingsActions.clearClientSettings();
        await app.sharedStorageService.setItem("userInfo", { auth, user_id: auth.user_id });
        await app.clientSettingsActions.refreshFromServer();
      }
      const { getKeyboardList, keyboardListActions } = page;
      const idsOnPage = () => getKeyboardList().map(({ id }) => id);
      const looks: Promise<unknown>[] = [];

      for (const { act, number, place } of steps) {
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
        } else if (act === "elsewhere") {
          const { entries } = elsewhere.useKeyboardSettingsState.getState();
          const { id } = methods[OWN + (number % ELSEWHERE)] as InputMethod;
          const others = entries.filter((entry) => entry.id !== id);
          const added = elsewhere.toKeyboardEntry(
            methods[OWN + (number % ELSEWHERE)] as InputMethod,
          );
          const next = others.length < entries.length ? others : [...entries, added];
          await elsewhere.keyboardSettingsActions.setKeyboards(next, entries);
        } else if (act === "look") looks.push(page.clientSettingsActions.refreshFromServer());
        else if (act === "lose") server.control.addRule({ path: WRITE, drop: true });
        else if (act === "conflict") server.control.addRule({ path: WRITE, conflict: true });
        else await new Promise((resolve) => setTimeout(resolve, number));
      }
      const left = idsOnPage();
      await Promise.all(looks);
      server.control.reset();
      for (const _ of [1, 2, 3]) {
        for (const app of [page, elsewhere]) {
          await app.clientSettingsActions.refreshFromServer();
        }
      }

      const stored = server.accounts.keyboardSettings(auth.user_id).settings;
      expect(getKeyboardList()).toEqual(stored?.enabled_keyboards);
      expect(page.useKeyboardSettingsState.getState().entries).toEqual(getKeyboardList());
      await keyboard.syncKeyboardSettingsSnapshot();
      expect(keyboard.useKeyboardSettingsState.getState().entries).toEqual(getKeyboardList());
      const own = new Set(["voice", ...methods.slice(0, OWN).map(({ id }) => id)]);
      // Another phone that writes at the same time brings its own order along.
      const isAlone = !steps.some(({ act }) => act === "elsewhere");
      const ofOwn = (ids: string[]) => {
        const ownIds = ids.filter((id) => own.has(id));
        return isAlone ? ownIds : ownIds.toSorted();
      };
      expect(ofOwn(idsOnPage())).toEqual(ofOwn(left));
    });
  },
);
