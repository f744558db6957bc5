import { expect, it } from "vitest";
import { getContentWidth } from "./getContentWidth";
import { openPhone } from "./openPhone";
import { getStableCenter } from "./PhoneInBrowser";

/** Missing or invalid account data that an older app, a newer server or a bug may have stored. */
const MALFORMED_ACCOUNTS = [
  { name: "no data", email: undefined, usage: {}, user: {}, variants: {}, tags: [] },
  {
    name: "invalid data",
    email: `${"a".repeat(242)}@example.com`,
    usage: { total_words: 1e15, total_audio_seconds: "long", mins_saved: -90, avg_wpm: null },
    user: { locale: "qq", translation_settings: { target_languages: ["qq-QQ"] } },
    variants: { en: "qq", zh: null },
    tags: ["qq"],
  },
];

const INVALID_TEXT = /NaN|undefined|null|Infinity|\[object|\w__\w/;

it.each(MALFORMED_ACCOUNTS)(
  "every screen of the main app opens for an account with $name",
  async (account) => {
    const phone = await openPhone({ screen: { width: 320, height: 640 } });
    const { mainApp, page } = phone;
    const findText = (text: string) => mainApp.getByText(text, { exact: true }).last();
    const { user_id } = (await page.evaluate(() => window.phone.storage.get("userInfo"))) as {
      user_id: string;
    };
    phone.server.accounts.setUsage(user_id, account.usage as never);
    await page.evaluate(async ({ email, usage, user, variants, tags }) => {
      const { storage } = window.phone;
      const { auth, user_id } = (await storage.get("userInfo")) as {
        auth: object;
        user_id: string;
      };
      await storage.set("userInfo", { user_id, auth: { ...auth, email }, ...user });
      await storage.set("interfaceLanguageTags", tags);
      const localValues = { "user-usage": usage, "user-settings": { outputLanguages: variants } };
      await window.connectFrame?.("main").call(0, "StorageModule", "set", ["local", localValues]);
      await window.phone.restart("main");
      window.phone.show("main");
    }, account);

    const checkPage = async (text: string) => {
      await getStableCenter(findText(text));
      expect(await mainApp.locator("body").innerText(), text).not.toMatch(INVALID_TEXT);
      await expect.poll(() => getContentWidth(phone), { message: text }).toBeLessThanOrEqual(320);
    };
    const goBack = () => page.evaluate(() => window.phone.back());
    await checkPage("Words dictated");
    await phone.tap(await getStableCenter(findText("Account")));
    await checkPage("Help center");
    // A long email address must be truncated rather than shrunk below 70%.
    if (account.email) {
      const textScale = await findText(account.email).evaluate((element) => element.currentCSSZoom);
      expect(textScale).toBeGreaterThan(0.7);
    }
    await phone.tap(await getStableCenter(findText("Settings")));
    await checkPage("Haptic feedback");
    await phone.tap(await getStableCenter(findText("Language variants")));
    await checkPage("What about other languages?");
    await goBack();
    for (const [rowTitle, firstLanguage] of [
      ["Interface language", "Amharic"],
      ["Translation target", "Afrikaans"],
    ] as const) {
      await phone.tap(await getStableCenter(findText(rowTitle)));
      await checkPage(firstLanguage);
      await goBack();
    }
    await checkPage("Haptic feedback");
    expect(phone.errors).toEqual([]);
  },
);
