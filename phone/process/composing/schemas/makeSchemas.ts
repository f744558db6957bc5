import { constants, setPriority } from "node:os";
import { buildSchemas } from "./buildSchemas";
import { ENGLISH } from "./english";
import { JAPANESE } from "./japanese";
import { KOREAN } from "./korean";
import { NINE_KEYS } from "./nineKeys";
import { SIMPLIFIED_PINYIN, TAIWAN_PINYIN } from "./pinyin";
import type { Schema } from "./Schema";
import { schemaFolder } from "./schemaFolder";

/** What every session begins with. */
const EMPTY: Schema = { id: "talvoran_empty", translator: null };

// A program of its own: a damaged file ends it, and it keeps one core busy for seconds,
// in which somebody may speak into the phone.
setPriority(constants.priority.PRIORITY_LOW);
buildSchemas(schemaFolder(), [
  EMPTY,
  ENGLISH,
  JAPANESE,
  KOREAN,
  NINE_KEYS,
  SIMPLIFIED_PINYIN,
  TAIWAN_PINYIN,
]);
