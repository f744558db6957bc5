import type { TalvoranServer } from "../../server/startTalvoranServer";
import { ONBOARDING_PROGRESS_FLAGS } from "../../src/foundation/native/stored/AppOnboardingState";
import type { StoredValues, StoreName } from "../../src/foundation/native/stored/StoredValues";
import { createKeyboardSettings } from "./createKeyboardSettings";
import type { DataFolder } from "./DataFolder";

const DEMO_ACCOUNT = {
  email: "demo@talvoran.example",
  user: {
    translation_settings: { target_languages: ["de"] },
    onboarding: { android: { completed: true } },
  },
};

/**
 * Keyboards for several languages and layouts, so that developers can try them without changing the
 * settings.
 */
const DEMO_KEYBOARDS = [
  "en-US:qwerty",
  "de-DE:qwertz",
  "zh-CN:pinyin_full",
  "zh-CN:pinyin_9key",
  "ja-JP:kana_12key_flick",
  "ko-KR:dubeolsik",
];

const LAST_ONBOARDING_STEP = 9;

/** The values that both apps store after the user has finished the onboarding. */
const DEMO_STORED_VALUES: StoreValues = {
  shared: {
    appOnboardingState: Object.fromEntries(ONBOARDING_PROGRESS_FLAGS.map((name) => [name, true])),
  },
  // Save this store last, with `app-settings` at its end, because a phone with `app-settings`
  // counts as already set up.
  local: {
    "user-survey-onboarding-submitted": true,
    "app-settings": {
      settingsVersion: 4,
      hasAllowPrivate: true,
      hasActiveKeyboard: true,
      currentOnboardingStep: LAST_ONBOARDING_STEP,
      completedOnboardingStep: LAST_ONBOARDING_STEP,
      hasFinishOnboarding: true,
      hasShowNotificationDot: true,
      hasShowNotificationAlert: true,
      releaseNotesShownVersions: { "1.10.0": true },
    },
  },
};

/**
 * Sets up a new phone with the demo account: signed in to this server, with the onboarding
 * finished. On a phone that has already been used or was reset for a new user, updates only the
 * server's address.
 */
export async function seedDemoPhone(
  data: DataFolder,
  server: TalvoranServer,
  keyboardIds = DEMO_KEYBOARDS,
): Promise<void> {
  // Always update the server's address, because its port may have changed since the last start.
  saveValues(data, { shared: { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url } });
  if (data.isForNewUser || data.get("local", "app-settings") !== null) return;

  const { link: _, ...auth } = server.signIn(DEMO_ACCOUNT);
  const { user_id, email } = auth;
  const record = await server.accounts.getUserRecord(user_id);
  const userInfo = { auth: { ...auth, login_time: Date.now() }, user_id, email, ...record };
  const settings = createKeyboardSettings(keyboardIds);
  const { version } = server.accounts.setKeyboardSettings(user_id, settings);
  const snapshot = { ...settings, updated_at: version };
  saveValues(data, { shared: { userInfo, "clientSettings.keyboard_settings": snapshot } });
  saveValues(data, DEMO_STORED_VALUES);
}

type StoreValues = { [Store in StoreName]?: Partial<StoredValues[Store]> };

function saveValues(data: DataFolder, values: StoreValues): void {
  for (const name of ["shared", "local"] as const) {
    for (const [key, value] of Object.entries(values[name] ?? {})) data.set(name, key, value);
  }
}
