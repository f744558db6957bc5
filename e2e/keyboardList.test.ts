import { expect, it } from "vitest";
import { keyboardsOf } from "../phone/process/keyboardsOf";
import { getCenter, getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

/** The keyboard reads the list at every showing. */
async function pagesOf(phone: PhoneInBrowser): Promise<string[]> {
  await phone.page.evaluate(() => window.phone.keyboard.hide());
  await phone.write();
  return phone.keyboard.getByRole("tab").allTextContents();
}

it("arranges the keyboards, and their pages follow", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(seen(text)));
  const part = async (id: string) => getStableCenter(phone.main.getByTestId(id));
  const pages = async () => {
    const { enabled_keyboards } = (await phone.page.evaluate(() =>
      window.phone.storage.get("clientSettings.keyboard_settings"),
    )) as { enabled_keyboards: { id: string }[] };
    return enabled_keyboards.map(({ id }) => id.replace("ime:", ""));
  };
  const add = async (language: string) => {
    await tap("Add new keyboard");
    await tap(language);
  };

  await add("български");
  await add("Deutsch");
  await expect.poll(pages).toEqual(["voice", "zh-CN:pinyin_full", "bg:standard", "de-DE:qwertz"]);

  const handle = await part("drag-ime:de-DE:qwertz");
  await phone.press(handle);
  const list = phone.main.getByTestId("ime:de-DE:qwertz");
  // Lifted, it throws a shadow.
  await expect.poll(() => list.evaluate((row) => getComputedStyle(row).boxShadow)).not.toBe("none");
  for (let way = 0; way <= 300; way += 20) await phone.slide({ x: handle.x, y: handle.y - way });
  await phone.lift();
  await expect.poll(pages).toEqual(["de-DE:qwertz", "voice", "zh-CN:pinyin_full", "bg:standard"]);

  await tap("Pinyin - QWERTY");
  await tap("Pinyin - 10 Key");
  await phone.tap(await part("add-variant"));
  // Until it has gone, it lies over the list.
  await phone.main.getByTestId("add-variant").waitFor({ state: "detached" });
  await phone.pull(await part("ime:bg:standard"), { x: -120, y: 0 });
  await tap("Delete");
  await expect.poll(pages).toEqual(["de-DE:qwertz", "voice", "zh-CN:pinyin_9key"]);

  await phone.write();
  const labels = ["DE", "", "拼"];
  for (const [index, label] of labels.entries()) {
    const page = phone.keyboard.getByTestId(`page-${index}`);
    await expect.poll(() => page.textContent()).toBe(label);
  }
  expect(phone.errors).toEqual([]);
});

it("arranges them without a finger, too", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("de-DE:qwertz", "zh-CN:pinyin_full");
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  const handle = phone.main.getByRole("slider", { name: "German" });
  const place = () => handle.getAttribute("aria-valuetext");
  await expect.poll(place).toBe("2");
  await handle.press("ArrowUp");
  await expect.poll(place).toBe("1");
  // It is the first already.
  await phone.page.keyboard.press("ArrowUp");
  for (const next of ["2", "3"]) {
    await phone.page.keyboard.press("ArrowDown");
    await expect.poll(place).toBe(next);
  }
  // The last change may still be on its way into the storage.
  await expect.poll(() => pagesOf(phone)).toEqual(["", "拼", "DE"]);
  expect(phone.errors).toEqual([]);
});

it("closes an open row when a finger begins to scroll", async () => {
  const phone = await openPhone();
  const { accounts } = phone.server;
  const owner = accounts.find("demo@talvoran.example") ?? "";
  const languages = "en-US es-ES es-MX pt-PT pt-BR nl-NL sv-SE pl-PL tr-TR it-IT id-ID ms-MY";
  const ids = languages.split(" ").map((locale) => `${locale}:qwerty`);
  accounts.setKeyboardSettings(owner, keyboardsOf(ids));
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  const row = phone.main.getByTestId(`ime:${ids[2]}`);
  await phone.pull(await getStableCenter(row), { x: -120, y: 0 });
  const remove = phone.main.getByText("Delete", { exact: true });
  await remove.waitFor();
  await phone.pull(await getStableCenter(phone.main.getByTestId(`ime:${ids[6]}`)), {
    x: 0,
    y: -200,
  });
  await remove.waitFor({ state: "detached" });
});

it("lays open the button behind a row, also for two quick taps", async () => {
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  await phone.tap(await getStableCenter(phone.main.getByText("Edit", { exact: true })));
  const minus = await getStableCenter(phone.main.getByRole("button", { name: "Delete" }));
  await phone.tap(minus);
  await phone.tap(minus);
  const remove = phone.main.getByText("Delete", { exact: true });
  const { x } = await getStableCenter(remove);
  expect(x).toBeGreaterThan(minus.x);
  // It does not jump under a finger that takes hold of it.
  const front = phone.main.getByTestId(/drag-ime/);
  const open = await getStableCenter(front);
  await phone.press(minus);
  await phone.slide({ x: minus.x + 12, y: minus.y });
  expect((await getCenter(front)).x - open.x).toBeLessThan(30);
  await phone.lift();
  // Whoever means it closes the row.
  await phone.page.waitForTimeout(450);
  await phone.tap(minus);
  await remove.waitFor({ state: "detached" });
});

it("has the pages that were chosen on another phone, and one for speaking once signed out", async () => {
  const phone = await openPhone();
  const { accounts } = phone.server;
  const pages = () => pagesOf(phone);
  expect(await pages()).toEqual(["", "EN"]);

  const owner = accounts.find("demo@talvoran.example") ?? "";
  accounts.setKeyboardSettings(owner, keyboardsOf(["de-DE:qwertz", "fr-FR:azerty"]));
  const openAccount = () => window.phone.open("talvoran://account-settings");
  // The app asks whenever it comes to the front; at its start it may have asked too early.
  const pagesAfterwards = async () => {
    await phone.page.evaluate(openAccount);
    return pages();
  };
  await expect.poll(pagesAfterwards).toEqual(["", "DE", "FR"]);

  await phone.page.evaluate(openAccount);
  const signOut = phone.main.getByRole("button", { name: "Sign out", exact: true }).last();
  await phone.tap(await getStableCenter(signOut));
  await phone.main.getByRole("heading", { name: "Sign out" }).waitFor();
  await phone.tap(await getStableCenter(signOut));
  await phone.main.getByRole("button", { name: "Continue with email" }).last().waitFor();
  await expect.poll(pages).toEqual([""]);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("add-keyboard")));
  await phone.page.locator(".phone[data-front=main]").waitFor();
  expect(phone.errors).toEqual([]);
});
