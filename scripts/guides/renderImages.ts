import { readFileSync, writeFileSync } from "node:fs";
import type { Page } from "playwright-core";
import { encodeAnimatedWebP } from "./encodeAnimatedWebP";
import { APP_ICON, BRAND_STYLES, type GuideRecorder, type PhoneBrand } from "./GuideRecorder";
import {
  modeImages,
  renderAppIcon,
  renderBackground,
  renderKeyboardChooser,
  renderNotification,
  renderSwipeToPreviousApp,
  renderSwitch,
  renderSystemSearch,
} from "./imageTemplates";
import { renderPhoneFrame } from "./renderPhoneFrame";
import type { RecordedFrame } from "./ScreenRecorder";
import { CHOOSE_KEYBOARD_SCENE } from "./scenes";

const IMAGE_FOLDER = "src/assets/images";

/** Gradient colours of the onboarding backgrounds. Each dictation mode has its own colours. */
export const BACKGROUND_COLORS = {
  start_dictate: ["#cfdcff", "#e6edff", "#d3e4ff"],
  start_edit: ["#cdeaff", "#e4f4ff", "#dbe6ff"],
  start_translate: ["#dcd8ff", "#ecebff", "#d6e2ff"],
  finish: ["#d5e3ff", "#ece8ff", "#d9f0ff"],
  survey_question_1: ["#e0e8ff", "#f1edff", "#eaf3ff"],
  survey_question_2: ["#e6e3ff", "#eaf1ff", "#f3edff"],
} satisfies Record<string, Parameters<typeof renderBackground>>;

/** Creates all still images and short animations of the guides. */
export async function renderImages(recorder: GuideRecorder): Promise<void> {
  const page = await recorder.page.context().newPage();
  await page.setViewportSize({ width: 1200, height: 1400 });
  const saveImage = async (name: string, html: string) =>
    writeFileSync(`${IMAGE_FOLDER}/${name}.png`, await takeScreenshot(page, html));

  await saveImage(
    "android_frame",
    renderPhoneFrame({
      width: 728,
      height: 826,
      screenWidth: 595,
      top: 18,
      edgeWidth: 18,
      radius: 42,
    }),
  );
  await saveImage(
    "iphone_frame",
    renderPhoneFrame({
      width: 658,
      height: 800,
      screenWidth: 608,
      top: 23,
      edgeWidth: 22,
      radius: 54,
    }),
  );
  await saveImage("login_background", renderBackground("#dfe7ff", "#efe6ff", "#fff3ea"));
  await saveImage(
    "permission_allow_private_background",
    renderBackground("#d5e3ff", "#e4ecff", "#dff3ff"),
  );
  for (const [name, colors] of Object.entries(BACKGROUND_COLORS)) {
    await saveImage(`onboarding_${name}_background`, renderBackground(...colors));
  }
  for (const [name, picture] of Object.entries(modeImages)) {
    await saveImage(`onboarding_finish_${name}_background`, picture);
  }
  await saveImage(
    "permission_setup_keyboard_floating_logo",
    `<div style="display:flex;align-items:center;gap:20px;width:300px;height:116px;padding-left:28px;font:600 36px Roboto;color:#1d2230"><div style="width:72px">${APP_ICON}</div>Talvoran</div>`,
  );
  for (const name of ["settings", "tap", "talvoran", "keyboard", "switch"] as const) {
    await saveImage(`ios-${name}`, renderAppIcon(name));
  }
  await saveImage("spotlight_guide", renderSystemSearch());
  await saveImage("notification_guide", renderNotification(28));
  for (const brand of Object.keys(BRAND_STYLES) as PhoneBrand[]) {
    const { color, radius } = BRAND_STYLES[brand];
    await saveImage(`notification_guide_${brand}`, renderNotification(radius));
    const { frames } = await recorder.record(CHOOSE_KEYBOARD_SCENE, brand);
    const screen = frames.at(-1)?.picture.toString("base64");
    await saveImage(`onboarding_switch_keyboard_${brand}`, renderKeyboardChooser(`${screen}`));
    await saveAnimation(
      `permission_setup_keyboard_floating_${brand}`,
      { width: 192, height: 116 },
      (time) => renderSwitch(color, time),
    );
  }
  await saveAnimation("swipe_back", { width: 720, height: 560 }, renderSwipeToPreviousApp);

  async function saveAnimation(
    name: string,
    size: { width: number; height: number },
    renderHtml: (time: number) => string,
  ) {
    const frames: RecordedFrame[] = [];
    for (let time = 0; time < 1; time += 1 / 30) {
      const picture = await takeScreenshot(page, renderHtml(time));
      const last = frames.at(-1);
      if (last?.picture.equals(picture)) last.duration += 80;
      else frames.push({ picture, duration: 80 });
    }
    writeFileSync(`${IMAGE_FOLDER}/${name}.webp`, await encodeAnimatedWebP(page, frames, size));
  }
}

const FONT_BASE64 = readFileSync(
  "node_modules/@fontsource-variable/roboto/files/roboto-latin-wght-normal.woff2",
  "base64",
);
const FONT_FACE_STYLE = `<style>@font-face {
  font-family: Roboto; font-weight: 100 900; src: url(data:font/woff2;base64,${FONT_BASE64});
}</style>`;

/** Takes a screenshot of the first HTML element, with a transparent background. */
async function takeScreenshot(page: Page, html: string): Promise<Buffer> {
  await page.setContent(
    `${FONT_FACE_STYLE}<body style="margin:0;display:inline-block;line-height:0">${html}</body>`,
  );
  return page.locator("body > *").first().screenshot({ omitBackground: true });
}
