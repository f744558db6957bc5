import { constants, setPriority } from "node:os";
import { buildSchemas } from "./buildSchemas";
import { ENGLISH_SCHEMA } from "./english";
import { getSchemaFolder } from "./getSchemaFolder";
import { JAPANESE_SCHEMA } from "./japanese";
import { KOREAN_SCHEMA } from "./korean";
import { NINE_KEY_SCHEMA } from "./nineKeys";
import { SIMPLIFIED_PINYIN_SCHEMA, TAIWAN_PINYIN_SCHEMA } from "./pinyin";
import type { RimeSchema } from "./RimeSchema";

/** What every session begins with. */
const EMPTY_SCHEMA: RimeSchema = { id: "talvoran_empty", translator: null };

// A program of its own: a damaged file ends it, and it keeps one core busy for seconds,
// in which somebody may speak into the phone.
setPriority(constants.priority.PRIORITY_LOW);
buildSchemas(getSchemaFolder(), [
  EMPTY_SCHEMA,
  ENGLISH_SCHEMA,
  JAPANESE_SCHEMA,
  KOREAN_SCHEMA,
  NINE_KEY_SCHEMA,
  SIMPLIFIED_PINYIN_SCHEMA,
  TAIWAN_PINYIN_SCHEMA,
]);
