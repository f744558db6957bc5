import type { Paths } from "./calls";
import { APP_PATHS } from "./paths/app";
import { DICTIONARY_PATHS } from "./paths/dictionary";
import { SETTINGS_PATHS } from "./paths/settings";
import { SUGGESTION_PATHS } from "./paths/suggest";
import { USER_PATHS } from "./paths/user";
import { VOICE_PATHS } from "./paths/voice";

export const PATHS: Paths = {
  ...USER_PATHS,
  ...SETTINGS_PATHS,
  ...DICTIONARY_PATHS,
  ...APP_PATHS,
  ...SUGGESTION_PATHS,
  ...VOICE_PATHS,
};
