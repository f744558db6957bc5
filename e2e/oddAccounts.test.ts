import { expect, it } from "vitest";
import { getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { widest } from "./widest";

/** What an older app, a newer server or a fault may have left of somebody. */
const ACCOUNTS = [
  { name: "nothing", email: undefined, usage: {}, user: {}, variants: {}, tags: [] },
  {
    name: "what makes no sense",
    email: `${"a".repeat(242)}@example.com`,
    usage: { total_words: 1e15, total_audio_seconds: "long", mins_saved: -90, avg_wpm: null },
    user: { locale: "qq", translation_settings: { target_languages: ["qq-QQ"] } },
    variants: { en: "qq", zh: null },
    tags: ["qq"],
  },
];

const NO_WORDS = /NaN|undefined|null|Infinity|\[object|\w__\w/;

it.each(ACCOUNTS)("draws every page for an account that holds $name", async (account) => {
  const phone = await openPhone({ screen: { width: 320, height: 640 } });
  const { main, page } = phone;
  const seen = (text: string) => main.getByText(text, { exact: true }).last();
  const { user_id } = (await page.evaluate(() => window.phone.storage.get("userInfo"))) as {
    user_id: string;
  };
  phone.server.accounts.setUsage(user_id, account.usage as never);
  await page.evaluate(async ({ email, usage, user, variants, tags }) => {
    const { storage } = window.phone;
    const { auth, user_id } = (await storage.get("userInfo")) as { auth: object; user_id: string };
    await storage.set("userInfo", { user_id, auth: { ...auth, email }, ...user });
    await storage.set("interfaceLanguageTags", tags);
    const own = { "user-usage": usage, "user-settings": { outputLanguages: variants } };
    await window.connectFrame?.("main").call(0, "StorageModule", "set", ["local", own]);
    await window.phone.restart("main");
    window.phone.show("main");
  }, account);

  const look = async (text: string) => {
    await getStableCenter(seen(text));
    expect(await main.locator("body").innerText(), text).not.toMatch(NO_WORDS);
    await expect.poll(() => widest(phone), { message: text }).toBeLessThanOrEqual(320);
  };
  const back = () => page.evaluate(() => window.phone.back());
  await look("Words dictated");
  await phone.tap(await getStableCenter(seen("Account")));
  await look("Help center");
  // What has no room loses its end, not its size.
  if (account.email) {
    const size = await seen(account.email).evaluate((drawn) => drawn.currentCSSZoom);
    expect(size).toBeGreaterThan(0.7);
  }
  await phone.tap(await getStableCenter(seen("Settings")));
  await look("Haptic feedback");
  await phone.tap(await getStableCenter(seen("Language variants")));
  await look("What about other languages?");
  await back();
  for (const [row, first] of [
    ["Interface language", "Amharic"],
    ["Translation target", "Afrikaans"],
  ] as const) {
    await phone.tap(await getStableCenter(seen(row)));
    await look(first);
    await back();
  }
  await look("Haptic feedback");
  expect(phone.errors).toEqual([]);
});
