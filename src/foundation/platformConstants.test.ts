import { expect, test } from "vitest";
import { TestPhone } from "../../phone/testing/TestPhone";

const getScreenSizeFlags = async (height: number, scale = 2.75) => {
  const phone = new TestPhone({ screen: { height, scale } });
  const flags = await phone.loadInApp("keyboard", () => import("./platformConstants"));
  const { IS_SMALL_SCREEN, IS_STANDARD_SCREEN, IS_LARGE_SCREEN, IS_ZOOMED_SCREEN } = flags;
  return { IS_SMALL_SCREEN, IS_STANDARD_SCREEN, IS_LARGE_SCREEN, IS_ZOOMED_SCREEN };
};

test.each([
  { height: 812, scale: 2.75, expectedFlags: ["IS_SMALL_SCREEN"] },
  { height: 813, scale: 2.75, expectedFlags: ["IS_STANDARD_SCREEN"] },
  { height: 924, scale: 2.75, expectedFlags: ["IS_STANDARD_SCREEN"] },
  { height: 925, scale: 2.75, expectedFlags: ["IS_LARGE_SCREEN"] },
  { height: 800, scale: 3, expectedFlags: ["IS_SMALL_SCREEN", "IS_ZOOMED_SCREEN"] },
])(
  "sets $expectedFlags for a screen height of $height and a pixel ratio of $scale",
  async ({ height, scale, expectedFlags }) => {
    const flags = Object.entries(await getScreenSizeFlags(height, scale));
    expect(flags.filter(([, isSet]) => isSet).map(([name]) => name)).toEqual(expectedFlags);
  },
);

test("detects Android, the device's brand and the screen width", async () => {
  const phone = new TestPhone({ brand: "samsung", screen: { width: 300 } });
  const [platformConstants, screenConstants] = await phone.loadInApp("main", () =>
    Promise.all([import("./platformConstants"), import("./screenConstants")]),
  );
  expect(platformConstants).toMatchObject({
    IS_ANDROID: true,
    IS_IOS: false,
    IS_SAMSUNG_DEVICE: true,
    IS_GOOGLE_DEVICE: false,
    IS_NARROW_SCREEN: true,
  });
  expect(screenConstants).toMatchObject({ SCREEN_WIDTH_SCALE: 0.8, KEYBOARD_HEIGHT: "100%" });
  expect([324, 325, 379, 380].map(platformConstants.isNarrowLayoutWidth)).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect([324, 325, 379, 380].map(platformConstants.isSmallLayoutWidth)).toEqual([
    true,
    true,
    true,
    false,
  ]);
});
