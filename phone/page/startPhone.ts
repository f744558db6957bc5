import type { SettingsChange } from "../contract";
import { Phone } from "../core/Phone";
import { DEFAULT_SETTINGS, NEWCOMERS_SETTINGS } from "../core/Settings";
import type { DomTarget } from "./DomTarget";
import { Frames } from "./Frames";
import { Notes } from "./Notes";
import { RemoteComputer } from "./RemoteComputer";
import { computerMicrophone } from "./sound";

export interface OpenedPhone {
  phone: Phone;
  notes: Notes;
  frames: Frames;
  reset(forNewcomer: boolean): void;
}

const SETTINGS_KEY = "phone-settings";
/** What passes by itself in the course of a day. */
const PASSING: SettingsChange = {
  computerMicrophone: true,
  microphoneTaken: false,
  phoneCall: false,
  microphoneBroken: false,
};

export async function startPhone(say: (message: string) => void): Promise<OpenedPhone> {
  const computer = await RemoteComputer.open(
    () => location.reload(),
    (elsewhere) =>
      say(
        elsewhere
          ? "This phone is open in another tab now. Reload to bring it back here."
          : "The phone has been switched off. Start it again, then reload this page.",
      ),
  );
  const phone = new Phone({
    computer,
    settings: {
      // "C" is what a Linux without a language calls it, and no name of one.
      ...(navigator.language === "C" ? {} : { locales: [...navigator.languages] }),
      ...(computer.isNewcomers ? NEWCOMERS_SETTINGS : {}),
      ...storedSettings(),
    },
  });
  phone.settings.subscribe((now) =>
    localStorage.setItem(SETTINGS_KEY, JSON.stringify({ ...now, ...PASSING })),
  );
  phone.microphone.computer = computerMicrophone;
  phone.copyText = (text) => navigator.clipboard.writeText(text);
  phone.onBlur = (target) => (target as DomTarget).element.blur();
  phone.openWebPage = (address) => window.open(address, "_blank", "noopener");

  const reset = (forNewcomer: boolean) => {
    phone.home();
    localStorage.clear();
    computer.reset(forNewcomer);
  };
  return { phone, notes: new Notes(phone), frames: new Frames(phone), reset };
}

/** Another version of the phone may have stored some that this one does not have. */
function storedSettings(): SettingsChange {
  const stored = Object.entries(JSON.parse(localStorage.getItem(SETTINGS_KEY) ?? "{}"));
  return Object.fromEntries(stored.filter(([name]) => name in DEFAULT_SETTINGS));
}
