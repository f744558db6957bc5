import { expect, it } from "vitest";
import { homeContent } from "./homeContent";

const READY = {
  networkEnabled: true,
  microphoneEnabled: true,
  keyboardEnabled: true,
  keyboardFullAccessEnabled: true,
  keyboardActive: true,
  isOnline: true,
};

it.each([
  [{}, "dashboard"],
  [{ isOnline: false }, "offline"],
  [{ isOnline: false, keyboardActive: false }, "switchKeyboard"],
  [{ keyboardActive: false, keyboardFullAccessEnabled: false }, "fullAccess"],
  [{ keyboardActive: false, keyboardFullAccessEnabled: false, keyboardEnabled: false }, "keyboard"],
  [{ microphoneEnabled: false, keyboardEnabled: false }, "microphone"],
  [{ microphoneEnabled: false, networkEnabled: false }, "wirelessData"],
])("without %j Home shows the %s", (missing, content) => {
  expect(homeContent({ ...READY, ...missing })).toBe(content);
});
