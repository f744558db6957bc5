import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { AssetData } from "metro";
import { expect, test } from "vitest";
import { checkResources, copyResources } from "./resources.mjs";

test("the Android build fails if an image that a bundle uses is missing", () => {
  const folder = mkdtempSync(join(tmpdir(), "resources-"));
  const files = ["one.png", "two.png"].map((name) => join(folder, name));
  for (const file of files) writeFileSync(file, "");
  const asset = { httpServerLocation: "/assets/src/images", name: "big-logo", type: "png" };
  const script = `module.exports = registry.registerAsset(${JSON.stringify({ ...asset, scales: [1, 3] })});`;

  copyResources([{ ...asset, scales: [1, 3], files } as AssetData], folder);
  checkResources(script, folder);
  rmSync(join(folder, "drawable-xxhdpi/src_images_biglogo.png"));
  expect(() => checkResources(script, folder)).toThrow("drawable-xxhdpi/src_images_biglogo.png");
  rmSync(folder, { recursive: true });
});
