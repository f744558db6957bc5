/**
 * Creates the videos and images of the main app's guides: `npm run build:guides`. They show the
 * settings and permission dialogs of the simulator, so they match what its users see.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { buildWeb } from "../phone/build";
import { encodeVideo } from "./guides/encodeVideo";
import { BRAND_STYLES, GuideRecorder, type PhoneBrand } from "./guides/GuideRecorder";
import { renderImages } from "./guides/renderImages";
import { BRAND_SCENES, COMMON_SCENES, type GuideScene } from "./guides/scenes";

/** Size of the videos, in pixels. They fill the screen of the phone mockup in the app. */
const VIDEO_SIZE = { width: 595, height: 808 };
const SCREEN_WIDTH = 400;

for (const folder of ["images", "videos"]) mkdirSync(`src/assets/${folder}`, { recursive: true });
await buildWeb();
const scale = VIDEO_SIZE.width / SCREEN_WIDTH;
const recorder = await GuideRecorder.open(
  { width: SCREEN_WIDTH, height: Math.round(VIDEO_SIZE.height / scale) },
  scale,
);
for (const [name, scene] of Object.entries(BRAND_SCENES)) {
  for (const brand of Object.keys(BRAND_STYLES) as PhoneBrand[])
    await recordGuide(`${name}_${brand}`, scene, brand);
}
for (const [name, scene] of Object.entries(COMMON_SCENES))
  await recordGuide(name, scene, "android");
await renderImages(recorder);
await recorder.close();

async function recordGuide(name: string, scene: GuideScene, brand: PhoneBrand): Promise<void> {
  const { frames } = await recorder.record(scene, brand);
  const video = await encodeVideo(recorder.page, frames, VIDEO_SIZE);
  writeFileSync(`src/assets/videos/${name}.webm`, video);
  console.log(`${name}: ${Math.round(video.length / 1000)} KB`);
}
