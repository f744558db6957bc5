import { expect, test } from "vitest";
import { TestPhone } from "../../phone/testing/phone";

const classes = async (height: number, scale = 2.75) => {
  const phone = new TestPhone({ screen: { height, scale } });
  const flags = await phone.run("keyboard", () => import("./platformConstants"));
  const { IS_SMALL_SCREEN, IS_STANDARD_SCREEN, IS_LARGE_SCREEN, IS_ZOOMED_SCREEN } = flags;
  return { IS_SMALL_SCREEN, IS_STANDARD_SCREEN, IS_LARGE_SCREEN, IS_ZOOMED_SCREEN };
};

test.each([
  { height: 812, scale: 2.75, is: ["IS_SMALL_SCREEN"] },
  { height: 813, scale: 2.75, is: ["IS_STANDARD_SCREEN"] },
  { height: 924, scale: 2.75, is: ["IS_STANDARD_SCREEN"] },
  { height: 925, scale: 2.75, is: ["IS_LARGE_SCREEN"] },
  { height: 800, scale: 3, is: ["IS_SMALL_SCREEN", "IS_ZOOMED_SCREEN"] },
])("a phone $height units high at ratio $scale is $is", async ({ height, scale, is }) => {
  const flags = Object.entries(await classes(height, scale));
  expect(flags.filter(([, holds]) => holds).map(([name]) => name)).toEqual(is);
});

test("the apps see an Android phone, its maker and its width", async () => {
  const phone = new TestPhone({ brand: "samsung", screen: { width: 300 } });
  const [platform, screen] = await phone.run("main", () =>
    Promise.all([import("./platformConstants"), import("./screenConstants")]),
  );
  expect(platform).toMatchObject({
    IS_ANDROID: true,
    IS_IOS: false,
    IS_SAMSUNG_DEVICE: true,
    IS_GOOGLE_DEVICE: false,
    IS_NARROW_SCREEN: true,
  });
  expect(screen).toMatchObject({ SCREEN_WIDTH_SCALE: 0.8, KEYBOARD_HEIGHT: "100%" });
  expect([324, 325, 379, 380].map(platform.isNarrowLayoutWidth)).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect([324, 325, 379, 380].map(platform.isSmallLayoutWidth)).toEqual([true, true, true, false]);
});
