import { expect, test } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { filesWith } from "../../../phone/testing/filesWith";
import { signIn } from "../../../phone/testing/signedInPhone";
import { openTypingPage } from "./testing/openTypingPage";

/** `keyboardType` of a field. */
const EMAIL_ADDRESS = 4;
const WEB_ADDRESS = 6;
const PASSWORD = 7;

async function open(id: string) {
  const { phone, server } = await signIn(new FaultyPhone());
  const page = await openTypingPage(id, phone);
  return {
    ...page,
    phone,
    /** What the server was asked to complete. */
    requested: () =>
      server.control
        .log()
        .filter(({ path }) => path === "/keyboard/suggest")
        .map(({ body }) => (body as { input: string }).input),
    /** In this time a request is sent, if there is one. */
    pause: () => new Promise((resolve) => setTimeout(resolve, 500)),
  };
}

test.each<[string, string, (phone: FaultyPhone) => void, string]>([
  ["en-US:qwerty", "its text changes", (phone) => phone.hostWrites("User: hun"), "User: hunter"],
  ["zh-CN:pinyin_full", "the app empties it", (phone) => phone.hostWrites(""), "ter"],
  ["zh-CN:pinyin_full", "the app announces it again", (phone) => phone.keyboard.show(), "hunter"],
])(
  "%s: deletes what was typed in a field that becomes a password field when %s",
  async (...row) => {
    const [id, _, change, text] = row;
    const { phone, type, field, requested, pause, state } = await open(id);
    await type("hun");
    await expect.poll(() => filesWith(phone.folder, ":hun")).toHaveLength(1);
    field.keyboardType = PASSWORD;
    change(phone);
    await expect.poll(() => state().isComposing).toBe(false);
    await type("ter");
    await pause();
    expect(field.text).toBe(text);
    expect(requested()).toEqual(["hun"]);
    expect(filesWith(phone.folder, ":hun")).toEqual([]);
  },
);

test("drops the request for letters typed just before a field becomes a password field", async () => {
  const { phone, type, field, requested, pause } = await open("en-US:qwerty");
  await type("hunter");
  field.keyboardType = PASSWORD;
  phone.hostWrites("");
  await pause();
  expect(requested()).toEqual([]);
});

test.each([
  ["a password field", PASSWORD, "xnihao ", []],
  ["an ordinary field", 0, "x你好", ["nihao"]],
])("composes nothing in %s until its type can be read", async (...row) => {
  const [_, keyboardType, text, inputs] = row;
  const { phone, openField, type, requested, pause } = await open("zh-CN:pinyin_full");
  phone.trouble = (step) => ({ fails: step === "KeyboardServiceModule.getInputContext" });
  const field = await openField(keyboardType);
  // The host reports the type with this letter.
  await type("x");
  await type("nihao");
  await pause();
  await type("␣");
  expect(field.text).toBe(text);
  expect(requested()).toEqual(inputs);
});

test.each([
  ["the app announces the field again", (phone: FaultyPhone) => phone.keyboard.show()],
  ["the app reports nothing", () => {}],
])("keeps a password private that the user makes visible when %s", async (_, announce) => {
  const { phone, openField, type, requested, pause } = await open("en-US:qwerty");
  const field = await openField(PASSWORD);
  await type("sun");
  field.keyboardType = 0;
  announce(phone);
  await pause();
  await type("flower");
  await pause();
  expect(field.text).toBe("sunflower");
  expect(requested()).toEqual([]);
});

test.each([
  ["e-mail", EMAIL_ADDRESS],
  ["web", WEB_ADDRESS],
])("composes in a field for %s addresses without asking the server", async (_, keyboardType) => {
  const { openField, type, words, requested, pause } = await open("en-US:qwerty");
  await openField(keyboardType);
  await type("hel");
  await pause();
  expect(words()).toContain("help");
  expect(requested()).toEqual([]);
});
