import { expect, test } from "vitest";
import { findFilesContaining } from "../../../../phone/testing/findFilesContaining";
import { openSignedInPhone } from "../../../../phone/testing/openSignedInPhone";

const createRequest = (input: string) => ({
  input,
  language: "zh",
  variant: "zh-CN",
  input_method: "pinyin_full",
});

async function openKeyboard(caches?: unknown[]) {
  const { phone, server } = await openSignedInPhone();
  if (caches) {
    await phone.backendModules.call("StorageModule", "set", [
      "shared",
      { keyboardSuggestInfo: { caches } },
    ]);
  }
  const loadModules = async () => ({
    ...(await import("./inputMethodSuggestService")),
    ...(await import("../../../foundation/storage/sharedStorageService")),
  });
  const { inputMethodSuggestService, sharedStorageService, InputMethodSuggestService } =
    await phone.loadInApp("keyboard", loadModules);
  const deliveredSuggestions: string[] = [];
  return {
    phone,
    server,
    /** Returns all requests that the keyboard has sent, including pending ones. */
    getSentRequests: () =>
      phone.getLogEntries().filter(({ detail }) => /keyboard.suggest/.test(JSON.stringify(detail))),
    sharedStorageService,
    InputMethodSuggestService,
    deliveredSuggestions,
    /**
     * Requests suggestions for several inputs in quick succession, as if the user typed without a
     * pause.
     */
    requestSuggestions(...inputs: string[]) {
      for (const input of inputs) {
        inputMethodSuggestService.getSuggestInfo(createRequest(input), (suggestions) => {
          deliveredSuggestions.push(`${input}: ${suggestions[0]?.text}`);
        });
      }
    },
    getRequestedInputs: () =>
      server.control
        .getLog()
        .filter(({ path }) => path === "/keyboard/suggest")
        .map(({ body }) => (body as { input: string }).input),
  };
}

test("debounces suggestion requests while the user types, and sends none for cached suggestions", async () => {
  const keyboard = await openKeyboard();
  keyboard.requestSuggestions("n", "ni", "nih", " NiHao ");
  await expect.poll(() => keyboard.deliveredSuggestions).toEqual([" NiHao : 你好"]);
  keyboard.requestSuggestions("nihao");
  expect(keyboard.deliveredSuggestions).toEqual([" NiHao : 你好", "nihao: 你好"]);
  keyboard.requestSuggestions("xiexie", "x");
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(keyboard.getRequestedInputs()).toEqual(["nihao"]);
});

test("ignores the server's response to an outdated suggestion request", async () => {
  const keyboard = await openKeyboard();
  keyboard.server.control.addRule({ path: "/keyboard/suggest", times: 1, delay: 3000 });
  keyboard.requestSuggestions("nihao");
  await expect.poll(keyboard.getSentRequests).toHaveLength(1);
  keyboard.requestSuggestions("xiexie");
  await expect.poll(() => keyboard.deliveredSuggestions).toEqual(["xiexie: 谢谢"]);
  // The ignored response must not have been cached.
  keyboard.requestSuggestions("nihao");
  expect(keyboard.deliveredSuggestions).toHaveLength(1);
});

test("returns expired suggestions from the cache immediately, then refreshes them from the server", async () => {
  const createEntry = (input: string, text: string) => ({
    key: `zh:zh-CN:pinyin_full:${input}`,
    candidates: [{ text, code: "" }],
    cachedAt: 1,
  });
  const keyboard = await openKeyboard([
    null,
    { ...createEntry("nihao", "x"), candidates: "你好" },
    { candidates: [] },
    createEntry("nihao", "您好"),
  ]);
  keyboard.requestSuggestions("nihao");
  await expect.poll(() => keyboard.deliveredSuggestions).toEqual(["nihao: 您好", "nihao: 你好"]);
  await expect
    .poll(() => keyboard.sharedStorageService.getItem("keyboardSuggestInfo"))
    .toMatchObject({
      caches: [{ candidates: [{ text: "你好" }, {}], cachedAt: expect.any(Number) }],
    });
});

test("skips invalid suggestions in the server's response", async () => {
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
  keyboard.requestSuggestions("nihao");
  await expect.poll(() => keyboard.deliveredSuggestions).toEqual(["nihao: 你好"]);
});

test("deletes the keyboard's cached suggestions when the user deletes the history in the main app", async () => {
  const { phone, requestSuggestions, sharedStorageService } = await openKeyboard();
  const readCaches = () => sharedStorageService.getItem("keyboardSuggestInfo");
  requestSuggestions("nihao");
  await expect.poll(readCaches).toMatchObject({ caches: [{}] });
  const loadHistoryService = () => import("../../../services/history/voiceHistoryService");
  const { voiceHistoryService } = await phone.loadInApp("main", loadHistoryService);
  await voiceHistoryService.deleteAllHistory();
  expect(findFilesContaining(phone.folder, "nihao")).toEqual([]);
  requestSuggestions("xiexie");
  await expect.poll(readCaches).toMatchObject({ caches: [{ key: "zh:zh-CN:pinyin_full:xiexie" }] });
});

test("doesn't store typed words on the device while the history is turned off", async () => {
  const { phone, requestSuggestions, deliveredSuggestions, getRequestedInputs } =
    await openKeyboard();
  const load = () => import("../../../services/history/voiceHistoryState");
  const { voiceHistoryActions } = await phone.loadInApp("main", load);
  await voiceHistoryActions.keepHistoryFor(0);
  requestSuggestions("nihao");
  await expect.poll(() => deliveredSuggestions).toEqual(["nihao: 你好"]);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(findFilesContaining(phone.folder, "nihao")).toEqual([]);
  requestSuggestions("nihao");
  expect(deliveredSuggestions).toHaveLength(2);
  expect(getRequestedInputs()).toEqual(["nihao"]);
});

test("clearSuggestions() cancels suggestion requests that haven't been sent yet", async () => {
  const { InputMethodSuggestService, getRequestedInputs } = await openKeyboard();
  const service = new InputMethodSuggestService();
  service.getSuggestInfo(createRequest("nihao"), () => {});
  service.clearSuggestions();
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(getRequestedInputs()).toEqual([]);
});
