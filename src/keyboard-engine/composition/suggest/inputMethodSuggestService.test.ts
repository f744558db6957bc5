import { expect, test } from "vitest";
import { filesWith } from "../../../../phone/testing/filesWith";
import { signedInPhone } from "../../../../phone/testing/signedInPhone";

const request = (input: string) => ({
  input,
  language: "zh",
  variant: "zh-CN",
  input_method: "pinyin_full",
});

async function openKeyboard(caches?: unknown[]) {
  const { phone, server } = await signedInPhone();
  if (caches) {
    await phone.own.call("StorageModule", "set", ["shared", { keyboardSuggestInfo: { caches } }]);
  }
  const load = async () => ({
    ...(await import("./inputMethodSuggestService")),
    ...(await import("../../../foundation/storage/sharedStorageService")),
  });
  const { inputMethodSuggestService, sharedStorageService, InputMethodSuggestService } =
    await phone.run("keyboard", load);
  const delivered: string[] = [];
  return {
    phone,
    server,
    /** Questions that have left the phone, answered or not. */
    sent: () => phone.log().filter(({ detail }) => /keyboard.suggest/.test(JSON.stringify(detail))),
    sharedStorageService,
    InputMethodSuggestService,
    delivered,
    /** Types the inputs one after the other without a pause. */
    ask(...inputs: string[]) {
      for (const input of inputs) {
        inputMethodSuggestService.getSuggestInfo(request(input), (suggestions) => {
          delivered.push(`${input}: ${suggestions[0]?.text}`);
        });
      }
    },
    asked: () =>
      server.control
        .log()
        .filter(({ path }) => path === "/keyboard/suggest")
        .map(({ body }) => (body as { input: string }).input),
  };
}

test("asks once when the typing pauses, and not again for what it knows", async () => {
  const keyboard = await openKeyboard();
  keyboard.ask("n", "ni", "nih", " NiHao ");
  await expect.poll(() => keyboard.delivered).toEqual([" NiHao : 你好"]);
  keyboard.ask("nihao");
  expect(keyboard.delivered).toEqual([" NiHao : 你好", "nihao: 你好"]);
  keyboard.ask("xiexie", "x");
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(keyboard.asked()).toEqual(["nihao"]);
});

test("an answer that comes after the next question is lost", async () => {
  const keyboard = await openKeyboard();
  keyboard.server.control.addRule({ path: "/keyboard/suggest", times: 1, delay: 3000 });
  keyboard.ask("nihao");
  await expect.poll(keyboard.sent).toHaveLength(1);
  keyboard.ask("xiexie");
  await expect.poll(() => keyboard.delivered).toEqual(["xiexie: 谢谢"]);
  // Nothing of the first one was kept.
  keyboard.ask("nihao");
  expect(keyboard.delivered).toHaveLength(1);
});

test("old answers are shown and asked for again; damaged ones are skipped", async () => {
  const entry = (input: string, text: string) => ({
    key: `zh:zh-CN:pinyin_full:${input}`,
    candidates: [{ text, code: "" }],
    cachedAt: 1,
  });
  const keyboard = await openKeyboard([
    null,
    { ...entry("nihao", "x"), candidates: "你好" },
    { candidates: [] },
    entry("nihao", "您好"),
  ]);
  keyboard.ask("nihao");
  await expect.poll(() => keyboard.delivered).toEqual(["nihao: 您好", "nihao: 你好"]);
  await expect
    .poll(() => keyboard.sharedStorageService.getItem("keyboardSuggestInfo"))
    .toMatchObject({
      caches: [{ candidates: [{ text: "你好" }, {}], cachedAt: expect.any(Number) }],
    });
});

test("a reply may hold plain words, and something that is none", async () => {
  const keyboard = await openKeyboard();
  const data = {
    candidates: [null, "你好", { text: "您好", code: null }],
    follow_ups: { 你好: ["吗"] },
  };
  keyboard.server.control.addRule({
    path: "/keyboard/suggest",
    status: 200,
    body: { status: "OK", data },
  });
  keyboard.ask("nihao");
  await expect.poll(() => keyboard.delivered).toEqual(["nihao: 你好"]);
});

test("what was typed is deleted with the history, also in a keyboard that runs", async () => {
  const { phone, ask, sharedStorageService } = await openKeyboard();
  const caches = () => sharedStorageService.getItem("keyboardSuggestInfo");
  ask("nihao");
  await expect.poll(caches).toMatchObject({ caches: [{}] });
  const load = () => import("../../../services/history/voiceHistoryService");
  const { voiceHistoryService } = await phone.run("main", load);
  await voiceHistoryService.deleteAllHistory();
  expect(filesWith(phone.folder, "nihao")).toEqual([]);
  ask("xiexie");
  await expect.poll(caches).toMatchObject({ caches: [{ key: "zh:zh-CN:pinyin_full:xiexie" }] });
});

test("stores no typed words while the user keeps no history", async () => {
  const { phone, ask, delivered, asked } = await openKeyboard();
  const load = () => import("../../../services/history/voiceHistoryState");
  const { voiceHistoryActions } = await phone.run("main", load);
  await voiceHistoryActions.keepHistoryFor(0);
  ask("nihao");
  await expect.poll(() => delivered).toEqual(["nihao: 你好"]);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(filesWith(phone.folder, "nihao")).toEqual([]);
  ask("nihao");
  expect(delivered).toHaveLength(2);
  expect(asked()).toEqual(["nihao"]);
});

test("forgets also what waits for the stored suggestions to load", async () => {
  const { InputMethodSuggestService, asked } = await openKeyboard();
  const service = new InputMethodSuggestService();
  service.getSuggestInfo(request("nihao"), () => {});
  service.forget();
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(asked()).toEqual([]);
});
