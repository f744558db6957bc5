import type { Paths } from "./calls";
import { APP_PATHS } from "./routes/app";
import { DICTIONARY_PATHS } from "./routes/dictionary";
import { SETTINGS_PATHS } from "./routes/settings";
import { SUGGESTION_PATHS } from "./routes/suggest";
import { USER_PATHS } from "./routes/user";
import { VOICE_PATHS } from "./routes/voice";

export const PATHS: Paths = {
  ...USER_PATHS,
  ...SETTINGS_PATHS,
  ...DICTIONARY_PATHS,
  ...APP_PATHS,
  ...SUGGESTION_PATHS,
  ...VOICE_PATHS,
};
