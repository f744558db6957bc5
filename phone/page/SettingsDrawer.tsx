import type { SettingsChange } from "../contract";
import type { Phone } from "../core/Phone";
import { restoreFieldFocus } from "./DomTextField";
import { DrawerRow, DrawerSwitch } from "./drawerRows";
import { MicrophoneSection } from "./MicrophoneSection";
import { PermissionRows } from "./PermissionRows";
import "./drawer.css";

const LANGUAGES = ["en-US", "de-DE", "es-ES", "fr-FR", "ja-JP", "ko-KR", "zh-CN", "zh-TW"];
const languageNames = new Intl.DisplayNames("en", { type: "language" });

function confirmReset(): void {
  if (confirm("Erase this phone and set up the demo account again?")) window.phone.reset();
}

function confirmResetForNewUser(): void {
  const message = "Erase this phone and start as a new user who has just installed Talvoran?";
  if (confirm(message)) window.phone.reset(true);
}

/** The settings of the simulated phone. In a narrow window, the drawer covers the phone. */
export function SettingsDrawer(props: { phone: Phone; isOpen: boolean; onClose: () => void }) {
  const { phone, isOpen, onClose } = props;
  const settings = phone.settings.current;
  const changeSettings = (changes: SettingsChange) => phone.settings.update(changes);
  const locale = settings.locales[0] ?? "en-US";
  const languages = LANGUAGES.includes(locale) ? LANGUAGES : [locale, ...LANGUAGES];
  return (
    <aside
      className="drawer"
      aria-label="Phone settings"
      data-open={isOpen}
      onChange={() => restoreFieldFocus(phone)}
      onBlur={() => restoreFieldFocus(phone)}
    >
      <div>
        <MicrophoneSection phone={phone} onSelect={onClose} />
        <section aria-label="This phone">
          <h2>This phone</h2>
          <DrawerSwitch
            label="Network"
            isOn={settings.online}
            onChange={(online) => changeSettings({ online })}
          />
          <DrawerSwitch
            label="Dark mode"
            isOn={settings.darkMode}
            onChange={(darkMode) => changeSettings({ darkMode })}
          />
          <DrawerSwitch
            label="Talvoran keyboard"
            isOn={settings.keyboardEnabled && settings.keyboardActive}
            onChange={(isOn) => changeSettings({ keyboardEnabled: isOn, keyboardActive: isOn })}
          />
          <DrawerSwitch
            label="Screen reader"
            isOn={settings.accessibility.screenReader}
            onChange={(screenReader) => changeSettings({ accessibility: { screenReader } })}
          />
          <DrawerSwitch
            label="Remove animations"
            isOn={settings.accessibility.removeAnimations}
            onChange={(removeAnimations) => changeSettings({ accessibility: { removeAnimations } })}
          />
          <DrawerRow label="Language">
            <select
              aria-label="Language"
              value={locale}
              onChange={({ target }) => changeSettings({ locales: [target.value] })}
            >
              {languages.map((tag) => (
                <option key={tag} value={tag}>
                  {languageNames.of(tag)}
                </option>
              ))}
            </select>
          </DrawerRow>
          <PermissionRows phone={phone} />
          <DrawerRow label="Reset phone">
            <button type="button" className="reset" onClick={confirmResetForNewUser}>
              As new
            </button>
            <button type="button" className="reset" onClick={confirmReset}>
              Erase
            </button>
          </DrawerRow>
        </section>
      </div>
    </aside>
  );
}
