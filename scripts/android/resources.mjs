// The pictures and videos of the apps, as Android resources. On a phone, React Native finds
// them by their names alone.
import { copyFileSync, existsSync, mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import pathSupport from "@react-native/assets-registry/path-support.js";

const { getAndroidResourceFolderName, getAndroidResourceIdentifier } = pathSupport;

/** The calls by which a bundle registers its files. */
const ASSET_REGISTRATION = /\.registerAsset\((\{[^}]*\})\)/g;

const getResourcePath = (asset, scale) =>
  join(
    getAndroidResourceFolderName(asset, scale),
    `${getAndroidResourceIdentifier(asset)}.${asset.type}`,
  );

/** Copies the files that Metro has found for a bundle. */
export function copyResources(assets, folder) {
  for (const asset of assets) {
    for (const [index, scale] of asset.scales.entries()) {
      const target = join(folder, getResourcePath(asset, scale));
      mkdirSync(dirname(target), { recursive: true });
      copyFileSync(asset.files[index], target);
    }
  }
}

/** Android's resource shrinker removes what Java and Kotlin don't name, unless it is listed. */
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

/** Throws if a file is missing that a bundle's script asks for. */
export function checkResources(script, folder) {
  const assets = [...script.matchAll(ASSET_REGISTRATION)].map(([, asset]) => JSON.parse(asset));
  const paths = assets.flatMap((asset) =>
    asset.scales.map((scale) => getResourcePath(asset, scale)),
  );
  const missing = paths.filter((path) => !existsSync(join(folder, path)));
  if (missing.length > 0) throw new Error(`${folder} has no ${missing.join(", ")}`);
}
