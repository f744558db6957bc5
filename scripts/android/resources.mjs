// Adds the apps' images and videos to the Android project as resources. On a device, React Native
// finds them by their resource names.
import { copyFileSync, existsSync, mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import pathSupport from "@react-native/assets-registry/path-support.js";

const { getAndroidResourceFolderName, getAndroidResourceIdentifier } = pathSupport;

/** Matches the calls that register images and videos in a bundle. */
const ASSET_REGISTRATION_PATTERN = /\.registerAsset\((\{[^}]*\})\)/g;

const getResourcePath = (asset, scale) =>
  join(
    getAndroidResourceFolderName(asset, scale),
    `${getAndroidResourceIdentifier(asset)}.${asset.type}`,
  );

/**
 * Copies the images and videos of a bundle into the resource folder. `assets` is the list from
 * Metro.
 */
export function copyResources(assets, folder) {
  for (const asset of assets) {
    for (const [index, scale] of asset.scales.entries()) {
      const target = join(folder, getResourcePath(asset, scale));
      mkdirSync(dirname(target), { recursive: true });
      copyFileSync(asset.files[index], target);
    }
  }
}

/**
 * Tells Android's resource shrinker to keep the images and videos. Otherwise, it would remove them,
 * because only the JavaScript code uses them.
 */
export function writeKeepList(assets, folder) {
  const names = assets.map((asset) => {
    const [type] = getAndroidResourceFolderName(asset, 1).split("-");
    return `@${type}/${getAndroidResourceIdentifier(asset)}`;
  });
  const keep = [...new Set(names)].sort().join(",");
  writeFileSync(
    join(folder, "raw/talvoran_keep.xml"),
    `<resources xmlns:tools="http://schemas.android.com/tools" tools:keep="${keep}" />\n`,
  );
}

/** Throws if an image or video that the bundle uses is missing from the resource folder. */
export function checkResources(script, folder) {
  const assets = [...script.matchAll(ASSET_REGISTRATION_PATTERN)].map(([, asset]) =>
    JSON.parse(asset),
  );
  const paths = assets.flatMap((asset) =>
    asset.scales.map((scale) => getResourcePath(asset, scale)),
  );
  const missing = paths.filter((path) => !existsSync(join(folder, path)));
  if (missing.length > 0) throw new Error(`Missing in ${folder}: ${missing.join(", ")}`);
}
