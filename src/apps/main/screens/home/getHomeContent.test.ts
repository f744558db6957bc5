import { expect, it } from "vitest";
import { getHomeContent } from "./getHomeContent";

const ALL_CONDITIONS_MET = {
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
])(
  'with %j and all other requirements met, the Home page displays "%s"',
  (changedConditions, content) => {
    expect(getHomeContent({ ...ALL_CONDITIONS_MET, ...changedConditions })).toBe(content);
  },
);
