import type { Routes } from "./RouteHandler";
import { APP_ROUTES } from "./routes/app";
import { DICTIONARY_ROUTES } from "./routes/dictionary";
import { SETTINGS_ROUTES } from "./routes/settings";
import { SUGGESTION_ROUTES } from "./routes/suggest";
import { USER_ROUTES } from "./routes/user";
import { VOICE_ROUTES } from "./routes/voice";

export const ROUTES: Routes = {
  ...USER_ROUTES,
  ...SETTINGS_ROUTES,
  ...DICTIONARY_ROUTES,
  ...APP_ROUTES,
  ...SUGGESTION_ROUTES,
  ...VOICE_ROUTES,
};
