import { readFileSync, writeFileSync } from "node:fs";
import type { Page } from "playwright-core";
import { animatedWebP } from "./animatedWebP";
import type { Frame } from "./Camera";
import { phoneFrame } from "./phoneFrame";
import {
  appIconTile,
  choosePicture,
  modePicture,
  notificationPicture,
  searchPicture,
  swipePicture,
  switchPicture,
  wash,
} from "./pictures";
import { BRANDS, type Brand, ICON, type Stage } from "./Stage";
import { CHOOSE_KEYBOARD } from "./scenes";

const IMAGES = "src/assets/images";

/** Of the pages that open and close the exercises: each way of speaking has its own colour. */
export const WASHES = {
  start_dictate: ["#cfdcff", "#e6edff", "#d3e4ff"],
  start_edit: ["#cdeaff", "#e4f4ff", "#dbe6ff"],
  start_translate: ["#dcd8ff", "#ecebff", "#d6e2ff"],
  finish: ["#d5e3ff", "#ece8ff", "#d9f0ff"],
  survey_question_1: ["#e0e8ff", "#f1edff", "#eaf3ff"],
  survey_question_2: ["#e6e3ff", "#eaf1ff", "#f3edff"],
} satisfies Record<string, Parameters<typeof wash>>;

/** Everything that stands still, and the few small pictures that move. */
export async function drawPictures(stage: Stage): Promise<void> {
  const page = await stage.page.context().newPage();
  await page.setViewportSize({ width: 1200, height: 1400 });
  const still = async (name: string, html: string) =>
    writeFileSync(`${IMAGES}/${name}.png`, await draw(page, html));

  await still(
    "android_frame",
    phoneFrame({ width: 728, height: 826, screenWidth: 595, top: 18, edge: 18, radius: 42 }),
  );
  await still(
    "iphone_frame",
    phoneFrame({ width: 658, height: 800, screenWidth: 608, top: 23, edge: 22, radius: 54 }),
  );
  await still("login_background", wash("#dfe7ff", "#efe6ff", "#fff3ea"));
  await still("permission_allow_private_background", wash("#d5e3ff", "#e4ecff", "#dff3ff"));
  for (const [name, colors] of Object.entries(WASHES)) {
    await still(`onboarding_${name}_background`, wash(...colors));
  }
  for (const [name, picture] of Object.entries(modePicture)) {
    await still(`onboarding_finish_${name}_background`, picture);
  }
  await still(
    "permission_setup_keyboard_floating_logo",
    `<div style="display:flex;align-items:center;gap:20px;width:300px;height:116px;padding-left:28px;font:600 36px Roboto;color:#1d2230"><div style="width:72px">${ICON}</div>Talvoran</div>`,
  );
  for (const name of ["settings", "tap", "talvoran", "keyboard", "switch"] as const) {
    await still(`ios-${name}`, appIconTile(name));
  }
  await still("spotlight_guide", searchPicture());
  await still("notification_guide", notificationPicture(28));
  for (const brand of Object.keys(BRANDS) as Brand[]) {
    const { color, radius } = BRANDS[brand];
    await still(`notification_guide_${brand}`, notificationPicture(radius));
    const { frames } = await stage.play(CHOOSE_KEYBOARD, brand);
    const screen = frames.at(-1)?.picture.toString("base64");
    await still(`onboarding_switch_keyboard_${brand}`, choosePicture(`${screen}`));
    await moving(
      `permission_setup_keyboard_floating_${brand}`,
      { width: 192, height: 116 },
      (time) => switchPicture(color, time),
    );
  }
  await moving("swipe_back", { width: 720, height: 560 }, swipePicture);

  async function moving(
    name: string,
    size: { width: number; height: number },
    html: (time: number) => string,
  ) {
    const frames: Frame[] = [];
    for (let time = 0; time < 1; time += 1 / 30) {
      const picture = await draw(page, html(time));
      const last = frames.at(-1);
      if (last?.picture.equals(picture)) last.duration += 80;
      else frames.push({ picture, duration: 80 });
    }
    writeFileSync(`${IMAGES}/${name}.webp`, await animatedWebP(page, frames, size));
  }
}

const FONT = readFileSync(
  "node_modules/@fontsource-variable/roboto/files/roboto-latin-wght-normal.woff2",
  "base64",
);
const HEAD = `<style>@font-face {
  font-family: Roboto; font-weight: 100 900; src: url(data:font/woff2;base64,${FONT});
}</style>`;

/** The first element, on a transparent ground. */
async function draw(page: Page, html: string): Promise<Buffer> {
  await page.setContent(
    `${HEAD}<body style="margin:0;display:inline-block;line-height:0">${html}</body>`,
  );
  return page.locator("body > *").first().screenshot({ omitBackground: true });
}
