import type { SettingsChange } from "../contract";
import { Phone } from "../core/Phone";
import { DEFAULT_SETTINGS, NEW_USER_SETTINGS } from "../core/SettingsStore";
import { AppFrames } from "./AppFrames";
import { computerMicrophone } from "./audio";
import type { DomTextField } from "./DomTextField";
import { Notes } from "./Notes";
import { RemoteBackend } from "./RemoteBackend";

export interface StartedPhone {
  phone: Phone;
  notes: Notes;
  frames: AppFrames;
  reset(forNewUser: boolean): void;
}

const SETTINGS_STORAGE_KEY = "phone-settings";
/** Temporary conditions that are reset when the page reloads. */
const SETTINGS_RESET_ON_RELOAD: SettingsChange = {
  computerMicrophone: true,
  microphoneTaken: false,
  phoneCall: false,
  microphoneBroken: false,
};

export async function startPhone(showMessage: (message: string) => void): Promise<StartedPhone> {
  const backend = await RemoteBackend.open(
    () => location.reload(),
    (isOpenedElsewhere) =>
      showMessage(
        isOpenedElsewhere
          ? "This phone is open in another tab now. Reload to bring it back here."
          : "The phone simulator has stopped. Start it again, then reload this page.",
      ),
  );
  const phone = new Phone({
    backend,
    settings: {
      // Ignore the browser language "C", because it isn't a valid language tag. Browsers report it
      // on Linux if no language is configured.
      ...(navigator.language === "C" ? {} : { locales: [...navigator.languages] }),
      ...(backend.isForNewUser ? NEW_USER_SETTINGS : {}),
      ...loadStoredSettings(),
    },
  });
  phone.settings.subscribe((current) =>
    localStorage.setItem(
      SETTINGS_STORAGE_KEY,
      JSON.stringify({ ...current, ...SETTINGS_RESET_ON_RELOAD }),
    ),
  );
  phone.microphone.computerSource = computerMicrophone;
  phone.copyText = (text) => navigator.clipboard.writeText(text);
  phone.onBlur = (textField) => (textField as DomTextField).element.blur();
  phone.openInBrowser = (url) => window.open(url, "_blank", "noopener");

  const reset = (forNewUser: boolean) => {
    phone.goHome();
    localStorage.clear();
    backend.reset(forNewUser);
  };
  return { phone, notes: new Notes(phone), frames: new AppFrames(phone), reset };
}

/**
 * Returns the stored settings. Ignores settings that this version of the simulator does not have.
 */
function loadStoredSettings(): SettingsChange {
  const stored = Object.entries(JSON.parse(localStorage.getItem(SETTINGS_STORAGE_KEY) ?? "{}"));
  return Object.fromEntries(stored.filter(([name]) => name in DEFAULT_SETTINGS));
}
