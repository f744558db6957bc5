import type { SettingsChange } from "../contract";
import type { Phone } from "../core/Phone";
import { focusAgain } from "./DomTarget";
import { MicrophonePart } from "./MicrophonePart";
import { PermissionRows } from "./PermissionRows";
import { Row, Switch } from "./rows";
import "./drawer.css";

const LANGUAGES = ["en-US", "de-DE", "es-ES", "fr-FR", "ja-JP", "ko-KR", "zh-CN", "zh-TW"];
const languageNames = new Intl.DisplayNames("en", { type: "language" });

function erase(): void {
  if (confirm("Erase everything on this phone and start afresh?")) window.phone.reset();
}

function eraseForNewcomer(): void {
  const question = "Erase everything and meet Talvoran as somebody who has just installed it?";
  if (confirm(question)) window.phone.reset(true);
}

/** What a person can do to a real phone. In a narrow window it lies over the phone, when open. */
export function Drawer(props: { phone: Phone; isOpen: boolean; close: () => void }) {
  const { phone, isOpen, close } = props;
  const settings = phone.settings.now;
  const change = (next: SettingsChange) => phone.settings.change(next);
  const locale = settings.locales[0] ?? "en-US";
  const languages = LANGUAGES.includes(locale) ? LANGUAGES : [locale, ...LANGUAGES];
  return (
    <aside
      className="drawer"
      aria-label="Phone settings"
      data-open={isOpen}
      onChange={() => focusAgain(phone)}
      onBlur={() => focusAgain(phone)}
    >
      <div>
        <MicrophonePart phone={phone} onChosen={close} />
        <section aria-label="This phone">
          <h2>This phone</h2>
          <Switch label="Network" on={settings.online} set={(online) => change({ online })} />
          <Switch
            label="Dark mode"
            on={settings.darkMode}
            set={(darkMode) => change({ darkMode })}
          />
          <Switch
            label="Talvoran keyboard"
            on={settings.keyboardEnabled && settings.keyboardActive}
            set={(on) => change({ keyboardEnabled: on, keyboardActive: on })}
          />
          <Switch
            label="Screen reader"
            on={settings.accessibility.screenReader}
            set={(screenReader) => change({ accessibility: { screenReader } })}
          />
          <Switch
            label="Remove animations"
            on={settings.accessibility.removeAnimations}
            set={(removeAnimations) => change({ accessibility: { removeAnimations } })}
          />
          <Row label="Language">
            <select
              aria-label="Language"
              value={locale}
              onChange={({ target }) => change({ locales: [target.value] })}
            >
              {languages.map((tag) => (
                <option key={tag} value={tag}>
                  {languageNames.of(tag)}
                </option>
              ))}
            </select>
          </Row>
          <PermissionRows phone={phone} />
          <Row label="Everything on it">
            <button type="button" className="reset" onClick={eraseForNewcomer}>
              As new
            </button>
            <button type="button" className="reset" onClick={erase}>
              Erase
            </button>
          </Row>
        </section>
      </div>
    </aside>
  );
}
