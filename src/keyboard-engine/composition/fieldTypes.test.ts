import { expect, test } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { findFilesContaining } from "../../../phone/testing/findFilesContaining";
import { signInPhone } from "../../../phone/testing/openSignedInPhone";
import { openTypingPage } from "./testing/openTypingPage";

/** Text field types, as reported in `keyboardType`. */
const EMAIL_ADDRESS = 4;
const WEB_ADDRESS = 6;
const PASSWORD = 7;

async function openPage(id: string) {
  const { phone, server } = await signInPhone(new FaultyPhone());
  const page = await openTypingPage(id, phone);
  return {
    ...page,
    phone,
    /** Returns the inputs for which the keyboard has requested suggestions from the server. */
    getRequestedInputs: () =>
      server.control
        .getLog()
        .filter(({ path }) => path === "/keyboard/suggest")
        .map(({ body }) => (body as { input: string }).input),
    /** Waits long enough for a debounced suggestion request to be sent. */
    waitForRequest: () => new Promise((resolve) => setTimeout(resolve, 500)),
  };
}

test.each<[string, string, (phone: FaultyPhone) => void, string]>([
  [
    "en-US:qwerty",
    "its text changes",
    (phone) => phone.changeHostText("User: hun"),
    "User: hunter",
  ],
  ["zh-CN:pinyin_full", "its text is cleared", (phone) => phone.changeHostText(""), "ter"],
  [
    "zh-CN:pinyin_full",
    "the app sends another focus event",
    (phone) => phone.keyboard.show(),
    "hunter",
  ],
])(
  "%s: deletes cached suggestions when the field becomes a password field and %s",
  async (...row) => {
    const [id, _, becomePasswordField, text] = row;
    const { phone, typeKeys, field, getRequestedInputs, waitForRequest, getState } =
      await openPage(id);
    await typeKeys("hun");
    await expect.poll(() => findFilesContaining(phone.folder, ":hun")).toHaveLength(1);
    field.keyboardType = PASSWORD;
    becomePasswordField(phone);
    await expect.poll(() => getState().isComposing).toBe(false);
    await typeKeys("ter");
    await waitForRequest();
    expect(field.text).toBe(text);
    expect(getRequestedInputs()).toEqual(["hun"]);
    expect(findFilesContaining(phone.folder, ":hun")).toEqual([]);
  },
);

test("doesn't send typed letters to the server if the field becomes a password field right after typing", async () => {
  const { phone, typeKeys, field, getRequestedInputs, waitForRequest } =
    await openPage("en-US:qwerty");
  await typeKeys("hunter");
  field.keyboardType = PASSWORD;
  phone.changeHostText("");
  await waitForRequest();
  expect(getRequestedInputs()).toEqual([]);
});

test.each([
  ["a password field", PASSWORD, "xnihao ", []],
  ["an ordinary field", 0, "x你好", ["nihao"]],
])("doesn't compose words in %s while the field's type is still unknown", async (...row) => {
  const [_, keyboardType, text, inputs] = row;
  const { phone, focusNewField, typeKeys, getRequestedInputs, waitForRequest } =
    await openPage("zh-CN:pinyin_full");
  phone.getFault = (callName) => ({
    shouldFail: callName === "KeyboardServiceModule.getInputContext",
  });
  const field = await focusNewField(keyboardType);
  // Before this letter is inserted, the host app sends an event that includes the field's type.
  await typeKeys("x");
  await typeKeys("nihao");
  await waitForRequest();
  await typeKeys("␣");
  expect(field.text).toBe(text);
  expect(getRequestedInputs()).toEqual(inputs);
});

test.each([
  ["the host app sends another focus event", (phone: FaultyPhone) => phone.keyboard.show()],
  ["the host app sends no event", () => {}],
])(
  "never sends a password to the server after the user has made it visible (%s)",
  async (_, announce) => {
    const { phone, focusNewField, typeKeys, getRequestedInputs, waitForRequest } =
      await openPage("en-US:qwerty");
    const field = await focusNewField(PASSWORD);
    await typeKeys("sun");
    field.keyboardType = 0;
    announce(phone);
    await waitForRequest();
    await typeKeys("flower");
    await waitForRequest();
    expect(field.text).toBe("sunflower");
    expect(getRequestedInputs()).toEqual([]);
  },
);

test.each([
  ["e-mail", EMAIL_ADDRESS],
  ["web", WEB_ADDRESS],
])(
  "in %s address fields, suggests words only from the local engine, not from the server",
  async (_, keyboardType) => {
    const { focusNewField, typeKeys, getCandidateTexts, getRequestedInputs, waitForRequest } =
      await openPage("en-US:qwerty");
    await focusNewField(keyboardType);
    await typeKeys("hel");
    await waitForRequest();
    expect(getCandidateTexts()).toContain("help");
    expect(getRequestedInputs()).toEqual([]);
  },
);
