import { constants, setPriority } from "node:os";
import { buildSchemas } from "./buildSchemas";
import { ENGLISH_SCHEMA } from "./english";
import { getSchemaFolder } from "./getSchemaFolder";
import { JAPANESE_SCHEMA } from "./japanese";
import { KOREAN_SCHEMA } from "./korean";
import { NINE_KEY_SCHEMA } from "./nineKeys";
import { SIMPLIFIED_PINYIN_SCHEMA, TAIWAN_PINYIN_SCHEMA } from "./pinyin";
import type { RimeSchema } from "./RimeSchema";

/** The schema that is selected when a session starts. It offers no candidates. */
const EMPTY_SCHEMA: RimeSchema = { id: "talvoran_empty", translator: null };

// This is a separate program, because librime terminates the process if a dictionary is corrupt. It
// has a low priority, because it keeps a CPU core busy for several seconds, and the user may be
// dictating at the same time.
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
